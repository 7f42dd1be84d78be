/*
 * Checks how the interface's layers are stacked, fitted to the screen and hidden. Scenes come from
 * a short text given to Read or from AddUI. Where layout or fading needs time, a test steps frames
 * before it compares sizes, screen areas or the colours of pixels. Tests that need a certain
 * screen or dpi put a RecordingDevice from their own stack in place of the device, and call
 * Device::Replace(nullptr) at their end, before that object is gone.
 */
#include "engine/device/RecordingDevice.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/layers/CanvasManagers.h"
#include "zelk/ui/layers/CanvasScaleAdjuster.h"
#include "zelk/ui/layers/RectTransformSizeSetter.h"
#include "zelk/ui/layers/SafeAreaStyles.h"
#include "zelk/ui/layers/UIScreenOverlayHiddenManager.h"
#include "zelk/ui/layers/UISortOrderUpPlusOne.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class LayersTest : public LibraryUiTest {
protected:
    // Direct children only, in sibling order, since that order is what the stacking test compares.
    static std::vector<std::string> NamesBelow(const Ref<SceneObject>& object) {
        std::vector<std::string> names;
        for (const Ref<SceneObject>& child : ChildrenListPool(object)) names.push_back(child->Name());
        return names;
    }
};

TEST_F(LayersTest, ChildrenLieByPriority) {
    using Layer = TopLevelCanvasManager;
    using Match = Layer::MatchParent;
    auto add = [](const char* name, Match match, TopLevelPriority priority) {
        return Layer::AddUI<RectTransform>(name, match, priority)->GetSceneObject();
    };
    // Added out of order on purpose: the place comes from the priority, not from the time of
    // adding. Within one priority the newer child goes in front of the older, as the two tips
    // show. The two marks with MatchSafeAreaParentChild share one child named after their
    // priority, and in there they keep the order of adding.
    add("Effect", Match::None, TopLevelPriority::TouchEffect);
    add("Tip", Match::MatchParent, TopLevelPriority::Tips);
    add("Mark", Match::MatchSafeAreaParentChild, TopLevelPriority::ProgressMark);
    Ref<SceneObject> second = add("Second", Match::MatchSafeAreaParentChild, TopLevelPriority::ProgressMark);
    add("Newer tip", Match::None, TopLevelPriority::Tips);
    EXPECT_THAT(NamesBelow(Layer::Instance()->GetSceneObject()),
                ElementsAre("Newer tip", "Tip", "ProgressMark", "Effect"));
    EXPECT_THAT(NamesBelow(Parent(second)), ElementsAre("Mark", "Second"));

    struct Case {
        int order, sortingOrder;
    };
    // Orders from zero count down from the top, 32767 - 300 = 32467. Negative ones count up from
    // the bottom, -32768 + 100 = -32668.
    for (auto [order, sortingOrder] : {Case{0, 32767}, {300, 32467}, {-100, -32668}, {-10, -32758}})
        EXPECT_EQ(CanvasLayer::SortingOrderOf(order), sortingOrder);
}

TEST_F(LayersTest, WhatHasNoRectangleGetsOne) {
    Ref<SceneObject> inside;
    Ref<RectTransform> rect = TopLevelCanvasManager::AddUI<RectTransform>(
        "Tip", CanvasLayer::MatchParent::MatchParent, TopLevelPriority::Tips, [&] {
            // Neither this object nor the place of its child has a rectangle yet when MatchParent
            // is called on the child. Both must still be as large as the layer once AddUI has
            // given the outer one its RectTransform.
            Ref<SceneObject> plain = SceneObject::Create("Plain");
            inside = SceneObject::CreateRect("Inside", plain->GetTransform());
            Zelk::MatchParent(inside->TryGetComponent<RectTransform>());
            return plain;
        });
    Vector2 layer = TopLevelCanvasManager::Instance()->GetCanvas()->GetRect().Size();
    EXPECT_EQ(rect->Size(), layer);
    EXPECT_EQ(inside->GetComponent<RectTransform>().Size(), layer);
    EXPECT_EQ(rect->GetSceneObject()->Components().size(), 2) << "it, and its priority";
    DestroyNow(rect->GetSceneObject());
    EXPECT_FALSE(inside);
}

TEST_F(LayersTest, TheUIKeepsToTheSafeArea) {
    RecordingDevice device;
    device.screenSize = {480, 216};
    device.safeArea = {80, 16, 384, 200};
    Device::Replace(&device);
    Read(R"(
UI:
  +Canvas:
  Content: {rect: fill, +MatchParentBoundSafeAreaStyle: }
  Header: {rect: fill, +MatchParentBoundSafeAreaHeaderBGStyle: }
  Footer: {rect: fill, +MatchParentBoundSafeAreaFooterBGStyle: }
)");
    Step(2);
    auto areaOf = [](const char* name) { return Find(name)->GetComponent<UiComponent>().ScreenArea(); };
    // At most 16:9, in the middle of what is free.
    Rect content = areaOf("Content");
    // The free area is 384 x 200. At 16:9 a height of 200 allows a width of 355.6, and the 28.4
    // left over are halved: 80 + 14.2 = 94.2.
    EXPECT_NEAR(content.x, 94.2f, 0.1f);
    EXPECT_NEAR(content.width, 355.6f, 0.1f);
    EXPECT_NEAR(content.y, 16, 0.1f);
    EXPECT_NEAR(content.Max().y, 216, 0.1f);
    // Backgrounds go on to the end of the screen.
    EXPECT_LT(areaOf("Footer").y, 0);
    EXPECT_GE(areaOf("Header").Max().y, 215.9f);

    // An empty safe area counts as the whole screen, so the height is 216 and the width 216 * 16 /
    // 9 = 384.
    device.safeArea = {};
    Step(2);
    EXPECT_NEAR(areaOf("Content").y, 0, 0.1f);
    EXPECT_NEAR(areaOf("Content").width, 384, 0.1f);
    Device::Replace(nullptr);
}

