/*
 * Puts three fixed dialog layers on three canvases: each Instance() asks a different canvas
 * manager for the one object of its class, and the canvas it stands on sets it apart from the
 * others.
 */
#include "zelk/ui/dialogs/DialogLayers.h"

#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<AdDialogLayer> AdDialogLayer::type{"Zelk::AdDialogLayer", DialogLayer::type};
const Type<SystemDialogLayer> SystemDialogLayer::type{"Zelk::SystemDialogLayer", DialogLayer::type};
const Type<OverlayDialogLayer> OverlayDialogLayer::type{"Zelk::OverlayDialogLayer", DialogLayer::type};

// The whole parent, not its safe area as for InformationView.
static constexpr auto fill = CanvasLayer::MatchParent::MatchParent;

const Ref<AdDialogLayer>& AdDialogLayer::Instance() {
    return AdCanvasManager::AddSingletonManager<AdDialogLayer>(nullptr, fill);
}
const Ref<SystemDialogLayer>& SystemDialogLayer::Instance() {
    return SystemDialogCanvasManager::AddSingletonManager<SystemDialogLayer>(nullptr, fill);
}
const Ref<OverlayDialogLayer>& OverlayDialogLayer::Instance() {
    return DialogCanvasManager::AddSingletonManager<OverlayDialogLayer>(nullptr, fill);
}

}  // namespace Zelk
