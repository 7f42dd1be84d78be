#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Makes copies of the templates that a scene cannot do without, then destroys its own object.
class TemplateInstantiater final : public Component {
public:
    struct Item {
        static const Type<Item> type;
        bool enabled = true;
        Ref<SceneObject> templateObject;
        /// Empty gives the copy the template's name.
        std::string name;
        bool dontDestroyOnLoad = true;
    };
    static const Type<TemplateInstantiater> type;

private:
    void OnCreate() override;

    std::vector<Item> requiredObjects;  // Saved.
};

}  // namespace Zelk
