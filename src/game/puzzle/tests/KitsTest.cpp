#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "game/master_data/MPlamoMode.h"
#include "game/puzzle/tests/KitTest.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/ui/texts/TextManager.h"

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

    void Load(const std::string& scene) {
        std::shared_ptr<SceneLoad> load = Scenes::Load(scene);
        for (int i = 0; i < 100 && !load->IsDone(); i++) Step();
        ASSERT_TRUE(load->IsDone() && !load->HasFailed());
        kit = PuzzleKit::Open();
    }

    /// As a part lies in the tray.
    static Quaternion TurnOf(const ModelParts& part) {
        return Quaternion::Euler({0, 90 * float(part.GetRotation()), 0}) * part.GetTransform()->Rotation();
    }
    /// How large it is there, and where in this room most of its corners are.
    static std::array<Vector3, 2> LookOf(const ModelParts& part) {
        Matrix4x4 toPart = part.GetTransform()->WorldToLocal();
        Quaternion turn = TurnOf(part);
        Bounds seen;
        Vector3 sum;
        int count = 0;
        part.GetSceneObject()->ForEachComponentInChildren<MeshRenderer>([&](MeshRenderer& renderer) {
            if (!renderer.GetMesh()) return;
            Matrix4x4 toWorld = renderer.GetTransform()->LocalToWorld();
            for (Vector3 corner : renderer.GetMesh()->Positions()) {
                Vector3 point = turn * toPart.Point(toWorld.Point(corner));
                if (count++ == 0) seen = {point, {}};
                seen.Encapsulate(point);
                sum += point;
            }
        });
        return {seen.Size(), sum / float(std::max(count, 1)) - seen.center};
    }

    std::shared_ptr<Zelk::SceneLoader> loader = std::make_shared<Zelk::SceneLoader>("");
};

TEST_F(KitsTest, EachCanBeFinishedInAnyOrder) {
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        for (bool fromTheEnd : {false, true}) {
            ASSERT_NO_FATAL_FAILURE(Load(scene));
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

/// Nobody can tell them apart in the tray.
TEST_F(KitsTest, PartsThatLookTheSameMayStandInForEachOther) {
    constexpr float tolerance = 0.03f;
    for (const MPlamoMode* puzzle : MPlamoMode::All()) {
        std::string scene(puzzle->SceneName);
        SCOPED_TRACE(scene);
        ASSERT_NO_FATAL_FAILURE(Load(scene));
        for (const auto& part : kit.partsList) part->Build(kit.partsList);
        for (const auto& part : kit.partsList)
            for (const auto& other : kit.partsList) {
                if (part == other || part->ParentModelBase() != other->ParentModelBase()) continue;
                auto [size, middle] = LookOf(*part);
                auto [otherSize, otherMiddle] = LookOf(*other);
                if (Distance(size, otherSize) + Distance(middle, otherMiddle) > tolerance) continue;
                SCOPED_TRACE(part->GetSceneObject()->Name() + " and " + other->GetSceneObject()->Name());
                EXPECT_THAT(part->ExchangableItems, testing::Contains(other));
                EXPECT_LT(Angle(TurnOf(*part), TurnOf(*other)), 1);
            }
    }
}

}  // namespace
