/*
 * Gives each UI layer its static type object, which carries the layer's name and the type of its
 * base class. When the first request makes a layer, CanvasManagerBase::Instance() passes that name
 * on to CreateHome for the layer's scene object. Mode, order and visibility are not set here:
 * OnCreate hands the constexpr place of the class to InitializeCanvas, so moving a definition up
 * or down in this list does not move its layer.
 */
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

// The base must be written with the same arguments as in the class declaration. Without AdPriority
// it would be a different class, one with OnePriority, from which AdCanvasManager does not derive.
const Type<AdCanvasManager> AdCanvasManager::type{"Zelk::AdCanvasManager",
                                                  CanvasManagerBase<AdCanvasManager, AdPriority>::type};
// The priority type falls back to OnePriority here, whose single value None reaches AddChild as 0.
const Type<DebugCanvasManager> DebugCanvasManager::type{"Zelk::DebugCanvasManager",
                                                        CanvasManagerBase<DebugCanvasManager>::type};
const Type<GuardCanvasManager> GuardCanvasManager::type{"Zelk::GuardCanvasManager",
                                                        CanvasManagerBase<GuardCanvasManager>::type};
const Type<SystemDialogCanvasManager> SystemDialogCanvasManager::type{
    "Zelk::SystemDialogCanvasManager", CanvasManagerBase<SystemDialogCanvasManager>::type};
// A TopLevelPriority reaches AddChild both as number and as name: ProgressMark arrives as 1 and
// "ProgressMark".
const Type<TopLevelCanvasManager> TopLevelCanvasManager::type{
    "Zelk::TopLevelCanvasManager", CanvasManagerBase<TopLevelCanvasManager, TopLevelPriority>::type};
const Type<CoverCanvasManager> CoverCanvasManager::type{"Zelk::CoverCanvasManager",
                                                        CanvasManagerBase<CoverCanvasManager>::type};
const Type<TransitionCanvasManager> TransitionCanvasManager::type{
    "Zelk::TransitionCanvasManager", CanvasManagerBase<TransitionCanvasManager>::type};
const Type<ScreenEffectOverUICanvasManager> ScreenEffectOverUICanvasManager::type{
    "Zelk::ScreenEffectOverUICanvasManager", CanvasManagerBase<ScreenEffectOverUICanvasManager>::type};
const Type<DialogCanvasManager> DialogCanvasManager::type{"Zelk::DialogCanvasManager",
                                                          CanvasManagerBase<DialogCanvasManager>::type};
const Type<UnderOverlayRenderCanvasManager> UnderOverlayRenderCanvasManager::type{
    "Zelk::UnderOverlayRenderCanvasManager", CanvasManagerBase<UnderOverlayRenderCanvasManager>::type};
const Type<TouchPanelCanvasManager> TouchPanelCanvasManager::type{
    "Zelk::TouchPanelCanvasManager", CanvasManagerBase<TouchPanelCanvasManager>::type};
const Type<BluredAndFreezedGameScreenCanvasManager> BluredAndFreezedGameScreenCanvasManager::type{
    "Zelk::BluredAndFreezedGameScreenCanvasManager",
    CanvasManagerBase<BluredAndFreezedGameScreenCanvasManager>::type};
const Type<ScreenEffectUnderUICanvasManager> ScreenEffectUnderUICanvasManager::type{
    "Zelk::ScreenEffectUnderUICanvasManager", CanvasManagerBase<ScreenEffectUnderUICanvasManager>::type};
const Type<UnderUICanvasManager> UnderUICanvasManager::type{"Zelk::UnderUICanvasManager",
                                                            CanvasManagerBase<UnderUICanvasManager>::type};

}  // namespace Zelk
