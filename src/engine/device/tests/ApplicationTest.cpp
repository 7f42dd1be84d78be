/*
 * Tests how the application quits, how it takes signals and the loss of the display, and how
 * components hear of pause and focus. Requests and signals are answered in a later
 * FrameLoop::Step, so the tests raise them, step, and then compare what was written into the
 * shared list of calls. Cases that end the process run in a child process through EXPECT_EXIT.
 */
#include "engine/device/Application.h"

#include <gmock/gmock.h>

#include <csignal>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

// Last, as its macros have everyday names.
#include <X11/Xlib.h>

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Global, so that components and subscribers write into one list and their order can be compared.
// The fixture empties it before each test.
std::vector<std::string> calls;

/// Writes down what it hears.
class Sleeper final : public Component {
public:
    static const Type<Sleeper> type;
    Ref<SceneObject> victim;
    bool fails = false;

protected:
    // Writes first, then destroys, then throws, so that one call can show that neither a vanished
    // object nor an exception keeps the others from hearing.
    void OnPause(bool isPaused) override {
        calls.push_back(GetSceneObject()->Name() + (isPaused ? " pauses" : " goes on"));
        if (victim) DestroyNow(victim);
        if (fails) throw InvalidOperationError("broken");
    }
    void OnFocus(bool hasFocus) override {
        calls.push_back(GetSceneObject()->Name() + (hasFocus ? " is looked at" : " is forgotten"));
    }
};
const Type<Sleeper> Sleeper::type{"Sleeper", Component::type};

class ApplicationTest : public testing::Test {
protected:
    ApplicationTest() {
        Clock::Replace(&clock);
        calls.clear();
    }
    // Application and FrameLoop are used through static functions, so what a test leaves in them
    // would meet the next one.
    ~ApplicationTest() override {
        Application::Reset();
        FrameLoop::Shutdown();
    }
    Ref<Sleeper> Make(const char* name) { return SceneObject::Create(name)->AddComponent<Sleeper>(); }

    ManualClock clock;
};

// A refused request is over: two steps ask only once. After an accepted one, a further request
// asks nobody, and quitting twice is told once.
TEST_F(ApplicationTest, QuitsWhenNobodyRefuses) {
    bool refuses = true;
    Subscription asked = Application::OnQuitRequest().Subscribe([&](QuitRequest* request) {
        calls.push_back("asked");
        if (refuses) request->Refuse();
    });
    Subscription quit = Application::OnQuit().Subscribe([] { calls.push_back("quit"); });
    Application::RequestQuit();
    EXPECT_THAT(calls, IsEmpty());
    FrameLoop::Step();
    FrameLoop::Step();
    EXPECT_THAT(calls, ElementsAre("asked"));
    EXPECT_FALSE(Application::IsQuitting());
    refuses = false;
    Application::RequestQuit();
    FrameLoop::Step();
    Application::RequestQuit();
    FrameLoop::Step();
    EXPECT_TRUE(Application::IsQuitting());
    Application::Quit();
    Application::Quit();
    EXPECT_THAT(calls, ElementsAre("asked", "asked", "quit"));
}

TEST_F(ApplicationTest, QuitsAfterSoManyFramesLikeOtherwise) {
    bool refuses = true;
    Subscription asked = Application::OnQuitRequest().Subscribe([&](QuitRequest* request) {
        // The exchange makes only the first answer a refusal. The new request is made while the
        // old one is still being answered and must not get lost.
        if (std::exchange(refuses, false)) request->Refuse(), Application::RequestQuit();
    });
    Application::RequestQuitAfter(3);
    int frames = 0;
    // The refusal costs the fourth frame. The limit of 10 ends the loop if the quit never comes.
    for (; !Application::IsQuitting() && frames < 10; frames++) FrameLoop::Step();
    EXPECT_EQ(frames, 4) << "one more for whoever has to save";
}

// The step after each signal answers it, so the next SIGTERM is a new request and not the second
// signal to a program that hangs.
TEST_F(ApplicationTest, ASignalIsARequestAndComesAgain) {
    Subscription asked = Application::OnQuitRequest().Subscribe([&](QuitRequest* request) {
        calls.push_back("asked");
        request->Refuse();
    });
    Application::QuitOnSignals();
    for (int signal : {SIGTERM, SIGTERM, SIGINT}) {
        std::raise(signal);
        FrameLoop::Step();
    }
    EXPECT_THAT(calls, ElementsAre("asked", "asked", "asked"));
}

