/*
 * Draws small scenes and compares single pixels, or whole frames, with what should be on top. A
 * test reads its scene from text, runs a frame with Step so that canvases are fitted, built and
 * drawn, and then looks at the result; after a change it needs another Step. The tests cover size,
 * order, groups, cameras and redrawing, and the last one compares pictures kept from earlier
 * frames with ones built anew after random changes.
 */
#include "engine/ui/Canvas.h"

#include <random>

#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

constexpr Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, nothing{0, 0, 0, 0};

/// Has guests as soon as there is another size.
class Host final : public UiComponent {
public:
    static const Type<Host> type;
    int guests = 0;

private:
    void OnRectChanged() override {
        // Makes canvases from within the callback, while the canvas above is being fitted. The
        // count runs down to 0, so later changes of the rect add none.
        for (; guests > 0; guests--) SceneObject::CreateRect("Guest")->AddComponent<Canvas>();
    }
};
// The name by which the scene text below adds this component.
const Type<Host> Host::type{"TestHost", UiComponent::type};

class CanvasTest : public UiTest {};

TEST_F(CanvasTest, ScalersFitTheCanvasToTheScreen) {
    // Without a match the smaller ratio of screen to reference wins. The expected factors fit a
    // reference of 1920 x 1080: a screen of 2400 x 1080 gives 1.25 by width and 1 by height, hence
    // 1.
    struct {
        const char* scaler;
        Vector2 screen;
        float factor;
    } cases[] = {
        {"{mode: Constant, factor: 2}", {300, 100}, 2},
        {"{}", {960, 1080}, 0.5f},
        {"{}", {2400, 1080}, 1},
        {"{match: 1}", {960, 1080}, 1},
        {"{match: 0.5}", {3840, 540}, 1},  // Twice as wide and half as high.
        {"{referenceSize: [400, 300]}", {200, 300}, 0.5f},
        {"{enabled: false}", {960, 1080}, 1},
    };
    for (const auto& [scaler, screen, factor] : cases) {
        SCOPED_TRACE(scaler);
        Read("UI: {+Canvas: , +CanvasScaler: " + std::string(scaler) +
             ", Corner: {rect: bottom-left 10 20 0 0}}");
        Ref<SceneObject> ui = Scenes::Active()->Roots()[0];
        SetScreen(int(screen.x), int(screen.y));
        Step();
        auto& rect = static_cast<RectTransform&>(*ui->GetTransform());
        EXPECT_FLOAT_EQ(rect.LocalScale().z, factor);
        // The canvas measures itself in its own units, so a screen 960 wide at factor 0.5 makes it
        // 1920 wide.
        EXPECT_FLOAT_EQ(rect.Size().x, screen.x / factor);
        EXPECT_FLOAT_EQ(rect.Size().y, screen.y / factor);
        // One unit of the world is a pixel.
        Vector3 corner = Find("Corner")->GetTransform()->Position();
        EXPECT_NEAR(corner.x, 10 * factor, 1e-3f);
        EXPECT_NEAR(corner.y, 20 * factor, 1e-3f);
        // At once, so that the next case finds its own canvas as the first root.
        DestroyNow(ui);
    }
}

TEST_F(CanvasTest, CanvasesMayComeWhileOthersAreFitted) {
    Read("UI: {+Canvas: , Host: {rect: fill, +TestHost: }}\nLast: {+Canvas: }");
    Step();
    // Set after the first frame, so that it is the new screen size that brings the guests. There
    // are enough of them to make a list of canvases grow while it is being gone through.
    Get<Host>("Host").guests = 200;
    SetScreen(32, 16);
    Step();
    // The 200 guests, UI and Last.
    EXPECT_EQ(Canvas::InOrder().size(), 202u);
    // Guests that came during the fitting have the screen's size too, and so has Last, which
    // stands after the host.
    for (Canvas* canvas : Canvas::InOrder()) EXPECT_EQ(canvas->GetRect().Size(), (Vector2{32, 16}));
}

