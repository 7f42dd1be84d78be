/*
 * Drives easing curves, tweens and sequences by hand: a test makes tweens, passes chosen time
 * steps to Tweens::Update and compares the moved value and the log of handler calls with what the
 * timeline demands. The fixture owns one float and one log, which the tweens reach through lambdas
 * that capture the fixture. A derived fixture adds a nested timeline whose events must keep their
 * order at different frame lengths. Later tests cover handlers that end or make tweens, owners
 * that end, errors, refused calls and awaiting, and the last one mixes such actions at random.
 */
#include "engine/base/Tween.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Ease, CurvesKeepTheirShape) {
    for (auto [name, ease] : enumerationNames<Ease>.names) {
        EXPECT_EQ(Eased(ease, 0), 0) << name;
        EXPECT_EQ(Eased(ease, 1), 1) << name;
        // A time before the start is held at the start, even for curves that leave the range from
        // 0 to 1 on their way.
        EXPECT_EQ(Eased(ease, -3), 0) << name;
        // No jumps, neither at the ends nor between the pieces of a curve.
        for (int i = 0; i < 2000; i++)
            EXPECT_NEAR(Eased(ease, i / 2000.f), Eased(ease, (i + 1) / 2000.f), 0.035f) << name << i;
        // Mirroring twice must lead back to the same curve. Curves that are symmetric, or have no
        // direction, are their own mirror.
        Ease twin = Mirrored(ease);
        EXPECT_EQ(Mirrored(twin), ease) << name;
        // True for names with In or Out alone. "InOut..." starts with both "In" and "InOut", so
        // the comparison gives false, and it does not start with "Out".
        bool isHalf = name.starts_with("In") != name.starts_with("InOut") || name.starts_with("Out");
        EXPECT_EQ(twin != ease, isHalf) << name;
        if (!isHalf) continue;
        for (float t : {0.1f, 0.3f, 0.6f, 0.95f}) {
            // The mirror is the curve turned by half a turn around its middle, so its value at 0.1
            // is 1 minus the other's value at 0.9.
            EXPECT_NEAR(Eased(twin, t), 1 - Eased(ease, 1 - t), 1e-5f) << name << t;
            // Takes the In curve of the pair, whichever of the two the loop has reached.
            float x = Eased(name.starts_with("In") ? ease : twin, t);
            // Relies on the order In, Out, InOut within a family: InOut is two after In and one
            // after Out. Its first half is the In curve at half the size, so at t / 2 it must give
            // x / 2. Reordering the enumeration breaks this cast.
            EXPECT_NEAR(Eased(Ease(int(ease) + (name.starts_with("In") ? 2 : 1)), t / 2), x / 2, 1e-5f)
                << name;
        }
    }
    // 1 - 0.5³ = 0.875.
    EXPECT_FLOAT_EQ(Eased(Ease::OutCubic, 0.5f), 0.875f);
    EXPECT_FLOAT_EQ(Eased(Ease::OutBounce, 0.5f), 0.765625f);
    // This curve must go past its end before it settles there, so results above 1 must not be cut
    // off.
    EXPECT_GT(Eased(Ease::OutBack, 0.7f), 1.05f);
}

class TweenTest : public testing::Test {
protected:
    // The linear ease makes expected values plain fractions of the way. Both lambdas capture the
    // fixture, so the tween reads and writes the member itself and sees what a test assigns to it
    // in between.
    Tween To(float end, float seconds) {
        return Tween::To([this] { return value; }, [this](float x) { value = x; }, end, seconds)
            .SetEase(Ease::Linear);
    }
    /// Something that writes down its name at each of its moments.
    Tween Told(const std::string& name, float seconds) { return Telling(To(0, seconds), name); }
    // The handlers copy the name but reach the log through the fixture. The setters hand back a
    // tween, so the result can be chained further or put into a sequence.
    Tween Telling(Tween tween, const std::string& name) {
        return tween.OnStart([=, this] { log.push_back(name + " start"); })
            .OnStep([=, this] { log.push_back(name + " step"); })
            .OnComplete([=, this] { log.push_back(name + " complete"); })
            .OnKill([=, this] { log.push_back(name + " kill"); });
    }
    Function<void()> Note(const std::string& text) {
        return [=, this] { log.push_back(text); };
    }
    // Gives the same step as scaled and as unscaled time, for tests in which the difference does
    // not matter.
    static void Update(float step) { Tweens::Update(step, step); }

