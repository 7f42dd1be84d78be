#pragma once

#include "zelk/ui/dialogs/DialogLayer.h"

// Layers that are always there. The first is the topmost.

namespace Zelk {

/// For advertisements, which use the whole screen.
class AdDialogLayer final : public DialogLayer {
public:
    static const Type<AdDialogLayer> type;
    static const Ref<AdDialogLayer>& Instance();
    AdDialogLayer() : DialogLayer(false) {}
};

/// For what the library itself tells and asks, above all dialogs of the game.
class SystemDialogLayer final : public DialogLayer {
public:
    static const Type<SystemDialogLayer> type;
    static const Ref<SystemDialogLayer>& Instance();
};

/// For dialogs of screens.
class OverlayDialogLayer final : public DialogLayer {
public:
    static const Type<OverlayDialogLayer> type;
    static const Ref<OverlayDialogLayer>& Instance();
};

}  // namespace Zelk
