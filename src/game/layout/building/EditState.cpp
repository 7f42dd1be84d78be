#include "game/layout/building/EditState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/rendering/Camera.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/ChangeEnvState.h"
#include "game/layout/building/ChangeStructureState.h"
#include "game/layout/building/ChangeTrainState.h"
#include "game/layout/watching/PhotograperViewWhenEditState.h"
#include "game/master_data/MLayoutBase.h"
#include "game/railway/Structure.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/scenes/EventSystemManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// In pixels. Of that, the view shows the same in each window.
static float HeightOfScreen() { return float(ScreenResolutionManager::RawSize().height); }

void LayoutMode::EditState::OnInitialize() {
    LayoutMode& layout = *Parent();
    uiFrame = RequireComponent<UIFrame>(layout.selectedUI.object);
    auto addAction = [&](std::string_view text) {
        return layout.GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup("Submit", text);
    };
    selectAction = addAction("選択");
    placeAction = addAction("配置");
    for (const Ref<SceneObject>& sign : {layout.selectedUI.object, layout.message, layout.partsInfo})
        sign->SetActive(false);
    BindActive(layout.editButtons);
    BindActive(layout.TutorialButtonLayoutModeEdit);
    BindActive(layout.backButton->GetSceneObject());
    ListenToButtons();
    ListenToTouches();

    OnEnable().Subscribe(
        this, [this] { Parent()->train2Button->GetSceneObject()->SetActive(Parent()->Rails().size() > 1); });
    OnEnterResume().Subscribe(this, [this] { Begin(); });
    OnLeavePause().Subscribe(this, [this] { End(); });
    OnUpdate().Subscribe(this, [this] { Update(); });
}

void LayoutMode::EditState::ListenToButtons() {
    LayoutMode& layout = *Parent();
    RegisterPushTransition<ChangeStructureState>(layout.structureButton->OnClick());
    RegisterPushTransition<ChangeEnvState>(layout.changeEnvButton->OnClick());

    auto onClick = [this](const Observable<>& clicks, Function<void()> action) {
        Wrap(clicks).Subscribe(this, std::move(action));
    };
    auto changeTrain = [this](std::size_t track) {
        GetState<ChangeTrainState>().SetTargetRail(Parent()->Rails()[track]);
        PushState<ChangeTrainState>();
    };
    onClick(layout.train1Button->OnClick(), [=] { changeTrain(0); });
    onClick(layout.train2Button->OnClick(), [=] { changeTrain(1); });
    constexpr float step = 10;
    onClick(UISimpleButtonExt::OnClick(layout.selectedUI.RotateL), [this] { Rotate(step); });
    onClick(UISimpleButtonExt::OnClick(layout.selectedUI.RotateR), [this] { Rotate(-step); });
    onClick(layout.selectedUI.DeleteButton->OnClick(), [this] { DeleteSelected(); });
    onClick(layout.selectedUI.ZoomUpButton->OnClick(), [this] { ZoomUp(); });
    onClick(layout.selectedUI.CameraButton->OnClick(), [this] { WalkWithPhotographer(); });
    onClick(layout.backButton->OnClick(), [this] { Return(); });
    onClick(layout.allDeleteButton->OnClick(),
            [this] { AsyncForget(Parent(), [this] { return AskAndClear(); }); });
    // A dialog over the toy in the hand has keys to point at.
    Wrap(InputMonitor::Instance()->OnCurrentActiveType())
        .Subscribe(this, [this](InputMonitor::ActiveType active) {
            bool isDialog = active == InputMonitor::ActiveType::Dialog;
            if (selected) InputMonitor::Instance()->SetCursor(isDialog ? "Pin" : "");
        });
}

