#include "game/layout/building/ChangeStructureState.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/Transform.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/LayoutModePartsUI.h"
#include "game/master_data/MStructure.h"
#include "game/railway/Structure.h"
#include "game/railway/StructureList.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

using namespace Engine;
using namespace Zelk;

Task<> LayoutMode::ChangeStructureState::OnInitializeAsync() {
    auto add = [this](std::string_view key, std::string_view text) {
        return Parent()->GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(key, text);
    };
    rotateR = add("RotateR", "右に回転");
    rotateL = add("RotateL", "左に回転");
    zoomUp = add("ZoomUp", "ズームアップ");
    co_await MakePalette(StructureList::Instance().Get(), 135);
    OnEnterResume().Subscribe(
        this, [this] { VirtualCameraManager::Instance()->ChangeCamera(Parent()->GetFirstPosCamera(), 0); });
    // Once the player knows how to take something, a touch of the layout leads back to it.
    RegisterPopTransition(ScreenTouchPanel::Instance()->OnSingleDown().Where([this](const TouchEventData&) {
        return InputMonitor::Instance()->IsTouchable() && Parent()->IsShowedPartsName() &&
               !Palette()->IsDragingParts();
    }));
}

std::string LayoutMode::ChangeStructureState::GetName(int id) const {
    return std::string(MStructure::FromId(id).GetName());
}

void LayoutMode::ChangeStructureState::Start(PartsUI& item) {
    Ref<PlacedModel> model = RequirePlacingModel(item.SelectedObject(), true);
    model->itemId = item.ItemId();
    hand.Take(model);
}

std::string_view LayoutMode::ChangeStructureState::Move(PartsUI& item) {
    constexpr std::string_view ban = "text/そこには置けません";
    constexpr float step = 10;
    // The near side goes that way, as with what stands on the board and with model kits.
    if (rotateR->WasPressedKeyRepeat()) rotation -= step;
    if (rotateL->WasPressedKeyRepeat()) rotation += step;
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    if (zoomUp->WasPressedThisFrame()) manager.MapCameraZoomUp(BoundsOf(item.SelectedObject()));

    PlacedModel& model = item.SelectedObject()->GetComponent<PlacedModel>();
    model.rotation = rotation;
    AdjustRotation(model.GetTransform(), rotation, model.normal);
    bool hasPlace = InputMonitor::Instance()->IsGamePadMode()
                        ? hand.MoveWithView()
                        : hand.MoveTo(Parent()->cam->ScreenToRay(item.ScreenPosition()));
    if (!hasPlace) return ban;
    Physics::UpdateTriggers();
    return model.Colliding() ? ban : std::string_view();
}

void LayoutMode::ChangeStructureState::Keep(PartsUI& item) {
    Toy toy = Describe(item.SelectedObject()->GetComponent<PlacedModel>());
    toy.uniqueId = Parent()->TakeUniqueId();
    Parent()->PlaceToy(item.SelectedObject(), toy);
}
