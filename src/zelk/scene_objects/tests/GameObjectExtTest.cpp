/*
 * Exercises the helpers for objects, components and transforms on a single object that the fixture
 * makes anew for each test. Beside adding, finding and removing, it covers the ways an object is
 * shown or hidden: by ranked requests, by its own IActivable, or by a component that hides it
 * once. One test copies a template, and another renders a frame to see what a model reflects. The
 * last part moves, sorts and fits transforms and compares where things are in the world.
 */
#include "zelk/scene_objects/GameObjectExt.h"

#include "engine/base/Log.h"
#include "engine/graphics/Cubemap.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/RectTransform.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/AutoDisabler.h"
#include "zelk/scene_objects/IActivable.h"
#include "zelk/scene_objects/SetActiveCountRef.h"
#include "zelk/scene_objects/TemplateTarget.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class FadingLamp final : public Component, public IActivable {
public:
    static const Type<FadingLamp> type;
    // Writes down how it was called and leaves the object alone: "+" for showing, "!" for hiding
    // at once, "-" for hiding slowly. Showing gives "+" whether instant or not.
    void Activate(bool active, bool instant) override { heard += active ? "+" : instant ? "!" : "-"; }
    std::string heard;
};
const Type<FadingLamp> FadingLamp::type{"FadingLamp", Component::type, {}, {.onePerObject = true}};

std::vector<std::string> Names(const ObjectList& objects) {
    std::vector<std::string> names;
    for (const Ref<SceneObject>& object : objects) names.push_back(object->Name());
    return names;
}

class GameObjectExtTest : public FrameFixture {
protected:
    Ref<SceneObject> object = SceneObject::Create("Object");
};

TEST_F(GameObjectExtTest, ComponentsAreAddedOnce) {
    Ref<FadingLamp> fader;
    // The answer tells whether the field had to be filled: true for the first call, false once it
    // holds the component.
    EXPECT_TRUE(RequireComponent(object, fader));
    EXPECT_FALSE(RequireComponent(object, fader));
    EXPECT_EQ(RequireComponent<FadingLamp>(object), fader);
    // A component may stand for its object, so this finds the fader through itself.
    EXPECT_EQ(RequireComponent(fader, FadingLamp::type), fader);
    EXPECT_EQ(ExpectComponent(object, FadingLamp::type), fader);
    EXPECT_THAT(*GetComponentsListPool(object, FadingLamp::type), ElementsAre(fader));
    RemoveComponent<FadingLamp>(object);
    RemoveComponentImmediate<FadingLamp>(object);
    try {
        ExpectComponent<FadingLamp>(object);
        FAIL();
    } catch (const InvalidOperationError& error) {
        EXPECT_STREQ(error.what(), "Bad ExpectComponent FadingLamp");
    }
    // A plain Renderer cannot be added to an object. The variant without exceptions answers null
    // for that, and for a null object as well.
    EXPECT_THROW(RequireComponent(object, Renderer::type), InvalidOperationError);
    EXPECT_EQ(RequireComponentNoException<Renderer>(object), nullptr);
    EXPECT_EQ(RequireComponentNoException<FadingLamp>(Ref<SceneObject>()), nullptr);
    EXPECT_THROW(ExpectComponent(object, Renderer::type), InvalidOperationError);
}

