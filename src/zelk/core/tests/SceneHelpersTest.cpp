/*
 * Checks helpers for scenes, renderers, cameras and colliders on objects in a running scene. Many
 * tests build a small tree with MakeAt(), call one helper and look at what it reached, above all
 * which inactive or foreign objects it passed over. The last two read their components from YAML
 * text and let a frame run with Step() before they look at the outcome.
 */
#include "engine/base/Errors.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/RawImage.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/objects/CameraExt.h"
#include "zelk/core/objects/LODGroupSettings.h"
#include "zelk/core/objects/MaterialPropertyBlockHelper.h"
#include "zelk/core/objects/SceneUtil.h"
#include "zelk/core/objects/SortingLayerSettings.h"
#include "zelk/core/objects/TemplateInstantiater.h"
#include "zelk/core/objects/VantorObjectExtension.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class SceneHelpersTest : public FrameFixture {
protected:
    // The layer belongs to this object alone; a child does not take over its parent's.
    Ref<SceneObject> MakeAt(Vector3 position, const Ref<SceneObject>& parent = nullptr, int layer = 0) {
        Ref<SceneObject> object = SceneObject::Create("Object", parent ? parent->GetTransform() : nullptr);
        object->GetTransform()->SetPosition(position);
        object->SetLayer(layer);
        return object;
    }
};

TEST_F(SceneHelpersTest, TheSeedIsThatOfAllLoadedScenes) {
    // Scenes that are open already count as well. The parts are joined by XOR, so the order of
    // loading does not matter.
    int before = SceneUtil::SceneUniqueSeed();
    Scenes::Create("Home");
    Scenes::Create("Sky");
    EXPECT_EQ(SceneUtil::SceneUniqueSeed(),
              before ^ HashExt::GetSimpleHashCode("Sky") ^ HashExt::GetSimpleHashCode("Home"));
    EXPECT_EQ(SceneUtil::SceneUnique().NextUInt(), Xor128(SceneUtil::SceneUniqueSeed()).NextUInt());
}

TEST_F(SceneHelpersTest, ReplacesOneLayerAlsoBelowInactiveObjects) {
    Ref<SceneObject> top = MakeAt({}), middle = MakeAt({}, top, 3), bottom = MakeAt({}, middle);
    middle->SetActive(false);
    // Changes layer 0 into 5. The middle object has another layer and is inactive, yet the search
    // goes on below it.
    VantorObjectExtension::ReplaceLayerRecursively(top, 5, 0);
    EXPECT_THAT((std::vector{top->Layer(), middle->Layer(), bottom->Layer()}), ElementsAre(5, 3, 5));
}

TEST_F(SceneHelpersTest, TouchesPassThroughGraphics) {
    auto make = [](const Ref<SceneObject>& parent) {
        Ref<SceneObject> object =
            SceneObject::CreateRect("Picture", parent ? parent->GetTransform() : nullptr);
        return object->AddComponent<RawImage>();
    };
    Ref<RawImage> top = make(nullptr), below = make(top->GetSceneObject()),
                  hidden = make(top->GetSceneObject());
    hidden->GetSceneObject()->SetActive(false);
    VantorObjectExtension::DisableRaycastTarget(top->GetSceneObject());
    EXPECT_FALSE(top->IsRaycastTarget() || below->IsRaycastTarget());
    // Inactive objects are passed over and keep their setting.
    EXPECT_TRUE(hidden->IsRaycastTarget());
}

TEST_F(SceneHelpersTest, CollidersOfOneGroupGoThroughEachOther) {
    Ref<SceneObject> group = MakeAt({});
    Ref<CharacterController> walker = MakeAt({}, group)->AddComponent<CharacterController>();
    MakeAt({0, 0, 3}, group)->AddComponent<BoxCollider>();
    MakeAt({0, 0, 9})->AddComponent<BoxCollider>();
    auto walk = [&] {
        walker->Move({0, 0, 20});
        return walker->GetTransform()->Position().z;
    };
    // Stops one unit before the middle of the box at 3. Afterwards it walks on from there, through
    // that box, to one unit before the one at 9, which is outside the group.
    EXPECT_NEAR(walk(), 2, 0.1f);
    VantorObjectExtension::IgnorePhysicsChildren(group);
    EXPECT_NEAR(walk(), 8, 0.1f);
}

