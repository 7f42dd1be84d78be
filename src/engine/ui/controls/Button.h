#pragma once

#include "engine/base/Stream.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/MethodCalls.h"

namespace Engine {

/// Something to press.
class Button : public Selectable, public ClickHandler, public SubmitHandler {
public:
    static const Type<Button> type;

    Observable<> OnClick() const { return clicked; }
    /// As if the player had pressed it.
    void Click();

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

private:
    MethodCalls onClick;  // Saved.
    Subject<> clicked;
};

}  // namespace Engine