TEST_F(GameObjectExtTest, ChildrenComeAndGo) {
    Ref<SceneObject> a = AddChild(object, "A");
    Ref<SceneObject> b = SceneObject::Create("Other");
    b->GetTransform()->SetPosition({1, 2, 3});
    AddChild(object, b, "B");
    // The added object takes the new name and is set to its parent's place, so its former position
    // is lost.
    EXPECT_EQ(b->GetTransform()->Position(), Vector3());
    EXPECT_EQ(RequireChild(object, "B"), b);
    // B has no C yet, so one is made; the call before it found the B that was there.
    EXPECT_EQ(Parent(RequireChild(b, "C")), b);
    EXPECT_EQ(Child(object, "B/C")->Name(), "C");
    EXPECT_EQ(Child(object, 1), b);
    EXPECT_THAT(Names(AncestorsWithSelfListPool(Child(b, "C"))), ElementsAre("C", "B", "Object"));
    auto isA = [&](const Ref<SceneObject>& child) { return child == a; };
    EXPECT_EQ(GetChildCount(object), 2);
    EXPECT_EQ(GetChildCount(object, isA), 1);
    DestroyChildren(object, isA);
    // Lets a frame pass before looking, so that a destruction put off until then is done too.
    Step();
    EXPECT_THAT(Names(ChildrenListPool(object)), ElementsAre("B"));
    // A has been destroyed by now, and asking it for a child or a parent gives null instead of an
    // error.
    EXPECT_EQ(Child(a, "C"), nullptr);
    EXPECT_EQ(Parent(a), nullptr);
}

// The first argument of Register is the state wanted, the second whether the request counts at
// once. Of those enabled, the one registered first decides.
TEST_F(GameObjectExtTest, IsShownAsTheFirstWantsWhoAsk) {
    auto requests = RequireComponent<SetActiveCountRef>(object);
    requests->Init();
    // With no request enabled the object is hidden.
    EXPECT_FALSE(object->IsActive());
    auto show = requests->Register();
    show->SetEnabled();
    EXPECT_TRUE(object->IsActive());
    auto hide = requests->Register(false, true);
    // Hiding is asked for now, but the older request to show goes before it.
    EXPECT_TRUE(object->IsActive());
    show->SetEnabled(false);
    // Switched off, the older request no longer counts, and the one to hide takes over.
    EXPECT_FALSE(object->IsActive());
    show->SetEnabled();
    hide->Dispose();
    EXPECT_TRUE(object->IsActive());
    show->Dispose();
    EXPECT_FALSE(object->IsActive());
    auto last = requests->Register(true, true);
    DestroyNow(object);
    // The test still holds the request, but it is switched off together with the object.
    EXPECT_FALSE(last->Enabled());
}

TEST_F(GameObjectExtTest, AnActivableShowsAndHidesInItsOwnWay) {
    Ref<FadingLamp> fader = RequireComponent<FadingLamp>(object);
    Activate(object, false);
    Activate(object, false, true);
    Activate(fader, true);
    // The calls reached the fader, two through the object and one through the component. The
    // object stayed active throughout, since hiding was left to the fader.
    EXPECT_EQ(fader->heard, "-!+");
    EXPECT_TRUE(object->IsActive());
}

TEST_F(GameObjectExtTest, AnAutoDisablerHidesItsObjectOnce) {
    // Hidden while the component is added, so that the next SetActive is the first showing it
    // sees. That one is undone, the following one holds.
    object->SetActive(false);
    object->AddComponent<AutoDisabler>();
    object->SetActive(true);
    EXPECT_FALSE(object->IsActive());
    object->SetActive(true);
    EXPECT_TRUE(object->IsActive());
}

