#include "zelk/debug/ActivateWhenEditor.h"

#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<ActivateWhenEditor> ActivateWhenEditor::type{"Zelk::ActivateWhenEditor", Component::type};

void ActivateWhenEditor::OnCreate() { GetSceneObject()->SetActive(false); }

}  // namespace Zelk
