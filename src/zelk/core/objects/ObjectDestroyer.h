#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "engine/base/FirstError.h"
#include "engine/base/Stream.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Releases what its owner has made: all of it at the owner's end or before making it anew, in the order in
/// which it was added; an error in between reaches the caller at the end. Any thread may use it, and releases
/// run on the calling thread.
///
///     copy = destroyer.AddDestroy(New<RenderTexture>(description));
///     destroyer.AddPostProcess([] { RestoreKeywords(); });
class ObjectDestroyer {
public:
    template <class Resource>
    using Process = std::type_identity_t<Function<void(const Resource&)>>;

    ObjectDestroyer() = default;
    ObjectDestroyer(const ObjectDestroyer&) = delete;
    ~ObjectDestroyer();

    // Something that is added again is released first; nothing at all throws an ArgumentNullError. The
    // function, if there is one, is called with the object before the release.

    /// An engine object, which will be destroyed.
    template <class T>
    const Ref<T>& AddDestroy(const Ref<T>& obj, Process<Ref<T>> proc = nullptr) {
        return Add(obj, std::move(proc), [obj] { DestroyNow(obj); });
    }
    /// A token, a table, a target, or anything else with a Dispose.
    template <class T>
    const std::shared_ptr<T>& AddDispose(const std::shared_ptr<T>& obj,
                                         Process<std::shared_ptr<T>> proc = nullptr) {
        return Add(obj, std::move(proc), [obj] { obj->Dispose(); });
    }
    void AddDispose(Subscription subscription);
    /// Either of these; the function alone releases it.
    template <class Resource>
    const Resource& AddDelete(const Resource& obj, Process<Resource> proc) {
        return Add(obj, std::move(proc), [] {});
    }
    void AddPostProcess(Function<void()> proc);

    /// Releases one thing now. Does nothing when it was not added.
    template <class Resource>
    void DoDestroy(const Resource& obj) {
        Release(IdOf(obj));
    }

    void DestroyAllResources();
    void Dispose() { DestroyAllResources(); }

private:
    struct Registration {
        std::size_t id;  // The object's; 0 for a mere function.
        Function<void()> release;
    };
    template <class T>
    static std::size_t IdOf(const Ref<T>& obj) {
        return obj.Id();
    }
    template <class T>
    static std::size_t IdOf(const std::shared_ptr<T>& obj) {
        // The same by whatever base it is known.
        if constexpr (std::is_polymorphic_v<T>)
            return reinterpret_cast<std::size_t>(dynamic_cast<const void*>(obj.get()));
        else
            return reinterpret_cast<std::size_t>(obj.get());
    }
    template <class Resource, class Release>
    const Resource& Add(const Resource& obj, Process<Resource> proc, Release release) {
        if (!IdOf(obj)) FailNothing();
        Add(IdOf(obj), [obj, proc = std::move(proc), release] {
            FirstError errors;
            if (proc) errors.Try([&] { proc(obj); });
            errors.Try(release);
            errors.Rethrow();
        });
        return obj;
    }
    [[noreturn]] static void FailNothing();
    void Add(std::size_t id, Function<void()> release);
    void Release(std::size_t id);

    std::mutex lock;  // Not held during releases, which may come back here.
    std::vector<Registration> resources;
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

template <class Resource>
const Resource& AddDestroy(const Ref<SceneObject>& self, const Resource& obj,
                           ObjectDestroyer::Process<Resource> proc = nullptr) {
    return DefaultObjectDestroyer::Require(self)->AddDestroy(obj, std::move(proc));
}
template <class Resource>
const Resource& AddDispose(const Ref<SceneObject>& self, const Resource& obj,
                           ObjectDestroyer::Process<Resource> proc = nullptr) {
    return DefaultObjectDestroyer::Require(self)->AddDispose(obj, std::move(proc));
}
template <class Resource>
const Resource& AddDelete(const Ref<SceneObject>& self, const Resource& obj,
                          ObjectDestroyer::Process<Resource> proc) {
    return DefaultObjectDestroyer::Require(self)->AddDelete(obj, std::move(proc));
}
/// Releases it now. Does nothing when it was not tied to the object.
template <class Resource>
void DoDestroy(const Ref<SceneObject>& self, const Resource& obj) {
    if (auto destroyer = self->TryGetComponent<DefaultObjectDestroyer>()) destroyer->DoDestroy(obj);
}

}  // namespace Zelk
