#pragma once

#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>

#include "engine/base/Ease.h"
#include "engine/base/Function.h"
#include "engine/base/Object.h"
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"

namespace Engine {

class Lifetime;
template <class T>
class First;
namespace Detail {
struct TweenNode;
enum class TweenMoment : std::uint8_t;
/// What a getter or a data member of the object gives.
template <class Owner, class Getter>
using ValueOf = std::remove_cvref_t<std::invoke_result_t<Getter, decltype(*std::declval<const Owner&>())>>;
}  // namespace Detail

enum class TweenLoop : std::uint8_t { Restart, YoYo };

/// A value on its way from where it is to an end, over some time.
///
///     fade = Tween::To([this] { return alpha; }, [this](float value) { SetAlpha(value); }, 1, 0.2f)
///                .SetEase(Ease::OutCubic)
///                .SetUnscaled()
///                .EndWith(this);
///
/// It begins by itself with the next update and reads its start value when it begins to move. A Tween is a
/// handle of 8 bytes: copies mean the same one, and once that has ended, all they do is nothing. Seconds and
/// degrees throughout. Main thread only.
///
/// Handlers may do anything, also end this tween. What they throw is logged; an error of a getter or setter
/// also kills the tween.
class Tween {
public:
    /// Null: neither exists nor plays.
    Tween() = default;

    static Tween To(Function<float()> get, Function<void(float)> set, float end, float seconds);
    static Tween To(Function<Vector2()> get, Function<void(Vector2)> set, Vector2 end, float seconds);
    static Tween To(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 end, float seconds);
    static Tween To(Function<Color()> get, Function<void(Color)> set, Color end, float seconds);
    /// The short way round.
    static Tween To(Function<Quaternion()> get, Function<void(Quaternion)> set, Quaternion end,
                    float seconds);
    /// Turns about the parent's axes by angles that may be more than a full turn.
    static Tween Turn(Function<Quaternion()> get, Function<void(Quaternion)> set, Vector3 degrees,
                      float seconds);
    /// Moves to the end in a number of leaps, each as high as `height` above the way. Linear unless told.
    static Tween Jump(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 end, float height,
                      int jumps, float seconds);

    /// Swings out by `punch` and back, `swings` times, each less far than the one before and every other one
    /// to the far side, by the part `elasticity`. Ends where it began. Linear unless told.
    static Tween Punch(Function<Vector3()> get, Function<void(Vector3)> set, Vector3 punch, float seconds,
                       int swings = 5, float elasticity = 1);

    // With two members of an object, and ending with it. The getter may be a data member.
    //     Tween::To(lid, &Transform::LocalRotation, &Transform::SetLocalRotation, open, 0.5f);
    template <class Owner, class Getter, class Setter>
    static Tween To(const Owner& owner, Getter get, Setter set, Detail::ValueOf<Owner, Getter> end,
                    float seconds) {
        return To([=] { return std::invoke(get, *owner); },
                  [=](decltype(end) value) { std::invoke(set, *owner, value); }, end, seconds)
            .EndWith(owner);
    }
    template <class Owner, class Getter, class Setter>
    static Tween Jump(const Owner& owner, Getter get, Setter set, Vector3 end, float height, int jumps,
                      float seconds) {
        return Jump([=] { return std::invoke(get, *owner); },
                    [=](Vector3 value) { std::invoke(set, *owner, value); }, end, height, jumps, seconds)
            .EndWith(owner);
    }

    // Settings, to be made before it begins; those of a part, before it is added to a sequence.
    Tween SetDelay(float seconds) const;
    Tween SetEase(Ease ease) const;
    /// A curve of one's own, from 0 to 1.
    Tween SetEase(Function<float(float)> curve) const;
    /// The end is counted from the start value.
    Tween SetRelative() const;
    /// How often it runs in all. The delay comes only once.
    Tween SetLoops(int rounds, TweenLoop loop = TweenLoop::Restart) const;
    static constexpr int endless = -1;
    /// Runs in real time, which goes on while game time stands still. A sequence decides for its parts.
    Tween SetUnscaled() const;
    /// Still exists after its completion, until Kill is called.
    Tween KeepAlive() const;
    /// Killed when the owner ends: an engine object, a state, or anything else with a GetLifetime. Errors
    /// name it.
    template <class Owner>
    Tween EndWith(const Owner& owner) const {
        return EndWith(owner->GetLifetime(), Detail::NamedOf(*owner));
    }
    Tween EndWith(Lifetime& lifetime, const Named* owner = nullptr) const;

    // Several handlers of a kind run in the order in which they came.
    /// After its delay, right before it reads its start value.
    Tween OnStart(Function<void()> handler) const;
    /// After each new value.
    Tween OnUpdate(Function<void()> handler) const;
    /// At the end of each round.
    Tween OnStep(Function<void()> handler) const;
    Tween OnComplete(Function<void()> handler) const;
    /// Last of all, whether it was completed or not.
    Tween OnKill(Function<void()> handler) const;

    /// From its making until its completion or death, so also in its delay.
    bool IsPlaying() const;
    bool Exists() const;
    /// Jumps to the end and runs all handlers that are still to come, in the order of their times. Called
    /// from one of its own handlers, it does so after that has returned. An endless tween ends with its
    /// present round.
    void Complete() const;
    /// Stops in place.
    void Kill() const;

    /// `co_await tween` goes on, inside the update, once it has completed or was killed.
    First<void> operator co_await() const;

    bool operator==(const Tween&) const = default;

protected:
    friend class TweenSequence;
    Tween(std::uint32_t index, std::uint32_t number) : index(index), number(number) {}
    static Tween Made(const Detail::TweenNode& node);
    Tween On(Detail::TweenMoment moment, Function<void()> handler) const;

    std::uint32_t index = 0;
    std::uint32_t number = 0;  // Tells tweens apart that had the same place; 0 is null.
};

/// Plays tweens after and beside each other, as one tween.
///
///     TweenSequence sequence;
///     sequence.Append(FadeOut()).AppendCallback([this] { SwapPicture(); }).Append(FadeIn());
///     sequence.SetUnscaled().EndWith(this);
///
/// Linear unless told; another ease bends the time of all parts. Run backward, it passes its callbacks too.
class TweenSequence : public Tween {
public:
    TweenSequence();

    TweenSequence& Append(Tween part);
    /// Begins together with the part added last.
    TweenSequence& Join(Tween part);
    TweenSequence& Insert(float seconds, Tween part);
    TweenSequence& AppendInterval(float seconds);
    TweenSequence& AppendCallback(Function<void()> callback);
    TweenSequence& InsertCallback(float seconds, Function<void()> callback);

private:
    enum class Place { Last, WithLast, At, Interval };
    TweenSequence& Add(const char* function, Place place, double seconds, Tween part,
                       Function<void()> callback);
};

/// All tweens together.
class Tweens {
public:
    /// Moves all tweens; nothing else does. A tween that is made inside this call begins with the next one.
    static void Update(float scaledStep, float unscaledStep);
    /// Room for so many, so that none of them needs memory of its own later.
    static void Reserve(int count);
    /// Those that exist, without the parts of sequences.
    static int Count();
    /// For the end of the program.
    static void KillAll();
};

}  // namespace Engine
