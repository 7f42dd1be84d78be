/*
 * Builds path texts by climbing to the root and keeps them in the component that was asked. An
 * empty member means "not made yet", so a text once made outlives renames and moves.
 */
#include "zelk/scene_objects/ids/HierarchyId.h"

#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

// The parent's text is made before the own name is added, so the root stands first although the
// climb starts at the object. The depth grows on the way up: the object gets 0, its parent 1, its
// grandparent 2.
std::string PathOf(const Transform& transform, std::string_view separator, bool hasNumbers, int depth = 0) {
    std::string path;
    if (Ref<Transform> parent = transform.Parent())
        path.append(PathOf(*parent, separator, hasNumbers, depth + 1)).append(separator);
    path += transform.GetSceneObject()->Name();
    if (hasNumbers) path += std::to_string(depth);
    return path;
}

}  // namespace

const Type<HierarchyId> HierarchyId::type{"Zelk::HierarchyId", Component::type};
const Type<HierarchyCacheHolder> HierarchyCacheHolder::type{"Zelk::HierarchyCacheHolder", Component::type};

std::string HierarchyId::GetHierarchyId(const Transform& transform) { return PathOf(transform, "", true); }
std::string HierarchyCacheHolder::GetComplexHierarchy(const Transform& transform) {
    return PathOf(transform, "/", true);
}
std::string HierarchyCacheHolder::GetSimpleHierarchy(const Transform& transform) {
    return PathOf(transform, "/", false);
}

const std::string& HierarchyId::Value() {
    if (value.empty()) value = GetHierarchyId(*GetTransform());
    return value;
}
const std::string& HierarchyCacheHolder::ComplexValue() {
    if (cvalue.empty()) cvalue = GetComplexHierarchy(*GetTransform());
    return cvalue;
}
const std::string& HierarchyCacheHolder::SimpleValue() {
    if (svalue.empty()) svalue = GetSimpleHierarchy(*GetTransform());
    return svalue;
}

// Adds the holder where it is lacking. The reference points into that component, so copy the text
// if it must outlive it.
const std::string& HierarchyCacheHolder::GetComplexValue(const ObjectOrComponent& object) {
    return RequireComponent<HierarchyCacheHolder>(object)->ComplexValue();
}
const std::string& HierarchyCacheHolder::GetSimpleValue(const ObjectOrComponent& object) {
    return RequireComponent<HierarchyCacheHolder>(object)->SimpleValue();
}

}  // namespace Zelk
