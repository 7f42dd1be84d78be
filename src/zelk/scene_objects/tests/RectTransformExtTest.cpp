#include "zelk/scene_objects/RectTransformExt.h"

#include "engine/base/Text.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

class RectTransformExtTest : public FrameFixture {
protected:
    static Ref<RectTransform> Make(const Ref<Transform>& parent, Vector2 position, Vector2 size) {
        auto rect = SceneObject::CreateRect("Rect", parent)->TryGetComponent<RectTransform>();
        rect->SetAnchoredPosition(position);
        rect->SetSizeDelta(size);
        return rect;
    }
    /// 200 by 100 around the origin, and in it something at a corner.
    Ref<RectTransform> panel = Make(nullptr, {0, 0}, {200, 100});
    Ref<RectTransform> corner = Make(panel, {80, 40}, {40, 20});
};

TEST_F(RectTransformExtTest, CornersArePutInPlace) {
    corner->SetPivot({0.25f, 1});
    SetLeftBottomPosition(corner, {1, 2});
    EXPECT_EQ(GetBounds(corner), Bounds::FromCorners({1, 2, 0}, {41, 22, 0}));
    SetLeftTopPosition(corner, {1, 2});
    EXPECT_EQ(GetBounds(corner), Bounds::FromCorners({1, -18, 0}, {41, 2, 0}));
    SetRightBottomPosition(corner, {1, 2});
    EXPECT_EQ(GetBounds(corner), Bounds::FromCorners({-39, 2, 0}, {1, 22, 0}));
    SetRightTopPosition(corner, {1, 2});
    EXPECT_EQ(GetBounds(corner), Bounds::FromCorners({-39, -18, 0}, {1, 2, 0}));
    EXPECT_EQ(GetLeftTopAndRightBottom(corner), (Vector4{-10, -20, 30, 0}));
    SetWidth(corner, 80);
    SetHeight(corner, 40);
    EXPECT_EQ(corner->Size(), (Vector2{80, 40}));
    EXPECT_EQ(GetBounds(corner).Max().y, 2);
}

TEST_F(RectTransformExtTest, ALayoutIsPutBack) {
    RectTransformState state = RectTransformState::From(corner);
    SetPivotAndAnchors(corner, {1, 0});
    corner->SetLocalScale({2, 2, 2});
    corner->SetLocalPosition({3, 4, 5});
    corner->SetSizeDelta({1, 1});
    state.To(corner);
    EXPECT_EQ(GetBounds(corner), Bounds::FromCorners({60, 30, 0}, {100, 50, 0}));
    EXPECT_EQ(corner->LocalPosition().z, 0);
}

TEST_F(RectTransformExtTest, TellsWhatLiesInIt) {
    EXPECT_TRUE(Contains(panel, corner));
    EXPECT_FALSE(Contains(corner, panel));
    EXPECT_TRUE(Contains(corner, {90, 45}, nullptr));
    EXPECT_FALSE(Contains(corner, {50, 45}, nullptr));
}

TEST_F(RectTransformExtTest, FitsAroundItsChildrenAndLeavesThemInPlace) {
    Ref<RectTransform> stretched = Make(panel, {0, 0}, {-100, -50});
    stretched->SetAnchorMin({0, 0});
    stretched->SetAnchorMax({1, 1});
    stretched->SetAnchoredPosition({-10, 0});
    Make(corner, {30, 0}, {10, 10});
    Ref<Transform> marker = SceneObject::Create("Marker", panel)->GetTransform();
    marker->SetSiblingIndex(0);
    marker->SetLocalPosition({7, 8, 9});
    panel->SetLocalScale({2, 2, 1});
    Bounds places[] = {GetBounds(corner), GetBounds(stretched)};
    EXPECT_EQ(places[1], Bounds::FromCorners({-120, -50, 0}, {80, 50, 0}));

    FitToChildren(panel);
    EXPECT_EQ(GetBounds(panel), Bounds::FromCorners({-120, -50, 0}, {230, 100, 0}));
    EXPECT_EQ(GetBounds(corner), places[0]);
    EXPECT_EQ(GetBounds(stretched), places[1]);

    FitToFirstChild(panel);
    EXPECT_EQ(GetBounds(panel), places[0]);
    EXPECT_EQ(GetBounds(corner), places[0]);
    EXPECT_EQ(GetBounds(stretched), places[1]);
    EXPECT_TRUE(AreClose(marker->Position(), {14, 16, 9}));

    Bounds alone = GetBounds(stretched);
    FitToChildren(stretched);
    FitToFirstChild(stretched);
    EXPECT_EQ(GetBounds(stretched), alone);
}