    float value = 0;
    std::vector<std::string> log;
};

TEST_F(TweenTest, MovesAValueFromWhereItIs) {
    Tween tween = To(10, 1).SetDelay(0.5f);
    value = 5;
    Update(0.5f);
    EXPECT_EQ(value, 5);
    value = 2;  // The start is read when it begins to move, and that it has done.
    // The first update used up the delay exactly and read 5 as the start. The 2 is therefore
    // overwritten: 5 + (10 - 5) * 0.5 = 7.5.
    Update(0.5f);
    EXPECT_FLOAT_EQ(value, 7.5f);
    EXPECT_TRUE(tween.IsPlaying());
    Update(0.7f);
    EXPECT_EQ(value, 10);
    EXPECT_FALSE(tween.IsPlaying());
    EXPECT_FALSE(tween.Exists());
    // A handle may outlive its tween. Calls on it must then pass without an error.
    tween.SetDelay(1).Kill();

    // Relative to the 10 where the value stands, the end is 13. Halfway, the ease gives 0.25, so
    // the value is 10 + 3 * 0.25 = 10.75.
    To(3, 1).SetRelative().SetEase([](float t) { return t * t; });
    Update(0.5f);
    EXPECT_FLOAT_EQ(value, 10.75f);
    Update(0.5f);
    EXPECT_EQ(value, 13);
}

TEST_F(TweenTest, MovesAllKindsOfValues) {
    Vector3 place{1, 2, 3};
    auto getPlace = [&] { return place; };
    auto setPlace = [&](Vector3 x) { place = x; };
    Color color = Color::White();
    Quaternion rotation = Quaternion::Euler({0, 350, 0});
    auto getRotation = [&] { return rotation; };
    auto setRotation = [&](Quaternion x) { rotation = x; };

    Tween::To(getPlace, setPlace, {3, 2, 1}, 1).SetEase(Ease::Linear);
    Tween::To([&] { return color; }, [&](Color x) { color = x; }, Color::Clear(), 1).SetEase(Ease::Linear);
    Tween::To(getRotation, setRotation, Quaternion::Euler({0, 20, 0}), 1).SetEase(Ease::Linear);
    Update(0.5f);
    EXPECT_EQ(place, (Vector3{2, 2, 2}));
    EXPECT_EQ(color, (Color{0.5f, 0.5f, 0.5f, 0.5f}));
    // From 350 to 20 degrees the short way is 30 degrees through zero, so the middle lies at 5 and
    // not at 185.
    EXPECT_NEAR(Angle(rotation, Quaternion::Euler({0, 5, 0})), 0, 0.1f) << "the short way";
    Update(0.5f);
    EXPECT_EQ(rotation, Quaternion::Euler({0, 20, 0}));

    // An ease of -0.5 on the way from 20 to 0 degrees leads 10 degrees backward, to 30.
    Tween::To(getRotation, setRotation, Quaternion(), 1).SetEase([](float) { return -0.5f; });
    Update(0.5f);
    EXPECT_NEAR(Angle(rotation, Quaternion::Euler({0, 30, 0})), 0, 0.1f) << "also past the start";
    // Stops the tween above, which would otherwise go on writing the rotation that is reset next.
    Tweens::KillAll();

    rotation = {};
    // As a rotation, 720 degrees equals the start, so blending two rotations would not move at
    // all. The turn has to count angles: an eighth of a second gives 90 degrees.
    Tween::Turn(getRotation, setRotation, {0, 0, 720}, 1).SetEase(Ease::Linear);
    Update(0.125f);
    EXPECT_NEAR(Angle(rotation, Quaternion::Euler({0, 0, 90})), 0, 0.1f) << "more than a whole turn";
    Update(1);

    place = {0, 0, 0};
    // Two jumps of height 10 in one second: each takes half a second, with its top at 0.25 and the
    // ground at 0.5, while x moves evenly to 4.
    Tween::Jump(getPlace, setPlace, {4, 0, 0}, 10, 2, 1);
    Update(0.25f);
    EXPECT_TRUE(AreClose(place, {1, 10, 0}));
    Update(0.25f);
    EXPECT_TRUE(AreClose(place, {2, 0, 0}));
    Update(0.5f);
    EXPECT_EQ(place, (Vector3{4, 0, 0}));

    // Swings from 4 by the whole 8 to 12, then 2 beyond the start on the other side, and must end
    // exactly where it began.
    Tween::Punch(getPlace, setPlace, {8, 0, 0}, 1, 2, 0.5f);
    Update(0.25f);
    EXPECT_TRUE(AreClose(place, {12, 0, 0}));
    Update(0.5f);
    EXPECT_TRUE(AreClose(place, {2, 0, 0}));
    Update(0.25f);
    EXPECT_EQ(place, (Vector3{4, 0, 0}));
}

