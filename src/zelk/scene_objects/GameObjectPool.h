#pragma once

#include <limits>

#include "engine/rendering/Fwd.h"
#include "zelk/core/collections/VantorObjectDictionary.h"
#include "zelk/core/collections/VantorObjectHashSet.h"
#include "zelk/core/objects/ManagedQuorvel.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// For components on a copy or below it: they put themselves right before the copy is lent again.
struct IGameObjectPoolItem {
    virtual ~IGameObjectPoolItem() = default;
    virtual void ReturnToPool() = 0;
};

/// Stands on every copy that a pool has made, and is what the pool's callers hold of it.
class RentedGameObject final : public Component {
public:
    static const Type<RentedGameObject> type;
    RentedGameObject();

    /// Null when the pool has ended.
    const Ref<GameObjectPool>& Pool() const { return pool; }
    /// It was asleep, and not made for this user.
    bool IsRecycled() const { return recycled; }

    /// Gives it back to the pool, or destroys it if the pool has ended.
    void Return();
    /// After so many seconds of game time, at once for 0.
    void AutoReturn(float sec);
    /// When its particles and those below it are gone; soon, when it has none of its own. After the time no
    /// new ones come.
    void AutoReturnParticle(float sec = 0);
    /// The same for objects whose particles may all be below them.
    void AutoReturnParticles(float sec = 0);

private:
    friend class GameObjectPool;
    /// False while it sleeps.
    bool IsRented();

    Ref<GameObjectPool> pool;
    bool recycled = false;
};

/// Keeps copies of one template, for things that come and go often: entries of lists, loading marks, effects.
/// Copies that are given back sleep until they are wanted again.
///
///     Ref<RentedGameObject> sparks = pool->Rent(track->GetTransform(), false);
///     sparks->AutoReturnParticles(2);
///
/// A copy whose parent is destroyed comes back by itself. The pool ends with its scene object, which it
/// destroys when the template is gone.
class GameObjectPool final : public ManagedQuorvel<Ref<SceneObject>, GameObjectPool, GameObjectPoolManager> {
public:
    static const Type<GameObjectPool> type;
    /// On an object of its own. A limit below 0 means no limit; `ready` copies are made in advance.
    static Ref<GameObjectPool> Create(const Ref<SceneObject>& object, const Ref<SceneObject>& target,
                                      int limit = -1, int ready = 0);

    /// At the root of the active scene when `parent` is null. Null when too many are in use, or the template
    /// is gone.
    Ref<RentedGameObject> Rent(const Ref<Transform>& parent = nullptr, bool worldPositionStays = true);
    void Return(const Ref<RentedGameObject>& copy);
    /// Makes copies until at least so many are sleeping.
    void Expand(int count);

    int UsedCount() const { return used.Count(); }

private:
    friend class RentedGameObject;
    /// When a copy comes back by itself: at a time, or when its particles are gone.
    struct AutoReturnInfo {
        double returnTime = std::numeric_limits<double>::infinity();
        double stopTime = std::numeric_limits<double>::infinity();
        std::vector<Ref<ParticleSystem>> particles;
        bool waitsForParticles = false;

        bool IsDue() const;
    };

    void OnCreate() override;
    void OnLateUpdate() override;
    void Init();
    Ref<RentedGameObject> Make(const Ref<Transform>& parent, bool worldPositionStays);
    Ref<RentedGameObject> TakeSleeping(const Ref<Transform>& parent, bool worldPositionStays);
    void WaitForParticles(const Ref<RentedGameObject>& copy, std::vector<Ref<ParticleSystem>> particles,
                          float sec);

    // Saved.
    int limit = 32;
    int ready = 0;

    // This run only.
    Ref<SceneObject> sleepingPool;  // Never active; above the sleeping copies.
    std::vector<Ref<RentedGameObject>> sleeping;
    VantorObjectHashSet<RentedGameObject> used;
    VantorObjectDictionary<RentedGameObject, AutoReturnInfo> autoReturns;
};

/// All pools by their templates, and a stand-in for making and destroying copies of them:
///
///     Ref<SceneObject> entry = GameObjectPoolManager::Instantiate(entryTemplate, list);
///     GameObjectPoolManager::Destroy(entry);
class GameObjectPoolManager final
    : public ManagedQuorvelManager<Ref<SceneObject>, GameObjectPool, GameObjectPoolManager> {
public:
    static const Type<GameObjectPoolManager> type;

    /// Null when the template has no pool, or too many are in use.
    Ref<RentedGameObject> Rent(const Ref<SceneObject>& key, const Ref<Transform>& parent = nullptr,
                               bool worldPositionStays = true);
    /// Makes the pool when there is none yet. Throws a NullReferenceError when too many are in use.
    static Ref<SceneObject> Instantiate(const Ref<SceneObject>& key, const Ref<Transform>& parent = nullptr,
                                        bool worldPositionStays = true);
    /// Gives back what was rented, and destroys everything else.
    static void Destroy(const Ref<SceneObject>& object);
};

/// Stands on the parents of rented copies and gives those back that are still there when it is destroyed.
class RentedGameObjectParent final : public Component {
public:
    static const Type<RentedGameObjectParent> type;
    RentedGameObjectParent();

private:
    void GiveBack();
};

}  // namespace Zelk
