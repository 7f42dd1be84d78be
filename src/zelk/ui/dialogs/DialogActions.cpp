/*
 * Small components that let buttons of scenes and templates hide, switch or open things. The type
 * tables publish fields and methods by name, which is how saved data fills the private fields and
 * how a button finds what to call. Other components here need no such call and subscribe to their
 * own button when they start.
 */
#include "zelk/ui/dialogs/DialogActions.h"

#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/IActivable.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/dialogs/DialogLayers.h"

namespace Zelk {

using UISimpleButtonExt::OnClick;

// The quoted names are used by saved scenes and templates. Changing one here cuts off the data or
// button calls that still use the old name.
const Type<DestroyAction> DestroyAction::type{
    "Zelk::DestroyAction",
    Component::type,
    {{"target", &DestroyAction::target}, {"Execute", &DestroyAction::Execute}}};
const Type<SwitchVisibleAction> SwitchVisibleAction::type{
    "Zelk::SwitchVisibleAction",
    Component::type,
    {{"target", &SwitchVisibleAction::target}, {"Execute", &SwitchVisibleAction::Execute}}};
const Type<AdMovieAction> AdMovieAction::type{
    "Zelk::AdMovieAction", Component::type, {{"Execute", &AdMovieAction::Execute}}};
const Type<OptionViewButton> OptionViewButton::type{"Zelk::OptionViewButton", Component::type};
const Type<ActiveObjectButton> ActiveObjectButton::type{
    "Zelk::ActiveObjectButton",
    Component::type,
    {{"autoRegisterSelf", &ActiveObjectButton::autoRegisterSelf},
     {"toActiveList", &ActiveObjectButton::toActiveList},
     {"toInactiveList", &ActiveObjectButton::toInactiveList},
     {"Action", &ActiveObjectButton::Action}}};

void DestroyAction::Execute() { UIAnimUtil::UIAnimOutAndDestroy(target); }

void SwitchVisibleAction::Execute() {
    // Decides by the state at the moment of the call, so repeated calls alternate. Without a
    // target nothing happens.
    if (target) Activate(target, !target->IsActive());
}

void AdMovieAction::Execute() {
    // Execute returns at once, and the dialog's task goes on by itself.
    AsyncForget([] { return AdDialogLayer::Instance()->ShowFromResources("AdMovie"); });
}

void OptionViewButton::OnStart() {
    OnClick(this).Subscribe(this,
                            [] { return OverlayDialogLayer::Instance()->ShowFromResources("OptionDialog"); });
}

void ActiveObjectButton::OnStart() {
    // When this is switched off, Action runs only if something else calls it.
    if (autoRegisterSelf) OnClick(this).Subscribe(this, [this] { Action(); });
}

void ActiveObjectButton::Action() {
    for (const Ref<SceneObject>& object : toActiveList)
        if (object) Activate(object, true);
    // Runs second, so an object in both lists is told to hide last.
    for (const Ref<SceneObject>& object : toInactiveList)
        if (object) Activate(object, false);
}

}  // namespace Zelk
