#include "engine/cameras/VirtualCamera.h"
#include "engine/lighting/Lamp.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Instantiate.h"
#include "game/layout/PlacedModel.h"
#include "game/master_data/MStructure.h"
#include "game/railway/Structure.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

/// With the layers of the game, and which of them notice each other.
class StructureTemplatesTest : public RailwayTest {
protected:
    StructureTemplatesTest() {
        Zelk::ProjectSettings::Apply(Assets::FolderOfProgram() + "/settings/Project.yaml");
    }
    ~StructureTemplatesTest() override {
        Zelk::SingletonUtil::FinishAll();
        Physics::SetTouchingLayers({});
        Scenes::SetBuildOrder({});
    }

    static Ref<SceneObject> Make(std::string_view name) {
        return Instantiate(Assets::TryLoad<SceneObject>(name));
    }
};

TEST_F(StructureTemplatesTest, EveryStructureCanBePlaced) {
    MakeBigLoop();
    std::vector<Ref<PlacedModel>> models;
    for (const MStructure* row : MStructure::All()) {
        std::string name(row->ModelName);
        EXPECT_FALSE(Assets::FindFile("templates/*.yaml", name).path.empty()) << name;
        Ref<SceneObject> object = Make(name);
        ASSERT_TRUE(object) << name;
        EXPECT_TRUE(object->TryGetComponent<Structure>()) << name;
        object->SetLayerRecursively(Layers::TryFind("Placing"));
        object->AddComponent<Rigidbody>();
        Ref<PlacedModel> model = object->AddComponent<PlacedModel>();
        model->itemId = row->StructureId;
        models.push_back(model);
    }
    // On the track, and then far from it. The player may have it back in the palette in between.
    constexpr Vector3 track{200, 0, 0}, meadow{200, 0, 100};
    for (const auto& [place, wasAway] :
         {std::pair(track, false), {meadow, false}, {track, false}, {meadow, true}}) {
        for (const Ref<PlacedModel>& model : models) {
            if (wasAway) model->GetSceneObject()->SetActive(false);
            model->GetTransform()->SetPosition(place);
            model->GetSceneObject()->SetActive(true);
        }
        Step(0.05, 2);
        for (const Ref<PlacedModel>& model : models)
            EXPECT_EQ(model->Colliding(), place == track) << model->GetSceneObject()->Name() << wasAway;
    }
}

TEST_F(StructureTemplatesTest, SomeHaveMoreToThem) {
    EXPECT_TRUE(Make("lamp")->TryGetComponentInChildren<Lamp>());
    Ref<SceneObject> photographer = Make("person_photographer");
    const Structure& structure = photographer->GetComponent<Structure>();
    ASSERT_TRUE(structure.Camera);
    EXPECT_NEAR(structure.CameraHeight, 1.7f, 0.01f);
    EXPECT_TRUE(structure.IsStandStraight);
    EXPECT_FALSE(Make("car_red")->GetComponent<Structure>().IsStandStraight);
}

TEST_F(StructureTemplatesTest, ACopyIsAsSolidAsItsOriginal) {
    Ref<SceneObject> house = Make("house_a");
    auto solids = [](const Ref<SceneObject>& object) {
        return object->GetComponentsInChildren<MeshCollider>().size();
    };
    EXPECT_GT(solids(house), 0u);
    EXPECT_EQ(solids(Instantiate(house)), solids(house));
}

}  // namespace
