/*
 * Lends out copies of a template and takes them back. A lent copy is in used, an idle one sleeps
 * below an inactive object; Rent and Return move copies between the two, and Rent makes a new one
 * when none is asleep. Returns that come by themselves wait in autoReturns until OnLateUpdate
 * finds them due. A component on each parent gives copies back before they go down with it, and
 * the manager finds or makes the pool for a template.
 */
#include "zelk/scene_objects/GameObjectPool.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {

// Copies.

const Type<RentedGameObject> RentedGameObject::type{"Zelk::RentedGameObject", Component::type};

RentedGameObject::RentedGameObject() {
    // A copy destroyed while it is lent would otherwise go on counting against the limit.
    GetLifetime().OnEnd([this] {
        if (pool) pool->used.Remove(this);
    });
}

void RentedGameObject::Return() {
    if (pool)
        pool->Return(this);
    else
        Destroy(GetSceneObject());
}

bool RentedGameObject::IsRented() { return pool && pool->used.Contains(this); }

// A second call moves the time, since a copy has one entry. A sleeping copy gets none, or its next
// user would lose it early.
void RentedGameObject::AutoReturn(float sec) {
    if (sec <= 0)
        Return();
    else if (IsRented())
        pool->autoReturns.Access(this).returnTime = Time::Now() + sec;
}

void RentedGameObject::AutoReturnParticle(float sec) {
    // Without a system of its own the copy waits for an empty list, which counts as finished at
    // the next check.
    if (GetSceneObject()->TryGetComponent<ParticleSystem>())
        AutoReturnParticles(sec);
    else if (IsRented())
        pool->WaitForParticles(this, {}, sec);
}

void RentedGameObject::AutoReturnParticles(float sec) {
    if (IsRented())
        pool->WaitForParticles(this, GetSceneObject()->GetComponentsInChildren<ParticleSystem>(), sec);
}

const Type<RentedGameObjectParent> RentedGameObjectParent::type{
    "Zelk::RentedGameObjectParent", Component::type, {}, {.onePerObject = true}};

// Not a callback: those do not run on objects that were never active.
RentedGameObjectParent::RentedGameObjectParent() {
    GetLifetime().OnEnd([this] { GiveBack(); });
}

void RentedGameObjectParent::GiveBack() {
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    // Return moves the child to another parent, so the loop needs its own list of the children.
    for (const Ref<SceneObject>& child : ChildrenListPool(GetSceneObject()))
        if (auto copy = child->TryGetComponent<RentedGameObject>()) copy->Return();
}

// Pools.

const Type<GameObjectPool> GameObjectPool::type{
    "Zelk::GameObjectPool",
    ManagedQuorvel::type,
    {{"limit", &GameObjectPool::limit}, {"ready", &GameObjectPool::ready}}};

Ref<GameObjectPool> GameObjectPool::Create(const Ref<SceneObject>& object, const Ref<SceneObject>& target,
                                           int limit, int ready) {
    Ref<GameObjectPool> pool = object->AddComponent<GameObjectPool>();
    pool->SetKey(target);
    pool->limit = limit;
    pool->ready = ready;
    pool->Init();
    return pool;
}

void GameObjectPool::OnCreate() {
    ManagedQuorvel::OnCreate();
    Init();
}

void GameObjectPool::Init() {
    if (!sleepingPool) {
        sleepingPool = AddChild(this, "SleepingPool");
        sleepingPool->SetActive(false);
    }
    // Copies in use count towards ready: with ready 5 and 2 in use, at least 3 must be asleep.
    if (Key()) Expand(ready - UsedCount());
}

void GameObjectPool::Expand(int count) {
    if (count <= 0) return;
    // Copies destroyed in their sleep leave null entries, which would count as stock.
    std::erase(sleeping, nullptr);
    while (int(sleeping.size()) < count) {
        Ref<RentedGameObject> copy = Make(sleepingPool->GetTransform(), true);
        // Its parent hides it already, but its own switch must be off too, so that it stays
        // inactive when TakeSleeping moves it out.
        copy->GetSceneObject()->SetActive(false);
        sleeping.push_back(copy);
    }
}

Ref<RentedGameObject> GameObjectPool::Make(const Ref<Transform>& parent, bool worldPositionStays) {
    auto copy = Instantiate(Key(), parent, worldPositionStays)->AddComponent<RentedGameObject>();
    copy->pool = this;
    return copy;
}

Ref<RentedGameObject> GameObjectPool::TakeSleeping(const Ref<Transform>& parent, bool worldPositionStays) {
    Ref<RentedGameObject> copy = sleeping.back();
    sleeping.pop_back();
    copy->recycled = true;
    // Its last user may have moved it, but it begins like a new one.
    const Ref<Transform>&own = copy->GetTransform(), &original = Key()->GetTransform();
    Scenes::Active()->Take(copy->GetSceneObject());
    CopyLocalFrom(own, original);
    if (auto rect = copy->GetSceneObject()->TryGetComponent<RectTransform>())
        CopyRectTransformFrom(rect, Key()->TryGetComponent<RectTransform>());
    // For a template at 2 below a parent at 8, unturned and unscaled, the copy has 2 from
    // CopyLocalFrom and now gets 10, which SetParent then keeps. Without worldPositionStays the 2
    // counts from the new parent.
    if (worldPositionStays)
        TransformState{original->Position(), original->Rotation(), original->LossyScale()}.ToWorld(own);
    if (parent) own->SetParent(parent, worldPositionStays);
    return copy;
}