TEST_F(GameObjectExtTest, ATemplateTargetMakesACopyInItsPlace) {
    Ref<SceneObject> original = SceneObject::Create("Tree");
    AddChild(object, "Before");
    Ref<SceneObject> target = AddChild(object, "Target");
    // Doubles what lies below, so the target's local place is (1.5, 0, 0.5) while it is at (3, 0,
    // 1) in the world. A copy placed with the wrong one of the two would be noticed.
    object->GetTransform()->SetLocalScale({2, 2, 2});
    target->GetTransform()->SetPosition({3, 0, 1});
    // The target stays hidden while the component is added and its settings are read, because the
    // copy is made when it is shown.
    auto make = [&](const std::string& settings) {
        target->SetActive(false);
        Ref<TemplateTarget> component = target->AddComponent<TemplateTarget>();
        struct Context : ReadContext {
            Ref<SceneObject> tree;
            // Answers any reference with the tree, so the name in the settings is not looked up.
            Ref<Object> FindReference(const Data&, const TypeInfo&) override { return tree; }
        } context;
        context.tree = original;
        ReadMembers(TemplateTarget::type, component.Get(), ReadYaml(settings, "test"), context);
        target->SetActive(true);
    };
    make("{template: Tree, place: SIBLING, name: Oak, tag: Plant}");
    // As a sibling the copy stands directly before the target and takes the name and tag given.
    EXPECT_THAT(Names(ChildrenListPool(object)), ElementsAre("Before", "Oak", "Target"));
    EXPECT_EQ(Child(object, "Oak")->Tag(), "Plant");
    EXPECT_TRUE(AreClose(Child(object, "Oak")->GetTransform()->Position(), {3, 0, 1}));
    // With no place given the copy goes below the target, and with no name it keeps the usual
    // "(Clone)".
    make("{template: Tree}");
    EXPECT_TRUE(AreClose(Child(target, "Tree(Clone)")->GetTransform()->Position(), {3, 0, 1}));
}

class ReflectionTest : public RenderingTest {};

TEST_F(ReflectionTest, ModelsMirrorTheirSurroundingsOrPlainWhite) {
    MakeCamera({.isOrthographic = true, .orthographicSize = 1});
    Image red(1, 1);
    red.SetPixel(0, 0, {255, 0, 0});
    Ref<Environment> environment = SceneObject::Create("Light")->AddComponent<Environment>();
    environment->reflection = New<Cubemap>(std::array{red, red, red, red, red, red});
    Ref<Material> toy = New<Material>(Shader::TryFind("Zelk/Toy"));
    // With a black colour, the light that is seen comes from the reflection.
    toy->SetColor("_Color", Color::Black());
    Ref<SceneObject> model = SceneObject::Create("Model");
    // The square hangs below the model, so the setting has to reach the renderers of children.
    MakeSquare({0, 0, 5}, toy, 9)->GetTransform()->SetParent(model->GetTransform());
    for (bool mirrors : {true, false, true}) {
        SetReflectionProbe(model, mirrors);
        Step();
        EXPECT_GT(Shown().r, 0);
        // The surroundings are pure red, so blue is 0 while the model mirrors them. Plain white
        // brings blue in. The third round checks that the switch also goes back.
        EXPECT_EQ(Shown().b == 0, mirrors);
    }
}

// Transforms.

TEST_F(GameObjectExtTest, APlacementIsPutBack) {
    const Ref<Transform>& transform = object->GetTransform();
    transform->SetLocalPose({1, 2, 3}, Quaternion::Euler({0, 90, 0}));
    transform->SetLocalScale({1, 2, 1});
    // There is no parent yet, so both states hold the same position, (1, 2, 3). They come apart
    // once the table at x = 5 is the parent.
    TransformState local = TransformState::MakeFromLocal(transform);
    TransformState world = TransformState::MakeFromWorld(transform);
    Ref<SceneObject> table = SceneObject::Create("Table");
    table->GetTransform()->SetPosition({5, 0, 0});
    // False keeps the local values, so the object moves along with its new parent.
    transform->SetParent(table->GetTransform(), false);
    SetLocalIdentity(transform);
    world.ToWorld(transform);
    EXPECT_TRUE(AreClose(transform->Position(), {1, 2, 3}));
    EXPECT_EQ(transform->LocalScale(), (Vector3{1, 2, 1}));
    local.ToLocal(transform);
    // The local position is (1, 2, 3) again, and the table adds 5 to x.
    EXPECT_TRUE(AreClose(transform->Position(), {6, 2, 3}));
}