void LayoutMode::EditState::ListenToTouches() {
    // Also before the program ends or goes to the background: a track may be in the way of what is in hand.
    Wrap(SaveDataManager::Instance()->OnSave()).Subscribe(this, [this](SaveDataManager::Importance) {
        CancelSelectedUI();
    });
    auto byTouch = [this](const auto& stream) {
        return Wrap(stream,
                    [this](const auto&...) { return Enabled() && InputMonitor::Instance()->IsTouchable(); });
    };
    auto downRay = [](const TouchEventData& touch) {
        return touch.GetWorldDownRay(TouchEventData::CameraState::AtTheTime);
    };
    const Ref<TouchPanel>& scene = ScreenTouchPanel::Instance();
    byTouch(scene->OnSingleDown()).Subscribe(this, [=, this](const TouchEventData& touch) {
        StartSelect(downRay(touch));
    });
    byTouch(scene->OnSingleUp()).Subscribe(this, [=, this](const TouchEventData& touch) {
        EndSelect(downRay(touch));
    });
    byTouch(scene->OnSingleCancel()).Subscribe(this, [this](const TouchEventData&) {
        downSelected = nullptr;
    });
    byTouch(VirtualCameraManager::Instance()->operating.Stream()).Subscribe(this, [this, scene] {
        // Two fingers leave the model in the player's hand.
        if (!scene->IsNowPinching()) CancelSelectedUI();
    });

    auto panel = RequireComponent<TouchPanel>(Parent()->selectedUI.TouchArea);
    panel->LeavePinchesTo(scene);
    byTouch(panel->OnSingleDown()).Subscribe(this, [this](const TouchEventData& touch) {
        if (!selected) return;
        Vector2 stand = Parent()->cam->WorldToScreen(hand.Stand()).Xy();
        selectedItemOffset = (touch.GetScreenPosition() - stand) / HeightOfScreen();
        isBelowFinger = true;
        hand.Hold();
        // It follows from the first pixel on.
        EventSystemManager::Instance()->RegisterDragThreshold(0, true)->AssignTo(thresholdEnabler);
    });
    byTouch(panel->OnSingleDrag()).Subscribe(this, [this](const TouchEventData& touch) {
        DragTranslate(RayOf(touch.GetScreenPosition()));
    });
    panel->OnSingleUpOrCancel().Subscribe(this, [this](const TouchEventData&) {
        isBelowFinger = false;
        if (thresholdEnabler) thresholdEnabler->Dispose();
    });
    byTouch(panel->OnSingleUp()).Subscribe(this, [=, this](const TouchEventData& touch) {
        // Its frame reaches over its neighbours. A tap means what is there.
        constexpr float steady = 0.1f;  // In centimetres.
        static const CachedLayerMask carried{"Placing"};
        Ray ray = downRay(touch);
        if (touch.DistanceCMSum() > steady || Physics::RaycastAny(ray, {.layers = carried.Mask()})) return;
        StartSelect(ray);
        EndSelect(ray);
    });
}

void LayoutMode::EditState::Begin() {
    CancelSelectedUI();
    VirtualCameraManager::Instance()->SetEnableGamepad(true);
    InputMonitor::Instance()->BeginVirtualMouseMode(Parent()->Center, true);
    const Ref<VirtualCamera>& above = Parent()->GetFirstPosCamera();
    VirtualCameraManager::Instance()->ChangeCamera(above, 0);
    if (Parent()->PrevStateIs<PhotograperViewWhenEditState>()) {
        // The view goes where the photographer has gone.
        const auto& walk = GetState<PhotograperViewWhenEditState>();
        if (walk.Photographer()) {
            Vector3 place = walk.Photographer()->GetTransform()->Position();
            Vector3 way = place - walk.PrevStructurePos();
            above->GetTransform()->SetPosition(above->GetTransform()->Position() + way);
            return SlideTo(place);
        }
    }
    Parent()->StartMapCamera();
}

void LayoutMode::EditState::End() {
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    SetSelectable(nullptr);
    CancelSelectedUI();
    InputMonitor::Instance()->ClearSelectable();
    InputMonitor::Instance()->EndVirtualMouseMode();
    VirtualCameraManager::Instance()->SetEnableGamepad(false);
    VirtualCameraManager::Instance()->StartNormalCamera();
}

void LayoutMode::EditState::Update() {
    UpdateGamepad();
    if (!selected) return;
    // The tracks notice it a moment after it has moved.
    if (IsBlocked() != Parent()->IsBan()) {
        if (IsBlocked())
            Parent()->SetBan(TextUtil::Localized("text/そこには置けません"));
        else
            Parent()->ClearBan();
    }
    StepBack();
    Parent()->KeepFrameInSight();
    uiFrame->MakeLateUpdateRetarget();
}

void LayoutMode::EditState::UpdateGamepad() {
    if (!InputMonitor::Instance()->IsGamePadMode()) {
        SetSelectable(nullptr);
        followsView = false;
        return;
    }
    if (selected) {
        if (!std::exchange(followsView, true)) {
            SlideTo(hand.Stand());
            hand.Hold();
        }
        hand.MoveWithView();
        TakeRidersAlong();
        if (!placeAction->WasPressedThisFrame(true) || !Input::TryPress(Parent())) return;
        if (IsBlocked())
            MirokAudioManager::Instance()->Play("s_cancel");
        else
            CancelSelectedUI();
        return;
    }
    SetSelectable(Raycast(VirtualCameraManager::Instance()->GetWorldRay()));
    if (selectable && selectAction->WasPressedThisFrame(true) && Input::TryPress(Parent()))
        Select(selectable);
}