TEST_F(CanvasTest, CanvasesLieAboveEachOtherByTheirOrder) {
    // Late covers the screen in red at order 5. Blue at a pixel therefore means that the canvas
    // there was sorted above 5, and not by the order 1 of the canvas around it.
    Read(R"(
Late: {+Canvas: {order: 5}, Fill: {rect: fill, +Picture: {color: "#FF0000"}}}
UI:
  +Canvas: {order: 1}
  Above: {rect: bottom-left 0 0 10 32, +Canvas: {order: 6, overridesSorting: true}, +Picture: {color: "#0000FF"}}
  Part: {rect: bottom-left 10 0 10 32, +Canvas: {order: 7}, +Picture: {color: "#0000FF"}}
Equal: {+Canvas: {order: 5}, Half: {rect: bottom-left 40 0 24 32, +Picture: {color: "#00FF00"}}}
)");
    Step();
    EXPECT_EQ(Shown(5, 5), blue);
    EXPECT_EQ(Shown(15, 5), red);  // Without an order of its own it is a part of its parent.
    EXPECT_EQ(Shown(30, 5), red);
    EXPECT_EQ(Shown(50, 5), green);  // Of equal ones the later.

    // Switching the outer canvas off hides all of it.
    Ref<Canvas> outer = &Get<Canvas>("Part").Root();
    outer->SetEnabled(false);
    Step();
    EXPECT_EQ(Shown(5, 5), red);
    // The nested canvas keeps the size from its rect; it is not fitted to the screen while the
    // outer one is off.
    EXPECT_EQ(static_cast<RectTransform&>(*Find("Above")->GetTransform()).Size(), (Vector2{10, 32}));
    outer->SetEnabled(true);

    Ref<Canvas> last = Canvas::InOrder().back();
    last->SetSortingOrder(100000);
    // Orders are limited to the largest signed number of 16 bits.
    EXPECT_EQ(last->SortingOrder(), 32767);
}

TEST_F(CanvasTest, WhatComesLaterInTheHierarchyLiesAbove) {
    // A covers x from 0 to 30, Inner 5 to 25 and B 20 to 40, so all three meet at pixel (22, 10).
    Read(R"(
UI:
  +Canvas:
  A: {rect: bottom-left 0 0 30 20, +Picture: {color: "#FF0000"}, Inner: {rect: fill 5, +Picture: {color: "#0000FF"}}}
  B: {rect: bottom-left 20 0 20 20, +Picture: {color: "#00FF00"}}
)");
    Step();
    EXPECT_EQ(Shown(2, 2), red);
    EXPECT_EQ(Shown(10, 10), blue);
    EXPECT_EQ(Shown(22, 10), green);
    EXPECT_EQ(Shown(50, 10), nothing);

    // Moving A to the end takes Inner along, so at the shared pixel Inner now lies over B.
    Find("A")->GetTransform()->SetAsLastSibling();
    Step();
    EXPECT_EQ(Shown(22, 10), blue);
}

TEST_F(CanvasTest, ObjectsMoveFromCanvasToCanvas) {
    Read(R"(
UI: {+Canvas: , Box: {rect: fill, Picture: {rect: bottom-left 0 0 8 8, +Picture: {color: "#FF0000"}}}}
Other: {+Canvas: {order: 1}}
Loose: {rect: bottom-left 0 0 10 10, Picture: {rect: bottom-left 20 0 8 8, +Picture: {color: "#00FF00"}}}
)");
    Step();
    // Held in a variable because the moves and the removal below change the list of roots.
    Ref<Transform> other = Scenes::Active()->Roots()[1]->GetTransform();
    Find("Box")->GetTransform()->SetParent(other, false);
    // Loose had no canvas above it until now, so its picture has to find one for the first time.
    Scenes::Active()->Roots()[2]->GetTransform()->SetParent(other, false);
    // The old canvas goes before the next frame. Box has to be drawn by its new canvas, with
    // nothing left behind in the old one.
    DestroyNow(Scenes::Active()->Roots()[0]);
    Step();
    EXPECT_EQ(Shown(4, 4), red);
    EXPECT_EQ(Shown(24, 4), green);
}

