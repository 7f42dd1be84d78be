#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Value.h"
#include "engine/scene/Fwd.h"

namespace Engine {

/// Scenes and templates as people write them:
///
///     LayoutUI:
///       +Canvas: {order: 100}                     # a component and its members
///       rect: fill                                # a small word belongs to the object itself
///       each: {use: Button, active: false}        # what every child starts from
///       BackButton: {rect: top-left 40 40 160 80, text: Back, +BackButton: }   # any other key is a child
///
/// `use` names a template, or a model that has none. What stands beside it changes the copy: its words, its
/// components, its children.
///
/// `rect` is "fill", with one margin or four (left, bottom, right, top); or a side, a corner or "centre", two
/// distances from there, which lead inwards, and a size: "top-left 40 40 160 80". A size "fill" reaches from
/// edge to edge, with the distance as its margin on both sides: "top 20 0 fill 80".
///
/// References to objects and components are names or paths ("Arrow/ArrowL"), looked up below the object
/// first, then below each of its parents; references to assets are asset names. A file with mistakes is read
/// as far as it makes sense, and each mistake is logged with file and line.
class SceneFile {
public:
    static void ReadScene(const Data& file, Scene& scene);
    /// The file's single object, as a template.
    static Ref<SceneObject> ReadTemplate(const Data& file);
    /// Whether something outside the template refers to a part of it.
    static bool IsTemplateInUse(SceneObject& original);

    /// The same in steps.
    class Builder;

private:
    struct Place;
};

/// A word of scene files. The scene layer has: use, each, active, tag, layer, position, rotation, scale,
/// rect. Other folders add their own, as objects of static life; they run when all objects and components
/// exist.
class SceneWord {
public:
    using Action = void(const Ref<SceneObject>& object, const Data& value, ReadContext& context);
    SceneWord(std::string_view name, Function<Action> action);
};

}  // namespace Engine
