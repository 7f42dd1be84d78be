#include "app/scenes/SceneLoader.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "master_data/MPlamoMode.h"
#include "puzzle_mode/tests/KitTest.h"
#include "ui/texts/TextManager.h"

using namespace Engine;

namespace {

/// The kits of the game.
class KitsTest : public KitTest {
protected:
    // Alone, without the puzzle that they would bring.
    KitsTest() { loader->PreStartLoading(); }
    ~KitsTest() override { loader->FinishLoading(); }

    /// False when the player cannot go on. Parts are taken from the end of the tray as well as from its
    /// beginning.
    bool Finish(const Ref<ModelPartsBase>& base, bool fromTheEnd) {
        registry->SetCurrentBase(base);
        std::vector<Ref<ModelParts>> tray = base->Parts();
        if (fromTheEnd) std::ranges::reverse(tray);
        auto fits = [this](const auto& part) {
            return registry->IsPlacable(part) && registry->IsCompleted(part);
        };
        for (auto next = std::ranges::find_if(tray, fits); next != tray.end();
             next = std::ranges::find_if(tray, fits)) {
            (*next)->AdjustDummyTransform();
            registry->AddPlaced(*next);
        }
        return registry->IsCompleted(base);
    }

    void CheckPart(const Ref<ModelParts>& part) {
        const std::string& name = part->GetSceneObject()->Name();
        EXPECT_FALSE(part->IsEmptyParts()) << name;
        EXPECT_LT(Distance(part->GetTransform()->LocalScale(), Vector3::One()), 1e-5f) << name;
        EXPECT_EQ(registry->Find(part->Id()), part) << name;
        EXPECT_TRUE(Zelk::TextManager::Instance()->ContainsKey("parts/" + part->PartsName()))
            << part->PartsName();
        // What lies turned in the tray fits only when the model can be turned.
        const Ref<ModelPartsBase>& base = part->ParentModelBase();
        ASSERT_TRUE(base) << name;
        EXPECT_TRUE(part->GetRotation() == ModelParts::Rot::Rot0 ||
                    (!base->NoRotation && !base->FixedViewCamera))
            << name;
    }

    std::shared_ptr<Zelk::SceneLoader> loader = std::make_shared<Zelk::SceneLoader>("");
};

TEST_F(KitsTest, EachCanBeFinishedInAnyOrder) {
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        for (bool fromTheEnd : {false, true}) {
            std::shared_ptr<SceneLoad> load = Scenes::Load(scene);
            for (int i = 0; i < 100 && !load->IsDone(); i++) Step();
            ASSERT_TRUE(load->IsDone() && !load->HasFailed());
            kit = PuzzleKit::Open();
            for (const auto& part : kit.partsList) CheckPart(part);
            for (const auto& base : kit.baseList) {
                EXPECT_TRUE(Finish(base, fromTheEnd)) << base->modelBaseName;
                EXPECT_TRUE(Zelk::TextManager::Instance()->ContainsKey("parts/" + base->modelBaseName));
            }
            EXPECT_EQ(kit.baseList.back(), kit.root);
            EXPECT_TRUE(registry->IsCompletedAll());
        }
    }
}

}  // namespace
