/*
 * Finds scene objects by paths such as "Panel/%OkButton". CollectGameObjects reduces a path to a
 * Search, which pairs candidates with a matcher; it resolves leading parts such as ':', '..' and
 * unshared names itself, which narrows the candidates. The public functions then run the Search to
 * get the first match, all matches, or the first match with a wanted component. The Try functions
 * answer null when nothing fits, while Find throws.
 */
#include "scene_objects/FindObjects.h"

#include "engine/base/Log.h"
#include "engine/scene/Transform.h"
#include "scene_objects/GameObjectMatcher.h"

namespace Zelk {
namespace {

/// What a path comes down to: the objects to try, in order, and the test that they must pass.
struct Search {
    ObjectList candidates;
    GameObjectMatcher matcher;

    /// Calls the function with each match until it answers true.
    template <class Visit>
    void ForEachMatch(Visit visit) const {
        for (const Ref<SceneObject>& candidate : candidates)
            if (matcher.Accepts(*candidate) && visit(candidate)) return;
    }
    Ref<SceneObject> First() const {
        Ref<SceneObject> first;
        // The assignment is also the answer, so the walk ends at the first match; without one, the
        // null from above is returned.
        ForEachMatch([&](const Ref<SceneObject>& match) { return bool(first = match); });
        return first;
    }
    ObjectList All() const {
        ObjectList all = ListPool<Ref<SceneObject>>::Rent();
        ForEachMatch([&](const Ref<SceneObject>& match) {
            all->push_back(match);
            return false;
        });
        return all;
    }
};

/// The path may lead further down than one level.
bool IsDeep(std::string_view path) { return path.find('%') != path.npos; }
// True for "Panel/Ok", whose first name can be looked up directly. "%Panel/Ok" may begin at any
// depth, and "Ok" alone is already the target.
bool BeginsWithHead(std::string_view path) { return !path.starts_with('%') && path.find('/') != path.npos; }

// Declared ahead because it and CollectBelow call each other.
Search CollectGameObjects(const Ref<SceneObject>& self, std::string_view path);

/// The path begins with exactly the name of one of the tops. One that nobody shares is followed; else the
/// rest is looked for below all that have the name.
Search CollectBelow(const ObjectList& tops, std::string_view path) {
    // The callers have checked with BeginsWithHead that there is a slash.
    std::size_t slash = path.find('/');
    std::vector<Ref<SceneObject>> heads;
    for (const Ref<SceneObject>& top : tops)
        if (top->Name() == path.substr(0, slash)) heads.push_back(top);
    path.remove_prefix(slash + 1);
    if (heads.size() == 1) return CollectGameObjects(heads[0], path);

    // Reached with several heads or with none. None leaves the list empty, so nothing matches.
    ObjectList candidates = ListPool<Ref<SceneObject>>::Rent();
    for (const Ref<SceneObject>& head : heads) {
        ObjectList below = DescendantsListPool(head);
        candidates->insert(candidates->end(), below.begin(), below.end());
    }
    return {std::move(candidates), GameObjectMatcher::Contains(std::move(heads)).Next(path)};
}

Search CollectGameObjects(std::string_view path) {
    while (path.starts_with(':') || path.starts_with('/')) path.remove_prefix(1);
    // Without an object to start from, an empty path names nothing: there are no candidates.
    if (path.empty()) return {ListPool<Ref<SceneObject>>::Rent(), GameObjectMatcher::RootParent()};
    if (BeginsWithHead(path)) return CollectBelow(RootObjectsListPool(), path);
    // A path without '%' is a single name by now, so only the roots can match it.
    return {IsDeep(path) ? AllObjectsListPool() : RootObjectsListPool(),
            GameObjectMatcher::RootParent().Next(path)};
}

// Takes one leading part off the path and calls itself with the rest. "../Ok" becomes "/Ok" from
// the parent, then "Ok", which is looked for among the parent's children. If Parent gives null,
// the search goes on from the roots.
Search CollectGameObjects(const Ref<SceneObject>& self, std::string_view path) {
    if (!self) return CollectGameObjects(path);
    if (path.empty()) {
        ObjectList candidates = ListPool<Ref<SceneObject>>::Rent();
        candidates->push_back(self);
        return {std::move(candidates), GameObjectMatcher::Any()};
    }
    // A leading ':' leaves the object behind and starts from the roots.
    if (path.starts_with(':')) return CollectGameObjects(path);
    if (path.starts_with("..")) return CollectGameObjects(Parent(self), path.substr(2));
    if (path.starts_with('/')) return CollectGameObjects(self, path.substr(1));
    if (BeginsWithHead(path)) return CollectBelow(ChildrenListPool(self), path);
    return {IsDeep(path) ? DescendantsListPool(self) : ChildrenListPool(self),
            GameObjectMatcher::Ref(self).Next(path)};
}

Search CollectFrom(const ObjectOrComponent& self, std::string_view path) {
    if (!self)
        Log::Information("'" + std::string(path) + "' is looked for in all scenes: the object is none.");
    return CollectGameObjects(self, path);
}

}  // namespace

ObjectList FindAllListPool(const ObjectOrComponent& self, std::string_view path) {
    return CollectFrom(self, path).All();
}
ObjectList FindAllListPool(std::string_view path) { return CollectGameObjects(path).All(); }
Ref<SceneObject> TryFind(const ObjectOrComponent& self, std::string_view path) {
    return CollectFrom(self, path).First();
}
Ref<SceneObject> TryFind(std::string_view path) { return CollectGameObjects(path).First(); }

// Passes over matches that lack the component: if only the second match has it, the second one's
// is returned.
Ref<Component> TryFind(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path) {
    Ref<Component> component;
    CollectFrom(self, path).ForEachMatch([&](const Ref<SceneObject>& match) {
        return bool(component = match->TryGetComponent(type));
    });
    return component;
}

Ref<Component> Find(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path) {
    if (Ref<Component> component = TryFind(self, type, path)) return component;
    // Throws, so no return is needed after it.
    Detail::FailFind(self, path);
}

const Ref<SceneObject>& BindObject(const ObjectOrComponent& self, std::string_view path,
                                   Ref<SceneObject>& field) {
    // Searches only while the field is null and keeps the result there, so later calls skip the
    // search. The assignment belongs to the last branch alone.
    return field ? field : field = Find(self, path);
}

void Detail::FailFind(const Ref<SceneObject>& self, std::string_view path) {
    // For an object named "Panel" and the path "/Ok", the message ends in [Panel/Ok].
    throw InvalidOperationError("Empty source squence. [" + (self ? self->Name() : std::string()) +
                                std::string(path) + "]");
}

void Detail::FailExpectOne(std::size_t count) {
    throw InvalidOperationError("Invalid ExpectOne. Found " + std::to_string(count));
}

}  // namespace Zelk
