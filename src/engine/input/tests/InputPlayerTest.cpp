/*
 * Checks input that is played by tasks, be it single gestures, written sequences or recordings.
 * Watch drives each task frame by frame and turns what Input shows into one string per frame, so a
 * test compares a whole performance with a list. The last test closes the circle: it records
 * random input to a file, resets Input, plays the file and expects the same strings.
 */
#include "engine/input/InputPlayer.h"

#include <filesystem>
#include <random>

#include "engine/base/Errors.h"
#include "engine/input/Gamepad.h"
#include "engine/input/InputRecorder.h"
#include "engine/input/tests/InputFixture.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class InputPlayerTest : public InputFixture {
protected:
    /// What each frame shows until the task is over, without the frames in which nothing is.
    std::vector<std::string> Watch(Task<> task) {
        std::vector<std::string> frames;
        while (!task.IsDone()) {
            // The step comes before the look, so the frame in which the task finishes is still
            // written down.
            Step();
            std::string frame;
            for (const std::string& touch : Show(Input::Touches())) frame += touch + "; ";
            for (const auto& [name, key] : enumerationNames<Key>.names)
                if (Input::IsHeld(key)) frame += std::string(name) + "; ";
            if (const auto& pad = Input::CurrentGamepad()) {
                for (const auto& [name, button] : enumerationNames<GamepadButton>.names)
                    if (pad->IsHeld(button)) frame += "pad " + std::string(name) + "; ";
                // Of the stick, a push to the right alone leaves a text; other directions would go
                // unseen here.
                if (pad->LeftStick().x > 0) frame += "pad right; ";
            }
            // Cuts off the last "; ".
            if (!frame.empty()) frames.push_back(frame.substr(0, frame.size() - 2));
        }
        return frames;
    }

    // The base class is built first, so device can already be asked for its folder.
    std::string file = device.TemporaryFolder() + "/input.txt";
};

TEST_F(InputPlayerTest, ActsLikeAPlayer) {
    EXPECT_THAT(Watch(InputPlayer::Tap({10, 20})), ElementsAre("0 Began 10,20", "0 Ended 10,20"));
    // Two moves cover the way in halves, 50,25 and 100,50. The release is a frame of its own at
    // the same place, which makes four frames.
    EXPECT_THAT(Watch(InputPlayer::Drag({0, 0}, {100, 50}, 2)),
                ElementsAre("0 Began 0,0", "0 Moved 50,25", "0 Moved 100,50", "0 Ended 100,50"));
    EXPECT_THAT(Watch(InputPlayer::Press(Key::Escape, 2)), ElementsAre("Escape", "Escape"));
    EXPECT_THAT(Watch(InputPlayer::Press(GamepadButton::A)), ElementsAre("pad A"));
    EXPECT_THAT(Watch(InputPlayer::MoveLeftStick({1, 0}, 3)),
                ElementsAre("pad right", "pad right", "pad right"));
}

TEST_F(InputPlayerTest, SeveralFingersWorkAtOnce) {
    std::vector<Task<>> both;
    both.push_back(InputPlayer::Drag({0, 0}, {10, 0}, 1));
    both.push_back(InputPlayer::Tap({50, 50}));
    // Both start in the same frame and get different fingers. The tap is over after two frames,
    // and the drag ends alone in the third.
    EXPECT_THAT(Watch(WhenAll(std::move(both))),
                ElementsAre("0 Began 0,0; 1 Began 50,50", "0 Moved 10,0; 1 Ended 50,50", "0 Ended 10,0"));
}

TEST_F(InputPlayerTest, LetsGoWhenItIsCancelled) {
    CancellationSource source;
    // A thousand frames would be 20 s, so the key can come up this early only through the
    // cancellation.
    StartTaskEndingWith(source.Token(), [] { return InputPlayer::Press(Key::W, 1000); });
    Step();
    EXPECT_TRUE(Input::IsHeld(Key::W));
    source.Cancel();
    Step(2);
    EXPECT_FALSE(Input::IsHeld(Key::W));
}