TEST_F(GameObjectExtTest, AParentMovesWithoutItsChildren) {
    Ref<SceneObject> child = AddChild(object, "Child");
    child->GetTransform()->SetPosition({1, 0, 0});
    // The child would move along to 8; it stays at 1, so its local position becomes -6.
    SetPositionParentOnly(object->GetTransform(), {7, 0, 0});
    EXPECT_TRUE(AreClose(child->GetTransform()->Position(), {1, 0, 0}));
    // The first argument is the lower one: this asks whether the object is above the child. An
    // object counts as its own ancestor, and null gives false.
    EXPECT_TRUE(IsAncestorOf(child->GetTransform(), object->GetTransform()));
    EXPECT_TRUE(IsAncestorOf(child->GetTransform(), child->GetTransform()));
    EXPECT_FALSE(IsAncestorOf(object->GetTransform(), child->GetTransform()));
    EXPECT_FALSE(IsAncestorOf(object->GetTransform(), nullptr));
}

TEST_F(GameObjectExtTest, ChildrenAreSorted) {
    for (const char* name : {"C", "A", "B"}) AddChild(object, name);
    Sort(object->GetTransform(), [](const Ref<Transform>& a, const Ref<Transform>& b) {
        return a->GetSceneObject()->Name() < b->GetSceneObject()->Name();
    });
    EXPECT_THAT(Names(ChildrenListPool(object)), ElementsAre("A", "B", "C"));

    // Makes 33 children, since a sort that mixes up equal ones may leave a short list in order by
    // chance.
    for (int i = 0; i < 30; i++) AddChild(object, std::to_string(i));
    std::vector<std::string> before = Names(ChildrenListPool(object));
    Sort(object->GetTransform(), [](const auto&, const auto&) { return false; });
    EXPECT_EQ(Names(ChildrenListPool(object)), before) << "equal ones stay as they are";
}

TEST_F(GameObjectExtTest, ARectangleFitsOverAnother) {
    auto makeRect = [&](Vector2 position, Vector2 size) {
        Ref<SceneObject> made = SceneObject::CreateRect("Rect", object->GetTransform());
        Ref<RectTransform> rect = made->TryGetComponent<RectTransform>();
        rect->SetSizeDelta(size);
        rect->SetAnchoredPosition(position);
        return rect;
    };
    Ref<RectTransform> target = makeRect({200, 100}, {60, 30});
    Ref<RectTransform> frame = makeRect({5, 5}, {300, 300});
    Ref<RectTransform> rect = makeRect({1, 1}, {10, 10});
    // Pivot and scales differ on purpose. The target covers 120 by 60 in the world, which is 30 by
    // 15 in the units of the frame, so copying its size would not do.
    target->SetPivot({0, 1});
    target->SetLocalScale({2, 2, 1});
    frame->SetLocalScale({4, 4, 1});
    rect->SetParent(frame);
    MatchParent(rect);
    EXPECT_EQ(rect->Size(), frame->Size());
    FitTo(rect, target);
    Vector3 wanted[4], corners[4];
    target->WorldCorners(wanted);
    rect->WorldCorners(corners);
    // Compares corner by corner, which shows a wrong place, size or turn alike.
    for (int i = 0; i < 4; i++) EXPECT_TRUE(AreClose(corners[i], wanted[i])) << i;
    // Nothing changes where it lies already, although large numbers come back a little rounded.
    for (float x : {0.f, 333.3f, 1234.567f}) {
        target->SetAnchoredPosition({x, x / 3});
        frame->SetLocalScale({0.7f, 0.7f, 1});
        FitTo(rect, target);
        // Taken after the first fit, so the second has to find everything in place. A factor such
        // as 0.7 has no exact binary form, so fitting must allow a small difference; an exact
        // comparison could write again in each frame.
        unsigned version = rect->Version();
        FitTo(rect, target);
        EXPECT_EQ(rect->Version(), version) << x;
    }
    FitTo(rect, nullptr);
    EXPECT_EQ(rect->Size(), Vector2());
}

}  // namespace
}  // namespace Zelk
