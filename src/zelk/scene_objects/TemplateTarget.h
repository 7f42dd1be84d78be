#pragma once

#include "engine/base/Enumeration.h"
#include "engine/scene/Component.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// Stands where a copy of a template shall appear, and makes it when it is created itself.
class TemplateTarget final : public Component {
public:
    static const Type<TemplateTarget> type;
    enum class GeneratePlaceType { ROOT, CHILD, SIBLING };

private:
    void OnCreate() override;

    // Saved.
    Ref<SceneObject> templateObject;
    GeneratePlaceType place = GeneratePlaceType::CHILD;
    // For the copy; empty ones leave it its own.
    std::string name;
    std::string tag;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::TemplateTarget::GeneratePlaceType>
    Engine::enumerationNames<Zelk::TemplateTarget::GeneratePlaceType>{
        {{"ROOT", Zelk::TemplateTarget::GeneratePlaceType::ROOT},
         {"CHILD", Zelk::TemplateTarget::GeneratePlaceType::CHILD},
         {"SIBLING", Zelk::TemplateTarget::GeneratePlaceType::SIBLING}}};