TEST_F(InputPlayerTest, PlaysASequenceThatSomebodyWrote) {
    // Mixes both kinds of line ending, a comment, an empty line and a last line without an end. W
    // is held through "wait 2" and so shows in two frames.
    EXPECT_THAT(Watch(InputPlayer::Play("# Everything there is.\r\n"
                                        "tap 1 2\n"
                                        "\n"
                                        "drag 5 5 9 9 1\n"
                                        "press Escape 2\n"
                                        "press Gamepad/B\n"
                                        "stick left 1 0 1\n"
                                        "key W down\n"
                                        "wait 2\n"
                                        "key W up")),
                ElementsAre("0 Began 1,2", "0 Ended 1,2", "0 Began 5,5", "0 Moved 9,9", "0 Ended 9,9",
                            "Escape", "Escape", "pad B", "pad right", "W", "W"));
}

TEST_F(InputPlayerTest, RefusesASequenceWithAMistakeBeforeItPlaysAnything) {
    for (const char* mistake :
         {"tap 1", "tap here 2", "press Anykey", "press A long", "wait", "stick up 1 0 5", "jump"}) {
        std::string problem;
        // The coroutine reaches problem and mistake through this closure, which therefore needs a
        // name and must live until Watch has finished the task.
        auto play = [&]() -> Task<> {
            try {
                // The first line is right and the mistake stands in the second, hence ":2:" below.
                // No touch may appear from the tap, since the whole text has to be read before
                // playing.
                co_await InputPlayer::Play(std::string("tap 1 2\n") + mistake, "Menu.txt");
            } catch (const FormatError& error) {
                problem = error.what();
            }
        };
        EXPECT_TRUE(Watch(play()).empty());
        EXPECT_THAT(problem, HasSubstr("Menu.txt:2: '" + std::string(mistake))) << mistake;
    }
}

/// Input by chance, with all that can overlap; also what began before the recording.
TEST_F(InputPlayerTest, ARecordingPlaysFrameByFrameAsItWas) {
    // A fixed seed gives the same input in each run. The remainder is taken by hand because the
    // standard's distributions may differ between libraries.
    std::mt19937 random(7);
    auto chance = [&](int n) { return int(random() % unsigned(n)); };
    auto sendSomething = [&] {
        std::string finger = "touch " + std::to_string(chance(2));
        std::string place = " " + std::to_string(chance(1000)) + " " + std::to_string(chance(500));
        std::string lines[] = {
            finger + " down" + place, finger + " move" + place, finger + " up" + place, "mouse move" + place,
            "mouse Left down",        "mouse Left up",          "key W down",           "key W up",
            "gamepad 0 A down",       "gamepad 0 A up",         "gamepad 0 LeftX 0.8",  "gamepad 0 LeftX 0"};
        Input::Send(InputEvent::FromText(lines[chance(12)]));
    };
    auto playGame = [&]() -> Task<> {
        for (int i = 0; i < 300; i++) {
            // Up to three events fall into one frame, then one to three frames pass, so presses
            // and releases can also share a frame.
            for (int n = chance(4); n > 0; n--) sendSomething();
            co_await WaitFrames(1 + chance(3));
        }
        Send({"release all"});
        co_await WaitFrames(3);
    };
    // Sent before the recorder exists, so the recording has to tell of the pad and the held key by
    // itself.
    Send({"gamepad 0 connect My Pad", "key A down"});
    Step();
    std::vector<std::string> original;
    {
        // The inner block ends the recorder before the file is played.
        InputRecorder recorder(file);
        original = Watch(playGame());
    }
    // Key A is held until "release all", so each frame before that shows something. This keeps the
    // comparison below from passing on empty lists.
    ASSERT_GT(original.size(), 300u);
    Input::Reset();
    std::vector<std::string> played = Watch(InputPlayer::PlayFile(file));
    // A frame of its own for what was held at the beginning.
    ASSERT_FALSE(played.empty());
    EXPECT_EQ(played.front(), "A");
    // The recording first restores what was held, in a frame the original list does not have.
    played.erase(played.begin());
    EXPECT_EQ(played, original);
}

}  // namespace
}  // namespace Engine