TEST_F(RectTransformExtTest, FitsAroundItsChildrenAlsoWhenItIsMirrored) {
    panel->SetPivot({0.25f, 1});
    for (Vector3 scale : {Vector3{-2, 1, 1}, {1, -2, 1}, {-1, -1, 1}}) {
        SCOPED_TRACE(scale.x);
        panel->SetLocalScale(scale);
        Bounds place = GetBounds(corner);
        FitToChildren(panel);
        EXPECT_GT(panel->Size().x, 0);
        EXPECT_GT(panel->Size().y, 0);
        for (const Bounds& now : {GetBounds(panel), GetBounds(corner)}) {
            EXPECT_TRUE(AreClose(now.Min(), place.Min()));
            EXPECT_TRUE(AreClose(now.Max(), place.Max()));
        }
    }
}

TEST_F(RectTransformExtTest, ItsPlaceBecomesAShareOfItsParent) {
    FitAnchor(corner);
    EXPECT_TRUE(AreClose(corner->AnchorMin(), {0.8f, 0.8f}));
    EXPECT_TRUE(AreClose(corner->AnchorMax(), {1, 1}));
    EXPECT_TRUE(AreClose(corner->Size(), {40, 20}));
    panel->SetSizeDelta({400, 100});
    EXPECT_TRUE(AreClose(corner->Size(), {80, 20}));
}

TEST_F(RectTransformExtTest, ItStaysWhereItIsWhateverIsScaledOrTurned) {
    panel->SetPivot({0, 1});
    corner->SetPivot({0.25f, 1});
    for (Vector3 ofPanel : {Vector3{1, 1, 1}, {-2, 3, 1}, {0, 1, 1}})
        for (Vector3 own : {Vector3{0.5f, 2, 1}, {-1, 1, 1}, {0, 0, 0}})
            for (float angle : {0.f, 30.f}) {
                SCOPED_TRACE(Format("{0} {1} {2}", ofPanel.x, own.x, angle));
                panel->SetLocalScale(ofPanel);
                corner->SetLocalScale(own);
                corner->SetLocalRotation(Quaternion::Euler({0, 0, angle}));
                corner->SetAnchorMin({0.5f, 0.5f});
                corner->SetAnchorMax({0.5f, 0.5f});
                corner->SetSizeDelta({40, 20});
                corner->SetAnchoredPosition({30, 10});
                Vector3 place = corner->LocalPosition();
                FitAnchor(corner);
                EXPECT_EQ(corner->SizeDelta(), Vector2());
                EXPECT_TRUE(AreClose(corner->Size(), {40, 20}));
                EXPECT_TRUE(AreClose(corner->LocalPosition(), place));
            }
}

TEST_F(RectTransformExtTest, NothingIsFittedWhileItIsScaledToNothing) {
    Ref<RectTransform> below = Make(corner, {3, 4}, {5, 6});
    auto before = RectTransformState::From(corner);
    panel->SetLocalScale({1, 0, 1});
    FitToChildren(corner);
    FitToFirstChild(corner);
    panel->SetLocalScale({1, 1, 1});
    EXPECT_EQ(corner->AnchorMin(), before.anchorMin);
    EXPECT_EQ(corner->AnchorMax(), before.anchorMax);
    EXPECT_EQ(corner->SizeDelta(), before.sizeDelta);
    EXPECT_EQ(below->Size(), Vector2(5, 6));
    EXPECT_TRUE(AreClose(below->AnchoredPosition(), {3, 4}));
}

TEST_F(RectTransformExtTest, KnowsWhereItIsOnTheScreen) {
    EXPECT_EQ(GetCanvasScale(panel), 1);
    Ref<SceneObject> canvasObject = SceneObject::CreateRect("Canvas");
    auto canvas = canvasObject->AddComponent<Canvas>();
    auto scaler = canvasObject->AddComponent<CanvasScaler>();
    scaler->mode = CanvasScaler::Mode::Constant;
    scaler->factor = 2;
    Step();
    panel->SetParent(canvasObject->GetTransform(), false);
    EXPECT_EQ(GetCanvasScale(panel), 2);
    MinMax onScreen = GetScreenRange(panel);
    EXPECT_TRUE(AreClose(onScreen.max - onScreen.min, {400, 200}));

    // The same through a camera.
    auto camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(camera);
    Step();
    MinMax seen = GetScreenRange(panel);
    EXPECT_NEAR(seen.min.x, onScreen.min.x, 0.1f);
    EXPECT_NEAR(seen.max.y, onScreen.max.y, 0.1f);
    Vector3 corners[4];
    corner->WorldCorners(corners);
    MinMax inPanel = GetScreenRange(camera, panel, corners);
    EXPECT_NEAR(inPanel.min.x, 60, 0.1f);
    EXPECT_NEAR(inPanel.max.y, 50, 0.1f);
}

}  // namespace
}  // namespace Zelk
