#include "zelk/scene_objects/GameObjectPool.h"

#include "engine/base/Log.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

class Wagon final : public Component, public IGameObjectPoolItem {
public:
    static const Type<Wagon> type;
    void ReturnToPool() override {
        if (std::exchange(load, 0) < 0) throw FormatError("less than nothing");
    }
    int load = 0;
};
const Type<Wagon> Wagon::type{"TestWagon", Component::type};

class GameObjectPoolTest : public FrameFixture {
protected:
    GameObjectPoolTest() {
        original->AddComponent<Wagon>();
        original->GetTransform()->SetPosition({1, 2, 3});
    }
    Ref<GameObjectPool> Make(int limit = -1, int ready = 0) {
        return GameObjectPool::Create(SceneObject::Create("Pool"), original, limit, ready);
    }
    Ref<SceneObject> original = SceneObject::Create("Wagon");
    Ref<SceneObject> train = SceneObject::Create("Train");
};

TEST_F(GameObjectPoolTest, LendsCopiesAgain) {
    Ref<GameObjectPool> pool = Make(2);
    Ref<RentedGameObject> first = pool->Rent(train->GetTransform());
    Ref<RentedGameObject> second = pool->Rent();
    EXPECT_EQ(pool->Rent(), nullptr);
    EXPECT_FALSE(first->IsRecycled());
    EXPECT_EQ(first->GetTransform()->Position(), original->GetTransform()->Position());

    first->GetSceneObject()->GetComponent<Wagon>().load = 5;
    first->Return();
    EXPECT_FALSE(first->GetSceneObject()->IsActive());
    EXPECT_EQ(first->GetSceneObject()->GetComponent<Wagon>().load, 0);
    first->Return();

    // Without a parent a copy stands where a new one would.
    Ref<RentedGameObject> again = pool->Rent();
    EXPECT_EQ(again, first);
    EXPECT_TRUE(again->IsRecycled());
    EXPECT_TRUE(again->GetSceneObject()->IsActiveInHierarchy());
    EXPECT_EQ(Parent(again), nullptr);
    EXPECT_EQ(again->GetSceneObject()->GetScene(), Scenes::Active());
    EXPECT_EQ(pool->Rent(), nullptr);
}

TEST_F(GameObjectPoolTest, AUsedCopyLiesLikeANewOne) {
    Ref<SceneObject> mark = SceneObject::CreateRect("Mark");
    RectTransform& rect = *mark->TryGetComponent<RectTransform>();
    rect.SetAnchorMin({0, 0.5f});
    rect.SetPivot({0, 1});
    rect.SetSizeDelta({20, 30});
    rect.SetAnchoredPosition({4, 5});
    rect.SetLocalScale({2, 2, 2});
    Ref<Transform> page = SceneObject::CreateRect("Page")->GetTransform();
    page->SetLocalScale({1.5f, 1.5f, 1.5f});
    page->SetPosition({100, 200, 0});
    Ref<GameObjectPool> pool = GameObjectPool::Create(SceneObject::Create("Marks"), mark);

    auto corners = [](const Ref<SceneObject>& object) {
        Vector3 found[4];
        object->TryGetComponent<RectTransform>()->WorldCorners(found);
        return std::vector(found, found + 4);
    };
    for (bool worldPositionStays : {false, true}) {
        Ref<SceneObject> fresh = Instantiate(mark, page, worldPositionStays);
        for (int user = 0; user < 3; user++) {
            Ref<SceneObject> copy = pool->Rent(page, worldPositionStays)->GetSceneObject();
            EXPECT_EQ(corners(copy), corners(fresh)) << worldPositionStays << user;
            copy->GetTransform()->SetLocalPosition({70, 80, 9});
            copy->TryGetComponent<RectTransform>()->SetSizeDelta({1, 1});
            GameObjectPoolManager::Destroy(copy);
        }
    }
}

TEST_F(GameObjectPoolTest, DestroyedCopiesAreForgotten) {
    Ref<GameObjectPool> pool = Make(2);
    Ref<RentedGameObject> used = pool->Rent();
    used->AutoReturn(0.01f);
    Ref<RentedGameObject> sleeping = pool->Rent();
    sleeping->Return();
    DestroyNow(used->GetSceneObject());
    DestroyNow(sleeping->GetSceneObject());
    EXPECT_EQ(pool->UsedCount(), 0);
    Step(8);
    for (int i = 0; i < 2; i++) EXPECT_FALSE(pool->Rent()->IsRecycled());
    EXPECT_EQ(pool->Rent(), nullptr);
}

TEST_F(GameObjectPoolTest, NoCopyIsLostWhenAnItemFails) {
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    Ref<GameObjectPool> pool = Make(1);
    Ref<RentedGameObject> copy = pool->Rent();
    copy->GetSceneObject()->GetComponent<Wagon>().load = -1;
    copy->Return();
    EXPECT_FALSE(copy->GetSceneObject()->IsActive());
    EXPECT_EQ(pool->Rent(), copy);
    EXPECT_THAT(logged, testing::HasSubstr("less than nothing"));
}

TEST_F(GameObjectPoolTest, WhatIsAskedOfASleepingCopyTakesItFromNobody) {
    Ref<GameObjectPool> pool = Make();
    Ref<RentedGameObject> copy = pool->Rent();
    copy->Return();
    copy->AutoReturn(0.01f);
    copy->AutoReturnParticles();
    EXPECT_EQ(pool->Rent(), copy);
    Step(8);
    EXPECT_TRUE(copy->GetSceneObject()->IsActive());
}