TEST_F(SceneHelpersTest, ACapsuleIsOnlyChangedToAnotherSize) {
    Ref<CapsuleCollider> capsule = MakeAt({})->AddComponent<CapsuleCollider>();
    // These are the next floats above the present 0.5 and 2. So small a difference counts as equal
    // and nothing is written, while a thousandth more is taken.
    VantorObjectExtension::SetRadius(*capsule, 0.50000006f);
    VantorObjectExtension::SetHeight(*capsule, 2.0000002f);
    EXPECT_EQ(capsule->Radius(), 0.5f);
    EXPECT_EQ(capsule->Height(), 2);
    VantorObjectExtension::SetRadius(*capsule, 0.501f);
    VantorObjectExtension::SetHeight(*capsule, 2.001f);
    EXPECT_EQ(capsule->WorldBounds().extents, (Vector3{0.501f, 1.0005f, 0.501f}));
}

TEST_F(SceneHelpersTest, EffectsAreShownWhileTheyPlay) {
    Ref<SceneObject> effect = MakeAt({});
    effect->SetActive(false);
    Ref<ParticleSystem> sparks = MakeAt({}, effect)->AddComponent<ParticleSystem>();
    // Otherwise the sparks could start because their object becomes active, and not through
    // PlayParticles().
    sparks->playsAtOnce = false;
    VantorObjectExtension::PlayParticles(effect);
    EXPECT_TRUE(effect->IsActive() && sparks->IsPlaying());
    VantorObjectExtension::StopParticles(effect);
    EXPECT_FALSE(effect->IsActive() || sparks->IsPlaying());
}

TEST_F(SceneHelpersTest, SortsComponentsByPlace) {
    Ref<SceneObject> top = MakeAt({2, 0, 0});
    Ref<SceneObject> right = MakeAt({2, 1, -1}, top), back = MakeAt({1, 0, 3}, top),
                     front = MakeAt({1, 0, 2}, top);
    MakeAt({0, 0, 0}, top)->SetActive(false);
    // Sorted by x, then y, then z: the two at x = 1 come first, and right is last for its y of 1
    // in spite of its lower z. The top object itself takes part; the inactive one at 0 does not.
    EXPECT_THAT(
        VantorObjectExtension::GetComponentsInChildrenXYZSorted<Transform>(top),
        ElementsAre(front->GetTransform(), back->GetTransform(), top->GetTransform(), right->GetTransform()));
}

TEST_F(SceneHelpersTest, CamerasMeetThePlaneOfTheScreen) {
    Ref<Camera> camera = MakeAt({1, 2, -10})->AddComponent<Camera>();
    CameraExt::SetOrthographicSize(*camera, 10);
    // The size is half the height seen at the distance of the plane: atan(10 / 10) is 45 degrees,
    // and twice that is 90. The upper edge lies at 2 + 10 = 12.
    EXPECT_NEAR(camera->fieldOfView, 90, 1e-4);
    auto top = [&] { return CameraExt::ViewportToWorldZeroZPlanePoint(*camera, {0.5f, 1}); };
    EXPECT_TRUE(AreClose(top(), Vector3{1, 12, 0}));

    Ref<Camera> other = MakeAt({})->AddComponent<Camera>();
    other->isOrthographic = true;
    CameraExt::SetOrthographicSize(*other, 3);
    // The projection is taken over and the place is not: 2 + 3 = 5.
    CameraExt::CopyCameraProjectionFrom(*camera, *other);
    EXPECT_TRUE(AreClose(top(), Vector3{1, 5, 0}));
    Vector2 middle = camera->PixelRect().Center();
    EXPECT_TRUE(AreClose(CameraExt::ScreenToWorldZeroZPlanePoint(*camera, middle), Vector3{1, 2, 0}));
    EXPECT_NEAR(CameraExt::ScreenToWorldPoint(*camera, middle).z, camera->nearClip - 10, 1e-4);

    // Turned away, the camera does not meet the plane, and the answer is the zero vector.
    camera->GetTransform()->LookAt({1, 2, -20});
    EXPECT_EQ(top(), Vector3());
}

