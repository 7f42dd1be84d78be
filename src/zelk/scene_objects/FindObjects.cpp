/*
 * Turns a path into a Search, made of the objects to begin at, how far to go from them and a
 * matcher, and then walks it for one match or all. One Collect begins at an object and the other
 * at scene roots; they strip leading parts off the path and pass the rest on, partly through
 * CollectBelow. The public functions differ in what they do with the matches: keep the first, list
 * them all, or go on until one has the wanted component.
 */
#include "zelk/scene_objects/FindObjects.h"

#include "zelk/scene_objects/GameObjectMatcher.h"
#include "zelk/scene_objects/detail/Hierarchy.h"

namespace Zelk {
namespace {

/// What a path comes down to: where to look, and the test that a match must pass.
struct Search {
    ObjectList tops;
    enum class Reach { Tops, Below, Both } reach;
    GameObjectMatcher matcher;

    /// Calls the function with each match until it answers true.
    template <class Visit>
    void ForEachMatch(Visit visit) const {
        // True from the visitor ends the whole search, not just the walk below the current top;
        // ForEachBelow passes that answer on.
        auto test = [&](const Transform& at) { return matcher.Invoke(&at) && visit(at.GetSceneObject()); };
        for (const Ref<SceneObject>& top : tops) {
            if (reach != Reach::Below && test(*top->GetTransform())) return;
            if (reach != Reach::Tops && Detail::ForEachBelow(*top->GetTransform(), test)) return;
        }
    }
    Ref<SceneObject> First() const {
        Ref<SceneObject> first;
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
using Reach = Search::Reach;

/// The path may lead further down than one level.
bool IsDeep(std::string_view path) { return path.find('%') != path.npos; }
// True for "Menu/Ok", false for "Ok" and for "%Menu/Ok".
bool BeginsWithHead(std::string_view path) { return !path.starts_with('%') && path.find('/') != path.npos; }

Search Collect(const Ref<SceneObject>& self, std::string_view path);

/// The path begins with exactly the name of one of the tops. If it is the only one with that name, the path
/// is followed from there; else the rest is looked for below all that have the name.
Search CollectBelow(ObjectList tops, std::string_view path) {
    std::string_view head = path.substr(0, path.find('/'));
    // "Menu/Ok" leaves "Ok": four letters and the slash go. The slash is sure to be there, since
    // callers ask BeginsWithHead first.
    path.remove_prefix(head.size() + 1);
    std::erase_if(*tops, [&](const Ref<SceneObject>& top) { return top->Name() != head; });
    if (tops->size() == 1) return Collect(tops[0], path);
    // Built before the list is moved away in the next line; inside the braces it would be
    // evaluated after the move. If no top has the name, the list is empty and the search finds
    // nothing.
    GameObjectMatcher matcher = GameObjectMatcher::Contains(*tops).Next(path);
    return {std::move(tops), Reach::Below, std::move(matcher)};
}

Search Collect(std::string_view path, std::string_view scene = {}) {
    // A ":" lifts the limit to one scene, a "/" keeps it.
    for (; path.starts_with(':') || path.starts_with('/'); path.remove_prefix(1))
        if (path[0] == ':') scene = {};
    // Nothing is left to look for, and without an object to stand for itself the search stays
    // empty.
    if (path.empty()) return {ListPool<Ref<SceneObject>>::Rent(), Reach::Tops, GameObjectMatcher::Any()};
    if (BeginsWithHead(path)) return CollectBelow(RootObjectsListPool(scene), path);
    // Roots can themselves match a path such as "%Ok", so a deep search tests them as well as what
    // lies below. The search from an object leaves out its starting point.
    return {RootObjectsListPool(scene), IsDeep(path) ? Reach::Both : Reach::Tops,
            GameObjectMatcher::RootParent().Next(path)};
}

Search Collect(const Ref<SceneObject>& self, std::string_view path) {
    // Also catches a ".." for which Parent gives null: the rest of the path then starts at the
    // scene roots.
    if (!self) return Collect(path);
    if (path.empty()) return {Detail::ListOf(self), Reach::Tops, GameObjectMatcher::Any()};
    if (path.starts_with(':')) return Collect(path);
    // "../Slider" becomes "/Slider" at the parent, and the next round drops the slash. These
    // prefixes must be dealt with before BeginsWithHead, which would take ".." for the name of a
    // child.
    if (path.starts_with("..")) return Collect(Parent(self), path.substr(2));
    if (path.starts_with('/')) return Collect(self, path.substr(1));
    if (BeginsWithHead(path)) return CollectBelow(ChildrenListPool(self), path);
    GameObjectMatcher matcher = GameObjectMatcher::Ref(self).Next(path);
    if (IsDeep(path)) return {Detail::ListOf(self), Reach::Below, std::move(matcher)};
    // A path of one level needs only the children tested, not the whole tree below.
    return {ChildrenListPool(self), Reach::Tops, std::move(matcher)};
}

}  // namespace

ObjectList FindAllListPool(const ObjectOrComponent& self, std::string_view path) {
    return Collect(self, path).All();
}
ObjectList FindAllListPool(std::string_view path) { return Collect(path).All(); }
ObjectList CollectGameObjects(std::string_view scene, std::string_view path) {
    return Collect(path, scene).All();
}
Ref<SceneObject> TryFind(const ObjectOrComponent& self, std::string_view path) {
    return Collect(self, path).First();
}
Ref<SceneObject> TryFind(std::string_view path) { return Collect(path).First(); }

Ref<Component> TryFind(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path) {
    Ref<Component> component;
    Collect(self, path).ForEachMatch([&](const Ref<SceneObject>& match) {
        // A match without the component answers false, and the search goes on to the next.
        return bool(component = match->TryGetComponent(type));
    });
    return component;
}

Ref<Component> Find(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path) {
    if (Ref<Component> component = TryFind(self, type, path)) return component;
    Detail::FailFind(self, path);
}

Ref<SceneObject> Find(const ObjectOrComponent& self, std::string_view path, const OldPaths& oldpaths) {
    // Former paths come first, so something still found at one of them wins over the current path.
    // Only a failure of the current path is reported.
    for (const std::string& old : oldpaths)
        if (Ref<SceneObject> found = TryFind(self, old)) return found;
    return Find(self, path);
}

Ref<Component> Find(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path,
                    const OldPaths& oldpaths) {
    for (const std::string& old : oldpaths)
        if (Ref<Component> found = TryFind(self, type, old)) return found;
    return Find(self, type, path);
}

const Ref<SceneObject>& BindObject(const ObjectOrComponent& self, std::string_view path,
                                   Ref<SceneObject>& field) {
    // If Find throws, the assignment never happens and the field stays empty for another try.
    return field ? field : field = Find(self, path);
}

void Detail::FailFind(const Ref<SceneObject>& self, std::string_view path) {
    // Name and path are joined without a gap: "Menu" and "%Ok" read "[Menu%Ok]". Without an object
    // the path stands alone.
    throw InvalidOperationError("Empty source squence. [" + (self ? self->Name() : std::string()) +
                                std::string(path) + "]");
}

void Detail::FailExpectOne(std::size_t count) {
    throw InvalidOperationError("Invalid ExpectOne. Found " + std::to_string(count));
}

}  // namespace Zelk
