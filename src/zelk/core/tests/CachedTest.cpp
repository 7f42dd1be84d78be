/*
 * Checks that the cached lookups remember an answer for as long as it holds and search again when
 * it does not. Most tests ask twice, change the world in between, and compare the results. Where a
 * failed lookup is reported, a log listener counts the messages, which shows how often a search
 * really took place.
 */
#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/lookups/CachedShaderPropertyToID.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

TEST(CachedLayerMask, LooksUpNamesOnceForEachListOfLayers) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    Layers::SetNames({"Default", "Rail", "Train"});
    CachedLayerMask mask{"Train", "Cloud", "Default"};
    CachedLayerName rail("Rail"), cloud("Cloud");
    // The second turn must be answered from the cache: the log below has one message from the mask
    // and one from the single name, not two of each.
    for (int i = 0; i < 2; i++) {
        // Default is layer 0 and Train layer 2, so the bits are 1 + 4 = 0b101. The unknown Cloud
        // adds no bit.
        EXPECT_EQ(mask.Mask(), 0b101);
        EXPECT_EQ(mask.InvertedMask(), ~0b101u);
        EXPECT_EQ(rail.Name(), 1);
        EXPECT_EQ(cloud.Name(), -1);
    }
    EXPECT_THAT(logged, ElementsAre("Error : Bad Layer Name Cloud", "Error : Bad Layer Name Cloud"));

    // A new list of names makes the old answers void, so Cloud changes from -1 to 1 without a new
    // object.
    Layers::SetNames({"Default", "Cloud"});
    EXPECT_EQ(cloud.Name(), 1);
    // The names are shared by the whole program, so the layers made up here are taken away again.
    Layers::SetNames({"Default"});
}

TEST(CachedShaderPropertyToID, WantsAName) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    CachedShaderPropertyToID scale("_Scale"), none("");
    EXPECT_EQ(scale, PropertyId("_Scale"));
    // Still empty although the nameless one exists already: the complaint comes with its first
    // use, and only once for the two uses below.
    EXPECT_THAT(logged, testing::IsEmpty());
    for (int i = 0; i < 2; i++) EXPECT_EQ(none, PropertyId());
    EXPECT_THAT(logged, ElementsAre("Invalid CachedShaderPropertyToID"));
}

TEST(CachedMaterial, MayBeAFieldOfSomethingThatGoes) {
    auto first = std::make_unique<CachedMaterial>("Zelk/Toy"),
         second = std::make_unique<CachedMaterial>("Zelk/Toy");
    EXPECT_TRUE(first->Value());
    EXPECT_TRUE(second->Value());
    first.reset();
    // One of two caches for the same shader is gone by now. The reset must cope with that, and the
    // survivor must give a material afterwards; the last reset runs with both gone.
    Graphics::Reset();
    EXPECT_TRUE(second->Value());
    second.reset();
    Graphics::Reset();
}

TEST(CachedMaterial, IsMadeAgainWhenItIsGone) {
    static CachedMaterial cached("Zelk/Toy");
    Ref<Material> material = cached.Value();
    EXPECT_EQ(cached.Value(), material);
    // The cache still refers to a material that has been destroyed, and has to notice this and
    // make another.
    DestroyNow(material);
    material = cached.Value();
    EXPECT_TRUE(material);
    cached.Reset();
    // Reset lets go even of a material that was still in use, so the next one differs from it.
    EXPECT_NE(cached.Value(), material);
}

class CachedObjectsTest : public FrameFixture {};

TEST_F(CachedObjectsTest, LookAgainForWhatIsGone) {
    CachedFindObjectOfType<Camera> any;
    // Finding nothing is not remembered: the same cache finds the camera as soon as there is one.
    EXPECT_FALSE(any.Value());
    Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    EXPECT_EQ(any.Value(), camera);
    // A second camera does not displace the first, which is still alive and cached.
    Ref<Camera> second = SceneObject::Create("Second")->AddComponent<Camera>();
    EXPECT_EQ(any.Value(), camera);

    CachedGetComponent<Camera> component;
    EXPECT_EQ(component.Get(camera->GetSceneObject()), camera);
    // The one cache is asked about another object here, and must not repeat the answer for the
    // first.
    EXPECT_EQ(component.Get(second->GetSceneObject()), second);

    CachedTransformFind child("Lens/Glass");
    // The path leads nowhere yet. Once Lens and Glass are made below, the same cache must find
    // them.
    EXPECT_FALSE(child.Get(camera->GetTransform()));
    Ref<SceneObject> lens = SceneObject::Create("Lens", camera->GetTransform());
    Ref<SceneObject> glass = SceneObject::Create("Glass", lens->GetTransform());
    EXPECT_EQ(child.Get(camera->GetTransform()), glass->GetTransform());
    // The same path below another root finds nothing, so the answer belongs to the root it was
    // found under.
    EXPECT_FALSE(child.Get(second->GetTransform()));
    // A path given with the call replaces the one from the constructor, and going back to the
    // longer path must change the answer again.
    EXPECT_EQ(child.Get(camera->GetTransform(), "Lens"), lens->GetTransform());
    EXPECT_EQ(child.Get(camera->GetTransform(), "Lens/Glass"), glass->GetTransform());

    CachedGameObjectFind first("Lens"), inner("Lens/Glass"), wrong("Lens/Frame");
    EXPECT_EQ(first.Value(), lens);
    EXPECT_EQ(inner.Value(), glass);
    EXPECT_FALSE(wrong.Value());
    // Takes the cached object away, and a new one of the same name follows. The cache has to
    // return the new one.
    DestroyNow(lens);
    Ref<SceneObject> nextLens = SceneObject::Create("Lens");
    EXPECT_EQ(first.Value(), nextLens);

    DestroyNow(camera->GetSceneObject());
    // The camera held since the start is gone, so the search runs again and now finds the second.
    EXPECT_EQ(any.Value(), second);
}

}  // namespace
}  // namespace Zelk