TEST_F(CanvasTest, GroupsFadeAndBlockTogether) {
    // Alphas multiply on the way down: 0.5 gives 128 of 255, and Quarter with 0.5 * 0.5 gives 64.
    // Free leaves out the groups above it and stays at 255. Own sorts by itself but still fades
    // with Half.
    Read(R"(
UI:
  +Canvas:
  Half:
    rect: fill
    +CanvasGroup: {alpha: 0.5, blocksRaycasts: false}
    Plain: {rect: bottom-left 0 0 10 32, +Picture: {color: "#FF0000"}}
    Quarter: {rect: bottom-left 10 0 10 32, +CanvasGroup: {alpha: 0.5}, +Picture: {color: "#FF0000"}}
    Free: {rect: bottom-left 20 0 10 32, +CanvasGroup: {ignoresParents: true}, +Picture: {color: "#FF0000"}}
    Own: {rect: bottom-left 30 0 10 32, +Canvas: {overridesSorting: true}, +Picture: {color: "#FF0000"}}
)");
    Step();
    EXPECT_NEAR(Shown(5, 5).r, 128, 1);
    EXPECT_NEAR(Shown(15, 5).r, 64, 1);
    EXPECT_EQ(Shown(25, 5).r, 255);
    EXPECT_NEAR(Shown(35, 5).r, 128, 1);
    // Half lets rays through, and Plain with it. Free ignores that as well as the alpha.
    EXPECT_FALSE(Get<Picture>("Half/Plain").Contains({5, 5}));
    EXPECT_TRUE(Get<Picture>("Half/Free").Contains({25, 5}));

    Get<CanvasGroup>("Half").SetAlpha(0);
    Step();
    EXPECT_EQ(Shown(5, 5).r, 0);
    // The nested canvas has to follow a later change of the group above it, and not just the alpha
    // it started with.
    EXPECT_EQ(Shown(35, 5).r, 0);
    EXPECT_EQ(Shown(25, 5).r, 255);
}