TEST_F(TweenTest, RunsInRounds) {
    struct Case {
        const char* name;
        int rounds;
        TweenLoop loop;
        std::vector<float> values;  // Every half second.
    };
    // At the border of two rounds the value is the end of the round that is done, which is why an
    // endless restart shows 2 and not 0 after each whole second. The finite cases run for 2.5
    // seconds, so their last entry shows that the value rests after the second round.
    const Case cases[] = {
        {"restart", 2, TweenLoop::Restart, {1, 2, 1, 2, 2}},
        {"yo-yo", 2, TweenLoop::YoYo, {1, 2, 1, 0, 0}},
        {"endless", Tween::endless, TweenLoop::Restart, {1, 2, 1, 2, 1, 2}},
        {"endless yo-yo", Tween::endless, TweenLoop::YoYo, {1, 2, 1, 0, 1, 2}},
    };
    for (const Case& each : cases) {
        for (bool isInSequence : {false, true}) {
            value = 0;
            Tween tween = To(2, 1);
            // From here the handle means the sequence, so the rounds below are set on the whole
            // and not on its part.
            if (isInSequence) tween = TweenSequence().Append(tween);
            tween.SetLoops(each.rounds, each.loop);
            std::vector<float> values;
            for (std::size_t i = 0; i < each.values.size(); i++) {
                Update(0.5f);
                values.push_back(value);
            }
            EXPECT_EQ(values, each.values) << each.name << isInSequence;
            EXPECT_EQ(tween.IsPlaying(), each.rounds == Tween::endless);
            // Needed for the endless ones, which would go on writing the shared value during the
            // next case.
            tween.Kill();
        }
    }
}

TEST_F(TweenTest, TellsItsMoments) {
    Tween tween = Told("a", 1).SetLoops(2).SetDelay(1).OnUpdate([&] { value++; });
    Update(1);
    // The delay is used up exactly: the start is told although no time is left for moving.
    EXPECT_THAT(log, ElementsAre("a start"));
    Update(1);
    // Five seconds are far more than the one round that is left, yet only one more step is told.
    Update(5);
    EXPECT_THAT(log, ElementsAre("a start", "a step", "a step", "a complete", "a kill"));

    log.clear();
    // Kept alive, it completes but tells no death until it is killed. Completing it a second time
    // tells nothing again.
    tween = Told("b", 1).KeepAlive();
    Update(1);
    EXPECT_TRUE(tween.Exists());
    EXPECT_FALSE(tween.IsPlaying());
    Update(1);
    tween.Complete();
    EXPECT_THAT(log, ElementsAre("b start", "b step", "b complete"));
    tween.Kill();
    EXPECT_EQ(log.back(), "b kill");
}