TEST_F(LayersTest, ThingsAreAsLargeAsOnPaperWithinLimits) {
    RecordingDevice device;
    device.screenSize = {1080, 2000};
    device.dpi = 440;
    Device::Replace(&device);
    Read("UI: {+Canvas: , +CanvasScaler: {mode: Constant}, +CanvasScaleAdjuster: }");
    Step(2);
    Ref<CanvasScaler> scaler = Scenes::TryFindFirst<CanvasScaler>();
    // By dpi alone the factor would be 440 / 2.54 / 80 = 2.165, so here a limit holds it down.
    // With 200 dpi below, it is 0.984 and within the limits.
    EXPECT_NEAR(scaler->factor, 2.052f, 1e-3f);
    device.dpi = 200;
    // The screen's size changes together with the dpi. A change of dpi alone is not covered here.
    device.screenSize.width = 1081;
    Step(2);
    EXPECT_NEAR(scaler->factor, 200 / 2.54f / 80, 1e-3f);
    Device::Replace(nullptr);
}

TEST_F(LayersTest, SomeThingsHaveTheSameSizeOnEveryScreen) {
    RecordingDevice device;
    device.dpi = 254;  // A hundred pixels to a centimetre.
    Device::Replace(&device);
    Read(R"(
UI:
  +Canvas:
  +CanvasScaler: {referenceSize: [96, 54]}
  Coin: {+RectTransformSizeSetter: {sizeDelta: [1, 0.5]}}
)");
    for (int scale : {1, 2, 4}) {
        SetScreen(96 * scale, 54 * scale);
        Step();
        // The setter's size is in centimetres, so the coin takes 100 x 50 pixels. The canvas is
        // scaled by screen over reference size, and its units shrink by as much: 25 x 12.5 at
        // scale 4. Powers of two keep the division exact, which EXPECT_EQ needs.
        EXPECT_EQ(Get<RectTransformSizeSetter>("Coin").GetRect().SizeDelta(),
                  (Vector2{100, 50} / float(scale)));
    }
    Device::Replace(nullptr);
}

TEST_F(LayersTest, HidesWhatLiesOnTheScreen) {
    Read(R"(
Low: {+Canvas: {order: 10}, Picture: {rect: bottom-left 0 0 60 108, +Picture: , +Button: }}
High: {+Canvas: {order: 20}, Picture: {rect: bottom-left 60 0 60 108, +Picture: }}
Exempt: {+Canvas: {order: 5}, +NoUIScreenOverlayHidden: , Picture: {rect: bottom-left 120 0 60 108, +Picture: }}
)");
    // One character for each of Low, High and Exempt, read in the middle of its picture: 1 is
    // fully seen, 0 is gone, - is in between. Each call also plays a frame, so asking moves a fade
    // on.
    auto seen = [this] {
        Step();
        std::string letters;
        for (int x : {30, 90, 150}) letters += Shown(x, 50).r > 250 ? '1' : Shown(x, 50).r < 5 ? '0' : '-';
        return letters;
    };
    const Ref<UIScreenOverlayHiddenManager>& manager = UIScreenOverlayHiddenManager::Instance();
    EXPECT_EQ(seen(), "111");
    // Hides canvases up to the given order, here both 10 and 20. Exempt has a lower order still,
    // but its component keeps it in view.
    auto all = manager->Register(32767, true);
    EXPECT_EQ(seen(), "--1");
    StepSeconds(0.2);
    EXPECT_EQ(seen(), "001");
    Ref<Button> button = Scenes::TryFindFirst<Button>();
    EXPECT_FALSE(button && button->IsEnabled());

    // Registered before the other one is disposed, so that Low is held hidden without a break
    // while High, with order 20, comes back.
    auto low = manager->Register(10, true);
    all->Dispose();
    StepSeconds(0.3);
    EXPECT_EQ(seen(), "011");
    low->Dispose();
    StepSeconds(0.3);
    EXPECT_EQ(seen(), "111");
    EXPECT_TRUE(Scenes::TryFindFirst<Button>()->IsEnabled());

    all = manager->Register(32767, true);
    // Skips the fade: one frame later the pictures are gone, where the first registration had them
    // half seen.
    manager->UpdateHide(true);
    EXPECT_EQ(seen(), "001");
}

TEST_F(LayersTest, OneThingLiesAboveItsCanvas) {
    // Plain comes after Box and would cover it. Green at the shared pixel therefore proves that
    // Lifted was raised, and red after Revert that it went back.
    Read(R"(
UI:
  +Canvas: {order: 7}
  Box: {rect: fill, +Canvas: , Lifted: {rect: fill, +Picture: {color: "#00FF00"}, +UISortOrderUpPlusOne: }}
  Plain: {rect: fill, +Picture: {color: "#FF0000"}}
)");
    Step(2);
    EXPECT_EQ(Shown(50, 50), Color32(0, 255, 0));
    Get<UISortOrderUpPlusOne>("Box/Lifted").Revert();
    Step();
    EXPECT_EQ(Shown(50, 50), Color32(255, 0, 0));
}

}  // namespace
}  // namespace Zelk
