#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A persistent scene object that is never active. What is made below it sleeps until it is moved elsewhere.
class InactiveGameObject final : public Component {
public:
    static const Type<InactiveGameObject> type;
    static const Ref<InactiveGameObject>& Instance();

    /// A copy with the template's own name, none of whose callbacks have run.
    static Ref<SceneObject> InstantiateDeactivated(const Ref<SceneObject>& original);

private:
    void OnEnable() override;
};

}  // namespace Zelk
