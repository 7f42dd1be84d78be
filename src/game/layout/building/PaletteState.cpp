#include "game/layout/building/PaletteState.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/Instantiate.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/layout/building/LayoutModePartsUI.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

Task<> PaletteState::MakePalette(IPartsList* list, float yaw) {
    LayoutMode& layout = *Parent();
    Ref<SceneObject> object = Instantiate(layout.partsUI, layout.partsUIParent);
    partsUI = RequireComponent<LayoutModePartsUI>(object);
    uiFrame = RequireComponent<UIFrame>(layout.selectedUI.object);
    LayoutModePartsUI::Callbacks callbacks;
    callbacks.changedCategory = [this](const std::string& name) {
        StartAsync(OnDisable(), [this, name] { return partsUI->SetCategory(name); });
    };
    callbacks.start = [this](PartsUI& item) { StartCarrying(item); };
    callbacks.end = [this](PartsUI& item) {
        TakeBack(item);
        HideSigns();
    };
    callbacks.update = [this](PartsUI& item) { Carry(item); };
    callbacks.place = [this](PartsUI& item, bool cancelable) { return Place(item, cancelable); };
    callbacks.cancel = [this](PartsUI& item) { Cancel(item); };
    callbacks.showPartsUI = [this](PartsUI& item) { return CanTake(item.ItemId()); };
    co_await partsUI->InitializeAsync(list, layout.uicam, layout.uiCanvas, yaw, callbacks);

    Wrap(partsUI->Hand().OnShow()).Subscribe(this, [this](const TrayItem* held) {
        ShowHeld(static_cast<const PartsUI*>(held));
    });
    partsUI->HideUI();  // It comes up each time.
    BindActive(object);
    AddButton(layout.backButtonUp);
    // The hand that takes a toy may lean on it.
    RegisterPopTransition(layout.backButtonUp->OnClick().Where([this] { return !IsHolding(); }));
    OnEnable().Subscribe(this, [this] {
        HideSigns();
        Parent()->SetEnableUICam(true);
        partsUI->ShowUI();
    });
    OnEnableAsync([this] { return partsUI->SetCategory(FirstCategory()); });
    OnDisable().Subscribe(this, [this] { Leave(); });
}

void PaletteState::AddButton(const Ref<ButtonElement>& button) {
    BindActive(button->GetSceneObject());
    buttons.push_back(button);
}

bool PaletteState::IsHolding() const {
    const TrayHand& hand = partsUI->Hand();
    return hand.IsHolding() && !hand.IsScrolling();
}

void PaletteState::ShowHeld(const PartsUI* held) {
    Parent()->ShowPartsName(held ? GetName(held->ItemId()) : "");
    for (const Ref<ButtonElement>& button : buttons) UIAnimUtil::UIAnim(button, !held);
}

void PaletteState::StartCarrying(PartsUI& item) {
    LayoutMode& layout = *Parent();
    // Beside the board it finds no place, and would lie in the middle of that.
    Ray ray = layout.cam->ScreenToRay(item.ScreenPosition());
    if (float distance = 0; Plane{}.Raycast(ray, distance))
        item.SelectedObject()->GetTransform()->SetPosition(ray.At(distance));
    Start(item);
    layout.selectedUI.object->SetActive(true);
    layout.selectedUI.SetPlacingMode();
    uiFrame->SetLowerSize({260, 260});
    uiFrame->SetTargetByMeshBounds(item.SelectedObject());
    // With the other hand, or the sticks, the player looks around.
    VirtualCameraManager::Instance()->SetEnableGamepad(true);
    layout.StartMapCamera();
    InputMonitor::Instance()->BeginVirtualMouseMode(layout.Center, true);
    InputMonitor::Instance()->SetCursor("");  // It is larger than a person.
    partsUI->HideUI();
}

void PaletteState::Carry(PartsUI& item) {
    std::string_view ban = Move(item);
    if (ban.empty())
        Parent()->ClearBan();
    else
        Parent()->SetBan(TextUtil::Localized(ban));
    Bounds box = LayoutPlacing::BoundsOf(item.SelectedObject());
    Parent()->StepBackFrom(item.SelectedObject(), box.center - Vector3{0, box.extents.y, 0});
    Parent()->KeepFrameInSight();
    uiFrame->MakeLateUpdateRetarget();
}

bool PaletteState::Place(PartsUI& item, bool cancelable) {
    bool fits = Move(item).empty();
    MirokAudioManager::Instance()->Play(fits ? "s_push" : "s_cancel");
    if (!fits && cancelable) return false;
    if (fits) {
        Parent()->changed = true;
        Keep(item);
    } else {
        TakeBack(item);
        Destroy(item.SelectedObject());
    }
    End();
    return true;
}

void PaletteState::Cancel(PartsUI& item) {
    // Who only touches a toy or scrolls has put nothing back.
    if (item.IsLifted()) MirokAudioManager::Instance()->Play("s_cancel");
    TakeBack(item);
    Destroy(item.SelectedObject());
    if (item.IsLifted()) End();
}

void PaletteState::HideSigns() {
    uiFrame->KeepOnScreen(std::nullopt);  // Others use it, too.
    Parent()->ClearBan();
    Parent()->selectedUI.object->SetActive(false);
}

void PaletteState::End() {
    HideSigns();
    VirtualCameraManager::Instance()->SetEnableGamepad(false);
    VirtualCameraManager::Instance()->StartNormalCamera();
    InputMonitor::Instance()->EndVirtualMouseMode();
    InputMonitor::Instance()->SetCursor("Pin");
    if (Enabled()) partsUI->ShowUI();
}

void PaletteState::Leave() {
    Parent()->SetEnableUICam(false);
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    // When the game ends, the view may have gone first: then there is no place for what is in the hand.
    if (Parent()->cam) partsUI->Cancel();
    End();
    Parent()->ShowPartsName({});
    partsUI->HideUI();
}