Ref<RentedGameObject> GameObjectPool::Rent(const Ref<Transform>& parent, bool worldPositionStays) {
    if (!Key()) return nullptr;
    Init();
    while (!sleeping.empty() && !sleeping.back()) sleeping.pop_back();
    // The limit holds back new copies only; a sleeping one is lent even when UsedCount has reached
    // it.
    if (sleeping.empty() && limit >= 0 && UsedCount() >= limit) return nullptr;
    Ref<RentedGameObject> copy =
        sleeping.empty() ? Make(parent, worldPositionStays) : TakeSleeping(parent, worldPositionStays);
    // Comes before SetActive, so that a component that asks for AutoReturn as it wakes finds the
    // copy rented.
    used.Add(copy);
    if (parent) RequireComponent<RentedGameObjectParent>(parent);
    copy->GetSceneObject()->SetActive(true);
    return copy;
}

void GameObjectPool::Return(const Ref<RentedGameObject>& copy) {
    // Leaving used comes first: a second Return, even one from ReturnToPool, stops here, and the
    // copy cannot be asleep twice.
    if (!copy || !used.Remove(copy)) return;
    // An entry left behind would take the copy away from its next user.
    autoReturns.Remove(copy);
    // Inactive ones, too: all are, when the parent is hidden or about to go.
    for (const Ref<IGameObjectPoolItem>& item :
         GetComponentsInChildrenListPool<IGameObjectPoolItem>(copy, true))
        Log::Guard("Returning to a pool", [&] { item->ReturnToPool(); });
    if (!copy) return;  // One of them has destroyed it.
    copy->GetSceneObject()->SetActive(false);
    copy->GetTransform()->SetParent(sleepingPool->GetTransform());
    sleeping.push_back(copy);
}

// Copies that come back by themselves.

void GameObjectPool::WaitForParticles(const Ref<RentedGameObject>& copy,
                                      std::vector<Ref<ParticleSystem>> particles, float sec) {
    AutoReturnInfo& info = autoReturns.Access(copy);
    info.particles = std::move(particles);
    info.stopTime = Time::Now() + sec;
    info.waitsForParticles = true;
}

bool GameObjectPool::AutoReturnInfo::IsDue() const {
    auto isAlive = [](const Ref<ParticleSystem>& system) { return system && system->IsAlive(); };
    // none_of is true for an empty list, so waitsForParticles keeps a copy that only has a time
    // from being due at once. Destroyed systems count as finished.
    return returnTime <= Time::Now() || (waitsForParticles && std::ranges::none_of(particles, isAlive));
}

void GameObjectPool::OnLateUpdate() {
    if (!Key()) {
        Destroy(GetSceneObject());
        return;
    }
    // Checks every fourth frame, so a copy can come back up to three frames late.
    if (Time::Frame() % 4 != 0) return;
    auto due = ListPool<Ref<RentedGameObject>>::Rent();
    for (auto& [copy, info] : autoReturns) {
        if (info.IsDue())
            due->push_back(copy);
        else if (info.stopTime <= Time::Now())
            for (const Ref<ParticleSystem>& system : info.particles)
                if (system) system->Stop();
    }
    // Return removes from autoReturns, which must not happen inside the loop over it.
    for (const Ref<RentedGameObject>& copy : due) Return(copy);
}

// Their registry.

const Type<GameObjectPoolManager> GameObjectPoolManager::type{"Zelk::GameObjectPoolManager",
                                                              ManagedQuorvelManager::type};

Ref<RentedGameObject> GameObjectPoolManager::Rent(const Ref<SceneObject>& key, const Ref<Transform>& parent,
                                                  bool worldPositionStays) {
    Ref<GameObjectPool> pool = Get(key);
    return pool ? pool->Rent(parent, worldPositionStays) : nullptr;
}

Ref<SceneObject> GameObjectPoolManager::Instantiate(const Ref<SceneObject>& key, const Ref<Transform>& parent,
                                                    bool worldPositionStays) {
    Ref<GameObjectPool> pool = Instance()->Get(key);
    // Create gets no limit here, so pools made this way never refuse a copy for the number in use.
    if (!pool) pool = GameObjectPool::Create(AddChild(Instance(), key->Name()), key);
    return pool->Rent(parent, worldPositionStays)->GetSceneObject();
}

void GameObjectPoolManager::Destroy(const Ref<SceneObject>& object) {
    Ref<RentedGameObject> copy = object ? object->TryGetComponent<RentedGameObject>() : nullptr;
    if (copy)
        copy->Return();
    else
        Engine::Destroy(object);
}

}  // namespace Zelk
