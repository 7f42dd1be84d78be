#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "core/Fwd.h"
#include "engine/base/Stream.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

/// What somebody has made and must release, in the end or before making it anew. Everything is released in
/// the order in which it came; an error in between reaches the caller at the end. Any thread may use it, and
/// releases run on the one that asks for them.
///
///     copy = destroyer.AddDestroy(New<RenderTexture>(description));
///     destroyer.AddPostProcess([] { RestoreKeywords(); });
class ObjectDestroyer {
public:
    ObjectDestroyer() = default;
    ObjectDestroyer(const ObjectDestroyer&) = delete;
    ~ObjectDestroyer();

    // What is added again is released first.

    /// An engine object, which will be destroyed.
    template <class T>
    const Ref<T>& AddDestroy(const Ref<T>& obj) {
        Add(obj.Id(), [obj] { DestroyNow(obj); });
        return obj;
    }
    /// A token, a table, a target, or what else has a Dispose.
    template <class T>
    const std::shared_ptr<T>& AddDispose(const std::shared_ptr<T>& obj) {
        Add(reinterpret_cast<std::size_t>(obj.get()), [obj] { obj->Dispose(); });
        return obj;
    }
    void AddDispose(Subscription subscription);
    void AddPostProcess(Function<void()> proc) { Add(0, std::move(proc)); }

    /// Releases one thing now. Does nothing when it was not added.
    template <class T>
    void DoDestroy(const Ref<T>& obj) {
        Release(obj.Id());
    }
    template <class T>
    void DoDestroy(const std::shared_ptr<T>& obj) {
        Release(reinterpret_cast<std::size_t>(obj.get()));
    }

    void DestroyAllResources();
    void Dispose() { DestroyAllResources(); }

private:
    struct Resource {
        std::size_t id;  // 0 is none.
        Function<void()> release;
    };
    void Add(std::size_t id, Function<void()> release);
    void Release(std::size_t id);

    std::mutex lock;  // Not held during releases, which may come back here.
    std::vector<Resource> resources;
};

/// Releases what was added to it together with its scene object.
class ObjectDestroyerQuorvel : public Component, public ObjectDestroyer {
public:
    static const Type<ObjectDestroyerQuorvel> type;

private:
    void OnDestroy() override { DestroyAllResources(); }
};

/// The one that an object gets with the first thing that is tied to it:
///
///     Ref<Material> paint = AddDestroy(GetSceneObject(), New<Material>(shader));
class DefaultObjectDestroyer final : public ObjectDestroyerQuorvel {
public:
    static const Type<DefaultObjectDestroyer> type;
    static Ref<DefaultObjectDestroyer> Require(const Ref<SceneObject>& self);
};

template <class T>
const Ref<T>& AddDestroy(const Ref<SceneObject>& self, const Ref<T>& obj) {
    return DefaultObjectDestroyer::Require(self)->AddDestroy(obj);
}
template <class T>
const std::shared_ptr<T>& AddDispose(const Ref<SceneObject>& self, const std::shared_ptr<T>& obj) {
    return DefaultObjectDestroyer::Require(self)->AddDispose(obj);
}
/// Releases it now. Does nothing when it was not tied to the object.
template <class Resource>
void DoDestroy(const Ref<SceneObject>& self, const Resource& obj) {
    if (auto destroyer = self->TryGetComponent<DefaultObjectDestroyer>()) destroyer->DoDestroy(obj);
}

}  // namespace Zelk
