#pragma once

#include "engine/ui/UiComponent.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Types its object's text out, over and over. The text is the one that it has at the start.
class TextAlphaAnim final : public UiComponent {
public:
    static const Type<TextAlphaAnim> type;

private:
    void OnStart() override;
    void OnUpdate() override;

    Ref<Text> txt;
    int len = 0;     // In UTF-16 units.
    float lenf = 0;  // How far it is, a little ahead of what can be seen.
};

}  // namespace Zelk
