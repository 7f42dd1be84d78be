/*
 * Keeps a box for each enabled collider in a Bullet tree and finds the colliders in a box or along
 * a ray. A change only puts a proxy into a list. Each search first works through that list, so
 * many moves between two searches cost one update. Both searches hand out the same vector, so the
 * result of one lasts only until the next. Everything lives in one global without a lock, which
 * leaves it to one thread at a time.
 */
#include "engine/physics/detail/ColliderWorld.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <unordered_map>

#include "engine/physics/Collider.h"
#include "engine/physics/detail/Bullet.h"
#include "engine/scene/SceneObject.h"

namespace Engine::Detail {
namespace {

/// In no order. Each member knows its place, so that it can leave quickly.
template <int ColliderProxy::* place>
class ProxyList {
public:
    void Add(ColliderProxy& proxy) {
        if (proxy.*place >= 0) return;
        proxy.*place = int(members.size());
        members.push_back(&proxy);
    }
    void Remove(ColliderProxy& proxy) {
        if (proxy.*place < 0) return;
        // The last member fills the hole: of a, b, c without a, c gets place 0 and b stays. When
        // the proxy is itself the last, this writes its own place back, so the -1 has to come
        // after.
        members.back()->*place = proxy.*place;
        members[std::size_t(proxy.*place)] = members.back();
        members.pop_back();
        proxy.*place = -1;
    }
    const std::vector<ColliderProxy*>& Members() const { return members; }

private:
    std::vector<ColliderProxy*> members;
};

struct World {
    btDbvt tree;
    ProxyList<&ColliderProxy::placeInChanged> changed;
    ProxyList<&ColliderProxy::placeInMovers> movers;
    /// Ids of the enabled rigidbodies, by their objects.
    std::unordered_map<const SceneObject*, unsigned> bodies;
    // Counts for proxies and bodies together. It is raised before use, so the first id is 1 and 0
    // can mean no body.
    unsigned lastId = 0;

    // Kept, so that searches allocate nothing.
    btNodeStack stack;
    std::vector<ColliderProxy*> found;
};

// Never destroyed: colliders may outlive the end of main.
World& world = *new World;

struct Collector final : btDbvt::ICollide {
    void Process(const btDbvtNode* leaf) { world.found.push_back(static_cast<ColliderProxy*>(leaf->data)); }
};

void MarkAllChanged(const SceneObject& object) {
    object.ForEachComponentInChildren<Collider>([](Collider& each) {
        if (ColliderProxy* proxy = ColliderProxy::TryGet(&each)) proxy->MarkChanged();
    });
}

}  // namespace

ColliderProxy::ColliderProxy(Collider& collider)
    : TransformWatcher(*collider.GetTransform()),
      collider(collider),
      object(*collider.GetSceneObject()),
      id(++world.lastId) {
    MarkChanged();
}

ColliderProxy::~ColliderProxy() {
    // The tree and both lists hold bare pointers to the proxy, so all three must let go of it
    // here.
    if (leaf) world.tree.remove(leaf);
    world.changed.Remove(*this);
    world.movers.Remove(*this);
}

ColliderProxy* ColliderProxy::TryGet(const Ref<Collider>& collider) {
    return collider ? collider->proxy.get() : nullptr;
}

void ColliderProxy::MarkChanged() { world.changed.Add(*this); }

void ColliderProxy::Update() {
    isTrigger = collider.IsTrigger();
    shape = collider.MakeShape();
    Bounds box = shape.GetBounds();
    // One coordinate that is infinite or not a number spoils the whole sum, so a single test keeps
    // all six out of the tree.
    bool isSomewhere =
        !shape.IsNothing() && std::isfinite(SquaredLength(box.center) + SquaredLength(box.extents));
    if (isSomewhere) {
        // A little more than the collider, so that small moves change nothing in the tree.
        constexpr float margin = 0.05f;
        btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(box.Min()), ToBullet(box.Max()));
        if (leaf) {
            // Does nothing while the stored box still holds the new one. After a move of 0.03 the
            // leaf stays, after 0.06 it is placed again, with a new margin.
            world.tree.update(leaf, volume, margin);
        } else {
            volume.Expand({margin, margin, margin});
            leaf = world.tree.insert(volume, this);
        }
    } else if (leaf) {
        world.tree.remove(leaf);
        leaf = nullptr;
    }

    unsigned newBodyId = 0;
    if (!world.bodies.empty()) {
        // From the object upward, so the nearest body wins. The loop ends with the first id found.
        for (Ref<Transform> at = object.GetTransform(); at && newBodyId == 0; at = at->Parent()) {
            auto body = world.bodies.find(at->GetSceneObject().Get());
            if (body == world.bodies.end()) continue;
            newBodyId = body->second;
            if (newBodyId != bodyId) bodyObject = at->GetSceneObject();
        }
    }
    // A collider that gains, loses or changes its body counts as a new one. If AddBody gave out 7,
    // the first collider updated after it gets 8.
    if (newBodyId != bodyId) id = ++world.lastId;
    bodyId = newBodyId;
    if (bodyId == 0) bodyObject = nullptr;
    isMover = bodyId != 0 || collider.MovesByItself();
    if (isMover)
        world.movers.Add(*this);
    else
        world.movers.Remove(*this);
}

void ColliderWorld::Update() {
    while (!world.changed.Members().empty()) {
        ColliderProxy& proxy = *world.changed.Members().back();
        // Taken out before its update, so that a mark set meanwhile adds it again and is not lost.
        world.changed.Remove(proxy);
        proxy.Update();
    }
}

// The boxes in the tree have a margin, so this may also return colliders that lie slightly
// outside. Callers have to test the shape.
std::span<ColliderProxy* const> ColliderWorld::FindIn(const Bounds& box) {
    Update();
    world.found.clear();
    Collector collector;
    world.tree.collideTVNoStackAlloc(world.tree.m_root,
                                     btDbvtVolume::FromMM(ToBullet(box.Min()), ToBullet(box.Max())),
                                     world.stack, collector);
    return world.found;
}

std::span<ColliderProxy* const> ColliderWorld::FindAlong(const Ray& ray, Vector3 extents, float length) {
    Update();
    world.found.clear();
    btVector3 inverse;
    unsigned signs[3];
    for (int i = 0; i < 3; i++) {
        // An infinite inverse times a distance of 0 would not be a number, so a large finite one
        // stands in.
        inverse[i] = ray.direction[i] == 0 ? BT_LARGE_FLOAT : 1 / ray.direction[i];
        signs[i] = inverse[i] < 0;
    }
    Collector collector;
    world.tree.rayTestInternal(world.tree.m_root, ToBullet(ray.origin), {}, inverse, signs, length,
                               ToBullet(-extents), ToBullet(extents), world.stack, collector);
    return world.found;
}

std::span<ColliderProxy* const> ColliderWorld::Movers() {
    // Whether a collider is a mover is decided only in its update.
    Update();
    return world.movers.Members();
}

void ColliderWorld::AddBody(const SceneObject& object) {
    // An object that is already known gets a new id, too, so its colliders begin anew.
    world.bodies[&object] = ++world.lastId;
    MarkAllChanged(object);
}

void ColliderWorld::RemoveBody(const SceneObject& object) {
    world.bodies.erase(&object);
    MarkAllChanged(object);
}

}  // namespace Engine::Detail