TEST_F(ApplicationTest, ATerminalMayBeClosed) {
    Subscription asked = Application::OnQuitRequest().Subscribe([&](QuitRequest* request) {
        calls.push_back("asked");
        request->Refuse();
    });
    Application::QuitOnSignals();
    // Without QuitOnSignals, SIGPIPE would end the process. Here it must neither do that nor count
    // as a request.
    std::raise(SIGPIPE);
    FrameLoop::Step();
    EXPECT_THAT(calls, IsEmpty());
    // Unlike SIGTERM, a repeated SIGHUP before the next frame does not kill: three of them make
    // one request.
    for (int i = 0; i < 3; i++) std::raise(SIGHUP);
    FrameLoop::Step();
    EXPECT_THAT(calls, ElementsAre("asked"));

    std::signal(SIGHUP, SIG_IGN);  // As nohup does.
    // A SIGHUP that is already ignored has to stay so, hence the list still holds the single entry
    // from before.
    Application::QuitOnSignals();
    std::raise(SIGHUP);
    FrameLoop::Step();
    EXPECT_THAT(calls, ElementsAre("asked"));
}

// No frame runs between the two signals, so the first is never answered. The child must die of the
// signal itself, not leave with an exit code.
TEST_F(ApplicationTest, AProgramThatHangsEndsWithTheSecondSignal) {
    testing::FLAGS_gtest_death_test_style = "fast";
    EXPECT_EXIT(
        {
            Application::QuitOnSignals();
            std::raise(SIGTERM);
            std::raise(SIGTERM);
        },
        testing::KilledBySignal(SIGTERM), "");
}

TEST_F(ApplicationTest, WhoeverSavesInTheBackgroundDoesSoWhenTheDisplayGoes) {
    testing::FLAGS_gtest_death_test_style = "fast";
    EXPECT_EXIT(
        {
            Application::SetPaused(true);  // It may be minimised, and save something since then.
            Application::QuitOnSignals();
            XIOErrorHandler tell = XSetIOErrorHandler(nullptr);
            alignas(16) static char memory[1 << 16];  // Xlib notes there what comes after the error.
            auto* display = reinterpret_cast<Display*>(memory);
            Subscription saver = Application::OnPause().Subscribe([&](bool) {
                // This inner call has to return without telling the subscribers again: if it ended
                // the process, "saved" would be missing, and if it told them, it would not stand
                // there just once.
                tell(display);  // As saving may have to do with the display, too.
                std::fputs("saved", stderr);
            });
            tell(display);
        },
        testing::ExitedWithCode(1), "^saved$");
}

// The inactive, the disabled and the destroyed component stay silent, while a persistent object
// and one in another scene hear. The exception of the first goes to the log and does not stop the
// rest.
TEST_F(ApplicationTest, EveryActiveComponentHearsOfPauseAndFocus) {
    Ref<Sleeper> first = Make("first");
    Make("sleeping")->GetSceneObject()->SetActive(false);
    Make("disabled")->SetEnabled(false);
    Ref<Sleeper> doomed = Make("doomed");
    Make("kept")->GetSceneObject()->Persist();
    Scenes::Create("Another")->Take(Make("last")->GetSceneObject());
    // The first must be told before the doomed one, or "doomed pauses" would be in the list.
    first->victim = doomed->GetSceneObject();
    first->fails = true;

    std::string problem;
    Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
    Application::SetPaused(true);
    // The state does not change, so nobody is told again.
    Application::SetPaused(true);
    EXPECT_EQ(problem, "Sleeper.OnPause of 'first': broken");
    EXPECT_THAT(calls, testing::UnorderedElementsAre("first pauses", "last pauses", "kept pauses"));
    calls.clear();
    Application::SetFocus(false);
    EXPECT_THAT(
        calls, testing::UnorderedElementsAre("first is forgotten", "last is forgotten", "kept is forgotten"));
}

}  // namespace
}  // namespace Engine
