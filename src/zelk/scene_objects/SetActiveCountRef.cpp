#include "zelk/scene_objects/SetActiveCountRef.h"

#include "engine/scene/SceneObject.h"
#include "zelk/scene_objects/IActivable.h"

namespace Zelk {

void Activate(const ObjectOrComponent& object, bool active, bool instant) {
    if (Ref<IActivable> activable = object->TryGetComponent<IActivable>())
        activable->Activate(active, instant);
    else
        object->SetActive(active);
}

const Type<SetActiveCountRef> SetActiveCountRef::type{
    "Zelk::SetActiveCountRef", Component::type, {{"counter", &SetActiveCountRef::Counter}}};

std::shared_ptr<ControlToken<bool>> SetActiveCountRef::Register(bool visible, bool enable) {
    Init();
    return table->Register(visible, enable);
}

void SetActiveCountRef::Init() {
    if (table) return;
    table = std::make_shared<ControlTokenTable<bool>>();
    // An object that was never active has no destroy callback.
    GetSceneObject()->GetLifetime().OnEnd([requests = table] { requests->Dispose(); });
    table->OnAnyChanged().Subscribe(
        this, [this] { Activate(GetSceneObject(), table->Enabled() && table->Params()); });
}

}  // namespace Zelk
