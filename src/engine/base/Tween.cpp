/*
 * Stores tweens in reusable places and runs them from their making to their death. A Tween holds
 * only a place's index and a number, and a call through it first looks up the node and does
 * nothing if the number no longer fits. Tweens::Update goes through the roots and lets a TweenWalk
 * advance each one that is due; parts are left to their sequence. Killing marks, tells and buries
 * a node, and its place is emptied for reuse only when the outermost Busy ends. All of this is
 * shared state without locks, for one thread.
 */
#include "engine/base/Tween.h"

#include <deque>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/base/detail/TweenNode.h"

namespace Engine {

using namespace Detail;

namespace {

// Places are used again, so a steady game makes its tweens without new ones. Place 0 stays empty: it is that
// of a null tween.
std::deque<TweenNode> nodes(1);
// Plain pointers into nodes stay valid, because a deque that grows at its end does not move its
// elements.
std::vector<TweenNode*> unused;
std::vector<TweenNode*> dead;
std::uint32_t lastNumber = 0;

// The number is kept beside the pointer because the place may already belong to a later tween
// while this entry is still in the list.
struct Root {
    TweenNode* node;
    std::uint32_t number;
    bool IsMoving() const { return node->number == number && node->isAlive && !node->sequence; }
};
std::vector<Root> roots;  // In the order of their making.
double restOfScaled = 0;  // Of a tick, from the steps so far.
double restOfUnscaled = 0;

// Each node is popped before it is emptied, so a destructor that kills more tweens can add to the
// list, and the loop takes those up as well.
void ClearDead() {
    while (!dead.empty()) {
        TweenNode& node = *dead.back();
        dead.pop_back();
        // Destructors of captures may do anything, so the place is only given away after them.
        node.number = 0;
        node.motion = {};
        node.items.clear();
        node.curve = {};
        node.handlers.clear();
        node.ending.End();
        unused.push_back(&node);
    }
}

/// Around everything that runs handlers: what they kill stays in memory until the outermost has finished.
class Busy {
public:
    Busy() { depth++; }
    Busy(const Busy&) = delete;
    ~Busy() {
        // Clears while depth is still 1. A kill from a destructor in there then counts as depth 2
        // and does not start a second clearing inside the first.
        if (depth == 1) ClearDead();
        depth--;
    }

private:
    static inline int depth = 0;
};

Ticks ToTicks(const char* function, double seconds) {
    // The negated test also refuses NaN. Infinity passes it and is cut to 1e9 seconds below,
    // before the rounding.
    if (!(seconds >= 0)) throw ArgumentOutOfRangeError(std::string(function) + ": a time is never negative.");
    return std::llround(std::min(seconds, 1e9) * ticksPerSecond);
}

Ticks StepToTicks(double seconds, double& rest) {
    // Carries what rounding leaves over, which may be negative, so small steps are not lost. Five
    // steps worth 0.4 ticks each give 0, 1, 0, 1, 0: the full 2 ticks.
    rest += seconds * ticksPerSecond;
    Ticks whole = std::llround(rest);
    rest -= double(whole);
    return whole;
}

void AddPlace() {
    TweenNode& node = nodes.emplace_back();
    node.index = std::uint32_t(nodes.size() - 1);
    unused.push_back(&node);
}

TweenNode& MakeNode() {
    if (unused.empty()) AddPlace();
    TweenNode& node = *unused.back();
    unused.pop_back();
    // Resets only the TweenState part. Motion, items, handlers, curve and ending were already
    // emptied by ClearDead before the place became unused.
    static_cast<TweenState&>(node) = {};
    // When the counter wraps round to 0, it is raised once more, since 0 means a null tween.
    node.number = ++lastNumber ? lastNumber : ++lastNumber;
    roots.push_back({&node, node.number});
    return node;
}

TweenNode& MakeMoving(const char* function, Motion motion, float seconds) {
    Ticks duration = ToTicks(function, seconds);
    // Checked before MakeNode, so a refused call leaves no half-made tween among the roots. A kind
    // of motion without a getter member counts as incomplete.
    bool isWhole = std::visit(
        [](const auto& kind) {
            if constexpr (requires { kind.get; }) return kind.get && kind.set;
            return false;
        },
        motion);
    if (!isWhole) throw ArgumentNullError(std::string(function) + ": getter or setter is missing.");
    TweenNode& node = MakeNode();
    node.motion = std::move(motion);
    node.duration = duration;
    return node;
}

TweenNode* TryFind(std::uint32_t index, std::uint32_t number) {
    if (number == 0) return nullptr;
    TweenNode& node = nodes[index];
    // A dead node keeps its number until ClearDead, so isAlive must be asked too; otherwise
    // handles would still find it in its kill handlers.
    return node.number == number && node.isAlive ? &node : nullptr;
}

/// For settings that others may already have counted on.
TweenNode* TryFindUnplayed(const char* function, std::uint32_t index, std::uint32_t number) {
    TweenNode* node = TryFind(index, number);
    // A sequence has already taken over the part's total length when it was added, so a later
    // change of delay or loops would no longer fit its items.
    if (node && (node->wasPlayed || node->sequence))
        throw InvalidOperationError(std::string(function) +
                                    ": the tween has begun already or is part of a sequence.");
    return node;
}

// Goes through the whole tree before any handler runs, so a kill handler finds neither the
// sequence nor any of its parts existing.
void MarkDead(TweenNode& node) {
    node.isAlive = false;
    for (const TweenItem& item : node.items)
        if (item.part) MarkDead(*item.part);
}

void TellDeath(TweenNode& node) {
    // A part killed on its own was told then. It stays among the sequence's items and is met again
    // when the sequence dies, but its handlers must not run twice.
    if (std::exchange(node.isKillTold, true)) return;
    for (const TweenItem& item : node.items)
        if (item.part) TellDeath(*item.part);
    CallTweenHandlers(node, TweenMoment::Kill);
    node.owner = nullptr;  // From now on the owner may go.
    WakeAwaiting(node);
}

void Bury(TweenNode& node) {
    for (const TweenItem& item : node.items)
        if (item.part) Bury(*item.part);
    dead.push_back(&node);
}

}  // namespace

void Detail::LogTweenError(const TweenNode& node, std::string_view what) {
    // A part without an owner is reported under the nearest enclosing sequence that has one. The
    // exception is the one being handled, so this must be called from a catch block.
    const TweenNode* owned = &node;
    while (!owned->owner && owned->sequence) owned = owned->sequence;
    std::string name = owned->owner ? owned->owner->NameInLog() : "";
    Log::Exception(std::current_exception(), name, what);
}

void Detail::CallTweenHandler(const TweenNode& node, const Function<void()>& handler) {
    // An error ends here, so a failing handler keeps neither the remaining handlers nor the other
    // tweens from running.
    try {
        StartingUnder none;
        handler();
    } catch (...) {
        LogTweenError(node, "tween's handler");
    }
}

void Detail::CallTweenHandlers(TweenNode& node, TweenMoment moment) {
    // Goes by index and asks the size each time, because handlers may be added during the loop;
    // one added for the same moment still runs in this pass.
    for (std::size_t i = 0; i < node.handlers.size(); i++) {
        if (node.handlers[i].moment != moment) continue;
        // A copy, since a handler may add others.
        CallTweenHandler(node, Function<void()>(node.handlers[i].function));
        if (!node.isAlive && moment != TweenMoment::Kill) return;
    }
}

void Detail::WakeAwaiting(TweenNode& node) {
    // The core is taken out of the node first, so whatever runs on waking finds no core there, and
    // it is completed just once.
    if (auto core = std::exchange(node.awaited, {})) core->CompleteQuietly();
}

void Detail::KillTween(TweenNode& node) {
    // Makes a second kill harmless, also one from the tween's own kill handler, as the node is
    // marked dead before its handlers run.
    if (!node.isAlive) return;
    Busy busy;
    MarkDead(node);
    TellDeath(node);
    // The sequence still refers to a part.
    if (!node.sequence) Bury(node);
}

Tween Tween::To(Function<float()> get, Function<void(float)> set, float end, float seconds) {
    return Made(MakeMoving("Tween::To", StraightMotion<float>{std::move(get), std::move(set), end}, seconds));
}
Tween Tween::To(Function<Vector2()> get, Function<void(Vector2)> set, Vector2 end, float seconds) {
    return Made(
        MakeMoving("Tween::To", StraightMotion<Vector2>{std::move(get), std::move(set), end}, seconds));
}
Tween Tween::To(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 end, float seconds) {
    return Made(
        MakeMoving("Tween::To", StraightMotion<Vector3>{std::move(get), std::move(set), end}, seconds));
}
Tween Tween::To(Function<Color()> get, Function<void(Color)> set, Color end, float seconds) {
    return Made(MakeMoving("Tween::To", StraightMotion<Color>{std::move(get), std::move(set), end}, seconds));
}
Tween Tween::To(Function<Quaternion()> get, Function<void(Quaternion)> set, Quaternion end, float seconds) {
    return Made(
        MakeMoving("Tween::To", StraightMotion<Quaternion>{std::move(get), std::move(set), end}, seconds));
}

Tween Tween::Turn(Function<Quaternion()> get, Function<void(Quaternion)> set, Vector3 degrees,
                  float seconds) {
    return Made(MakeMoving("Tween::Turn", TurnMotion{std::move(get), std::move(set), degrees}, seconds));
}

Tween Tween::Jump(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 end, float height, int jumps,
                  float seconds) {
    if (jumps < 1) throw ArgumentOutOfRangeError("Tween::Jump: there must be a jump.");
    return Made(MakeMoving("Tween::Jump", JumpMotion{std::move(get), std::move(set), end, height, jumps},
                           seconds))
        .SetEase(Ease::Linear);
}

Tween Tween::Punch(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 punch, float seconds,
                   int swings, float elasticity) {
    if (swings < 1) throw ArgumentOutOfRangeError("Tween::Punch: there must be a swing.");
    return Made(MakeMoving("Tween::Punch",
                           PunchMotion{std::move(get), std::move(set), punch, swings, elasticity}, seconds))
        .SetEase(Ease::Linear);
}

Tween Tween::Made(const TweenNode& node) { return Tween(node.index, node.number); }

Tween Tween::SetDelay(float seconds) const {
    // Converted before the lookup, so a wrong time throws even if the tween has already ended.
    Ticks delay = ToTicks("Tween::SetDelay", seconds);
    if (TweenNode* node = TryFindUnplayed("Tween::SetDelay", index, number)) node->delay = delay;
    return *this;
}

Tween Tween::SetEase(Ease ease) const {
    // Uses the plain lookup, so unlike delay and loops the ease may be changed while the tween
    // plays or is part of a sequence.
    if (TweenNode* node = TryFind(index, number)) {
        node->ease = ease;
        node->curve = {};
    }
    return *this;
}

Tween Tween::SetEase(Function<float(float)> curve) const {
    if (TweenNode* node = TryFind(index, number)) node->curve = std::move(curve);
    return *this;
}

Tween Tween::SetRelative() const {
    if (TweenNode* node = TryFindUnplayed("Tween::SetRelative", index, number)) node->isRelative = true;
    return *this;
}

Tween Tween::SetLoops(int rounds, TweenLoop loop) const {
    if (rounds < 1 && rounds != endless)
        throw ArgumentOutOfRangeError("Tween::SetLoops: there must be a round.");
    if (TweenNode* node = TryFindUnplayed("Tween::SetLoops", index, number)) {
        node->rounds = rounds;
        node->loop = loop;
    }
    return *this;
}

Tween Tween::SetUnscaled() const {
    if (TweenNode* node = TryFind(index, number)) node->isUnscaled = true;
    return *this;
}

Tween Tween::KeepAlive() const {
    if (TweenNode* node = TryFind(index, number)) node->staysAlive = true;
    return *this;
}

Tween Tween::EndWith(Lifetime& lifetime, const Named* owner) const {
    if (!Exists()) return *this;
    // Captures the handle, not the node: should the lifetime end after the place was given to
    // another tween, the number differs and Kill does nothing.
    Subscription ending = lifetime.Token().OnCancelled([tween = *this] { tween.Kill(); });
    // Looked up only after subscribing, so that a tween that died meanwhile does not get the
    // subscription and owner written into its node.
    if (TweenNode* node = TryFind(index, number)) {
        node->ending = std::move(ending);
        node->owner = owner;
    }
    return *this;
}

Tween Tween::On(TweenMoment moment, Function<void()> handler) const {
    TweenNode* node = TryFind(index, number);
    if (node && handler) node->handlers.push_back({moment, std::move(handler)});
    return *this;
}
Tween Tween::OnStart(Function<void()> handler) const { return On(TweenMoment::Start, std::move(handler)); }
Tween Tween::OnUpdate(Function<void()> handler) const { return On(TweenMoment::Update, std::move(handler)); }
Tween Tween::OnStep(Function<void()> handler) const { return On(TweenMoment::Step, std::move(handler)); }
Tween Tween::OnComplete(Function<void()> handler) const {
    return On(TweenMoment::Complete, std::move(handler));
}
Tween Tween::OnKill(Function<void()> handler) const { return On(TweenMoment::Kill, std::move(handler)); }

bool Tween::Exists() const { return TryFind(index, number) != nullptr; }

bool Tween::IsPlaying() const {
    const TweenNode* node = TryFind(index, number);
    return node && !node->isOver;
}

void Tween::Complete() const {
    TweenNode* node = TryFind(index, number);
    if (!node || node->isOver) return;
    if (node->sequence)
        throw InvalidOperationError("Tween::Complete: a part is completed with its whole sequence.");
    Busy busy;
    // If a walk is under way, as when a handler calls this, only the flag is set, and Update
    // completes the tween once the walk's Advance has returned.
    node->wasPlayed = node->isToComplete = true;
    if (!node->isWalked) TweenWalk(*node).Complete();
}

void Tween::Kill() const {
    if (TweenNode* node = TryFind(index, number)) KillTween(*node);
}

First<void> Tween::operator co_await() const {
    TweenNode* node = TryFind(index, number);
    if (!node || node->isOver) return First<void>(Observable<>());
    // All who wait for the same tween share one core, which is made only when somebody first
    // waits.
    if (!node->awaited) node->awaited = CorePointer(new StreamCore);
    return First<void>(Observable<>(node->awaited));
}

// It joins the roots at once, even while empty. The first update with a step above 0 marks it as
// played, and from then on Add throws as long as it exists.
TweenSequence::TweenSequence() {
    TweenNode& node = MakeNode();
    node.isSequence = true;
    node.ease = Ease::Linear;
    index = node.index;
    number = node.number;
}

TweenSequence& TweenSequence::Add(const char* function, Place place, double seconds, Tween part,
                                  Function<void()> callback) {
    Ticks length = place == Place::Interval ? ToTicks(function, seconds) : 0;
    Ticks start = place == Place::At ? ToTicks(function, seconds) : 0;
    // Both lookups may throw, so they come before anything is changed.
    TweenNode* sequence = TryFindUnplayed(function, index, number);
    TweenNode* added = TryFindUnplayed(function, part.index, part.number);
    if (!sequence) {
        // Without its sequence the part would stay a root and play on its own.
        part.Kill();
        return *this;
    }
    // After Append of 2 s and Join of 3 s, both start at 0 and the duration is 3 s, so the next
    // Append starts at 3 s.
    if (place == Place::WithLast) start = sequence->lastItem;
    if (place == Place::Last || place == Place::Interval) start = sequence->duration;
    if (added) {
        if (added == sequence || added->rounds == endless)
            throw ArgumentError(std::string(function) + ": the part would never end.");
        length = added->Total();
        // From here on IsMoving is false for the part's own root, so Update skips it and then
        // drops the entry.
        added->sequence = sequence;
    }
    // Callbacks and intervals set this as well, so a Join after AppendInterval begins together
    // with the interval.
    sequence->lastItem = start;
    sequence->duration = std::max(sequence->duration, start + length);
    // An interval or a null tween only lengthens the sequence and needs no item.
    if (!added && !callback) return *this;
    // Keeps the items sorted by start; those with the same start stay in the order in which they
    // were added.
    auto later = std::ranges::upper_bound(sequence->items, start, {}, &TweenItem::start);
    sequence->items.insert(later, TweenItem{start, start + length, added, std::move(callback)});
    return *this;
}

TweenSequence& TweenSequence::Append(Tween part) {
    return Add("TweenSequence::Append", Place::Last, 0, part, {});
}
TweenSequence& TweenSequence::Join(Tween part) {
    return Add("TweenSequence::Join", Place::WithLast, 0, part, {});
}
TweenSequence& TweenSequence::Insert(float seconds, Tween part) {
    return Add("TweenSequence::Insert", Place::At, seconds, part, {});
}
TweenSequence& TweenSequence::AppendInterval(float seconds) {
    return Add("TweenSequence::AppendInterval", Place::Interval, seconds, {}, {});
}
TweenSequence& TweenSequence::AppendCallback(Function<void()> callback) {
    return Add("TweenSequence::AppendCallback", Place::Last, 0, {}, std::move(callback));
}
TweenSequence& TweenSequence::InsertCallback(float seconds, Function<void()> callback) {
    return Add("TweenSequence::InsertCallback", Place::At, seconds, {}, std::move(callback));
}

void Tweens::Update(float scaledStep, float unscaledStep) {
    static bool isUpdating = false;
    if (isUpdating)
        throw InvalidOperationError("Tweens::Update: a tween's handler cannot update all tweens.");
    if (!(scaledStep >= 0 && unscaledStep >= 0))
        throw ArgumentOutOfRangeError("Tweens::Update: time never runs backward.");
    isUpdating = true;
    // Holds back the reuse of places until the loop is done, so root.node can still be read after
    // a handler has killed its tween.
    Busy busy;
    Ticks scaled = StepToTicks(scaledStep, restOfScaled);
    Ticks unscaled = StepToTicks(unscaledStep, restOfUnscaled);
    // Fixed beforehand, so tweens made by handlers in this call wait for the next one.
    std::size_t count = roots.size();
    for (std::size_t i = 0; i < count; i++) {
        // A copy, since a handler that makes a tween may cause the vector to move its entries.
        Root root = roots[i];
        Ticks step = root.node->isUnscaled ? unscaled : scaled;
        // With a step of 0, as at scale 0, a tween does not even begin and can still be set up.
        if (!root.IsMoving() || root.node->isOver || step == 0) continue;
        root.node->wasPlayed = true;
        TweenWalk walk(*root.node);
        walk.Advance(step);
        if (root.node->isToComplete && root.node->isAlive && !root.node->isOver) walk.Complete();
    }
    // Entries are removed only after the loop, so its indices hold. Tweens kept alive after
    // completion remain in the list.
    std::erase_if(roots, [](const Root& root) { return !root.IsMoving(); });
    // A tween made after a pause without any should not inherit a fraction of a tick from earlier
    // ones.
    if (roots.empty()) restOfScaled = restOfUnscaled = 0;
    isUpdating = false;
}

void Tweens::Reserve(int count) {
    // A negative count is taken as 0. Place 0 is never handed out, so a count of 3 makes nodes
    // grow to 4.
    std::size_t wanted = std::size_t(std::max(count, 0));
    roots.reserve(wanted);
    dead.reserve(wanted);
    unused.reserve(wanted);
    while (nodes.size() <= wanted) AddPlace();
}

int Tweens::Count() { return int(std::ranges::count_if(roots, &Root::IsMoving)); }

void Tweens::KillAll() {
    // The killed entries stay in roots until the next Update removes them; Count passes over them
    // until then.
    Busy busy;
    // A last handler may make others.
    for (std::size_t i = 0; i < roots.size(); i++)
        if (roots[i].IsMoving()) KillTween(*roots[i].node);
}

}  // namespace Engine