TEST_F(CanvasTest, ModelsStandBetweenThePicturesOfACameraCanvas) {
    // Smaller z is nearer to the camera here: Behind at 0, Model at -1 and Cover at -2. The three
    // overlap in part, so each pixel below tells which one won.
    Read(R"(
Eye: {position: [3, 50, 2], rotation: [0, 30, 0], +Camera: {clearMode: Color, smoothsEdges: false, fieldOfView: 60}}
UI:
  +Canvas: {mode: Camera, camera: Eye, planeDistance: 10}
  Behind: {rect: bottom-left 0 0 32 32, +Picture: {color: "#FF0000"}}
  Window: {rect: fill, +RectMask: , Cover: {rect: bottom-left 0 0 32 16, position: [-16, -16, -2], +Picture: {color: "#00FF00"}}}
  Model: {position: [0, 0, -1], scale: [24, 40, 1]}
)");
    // Paints plain blue without any light, so the colour does not depend on how the camera is
    // turned.
    Ref<Material> paint = New<Material>(Shader::FromText(R"(
shader Paint
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = vec4(0.0, 0.0, 1.0, 1.0); }
)",
                                                         "paint.shader"));
    Ref<Mesh> square = New<Mesh>();
    // One unit wide and high around its middle. The scale in the scene makes it 24 x 40 in units
    // of the canvas.
    square->Set(VertexAttribute::Position,
                std::vector<Vector3>{{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
    square->SetTriangles(std::vector<int>{0, 1, 2, 0, 2, 3});
    Ref<MeshRenderer> model = Find("Model")->AddComponent<MeshRenderer>();
    model->SetMesh(square);
    model->SetSharedMaterials({paint});

    // The canvas has to follow its camera. At 200 degrees it looks almost the opposite way from
    // 30, so an order by a fixed axis of the world would come out reversed in one of the two.
    for (float turn : {30.f, 200.f}) {
        Scenes::Active()->Roots()[0]->GetTransform()->SetRotation(Quaternion::Euler({10, turn, 0}));
        Step();
        EXPECT_EQ(Shown(4, 28), red);
        EXPECT_EQ(Shown(28, 28), blue);  // Nearer than the red one.
        EXPECT_EQ(Shown(28, 4), green);  // Nearer still, though its mask is not.
        // Right of Behind, which ends at 32, so the model shows without a picture at its back.
        EXPECT_EQ(Shown(40, 28), blue);
    }
    // Hits are tested in pixels of the screen, through the camera: 4 lies within the 32 of Behind,
    // 36 does not.
    EXPECT_TRUE(Get<Picture>("Behind").Contains({4, 28}));
    EXPECT_FALSE(Get<Picture>("Behind").Contains({36, 28}));

    // Other cameras do not see it, and neither does this one when it leaves the layer out.
    Scenes::Active()->Roots()[0]->GetComponent<Camera>().cullingMask = 0;
    Step();
    EXPECT_EQ(Shown(4, 28), (Color32{0, 0, 0}));
}

TEST_F(CanvasTest, CanvasesInTheWorldStayWhereTheyAre) {
    // An orthographic size of 16 is half the height, so the camera sees 32 units from bottom to
    // top. The canvas is 16 wide around x = 8 and covers 0 to 16 in the world, which is 32 to 48
    // in pixels.
    Read(R"(
Eye: {tag: MainCamera, +Camera: {clearMode: Color, smoothsEdges: false, isOrthographic: true, orthographicSize: 16}}
UI: {rect: centre 8 0 16 32, position: [8, 0, 5], +Canvas: {mode: World}, Fill: {rect: fill, +Picture: {color: "#FF0000"}}}
)");
    Step();
    EXPECT_EQ(Shown(34, 5), red);
    EXPECT_EQ(Shown(30, 5), (Color32{0, 0, 0}));
    EXPECT_EQ(Shown(50, 5), (Color32{0, 0, 0}));
    Vector2 point;
    Ref<Camera> camera = Camera::Main();
    auto& rect = static_cast<RectTransform&>(*Find("Fill")->GetTransform());
    // Pixel 44 is 12 to the right of the middle at 32, so it lies at 12 in the world and 4 from
    // the centre of the rect at 8.
    EXPECT_TRUE(TryScreenToLocal(rect, {44, 16}, camera, point));
    EXPECT_NEAR(point.x, 4, 1e-3f);
    EXPECT_NEAR(point.y, 0, 1e-3f);
}

TEST_F(CanvasTest, TheLastPictureStaysAsLongAsNothingChanges) {
    Read("UI: {+Canvas: , Fill: {rect: fill, +Picture: {color: \"#FF0000\"}}}");
    int draws = 0;
    // Counts command buffers as they are executed. The subscription is kept in a variable for the
    // whole test, so that it goes on counting.
    Subscription heard = Graphics::OnExecute().Subscribe([&](const CommandBuffer*) { draws++; });
    auto drawsInAFrame = [&] {
        draws = 0;
        Step();
        return draws;
    };
    EXPECT_GT(drawsInAFrame(), 0);
    // A second frame without changes executes nothing, yet the red picture can still be read.
    EXPECT_EQ(drawsInAFrame(), 0);
    EXPECT_EQ(Shown(5, 5), red);

    Get<Picture>("Fill").SetColor(Color::White().WithAlpha(0.5f));
    EXPECT_GT(drawsInAFrame(), 0);
    EXPECT_NEAR(Shown(5, 5).g, 128, 1);  // Over the background, not over the red.
    EXPECT_EQ(drawsInAFrame(), 0);

    // Nothing is left to show afterwards, but one more drawing is needed to clear the old picture
    // away.
    Find("Fill")->SetActive(false);
    EXPECT_GT(drawsInAFrame(), 0);
    EXPECT_EQ(Shown(5, 5), nothing);
}

/// Only what is marked is built again. Whatever changes, and in whatever order: nothing may be forgotten.
TEST_F(CanvasTest, KeptPicturesAreLikeThoseBuiltAnew) {
    // The scene mixes a group, a mask, a nested canvas, two root canvases and a root without any
    // canvas. Objects that move below Loose drop out of the picture and can come back in a later
    // round.
    Read(R"(
UI:
  +Canvas: {order: 1}
  A: {rect: bottom-left 2 2 30 20, +CanvasGroup: , +Picture: {color: "#FF0000"}, Inner: {rect: fill 4, +Picture: {color: "#0000FF"}}}
  B: {rect: bottom-left 20 6 24 20, +RectMask: , Wide: {rect: centre 0 0 40 10, +Picture: {color: "#00FF00"}}}
  C: {rect: bottom-left 40 0 20 30, +Canvas: , +Picture: {color: "#FFFF00"}, Last: {rect: fill 3, +Picture: {color: "#00FFFF"}}}
Other: {+Canvas: {order: 2}, Spot: {rect: top-left 0 0 8 8, +Picture: {color: "#FF00FF"}}}
Loose: {rect: fill}
)");
    // Collected once before any change, so that objects remain in reach when they are switched off
    // or moved elsewhere.
    std::vector<Ref<SceneObject>> objects;
    std::vector<Ref<Canvas>> canvases;
    for (const Ref<SceneObject>& root : Scenes::Active()->Roots()) {
        root->ForEachComponentInChildren<RectTransform>(
            [&](RectTransform& each) { objects.push_back(each.GetSceneObject()); }, true);
        // Takes the canvases on root objects; the nested one of C is not among them.
        if (Ref<Canvas> canvas = root->TryGetComponent<Canvas>()) canvases.push_back(canvas);
    }
    // A fixed seed makes the same changes in each run, so a failing round can be repeated. The
    // remainder is used because the standard fixes the numbers of this generator, but not those of
    // its distributions.
    std::mt19937 random(1);
    auto number = [&](std::size_t count) { return random() % count; };
    // Makes one random change and returns its number for the message. A change that does not suit
    // the chosen object does nothing, but is still counted and reported.
    auto change = [&] {
        const Ref<SceneObject>& object = objects[number(objects.size())];
        // Roots are neither moved, scaled nor switched off, so the scene keeps its canvases
        // through all rounds.
        bool isRoot = !object->GetTransform()->Parent();
        Ref<Picture> picture = object->TryGetComponent<Picture>();
        auto& rect = dynamic_cast<RectTransform&>(*object->GetTransform());
        std::size_t what = number(12);
        const Ref<Transform>& other = objects[number(objects.size())]->GetTransform();
        if (what == 0 && !isRoot) object->SetActive(!object->IsActive());
        // An object must not end up below one of its own descendants, as that would close a loop.
        if (what == 1 && !isRoot && !other->IsChildOf(rect)) rect.SetParent(other, false);
        if (what == 2 && !isRoot) rect.SetSiblingIndex(int(number(4)));
        if (what == 3 && !isRoot) rect.SetAnchoredPosition({float(number(20)), float(number(10))});
        // Gives a scale of 0.5, 1 or 1.5.
        if (what == 4 && !isRoot) rect.SetLocalScale(Vector3::One() * (0.5f + float(number(3)) / 2));
        if (what == 5 && picture) picture->SetColor(Color::Hex(unsigned(number(0x1000000))));
        // Gives 0, 0.5 or 1, so that fully hidden and fully visible are both met.
        if (what == 6 && picture) picture->SetFadeAlpha(float(number(3)) / 2);
        if (what == 7 && picture) picture->SetCulled(!picture->IsCulled());
        if (what == 8 && picture) picture->SetEnabled(!picture->IsEnabled());
        if (what == 9)
            if (Ref<CanvasGroup> group = object->TryGetComponent<CanvasGroup>())
                group->SetAlpha(float(number(3)) / 2);
        if (what == 10)
            if (Ref<Mask> mask = object->TryGetComponent<Mask>()) mask->SetEnabled(!mask->IsEnabled());
        if (what == 11)
            if (Ref<Canvas> canvas = object->TryGetComponent<Canvas>(); canvas && !isRoot)
                canvas->SetOverridesSorting(!canvas->OverridesSorting());
        return what;
    };
    std::string changes;
    for (int round = 0; round < 400; round++) {
        changes.clear();
        // One to three changes share a frame, since their order and combination matter as much as
        // each by itself. They add up from round to round.
        for (std::size_t i = number(3) + 1; i > 0; i--) changes += " " + std::to_string(change());
        Step();
        // Read before anything is marked below: this is the picture in which just the changed
        // parts were built again.
        Image kept = Graphics::ReadFrame();
        for (const Ref<Canvas>& canvas : canvases) {
            // Off and on again without a frame between them, which leaves the scene as it was but
            // makes the canvas start afresh.
            canvas->SetEnabled(false);
            canvas->SetEnabled(true);
        }
        for (const Ref<SceneObject>& object : objects)
            if (Ref<Picture> picture = object->TryGetComponent<Picture>()) picture->MarkDirty();
        Step();
        // Compares byte by byte, without tolerance, as both pictures come from the same scene. The
        // first difference ends the test, and the message names the round and its changes.
        ASSERT_TRUE(std::ranges::equal(kept.Bytes(), Graphics::ReadFrame().Bytes()))
            << "in round " << round << ", after the changes" << changes;
    }
}

}  // namespace
}  // namespace Engine
