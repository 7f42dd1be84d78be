#pragma once

// One tween as it is kept, and how a tree of them is moved through time.

#include "engine/base/Subscription.h"
#include "engine/base/Tween.h"
#include "engine/base/detail/TweenMotion.h"

namespace Engine::Detail {

/// Microseconds: their sums are exact, so parts that follow each other meet.
using Ticks = std::int64_t;
constexpr Ticks ticksPerSecond = 1'000'000;
constexpr Ticks never = std::numeric_limits<Ticks>::max();

struct TweenNode;

/// A part of a sequence or a callback, and whether the sequence's time is before, inside or after it.
struct TweenItem {
    enum class Stage : std::uint8_t { Before, Inside, After };

    Ticks start;
    Ticks end;
    TweenNode* part = nullptr;
    Function<void()> callback;
    Stage stage = Stage::Before;
};

enum class TweenMoment : std::uint8_t { Start, Update, Step, Complete, Kill };

struct TweenHandler {
    TweenMoment moment;
    Function<void()> function;
};

/// What is set anew when a place is used again.
struct TweenState {
    Ticks delay = 0;
    Ticks duration = 0;  // Of one round.
    int rounds = 1;
    TweenLoop loop = TweenLoop::Restart;
    Ease ease = Ease::Default;
    bool isSequence = false;
    bool isRelative = false;
    bool isUnscaled = false;
    bool staysAlive = false;
    TweenNode* sequence = nullptr;  // For a part.
    const Named* owner = nullptr;

    bool isAlive = true;
    bool isKillTold = false;
    bool wasPlayed = false;
    bool isWalked = false;
    bool isToComplete = false;  // Asked for by one of its own handlers.
    bool knowsStart = false;
    bool hasBegun = false;  // Its delay is over.
    bool isOver = false;
    Ticks time = 0;  // With delay and all rounds.
    int round = 0;
    Ticks place = 0;  // A sequence's time within its items.
    Ticks lastItem = 0;
};

struct TweenNode : TweenState {
    std::uint32_t index = 0;
    std::uint32_t number = 0;
    Motion motion;
    std::vector<TweenItem> items;  // Of a sequence, by their starts.
    Function<float(float)> curve;
    std::vector<TweenHandler> handlers;
    Subscription ending;              // With the owner.
    CorePointer<StreamCore> awaited;  // Made for the first task that waits; ends with the tween.

    /// Never 0, so that all that happens has its time.
    Ticks RoundLength() const {
        constexpr Ticks shortestEndless = ticksPerSecond / 1000;
        return std::max<Ticks>(duration, rounds == Tween::endless ? shortestEndless : 1);
    }
    Ticks Total() const { return rounds == Tween::endless ? never : delay + rounds * RoundLength(); }
    bool RunsBackward() const { return loop == TweenLoop::YoYo && round % 2; }
    bool IsEven() const { return ease == Ease::Linear && !curve; }
    float Bend(float t) const { return curve ? curve(t) : Eased(ease, t); }
};

void CallTweenHandlers(TweenNode& node, TweenMoment moment);
void CallTweenHandler(const TweenNode& node, const Function<void()>& handler);
/// With the owner of the tween or of its sequence. To be called where the error was caught.
void LogTweenError(const TweenNode& node, std::string_view what);
void KillTween(TweenNode& node);
void WakeAwaiting(TweenNode& node);

/// Moves a tree of tweens in steps that end where the next thing happens in any of its parts: so all handlers
/// run in the order of their times, however long the frame's step is.
class TweenWalk {
public:
    explicit TweenWalk(TweenNode& root) : root(root) { root.isWalked = true; }
    TweenWalk(const TweenWalk&) = delete;
    ~TweenWalk() { root.isWalked = false; }

    void Advance(Ticks step);
    void Complete();

private:
    using Stage = TweenItem::Stage;

    static Ticks NextEvent(const TweenNode& node, bool back);
    static Ticks NextItemEvent(const TweenNode& node, bool back);

    void MoveTo(TweenNode& node, Ticks to, bool back);
    void TurnRound(TweenNode& node, bool back);
    void Arrive(TweenNode& node, bool back);
    void Show(TweenNode& node, Ticks inRound, bool back);
    void MoveItems(TweenNode& node, Ticks to, bool back);
    void VisitItem(TweenNode& node, TweenItem& item, bool back);
    void Settle(TweenNode& node, bool atEnd);
    void SettleItems(TweenNode& node, bool atEnd);
    void Finish();

    TweenNode& root;
};

}  // namespace Engine::Detail
