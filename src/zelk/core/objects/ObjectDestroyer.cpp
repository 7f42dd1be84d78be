#include "zelk/core/objects/ObjectDestroyer.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Zelk {

ObjectDestroyer::~ObjectDestroyer() {
    Log::Guard("Releasing resources", [this] { DestroyAllResources(); });
}

void ObjectDestroyer::AddDispose(Subscription subscription) {
    AddPostProcess([kept = std::move(subscription)]() mutable { kept.End(); });
}

void ObjectDestroyer::AddPostProcess(Function<void()> proc) {
    if (!proc) FailNothing();
    Add(0, std::move(proc));
}

void ObjectDestroyer::FailNothing() {
    throw ArgumentNullError("ObjectDestroyer: there is nothing to release.");
}

void ObjectDestroyer::Add(std::size_t id, Function<void()> release) {
    Release(id);
    std::lock_guard guard(lock);
    resources.push_back({id, std::move(release)});
}

void ObjectDestroyer::Release(std::size_t id) {
    if (!id) return;
    std::unique_lock guard(lock);
    auto found = std::ranges::find(resources, id, &Registration::id);
    if (found == resources.end()) return;
    Function<void()> release = std::move(found->release);
    resources.erase(found);
    guard.unlock();
    release();
}

void ObjectDestroyer::DestroyAllResources() {
    std::unique_lock guard(lock);
    std::vector<Registration> released = std::exchange(resources, {});
    guard.unlock();
    FirstError errors;
    for (const Registration& resource : released) errors.Try(resource.release);
    errors.Rethrow();
}

const Type<ObjectDestroyerQuorvel> ObjectDestroyerQuorvel::type{"Zelk::ObjectDestroyerQuorvel",
                                                                Component::type};

const Type<DefaultObjectDestroyer> DefaultObjectDestroyer::type{"Zelk::DefaultObjectDestroyer",
                                                                ObjectDestroyerQuorvel::type};

Ref<DefaultObjectDestroyer> DefaultObjectDestroyer::Require(const Ref<SceneObject>& self) {
    auto present = self->TryGetComponent<DefaultObjectDestroyer>();
    return present ? present : self->AddComponent<DefaultObjectDestroyer>();
}

}  // namespace Zelk
