#pragma once

#include <concepts>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/base/Function.h"
#include "engine/scene/SceneObject.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// Tests a scene object, and what is above it, against a pattern. A test begins at the object and works its
/// way up:
///
///     GameObjectMatcher::Ref(dialog).Next("%Buttons%Ok")    // "Ok" below "Buttons" below the dialog
///
/// Name says how patterns are written. Matchers are small and share what they are made of. Main thread only.
class GameObjectMatcher {
public:
    /// Where a test stands: on an object, or on null once it has passed a root.
    using Place = const Transform*;
    /// Where it stands after a success; empty after a failure.
    using Result = std::optional<Place>;

    explicit GameObjectMatcher(Function<Result(Place)> matcher) : matcher(std::move(matcher)) {}
    /// The matcher of a name.
    template <class T>
        requires std::convertible_to<const T&, std::string_view>
    GameObjectMatcher(const T& name) : GameObjectMatcher(Name(name)) {}

    static GameObjectMatcher Any();
    /// Goes one up; fails above the roots.
    static GameObjectMatcher MoveParent();
    static GameObjectMatcher Root();
    /// Above the roots.
    static GameObjectMatcher RootParent();
    static GameObjectMatcher Ref(const Engine::Ref<SceneObject>& object);
    static GameObjectMatcher Contains(std::vector<Engine::Ref<SceneObject>> objects);
    template <class T>
    static GameObjectMatcher Component();
    static GameObjectMatcher Component(const TypeInfo& type);

    /// | name        | accepts                                                                     |
    /// |-------------|-----------------------------------------------------------------------------|
    /// |             | every object                                                                |
    /// | Buttons%Ok  | an Ok that is, or lies below, a Buttons; each piece is a name of this table |
    /// | Dialog/Ok   | an Ok whose parent is a Dialog                                              |
    /// | ^Car[0-9]+$ | what the regular expression finds something in                              |
    /// | $^odd       | exactly "^odd"                                                              |
    /// | Ok          | exactly "Ok"                                                                |
    ///
    /// One leading "$" of an object's own name does not count. What is made for a name is kept.
    static GameObjectMatcher Name(std::string_view name);
    /// Names from top to bottom, each the parent of the next.
    static GameObjectMatcher Path(const std::vector<std::string_view>& names);
    /// Names from top to bottom, each at or anywhere above the next.
    static GameObjectMatcher Hierarchy(const std::vector<std::string_view>& names);

    /// This one, then the other from where this one ended.
    GameObjectMatcher Seq(GameObjectMatcher next) const;
    GameObjectMatcher Or(GameObjectMatcher other) const;
    GameObjectMatcher Not() const;
    /// The same test; the opposite of Not.
    GameObjectMatcher And() const { return *this; }
    /// Succeeds in any case.
    GameObjectMatcher Opt() const;
    /// As often as it succeeds, which must come to an end.
    GameObjectMatcher Rep() const;
    GameObjectMatcher Rep1() const { return Seq(Rep()); }
    /// Here or at the nearest place above from which this one succeeds.
    GameObjectMatcher Nearest() const;

    /// What the other accepts right below this one.
    GameObjectMatcher Child(GameObjectMatcher other) const;
    /// What the other accepts anywhere below this one.
    GameObjectMatcher Descendant(GameObjectMatcher other) const;
    /// "%Name" is a descendant, "/Name" and "Name" are children.
    GameObjectMatcher Next(std::string_view path) const;

    Result Invoke(Place from) const { return matcher(from); }
    /// For functions that take a test: `DestroyChildren(train, GameObjectMatcher("^Wagon").ToPred())`
    Function<bool(const Engine::Ref<SceneObject>&)> ToPred() const;

private:
    Function<Result(Place)> matcher;
};

template <class T>
GameObjectMatcher GameObjectMatcher::Component() {
    return GameObjectMatcher([](Place at) -> Result {
        if (at && at->GetSceneObject()->TryGetComponent<T>()) return at;
        return {};
    });
}

}  // namespace Zelk
