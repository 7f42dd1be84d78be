#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Marks what shall not be in pictures of the screen: this object and all below it, UI and models. An
/// inverted mark is for what is only in pictures, such as a frame or a name. Marks further down decide for
/// themselves.
class WithoutScreenshot final : public Component {
public:
    static const Type<WithoutScreenshot> type;

    /// Prepares the whole scene for a picture, with all that appears in it until Show gives it back. A second
    /// Hide begins anew.
    static void Hide();
    static void Show();
    static bool IsHidden();

    // Saved.
    bool invert = false;

private:
    void OnCreate() override;
};

}  // namespace Zelk