TEST_F(GameObjectPoolTest, CopiesMadeInAdvanceSleep) {
    Ref<GameObjectPool> pool = Make(2, 2);
    EXPECT_EQ(pool->UsedCount(), 0);
    EXPECT_EQ(GetComponentsInChildrenListPool<Wagon>(pool, true)->size(), 2u);
    EXPECT_EQ(GetComponentsInChildrenListPool<Wagon>(pool)->size(), 0u);
    EXPECT_NE(pool->Rent(), nullptr);
    EXPECT_NE(pool->Rent(), nullptr);
    EXPECT_EQ(pool->Rent(), nullptr);
}

TEST_F(GameObjectPoolTest, CopiesComeBackByThemselves) {
    Ref<GameObjectPool> pool = Make();
    Ref<RentedGameObject> timed = pool->Rent();
    timed->AutoReturn(0.25f);
    timed->AutoReturn(0.5f);
    // A change of scene does not matter.
    timed->GetSceneObject()->Persist();
    pool->GetSceneObject()->Persist();
    Step(16);
    Scenes::Create("Next");
    Step(15);
    EXPECT_EQ(pool->UsedCount(), 1);
    Step(5);
    EXPECT_EQ(pool->UsedCount(), 0);

    pool->Rent()->AutoReturn(0);
    EXPECT_EQ(pool->UsedCount(), 0);

    // By hand, the time is forgotten.
    timed = pool->Rent();
    timed->AutoReturn(0.25f);
    timed->Return();
    EXPECT_EQ(pool->Rent(), timed);
    Step(32);
    EXPECT_EQ(pool->UsedCount(), 1);
}

TEST_F(GameObjectPoolTest, EffectsComeBackWhenTheirParticlesAreGone) {
    Ref<ParticleSystem> smoke = AddChild(original, "Smoke")->AddComponent<ParticleSystem>();
    smoke->lifetime = {0.25f, 0.25f};
    Ref<GameObjectPool> pool = Make();
    pool->Rent()->AutoReturnParticle();
    Ref<RentedGameObject> effect = pool->Rent();
    effect->AutoReturnParticles(0.5f);
    Step(4);
    EXPECT_EQ(pool->UsedCount(), 1);
    Step(36);
    EXPECT_EQ(pool->UsedCount(), 1);
    EXPECT_FALSE(effect->GetSceneObject()->TryGetComponentInChildren<ParticleSystem>()->IsPlaying());
    Step(20);
    EXPECT_EQ(pool->UsedCount(), 0);

    // What is below an effect stops with it.
    original->AddComponent<ParticleSystem>()->lifetime = {0.25f, 0.25f};
    Ref<GameObjectPool> fires = Make();
    fires->Rent()->AutoReturnParticle(0.25f);
    Step(16);
    EXPECT_EQ(fires->UsedCount(), 1);
    Step(28);
    EXPECT_EQ(fires->UsedCount(), 0);
}

TEST_F(GameObjectPoolTest, CopiesSurviveTheirParent) {
    Ref<GameObjectPool> pool = Make();
    Ref<RentedGameObject> stays = pool->Rent(train->GetTransform());
    Ref<RentedGameObject> moved = pool->Rent(train->GetTransform());
    moved->GetTransform()->SetParent(nullptr);
    stays->GetSceneObject()->GetComponent<Wagon>().load = 5;
    DestroyNow(train);
    EXPECT_EQ(pool->UsedCount(), 1);
    EXPECT_EQ(stays->GetSceneObject()->GetComponent<Wagon>().load, 0);
    EXPECT_TRUE(moved->GetSceneObject()->IsActive());
    EXPECT_EQ(pool->Rent(), stays);

    // Also one that was never shown.
    Ref<SceneObject> hidden = SceneObject::Create("Shed");
    hidden->SetActive(false);
    Ref<RentedGameObject> parked = pool->Rent(hidden->GetTransform());
    DestroyNow(hidden);
    EXPECT_EQ(pool->UsedCount(), 2);
    EXPECT_TRUE(parked);

    // Without its template a pool ends, and copies that come back then go.
    DestroyNow(original);
    EXPECT_EQ(pool->Rent(), nullptr);
    Step(2);
    EXPECT_EQ(pool, nullptr);
    moved->Return();
    Step();
    EXPECT_EQ(moved, nullptr);
}

TEST_F(GameObjectPoolTest, TheManagerStandsInForMakingAndDestroying) {
    const Ref<GameObjectPoolManager>& manager = GameObjectPoolManager::Instance();
    EXPECT_EQ(manager->Rent(original), nullptr);
    Ref<SceneObject> copy = GameObjectPoolManager::Instantiate(original, train->GetTransform());
    EXPECT_EQ(Parent(copy), train);
    EXPECT_EQ(manager->Get(original)->GetSceneObject()->Name(), "Wagon");
    EXPECT_EQ(manager->Count(), 1);
    GameObjectPoolManager::Destroy(copy);
    EXPECT_EQ(GameObjectPoolManager::Instantiate(original), copy);
    GameObjectPoolManager::Destroy(train);
    Step();
    EXPECT_EQ(train, nullptr);
}

}  // namespace
}  // namespace Zelk
