#include "game/common/elements/MultipleTargetGraphicsButton.h"

#include "engine/ui/Graphic.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Zelk;

const Type<MultipleTargetGraphicsButton> MultipleTargetGraphicsButton::type{"MultipleTargetGraphicsButton",
                                                                            Button::type};

const std::vector<Ref<Graphic>>& MultipleTargetGraphicsButton::Graphics() {
    return BindComponentsInChildren<Graphic>(Target(), m_graphics, true);
}

void MultipleTargetGraphicsButton::ShowState(SelectionState state, bool isInstant) {
    if (GetTransition() != Transition::Color)
        throw InvalidOperationError("A MultipleTargetGraphicsButton shows its state with colours only.");
    Button::ShowState(state, isInstant);
}

void MultipleTargetGraphicsButton::TintTarget(Color color) {
    if (!Target()) return;
    for (const Ref<Graphic>& graphic : Graphics())
        if (graphic) graphic->SetTint(color);
}