void LayoutMode::EditState::SlideTo(Vector3 place) {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    Ray view = manager.GetWorldRay();
    float distance = 0;
    if (!Plane::Through(place, Vector3::Up()).Raycast(view, distance))
        distance = Distance(view.origin, place);
    manager.MoveCamera(place - view.direction * distance, 0);
    Parent()->StartMapCamera();
}

// Taking a model.

void LayoutMode::EditState::StartSelect(Ray ray) { downSelected = Raycast(ray); }

void LayoutMode::EditState::EndSelect(Ray ray) {
    Ref<PlacedModel> touched = std::exchange(downSelected, nullptr);
    // Only now: a second finger might have come.
    CancelSelectedUI();
    if (touched && Raycast(ray, touched)) Select(touched);
}

LayoutMode::EditState::Stand LayoutMode::EditState::Stand::Of(const Ref<PlacedModel>& model) {
    return {TransformState::MakeFromWorld(model->GetTransform()), model->rotation, model->normal,
            model->onUniqueId};
}

void LayoutMode::EditState::Stand::GiveBack(const Ref<PlacedModel>& model) const {
    pose.ToWorld(model->GetTransform());
    model->rotation = rotation;
    model->normal = normal;
    model->onUniqueId = onUniqueId;
}

void LayoutMode::EditState::Select(Ref<PlacedModel> model) {
    MirokAudioManager::Instance()->Play("s_push");
    SetSelectable(nullptr);
    selected = model;
    followsView = false;
    isBelowFinger = false;
    Parent()->changed = true;
    moveTransform = Stand::Of(model);
    Parent()->roomBeforeHeld = -std::numeric_limits<float>::infinity();  // Not known yet.
    hand.Take(model);
    for (const Ref<PlacedModel>& rider : FindRiders(model, Parent()->PlacedModels()))
        riders.push_back({rider, Stand::Of(rider)});
    RequirePlacingModel(model->GetSceneObject(), true);
    for (const Rider& rider : riders) RequirePlacingModel(rider.model->GetSceneObject(), true);
    SetSelectedUI(model->GetSceneObject());
}

void LayoutMode::EditState::SetSelectable(const Ref<PlacedModel>& model) {
    if (model == selectable) return;
    if (selectable) RemoveComponentImmediate<OutlineTarget>(selectable);
    selectable = model;
    if (selectable) selectable->GetSceneObject()->AddComponent<OutlineTarget>()->key = "Selecting";
}

void LayoutMode::EditState::SetSelectedUI(const Ref<SceneObject>& target) {
    const SelectedUI& panel = Parent()->selectedUI;
    UIAnimUtil::UIAnimOut(Parent()->editButtons);
    InputMonitor::Instance()->SetCursor("");  // It is larger than a person.
    panel.object->SetActive(true);
    panel.SetSelectMode();
    panel.CameraButton->GetSceneObject()->SetActive(selected->structure->Camera != nullptr);
    uiFrame->SetLowerSize({600, 600});
    Parent()->KeepFrameInSight();
    uiFrame->SetTargetByMeshBounds(target);
    uiFrame->IgnoreTurns();
}

void LayoutMode::EditState::CancelSelectedUI() {
    downSelected = nullptr;
    if (Ref<PlacedModel> model = selected) {
        Physics::UpdateTriggers();
        bool hasMoved = model->GetTransform()->Position() != moveTransform.pose.position;
        if (IsBlocked())
            PutBack();
        else if (hasMoved)
            MirokAudioManager::Instance()->Play("s_push");
        RequirePlacedModel(model->GetSceneObject());
        selected = nullptr;
    }
    for (const Rider& rider : std::exchange(riders, {})) RequirePlacedModel(rider.model->GetSceneObject());
    if (thresholdEnabler) thresholdEnabler->Dispose();
    Parent()->ClearBan();
    Parent()->ShowPartsName({});
    Parent()->selectedUI.object->SetActive(false);
    InputMonitor::Instance()->SetCursor("Pin");
    uiFrame->KeepOnScreen(std::nullopt);  // Others use it, too.
    if (Enabled()) UIAnimUtil::UIAnimIn(Parent()->editButtons);
}

// What can be done with it.

Ray LayoutMode::EditState::RayOf(Vector2 finger) const {
    return Parent()->cam->ScreenToRay(finger - selectedItemOffset * HeightOfScreen());
}

void LayoutMode::EditState::DragTranslate(Ray ray) {
    if (selected && hand.MoveTo(ray)) TakeRidersAlong();
}

