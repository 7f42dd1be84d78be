#pragma once

#include <memory>

#include "engine/input/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Enables a map of actions while it is enabled itself. What is set later counts from the next time.
class PlayerInput final : public Component {
public:
    static const Type<PlayerInput> type;

    const Ref<InputActions>& Actions() const { return actions; }
    void SetActions(const Ref<InputActions>& newActions) { actions = newActions; }
    void SetDefaultMap(std::string_view name) { defaultMap = name; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    // Saved.
    Ref<InputActions> actions;
    std::string defaultMap;

    // This run only.
    std::shared_ptr<InputActionMap> enabledMap;
};

}  // namespace Engine
