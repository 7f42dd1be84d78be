/*
 * Builds patterns out of small functions that take a place in the tree and answer where they
 * ended, or nothing when they fail. Tests that stay in place come from Where; others climb towards
 * the roots and hand the place they reach to the next. Since a test starts at the lowest object,
 * patterns written from top to bottom run from their last piece to their first.
 */
#include "zelk/scene_objects/GameObjectMatcher.h"

#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/scene/Transform.h"

namespace Zelk {
namespace {

using Place = GameObjectMatcher::Place;
using Result = GameObjectMatcher::Result;

/// Succeeds without moving where the test answers true.
template <class Test>
GameObjectMatcher Where(Test test) {
    // Result(at) is a success even when at is null, the place above the roots; only Result() is a
    // failure.
    return GameObjectMatcher([test = std::move(test)](Place at) { return test(at) ? Result(at) : Result(); });
}

std::string_view WithoutDollar(std::string_view name) { return name.substr(name.starts_with('$') ? 1 : 0); }

GameObjectMatcher Exactly(std::string_view name) {
    return Where([name = std::string(name)](Place at) {
        return at && WithoutDollar(at->GetSceneObject()->Name()) == name;
    });
}

GameObjectMatcher Found(std::string_view expression) {
    return Where([regex = Regex(expression)](Place at) {
        return at && regex.IsFoundIn(WithoutDollar(at->GetSceneObject()->Name()));
    });
}

// The order of the checks sets how tightly the signs bind: "Dialog/Buttons%Ok" is split at the %
// first, and "Dialog/Buttons" then comes back through Name as a path. An expression with either
// sign in it is split as well.
GameObjectMatcher MakeName(std::string_view name) {
    if (name.empty()) return GameObjectMatcher::Any();
    if (name.find('%') != name.npos) return GameObjectMatcher::Hierarchy(Split(name, "%"));
    if (name.find('/') != name.npos) return GameObjectMatcher::Path(Split(name, "/"));
    return name.starts_with('^') ? Found(name) : Exactly(WithoutDollar(name));
}

}  // namespace

GameObjectMatcher GameObjectMatcher::Any() {
    return Where([](Place) { return true; });
}

GameObjectMatcher GameObjectMatcher::MoveParent() {
    // From a root this succeeds with null; there RootParent succeeds and a further step fails.
    return GameObjectMatcher([](Place at) { return at ? Result(at->Parent().Get()) : Result(); });
}

GameObjectMatcher GameObjectMatcher::Root() {
    return Where([](Place at) { return at && !at->Parent(); });
}

GameObjectMatcher GameObjectMatcher::RootParent() {
    return Where([](Place at) { return !at; });
}

GameObjectMatcher GameObjectMatcher::Ref(const Engine::Ref<SceneObject>& object) {
    return Where([object](Place at) { return at && at->GetSceneObject() == object; });
}

GameObjectMatcher GameObjectMatcher::Contains(std::vector<Engine::Ref<SceneObject>> objects) {
    return Where([objects = std::move(objects)](Place at) {
        return at && std::ranges::find(objects, at->GetSceneObject()) != objects.end();
    });
}

GameObjectMatcher GameObjectMatcher::Component(const TypeInfo& type) {
    // Keeps a reference to the type, which must outlive the matcher.
    return Where([&type](Place at) { return at && at->GetSceneObject()->TryGetComponent(type); });
}

GameObjectMatcher GameObjectMatcher::Name(std::string_view name) {
    static std::map<std::string, GameObjectMatcher, std::less<>> made;
    auto found = made.find(name);
    if (found == made.end()) found = made.emplace(name, MakeName(name)).first;
    return found->second;
}

GameObjectMatcher GameObjectMatcher::Path(const std::vector<std::string_view>& names) {
    std::vector<GameObjectMatcher> pieces;
    for (std::string_view name : names) pieces.push_back(name.starts_with('^') ? Found(name) : Exactly(name));
    return GameObjectMatcher([pieces = std::move(pieces)](Place at) -> Result {
        // There must be at least one name. For "Dialog/Ok" the Ok is tested at i = 1 and its
        // parent at i = 0, and the Dialog is the place returned. Pieces fail on null, so Parent is
        // not called above a root.
        for (std::size_t i = pieces.size() - 1; pieces[i].Invoke(at); i--, at = at->Parent().Get())
            if (i == 0) return at;
        return {};
    });
}

GameObjectMatcher GameObjectMatcher::Hierarchy(const std::vector<std::string_view>& names) {
    GameObjectMatcher chain = Name(names.back());
    // Nearest begins where the last piece ended and not one above, so a lone Ok satisfies both
    // pieces of "^O%Ok".
    for (std::size_t i = names.size() - 1; i-- > 0;) chain = chain.Seq(Name(names[i]).Nearest());
    return chain;
}

GameObjectMatcher GameObjectMatcher::Seq(GameObjectMatcher next) const {
    return GameObjectMatcher([first = *this, next = std::move(next)](Place at) {
        Result middle = first.Invoke(at);
        return middle ? next.Invoke(*middle) : Result();
    });
}

GameObjectMatcher GameObjectMatcher::Or(GameObjectMatcher other) const {
    return GameObjectMatcher([first = *this, other = std::move(other)](Place at) {
        Result result = first.Invoke(at);
        return result ? result : other.Invoke(at);
    });
}

GameObjectMatcher GameObjectMatcher::Not() const {
    return Where([self = *this](Place at) { return !self.Invoke(at); });
}

GameObjectMatcher GameObjectMatcher::Opt() const { return Or(Any()); }

// Without a first success it ends where it began. A test that succeeds without moving, such as
// Root on a root, would never end.
GameObjectMatcher GameObjectMatcher::Rep() const {
    return GameObjectMatcher([self = *this](Place at) -> Result {
        while (Result next = self.Invoke(at)) at = *next;
        return at;
    });
}

GameObjectMatcher GameObjectMatcher::Nearest() const {
    return GameObjectMatcher([self = *this](Place at) {
        Result result = self.Invoke(at);
        // Null is tried too, once, after the last root, so RootParent().Nearest() succeeds.
        for (; !result && at; result = self.Invoke(at)) at = at->Parent().Get();
        return result;
    });
}

GameObjectMatcher GameObjectMatcher::Child(GameObjectMatcher other) const {
    return other.Seq(MoveParent()).Seq(*this);
}

GameObjectMatcher GameObjectMatcher::Descendant(GameObjectMatcher other) const {
    // MoveParent comes first, so unlike in Hierarchy the place where the other ended cannot also
    // stand for this one.
    return other.Seq(MoveParent()).Seq(Nearest());
}

GameObjectMatcher GameObjectMatcher::Next(std::string_view path) const {
    if (path.starts_with('%')) return Descendant(Name(path.substr(1)));
    return Child(Name(path.substr(path.starts_with('/') ? 1 : 0)));
}

Function<bool(const Engine::Ref<SceneObject>&)> GameObjectMatcher::ToPred() const {
    return [self = *this](const Engine::Ref<SceneObject>& object) {
        // Asks has_value and not for the place, because a success may end on null.
        return self.Invoke(object->GetTransform().Get()).has_value();
    };
}

}  // namespace Zelk
