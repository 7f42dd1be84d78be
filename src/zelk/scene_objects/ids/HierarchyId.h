#pragma once

#include <string>

#include "zelk/scene_objects/ObjectOrComponent.h"

// Texts that say where an object stands in its scene. They are made at the first question and stay as they
// are, wherever the object goes later. Siblings with one name have the same texts.

namespace Zelk {

/// A key for what belongs to an object: "Canvas2Panel1Button0". The numbers count from the object upwards.
class HierarchyId final : public Component {
public:
    static const Type<HierarchyId> type;

    const std::string& Value();
    static std::string GetHierarchyId(const Transform& transform);

private:
    std::string value;
};

/// The same for people: "Canvas2/Panel1/Button0", or "Canvas/Panel/Button".
class HierarchyCacheHolder final : public Component {
public:
    static const Type<HierarchyCacheHolder> type;

    const std::string& ComplexValue();
    const std::string& SimpleValue();
    static const std::string& GetComplexValue(const ObjectOrComponent& object);
    static const std::string& GetSimpleValue(const ObjectOrComponent& object);

    static std::string GetComplexHierarchy(const Transform& transform);
    static std::string GetSimpleHierarchy(const Transform& transform);

private:
    std::string cvalue;
    std::string svalue;
};

}  // namespace Zelk