TEST_F(SceneHelpersTest, SettingsOfRenderersComeFromScenes) {
    // Layers are counted from Default, so Sky is -1 and Rain is 1. The names come before the scene
    // that uses them, as an unknown name throws.
    SortingLayers::SetNames({"Sky", "Default", "Rain"});
    SceneFile::ReadScene(ReadYaml(R"(
Cloud:
  +MeshRenderer: {sortingOrder: 7}
  +SortingLayerSettings: {sortingLayerName: Sky}
  +MaterialPropertyBlockHelper:
Sparks:
  +ParticleSystem:
  +ParticleSpeed: {playbackSpeed: 3}
Tower:
  +DetailGroup: {levels: [{height: 0.5, renderers: [Near]}, {height: 0.4}, {height: 0.3}]}
  +LODGroupSettings: {src: House}
  Near: {+MeshRenderer: }
House: {+DetailGroup: {levels: [{height: 0.2, fadeWidth: 0.1}, {height: 0.05}]}}
)",
                                  "Scene.yaml"),
                         *Scenes::Active());
    Step();
    Ref<SortingLayerSettings> settings = Scenes::TryFindFirst<SortingLayerSettings>();
    MeshRenderer& cloud = settings->GetSceneObject()->GetComponent<MeshRenderer>();
    EXPECT_EQ(cloud.sortingLayer, -1);
    EXPECT_EQ(cloud.sortingOrder, 7);
    settings->SetSortingLayerName("Rain");
    settings->SetSortingOrder(2);
    EXPECT_EQ(cloud.sortingLayer, 1);
    EXPECT_EQ(cloud.sortingOrder, 2);
    // Settings that are added later take over the layer that the renderer has. On an object
    // without a renderer they bring one along.
    EXPECT_EQ(cloud.GetSceneObject()->AddComponent<SortingLayerSettings>()->SortingLayerName(), "Rain");
    EXPECT_THROW(settings->SetSortingLayerName("Snow"), ArgumentError);
    EXPECT_TRUE(
        MakeAt({})->AddComponent<SortingLayerSettings>()->GetSceneObject()->TryGetComponent<Renderer>());

    auto helper = Scenes::TryFindFirst<MaterialPropertyBlockHelper>();
    helper->materialPropertyBlock.SetFloat("_Wind", 4);
    // A change to the block stays with the helper until the block is handed to the renderer.
    EXPECT_FALSE(cloud.DrawnWith());
    helper->SetPropertyBlock();
    EXPECT_EQ(cloud.DrawnWith()->GetFloat("_Wind"), 4);

    EXPECT_EQ(Scenes::TryFindFirst<ParticleSystem>()->playbackSpeed, 3);
    auto tower = Scenes::TryFindFirst<LODGroupSettings>()->GetSceneObject()->TryGetComponent<DetailGroup>();
    std::vector<float> heights;
    for (const DetailLevel& level : tower->Levels()) heights.push_back(level.height);
    // Heights and fade widths are copied from House for the two levels it has; the third stays
    // 0.3. The renderers remain the tower's own.
    EXPECT_THAT(heights, ElementsAre(0.2f, 0.05f, 0.3f));
    EXPECT_EQ(tower->Levels()[0].fadeWidth, 0.1f);
    EXPECT_EQ(tower->Levels()[0].renderers.size(), 1u);
    SortingLayers::SetNames({"Default"});
}

class NamedObjects : public ReadContext {
public:
    // Takes the text of a reference as a key of the map; an unknown one throws.
    Ref<Object> FindReference(const Data& data, const TypeInfo&) override {
        return objects.at(data.AsText());
    }
    std::map<std::string, Ref<SceneObject>> objects;
};

TEST_F(SceneHelpersTest, RequiredObjectsAppearWithTheSceneAndOutliveIt) {
    NamedObjects context;
    Ref<SceneObject> original = context.objects["Clock"] = SceneObject::Create("Clock");
    Ref<SceneObject> place = SceneObject::Create("Required");
    // Inactive, so that the component does not begin before its members are read.
    place->SetActive(false);
    Ref<TemplateInstantiater> component = place->AddComponent<TemplateInstantiater>();
    ReadMembers(TypeOf<TemplateInstantiater>(), component.Get(),
                ReadYaml(R"(
requiredObjects:
  - template: Clock
  - {template: Clock, name: Wall, dontDestroyOnLoad: false}
  - {template: Clock, name: Off, enabled: false})",
                         "test"),
                context);
    place->SetActive(true);
    Step();
    EXPECT_FALSE(place);

    auto names = [](const Ref<Scene>& scene) {
        std::vector<std::string> found;
        for (const Ref<SceneObject>& root : scene->Roots()) found.push_back(root->Name());
        return found;
    };
    // Clock is the template here and Wall a copy. The first entry gives no name and takes the
    // template's; its copy goes to the persistent scene, where other objects may be, too.
    EXPECT_THAT(names(original->GetScene()), ElementsAre("Clock", "Wall"));
    EXPECT_THAT(names(Scenes::Persistent()), testing::Contains("Clock"));
    EXPECT_THAT(names(Scenes::Persistent()), testing::Not(testing::Contains("Off")));
}

}  // namespace
}  // namespace Zelk