TEST_F(TweenTest, KeepsTheTimeThatItIsTold) {
    Tween scaled = To(1, 1);
    float other = 0;
    Tween unscaled = Tween::To([&] { return other; }, [&](float x) { other = x; }, 1, 1)
                         .SetEase(Ease::Linear)
                         .SetUnscaled();
    // Scaled time stands still, as in a paused game. The thirty rounded steps must also add up to
    // the full second, or the unscaled tween would still be playing.
    for (int i = 0; i < 30; i++) Tweens::Update(0, 1 / 30.f);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(other, 1);
    EXPECT_TRUE(scaled.IsPlaying());
    EXPECT_FALSE(unscaled.IsPlaying());
    EXPECT_THROW(Tweens::Update(-1, 0), ArgumentOutOfRangeError);
}

/// Two parallel sequences with callbacks of their own, a part that comes later, and one beside it.
class TweenSequenceTest : public TweenTest {
protected:
    // The left part lasts 0.4 seconds and the right one 0.25, both from 0, so a is appended at 0.4
    // and runs until 1.4. Joined to a, b also stands at 0.4, but its delay moves its start to 0.65
    // and its end to 1.15. The callback at 0.3 is added after later parts and must still be told
    // at its time.
    Tween Make() {
        TweenSequence left;
        left.AppendInterval(0.1f)
            .AppendCallback(Note("0.1"))
            .AppendInterval(0.3f)
            .AppendCallback(Note("0.4"));
        TweenSequence right;
        right.AppendCallback(Note("0.0")).AppendInterval(0.25f).AppendCallback(Note("0.25"));
        TweenSequence whole;
        whole.Insert(0, left).Insert(0, right).Append(Told("a", 1)).Join(Told("b", 0.5f).SetDelay(0.25f));
        whole.InsertCallback(0.3f, Note("0.3")).AppendCallback(Note("end"));
        return Telling(whole, "whole");
    }
    // The parts tell their death only after the whole has completed, and the whole tells its own
    // last.
    const std::vector<std::string> all{
        "whole start",    "0.0",    "0.1",        "0.25",      "0.3",        "0.4", "a start",
        "b start",        "b step", "b complete", "a step",    "a complete", "end", "whole step",
        "whole complete", "a kill", "b kill",     "whole kill"};
};

