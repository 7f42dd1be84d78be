#pragma once

#include "zelk/ui/covers/BehaviourDisabler.h"

namespace Zelk {

/// Keeps every control from being pressed or selected until the end of the frame's late updates: for a press
/// that must lead to one thing only.
class ExclusiveSelectableManager final : public Component {
public:
    static const Type<ExclusiveSelectableManager> type;
    static const Ref<ExclusiveSelectableManager>& Instance();

    void Actuate();

private:
    void OnLateUpdate() override;

    std::vector<BehaviourDisablerList> disableLists;
    Ref<SceneObject> selected;  // Before they were disabled.
};

}  // namespace Zelk