void LayoutMode::EditState::Rotate(float degrees) {
    if (!selected) return;
    selected->rotation += degrees;
    AdjustRotation(selected->GetTransform(), selected->rotation, selected->normal);
    TakeRidersAlong();
}

void LayoutMode::EditState::TakeRidersAlong() {
    const Transform& carrier = *selected->GetTransform();
    Quaternion turn = carrier.Rotation() * moveTransform.pose.rotation.Inverse();
    for (const Rider& rider : riders) {
        Vector3 way = rider.before.pose.position - moveTransform.pose.position;
        rider.model->GetTransform()->SetPosition(carrier.Position() + turn * way);
        rider.model->rotation = rider.before.rotation + selected->rotation - moveTransform.rotation;
        AdjustRotation(rider.model->GetTransform(), rider.model->rotation, rider.model->normal);
    }
}

void LayoutMode::EditState::StepBack() {
    const Ref<VirtualCamera>& camera = VirtualCameraManager::Instance()->ActiveVC();
    if (!camera) return;
    const Transform& eye = *camera->GetTransform();
    auto depth = [&] { return Dot(hand.Stand() - eye.Position(), eye.Forward()); };
    float before = depth();
    // What the finger holds stays below it. Without one, all that is seen stays in the picture.
    Vector3 point = followsView ? hand.Stand() : eye.Position() + eye.Forward() * before;
    if (isBelowFinger) {
        float height = 2 * before * std::tan(Radians(Parent()->cam->fieldOfView / 2));
        Vector2 way = selectedItemOffset * height;
        point = hand.Stand() + eye.Right() * way.x + eye.Up() * way.y;
    }
    Parent()->StepBackFrom(selected->GetSceneObject(), point, IsCarried());
    if (before > 0) selectedItemOffset = selectedItemOffset * (before / depth());
}

bool LayoutMode::EditState::IsCarried() const {
    return followsView || selected->rotation != moveTransform.rotation ||
           selected->GetTransform()->Position() != moveTransform.pose.position;
}

bool LayoutMode::EditState::IsBlocked() const {
    return selected->Colliding() ||
           std::ranges::any_of(riders, [](const Rider& rider) { return rider.model->Colliding(); });
}

void LayoutMode::EditState::PutBack() {
    moveTransform.GiveBack(selected);
    for (const Rider& rider : riders) rider.before.GiveBack(rider.model);
}

void LayoutMode::EditState::DeleteSelected() {
    if (!selected) return;
    Ref<PlacedModel> model = std::exchange(selected, nullptr);
    Parent()->RemoveStructure(model);
    Destroy(model->GetSceneObject());
    // One after the other, as some stand on others.
    for (const Rider& rider : std::exchange(riders, {})) {
        LandBesideTracks(rider.model);
        RequirePlacedModel(rider.model->GetSceneObject());
    }
    CancelSelectedUI();
}

void LayoutMode::EditState::ZoomUp() {
    if (!selected) return;
    VirtualCameraManager::Instance()->ChangeLookAt(selected->GetTransform()->Position(), 0);
    Parent()->StartMapCamera();
    VirtualCameraManager::Instance()->MapCameraZoomUp(BoundsOf(selected->GetSceneObject()));
}

// The layout as a whole.

void LayoutMode::EditState::WalkWithPhotographer() {
    if (!selected || !selected->structure->Camera) return;
    Ref<Structure> photographer = selected->structure;
    // Puts him down, and with that lets him see.
    CancelSelectedUI();
    GetState<PhotograperViewWhenEditState>().SetCamera(
        photographer, TransformState::MakeFromWorld(photographer->Camera->GetTransform()));
    PushState<PhotograperViewWhenEditState>();
}

void LayoutMode::EditState::Return() {
    if (!selected) return AsyncForget(Parent(), [this] { return Leave(); });
    PutBack();
    CancelSelectedUI();
}

Task<> LayoutMode::EditState::Leave() {
    co_await Parent()->Save();
    // What could not be saved stays here.
    if (!Parent()->changed) PopState();
}

Task<> LayoutMode::EditState::AskAndClear() {
    std::string question = TextUtil::Localized("text/レイアウトを初期化します");
    if (!co_await MirokDialogManager::ShowWarningDialogOKCancel(question)) co_return;
    // A layout that is there in part only must not be kept.
    Parent()->changed = false;
    Parent()->AllDelete();
    LayoutModeSaveDataManager::GetInstance(Parent()->layoutBase().LayoutBaseId)->Delete();
    co_await Parent()->Load();
    Parent()->changed = true;
}
