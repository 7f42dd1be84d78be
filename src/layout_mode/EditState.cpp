#include "layout_mode/EditState.h"

#include "front_end/elements/ButtonElement.h"

void LayoutMode::EditState::OnInitialize() {
    BindActive(Parent()->editButtons);
    BindActive(Parent()->backButton->GetSceneObject());
    RegisterPopTransition(Parent()->backButton->OnClick());
}