TEST_F(TweenSequenceTest, RunsAllInTheOrderOfTheirTimes) {
    // However long the frames are, and also when it is completed on the way.
    for (float step : {0.01f, 0.05f, 0.2f, 0.7f, 5.f}) {
        // With 0 the whole timeline has to be told by Complete alone. With 1000 it ends by itself,
        // and Complete then meets a tween that is gone.
        for (int stepsBeforeCompletion : {0, 1, 3, 1000}) {
            log.clear();
            Tween tween = Make();
            for (int i = 0; i < stepsBeforeCompletion && tween.IsPlaying(); i++) Update(step);
            tween.Complete();
            EXPECT_EQ(log, all) << step << " " << stepsBeforeCompletion;
            EXPECT_FALSE(tween.Exists());
        }
    }
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(TweenSequenceTest, AKilledOneStopsInPlace) {
    Tween tween = Make();
    Update(0.2f);
    log.clear();
    tween.Kill();
    Update(5);
    // At 0.2 neither a nor b has begun, yet both tell their death. Nothing of the remaining
    // timeline may follow.
    EXPECT_THAT(log, ElementsAre("a kill", "b kill", "whole kill"));
}

TEST_F(TweenSequenceTest, PartsFollowEachOther) {
    // Each part begins where the ones before and the callbacks have left the value.
    TweenSequence sequence;
    sequence.Append(To(1, 0.1f))
        .AppendCallback([&] { value = 7; })
        .Append(To(2, 0.1f).SetRelative())
        .Append(To(-1, 0));
    // The second part starts from the 7 of the callback, not from the 1 of the first part: 7 + 2 *
    // 0.5 = 8.
    Update(0.15f);
    EXPECT_FLOAT_EQ(value, 8);
    Update(0.05f);
    EXPECT_EQ(value, 9);
    Update(0.05f);
    EXPECT_EQ(value, -1);
    EXPECT_FALSE(sequence.Exists());
}

TEST_F(TweenSequenceTest, BendsTheTimeOfItsParts) {
    TweenSequence sequence;
    sequence.Append(To(1, 1)).Append(To(3, 1)).SetEase([](float t) { return t * t; });
    // The ease bends the time of the whole two seconds. After 1 second 0.5² = 0.25, which is 0.5
    // seconds into the first part.
    Update(1);
    EXPECT_FLOAT_EQ(value, 0.5f);
    // 0.75² * 2 = 1.125 seconds, an eighth into the second part: 1 + 2 * 0.125 = 1.25.
    Update(0.5f);
    EXPECT_NEAR(value, 1.25f, 1e-5f);
}

TEST_F(TweenSequenceTest, RunsBackwardToo) {
    TweenSequence inner;
    inner.Append(To(1, 1)).AppendCallback(Note("one")).Append(To(2, 1)).AppendCallback(Note("two"));
    TweenSequence sequence;
    // Three rounds of two seconds, the middle one backward. Callbacks are told in that direction
    // too, so "two", which stands at the turning point, comes twice in a row.
    sequence.Append(inner).SetLoops(3, TweenLoop::YoYo);
    std::vector<float> values;
    for (int i = 0; i < 12; i++) {
        Update(0.5f);
        values.push_back(value);
    }
    EXPECT_THAT(values, ElementsAre(0.5f, 1, 1.5f, 2, 1.5f, 1, 0.5f, 0, 0.5f, 1, 1.5f, 2));
    EXPECT_THAT(log, ElementsAre("one", "two", "two", "one", "one", "two"));
}

TEST_F(TweenTest, HandlersMayEndTheirOwnTween) {
    TweenSequence completing;
    completing.Append(To(1, 1))
        .AppendCallback([&] {
            // Completing from inside a handler must wait until the handler has returned, so
            // "after" is logged before the later part tells its moments.
            completing.Complete();
            log.push_back("after");
        })
        .Append(Told("later", 1));
    // A second Complete during completion must neither repeat anything nor call itself endlessly.
    completing.OnComplete([&] { completing.Complete(); });
    Update(1.5f);
    EXPECT_THAT(log, ElementsAre("after", "later start", "later step", "later complete", "later kill"));
    EXPECT_EQ(Tweens::Count(), 0);

    log.clear();
    Tween killing = Told("a", 1);
    // After the kill no step or completion may be told, although the same update is still running.
    killing.OnUpdate([&] { killing.Kill(); });
    Update(0.5f);
    EXPECT_THAT(log, ElementsAre("a start", "a kill"));

    // What is made inside an update begins with the next one.
    value = 0;
    To(0, 0.1f).OnComplete([&] { To(1, 1); });
    // The first tween needs only 0.1 of this half second. The remaining 0.4 is not passed on to
    // the tween made in its handler.
    Update(0.5f);
    EXPECT_EQ(value, 0);
    Update(0.5f);
    EXPECT_EQ(value, 0.5f);
}

TEST_F(TweenTest, EndsWithItsOwner) {
    Lifetime lifetime;
    // No engine object: a GetLifetime method is enough to be an owner.
    struct Owner {
        Lifetime& lifetime;
        Lifetime& GetLifetime() { return lifetime; }
    } owner{lifetime};
    Told("a", 1).EndWith(&owner);
    Update(0.5f);
    lifetime.End();
    Update(0.5f);
    EXPECT_THAT(log, ElementsAre("a start", "a kill"));
    // An owner that has already ended kills the tween as soon as it is attached.
    EXPECT_FALSE(Told("b", 1).EndWith(&owner).Exists());
}

TEST_F(TweenTest, MovesMembersOfAnObjectUntilItEnds) {
    struct Gate : Object {
        Vector3 Place() const { return place; }
        void SetPlace(Vector3 newPlace) { place = newPlace; }
        void Open(float newWidth) { width = newWidth; }
        Vector3 place;
        float width = 2;
    };
    Ref<Gate> gate = New<Gate>();
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // The getter may be a data member, as here, or a method, as in the jump below.
    Tween opening = Tween::To(gate, &Gate::width, &Gate::Open, 4, 1).SetEase(Ease::Linear);
    Tween hop = Tween::Jump(gate, &Gate::Place, &Gate::SetPlace, {2, 0, 0}, 10, 1, 1);
    Update(0.5f);
    EXPECT_FLOAT_EQ(gate->width, 3);
    EXPECT_TRUE(AreClose(gate->place, {1, 10, 0}));
    DestroyNow(gate);
    // Checked before the next update: destroying the object must end its tweens at once, so that
    // no later step reads or writes it.
    EXPECT_FALSE(opening.Exists() || hop.Exists());
    Update(0.1f);
    EXPECT_THAT(problems, ElementsAre());
}

TEST_F(TweenTest, ErrorsAreLoggedAndStopNobodyElse) {
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // A failing getter leaves nothing to move, so this tween is killed, while a failing handler is
    // only logged and its tween runs on. The return type is written out because a lambda that only
    // throws would return void.
    Tween broken = Tween::To([]() -> float { throw NullReferenceError("gone"); }, [](float) {}, 1, 1);
    TweenSequence sequence;
    sequence.AppendCallback([] { throw ArgumentError("bad"); }).Append(To(1, 1));
    struct Fader : Object {
        std::string NameInLog() const override { return "Fader"; }
    };
    Ref<Fader> fader = New<Fader>();
    TweenSequence owned;
    owned.Append(To(1, 1).OnStart([] { throw ArgumentError("bad, too"); })).EndWith(fader);
    Update(0.5f);
    Update(0.5f);
    EXPECT_EQ(value, 1);
    EXPECT_FALSE(broken.Exists());
    EXPECT_THAT(problems, ElementsAre("A tween, which is now killed: gone", "A tween's handler: bad",
                                      "Fader, in a tween's handler: bad, too"));
}

TEST_F(TweenTest, RefusesWhatCannotBe) {
    TweenSequence sequence;
    Tween part = To(1, 1);
    sequence.Append(part);
    EXPECT_THROW(sequence.Append(part), InvalidOperationError);
    EXPECT_THROW(sequence.Append(sequence), ArgumentError);
    // An endless part would leave no time at which the next part could begin.
    Tween endless = To(1, 1).SetLoops(Tween::endless);
    EXPECT_THROW(sequence.Append(endless), ArgumentError);
    endless.Kill();
    // Once in a sequence, a part can no longer be completed or delayed by itself. Killing it stays
    // possible, as below.
    EXPECT_THROW(part.Complete(), InvalidOperationError);
    EXPECT_THROW(part.SetDelay(1), InvalidOperationError);
    EXPECT_THROW(To(1, -1), ArgumentOutOfRangeError);
    EXPECT_THROW(Tween::To({}, [](float) {}, 1, 1), ArgumentNullError);
    // Only the sequence counts: its part is not counted separately, and the refused calls have
    // left nothing behind.
    EXPECT_EQ(Tweens::Count(), 1);
    Update(0.1f);
    // After its first update a sequence takes no more parts.
    EXPECT_THROW(sequence.AppendInterval(1), InvalidOperationError);
    part.Kill();
    Update(0.1f);
    // The part was killed after 0.1 of its second, so the second update no longer moves the value.
    EXPECT_FLOAT_EQ(value, 0.1f);
    sequence.Kill();
    Tween late = To(1, 1);
    sequence.Append(late);
    EXPECT_FALSE(late.Exists()) << "a part of something that has ended";
}

TEST_F(TweenTest, CanBeAwaited) {
    struct Waiter : Object {
        std::string log;
        // Takes the tween by value, so the coroutine keeps its own handle after the caller's loop
        // variable is gone. The second wait meets a tween that has already ended and must go
        // straight on.
        Task<> Wait(Tween tween) {
            co_await tween;
            log += "a";
            co_await tween;
            log += "b";
        }
    };
    Ref<Waiter> waiter = New<Waiter>();
    Tween completed = To(1, 1);
    Tween killed = To(1, 9);
    Tween kept = To(1, 1).KeepAlive();
    for (Tween tween : {completed, killed, kept})
        StartTaskEndingWith(waiter, [&] { return waiter->Wait(tween); });
    Update(0.5f);
    EXPECT_EQ(waiter->log, "");
    Update(0.5f);
    // The completed and the kept tween have each let their waiter run through both waits. Being
    // kept alive does not delay this.
    EXPECT_EQ(waiter->log, "abab");
    killed.Kill();
    // No update lies between: the kill itself resumes the waiter.
    EXPECT_EQ(waiter->log, "ababab");
}

/// Whatever handlers do to any tween at any time, each tells its death once and nothing is left.
TEST_F(TweenTest, SurvivesAnythingThatHandlersDo) {
    for (unsigned seed = 0; seed < 1000; seed++) {
        // A fixed seed for each round, printed on failure, lets a failing round be run again.
        std::srand(seed);
        std::vector<Tween> tweens;
        int made = 0;
        int killed = 0;
        int actions = 0;
        Function<void()> act;
        // A lambda cannot name itself, so it receives itself as an argument. The depth shrinks
        // with each level, and at 0 only a plain tween is made, which ends the recursion.
        auto make = [&](auto& self, int deepest) -> Tween {
            made++;
            Tween tween;
            if (deepest > 0 && std::rand() % 2) {
                TweenSequence sequence;
                for (int i = std::rand() % 4; i > 0; i--) {
                    float at = float(std::rand() % 10) / 10;
                    std::rand() % 2 ? sequence.Append(self(self, deepest - 1))
                                    : sequence.Insert(at, self(self, deepest - 1));
                    sequence.InsertCallback(at, act);
                }
                tween = sequence;
            } else {
                tween = To(1, float(std::rand() % 10) / 10);
            }
            // The rounds are finite, from 1 to 3, since an endless tween would be refused as a
            // part and would never let the count reach zero.
            tween.SetDelay(float(std::rand() % 3) / 10)
                .SetLoops(1 + std::rand() % 3, TweenLoop(std::rand() % 2))
                .SetEase(Ease(std::rand() % 36))
                .OnKill([&] { killed++; });
            if (std::rand() % 2) tween.OnStep(act).OnComplete(act);
            return tween;
        };
        // Has to be filled before the first call of make, which hands it to the tweens.
        act = [&] {
            // New tweens bring new handlers that act again. Without this limit a round might never
            // run out of tweens.
            if (++actions > 60) return;
            // A copy, because a handler run by Kill or Complete can add to the vector and move its
            // elements.
            Tween any = tweens[std::size_t(std::rand()) % tweens.size()];
            switch (std::rand() % 5) {
                case 0:
                    any.Kill();
                    break;
                case 1:
                    any.Complete();
                    break;
                case 2:
                    tweens.push_back(make(make, 2));
            }
        };
        for (int i = 0; i < 5; i++) tweens.push_back(make(make, 3));
        // The limit turns a tween that never ends into a failed check below instead of a hang.
        for (int i = 0; i < 3000 && Tweens::Count(); i++) Update(0.15f);
        EXPECT_EQ(Tweens::Count(), 0) << seed;
        // Parts inside sequences are counted too. A death told twice would show here as well as
        // one left out.
        EXPECT_EQ(made, killed) << seed;
    }
}

}  // namespace
}  // namespace Engine
