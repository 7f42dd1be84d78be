#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/back/EdgeSlideDetector.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

/// Writes down what it hears of slides, and where they began.
class SlideDiary final : public Component, public IEdgeSlideDetectable {
public:
    static const Type<SlideDiary> type;
    void OnBeginSliding(Kind kind, Kind2 height) override {
        text += kind == EdgeSlideDetector::LeftToRight ? "left" : "right";
        text += height == EdgeSlideDetector::Top ? " top" : height == EdgeSlideDetector::Bottom ? " low" : "";
    }
    void OnSliding(Kind, Kind2, float rate) override {
        least = std::min(least, rate);
        if (rate > enough) EdgeSlideDetector::Instance()->Execute();
    }
    void OnSubmitSliding(Kind, Kind2) override { text += " yes"; }
    void OnEndSliding(Kind, Kind2) override { text += " end"; }
    void OnCancelSliding(Kind, Kind2) override { text += " no"; }

    std::string text;
    float enough = 2, least = 0;
};
const Type<SlideDiary> SlideDiary::type{"Zelk::Test::SlideDiary", Component::type};

class EdgeSlideTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        diary = SceneObject::Create("SlideDiary")->AddComponent<SlideDiary>();
        Detector::Instance()->Register(Detector::AnyEdge, Detector::AnyHeight, diary, 0, true);
        Step(2);
    }
    std::string Slide(Vector2 from, Vector2 to, int frames) {
        Do(InputPlayer::Drag(from, to, frames));
        StepSeconds(0.5);
        return std::exchange(diary->text, "");
    }

    using Detector = EdgeSlideDetector;
    Ref<SlideDiary> diary;
};

TEST_F(EdgeSlideTest, CountsBeyondTheMiddleOrWhenItIsQuick) {
    EXPECT_EQ(Slide({2, 54}, {120, 54}, 60), "left yes end");
    EXPECT_EQ(Slide({2, 54}, {42, 54}, 80), "left no");
    EXPECT_EQ(Slide({2, 54}, {42, 54}, 4), "left yes end");
    EXPECT_EQ(Slide({3, 54}, {-30, 54}, 20), "left no");
    EXPECT_EQ(diary->least, 0) << "beyond the edge";
    EXPECT_EQ(Slide({190, 10}, {60, 10}, 60), "right low yes end");
    EXPECT_EQ(Slide({20, 54}, {190, 54}, 20), "");
    // The handler may decide sooner.
    diary->enough = 0.1f;
    EXPECT_EQ(Slide({2, 100}, {42, 100}, 80), "left top yes end");
}

TEST_F(EdgeSlideTest, AFingerThatHasRestedWasNotQuick) {
    for (const char* event : {"down 2 54", "move 20 54", "move 40 54"}) {
        Input::Send(InputEvent::FromText("touch 0 " + std::string(event)));
        Step();
    }
    StepSeconds(1);
    Input::Send(InputEvent::FromText("touch 0 up 40 54"));
    StepSeconds(0.5);
    EXPECT_EQ(diary->text, "left no");
}

TEST_F(EdgeSlideTest, OthersCanKeepSlidesAway) {
    auto stop = Detector::Instance()->Register(Detector::LeftToRight, Detector::Top, nullptr, 1, true);
    EXPECT_EQ(Slide({2, 100}, {120, 100}, 20), "");
    EXPECT_EQ(Slide({2, 54}, {120, 54}, 20), "left yes end");
    stop->Dispose();
    EXPECT_EQ(Slide({2, 100}, {120, 100}, 20), "left top yes end");
}

TEST_F(EdgeSlideTest, ATapAtTheEdgeGoesOnToWhatIsThere) {
    Read("UI: {+Canvas: , Key: {rect: bottom-left 0 0 30 30, +Picture: , +Button: }}");
    int clicks = 0;
    Get<Button>("Key").OnClick().Subscribe(Find("Key"), [&] { clicks++; });
    Step();
    Tap(Vector2{2, 10});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(diary->text, "");
    // Fingers wobble.
    EXPECT_EQ(Slide({2, 5}, {4, 25}, 3), "left low no");
    EXPECT_EQ(clicks, 2);
    // Also where no slide can begin.
    auto stop = Detector::Instance()->Register(Detector::AnyEdge, Detector::AnyHeight, nullptr, 1, true);
    EXPECT_EQ(Slide({2, 5}, {4, 25}, 3), "");
    EXPECT_EQ(clicks, 3);
    // What ends elsewhere is no tap.
    Slide({2, 50}, {4, 25}, 3);
    EXPECT_EQ(clicks, 3);
    // Quick ones on both sides of the strip's end are for the same key.
    for (float x : {8.f, 11.f, 8.f}) Tap(Vector2{x, 10});
    EXPECT_EQ(clicks, 6);
}

TEST_F(EdgeSlideTest, NothingIsTappedAfterASlideOrByAFingerThatIsTakenAway) {
    Read("UI: {+Canvas: , Key: {rect: bottom-left 0 0 30 30, +Picture: , +Button: }}");
    int clicks = 0;
    Get<Button>("Key").OnClick().Subscribe(Find("Key"), [&] { clicks++; });
    auto touch = [&](const std::vector<std::string>& events) {
        for (const std::string& event : events) {
            Input::Send(InputEvent::FromText("touch 0 " + event));
            Step();
        }
        StepSeconds(0.5);
        return std::exchange(diary->text, "");
    };
    EXPECT_EQ(touch({"down 2 5", "move 3 15", "move 4 25", "cancel"}), "left low no");
    EXPECT_EQ(touch({"down 2 5", "move 30 5", "move 60 5", "cancel"}), "left low no");
    EXPECT_EQ(touch({"down 2 5", "move 60 5", "move 120 5"}), "left low yes end");
    EXPECT_EQ(touch({"move 2 5", "up 2 5"}), "");
    EXPECT_EQ(clicks, 0);
}

}  // namespace
}  // namespace Zelk
