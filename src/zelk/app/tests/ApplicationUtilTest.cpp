/*
 * Writes down the moments of a frame and of the program's end as words in one list, and compares
 * their order. Subscribers, a component and a singleton all add to that list. Each test therefore
 * depends on it being empty at the start, and on nothing else writing to it.
 */
#include "zelk/app/program/ApplicationUtil.h"

#include "engine/device/Application.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

std::vector<std::string> events;

/// A component that has no execution order, and a manager that wants to hear of the end.
class Worker : public Component {
public:
    static const Type<Worker> type;

private:
    void OnUpdate() override { events.push_back("worker"); }
};
const Type<Worker> Worker::type{"Worker", Component::type, {}, {.order = -5}};

class Archive : public Object {
public:
    static const Type<Archive> type;
    Archive() {
        ApplicationUtil::OnApplicationQuit().Subscribe(this, [] { events.push_back("archive quits"); });
    }
};
const Type<Archive> Archive::type{"Archive", Object::type};

class ApplicationUtilTest : public FrameFixture {
protected:
    ApplicationUtilTest() { events.clear(); }
};

TEST_F(ApplicationUtilTest, TellsTheMomentsOfAFrame) {
    auto note = [](const char* event) { return [event] { events.push_back(event); }; };
    Subscription subscriptions[] = {ApplicationUtil::OnUpdate().Subscribe([&] {
                                        events.push_back("update");
                                        // The third entry of the first frame is "update", after
                                        // "early" and "worker", so the request is made there. The
                                        // first list must lack "next": a call asked for during an
                                        // update waits for the following one.
                                        if (events.size() == 3) ApplicationUtil::NextUpdate(note("next"));
                                    }),
                                    ApplicationUtil::OnEarlyUpdate().Subscribe(note("early")),
                                    ApplicationUtil::OnGUI().Subscribe(note("gui")),
                                    ApplicationUtil::OnEndOfFrame().Subscribe(note("end"))};
    SceneObject::Create("Worker")->AddComponent<Worker>();
    ApplicationUtil::Initialize();
    // A second call must not connect anything twice, or words would be doubled in the lists below.
    ApplicationUtil::Initialize();
    Step();
    // The exchange also empties the list, so the count of three starts afresh in the next frame.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("early", "worker", "update", "gui", "end"));
    Step();
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("early", "worker", "update", "next", "gui", "end"));
}

TEST_F(ApplicationUtilTest, ManagersHearOfTheEndBeforeTheyAreReleased) {
    ApplicationUtil::Start();
    ApplicationUtil::Start();
    Subscription asked = ApplicationUtil::OnApplicationPreQuit().Subscribe([] { events.push_back("save"); });
    SingletonUtil::Require<Archive>();
    Application::RequestQuit();
    Step();
    Application::Quit();
    Application::Quit();
    // One "archive quits" for two calls of Quit: the archive is still alive when the end is told,
    // is released after that, and the second call tells nothing.
    EXPECT_THAT(events, ElementsAre("save", "archive quits"));
    EXPECT_FALSE(SingletonUtil::IsValid<Archive>());
}

}  // namespace
}  // namespace Zelk
