// Cameras of the layout, and the ways in for other screens.
#include "game/layout/LayoutMode.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/master_data/MLayoutBase.h"
#include "game/master_data/MTrain.h"
#include "game/railway/IRail.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/TrainController.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/MapCameraState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

/// The train has just come onto the side of the layout on which that camera is, with the town behind it.
/// Tracks may begin in a tunnel, and other screens would show no train at first.
static void BringIntoSight(const Ref<TrainController>& train, const Ref<VirtualCamera>& camera) {
    constexpr float way = 25;
    train->PlaceAt(train->Rail()->SearchMostNearPoint(camera->GetTransform()->Position()) - way);
    train->SetRunning(true);
    train->Update();
}

void LayoutMode::FitToScreen() {
    constexpr float wide = 16 / 9.f;
    float wanted = std::max(wide / ScreenResolutionManager::GameSize().AspectWH(), 1.f);
    float farther = wanted / std::exchange(distanceForScreen, wanted);
    if (farther == 1) return;
    for (const Ref<VirtualCamera>& camera : {firstPosCamera, firstPosFilmCamera}) {
        const Ref<Transform>& place = camera->GetTransform();
        Ray view{place->Position(), place->Forward()};
        if (float distance = 0; Plane{}.Raycast(view, distance))
            place->SetPosition(view.At(distance * (1 - farther)));
    }
}

static Ref<VirtualCamera> CopyForFilms(const Ref<VirtualCamera>& camera) {
    Ref<VirtualCamera> copy = Instantiate(camera, camera->GetTransform()->Parent());
    copy->GetSceneObject()->SetName(camera->GetSceneObject()->Name());
    copy->GetSceneObject()->SetActive(false);  // Until it is shown.
    return copy;
}

void LayoutMode::CollectViewCameras() {
    viewCameras.clear();
    filmCameras.clear();
    Ref<SceneObject> parent = TryFind("%ViewCameras");
    if (!parent) return;
    viewCameras = parent->GetComponentsInChildren<VirtualCamera>();
    for (const Ref<VirtualCamera>& camera : viewCameras) {
        camera->GetSceneObject()->SetLayerRecursively(Layers::TryFind("ViewCamera"));
        filmCameras.push_back(CopyForFilms(camera));
    }
}

const Ref<VirtualCamera>& LayoutMode::GetFirstPosCamera() {
    if (!firstPosCamera) {
        constexpr std::string_view path = "%FirstCamPosition";
        if (!TryFind(path))
            throw InvalidOperationError("The board " + GetSceneObject()->GetScene()->Name() +
                                        " has no first camera: a VirtualCamera on an object named "
                                        "FirstCamPosition.");
        firstPosCamera = Find<VirtualCamera>(path);
        firstPosFilmCamera = CopyForFilms(firstPosCamera);
        ScreenResolutionManager::Instance()->GameResolution().Subscribe(this, [this](Size2D) {
            // The player looks elsewhere from there for a photo, and then as before.
            if (!CurrentStateIs<TakePictureState>()) FitToScreen();
        });
    }
    return firstPosCamera;
}

const Ref<VirtualCamera>& LayoutMode::GetFirstPosFilmCamera() {
    GetFirstPosCamera();
    return firstPosFilmCamera;
}

void LayoutMode::StartMapCamera() {
    constexpr float least = 1, most = 75;  // In degrees.
    // From a passer-by to the whole board.
    constexpr float nearest = 5;
    float farthest = 1.1f * Length(Vector2{layoutBaseBoundsCamera.Size().x, layoutBaseBoundsCamera.Size().z});
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    manager.StartMapCamera([=, this](MapCameraState& state) {
        state.SetMinFov(least)
            .SetMaxFov(most)
            .SetDistances(nearest, farthest)
            .SetBounds(layoutBaseBoundsCamera);
    });
    manager.MultFollowZoomScale(1);
}

void LayoutMode::StepBackFrom(const Ref<SceneObject>& held, Vector3 point, bool isCarried) {
    const Ref<VirtualCamera>& camera = VirtualCameraManager::Instance()->ActiveVC();
    if (!camera) return;
    Bounds box = BoundsOf(held);
    const Ref<Transform>& eye = camera->GetTransform();
    Vector3 ahead = eye->Forward();
    // From its middle to its edge.
    auto reach = [&box](Vector3 axis) {
        return std::abs(axis.x) * box.extents.x + std::abs(axis.y) * box.extents.y +
               std::abs(axis.z) * box.extents.z;
    };
    // Between the eye and its nearest corner. The magnifier leaves more: the two never push each other.
    float wanted = reach(eye->Up()) / (2 * std::tan(Radians(CameraHolder::Main()->fieldOfView / 2)));
    float present = Dot(box.center - eye->Position(), ahead) - reach(ahead);
    float before = std::exchange(roomBeforeHeld, present);
    if (wanted <= 0) return;
    if (!isCarried) wanted = std::min(wanted, before);
    if (present >= wanted) return;
    Vector3 way = eye->Position() - point;
    // Out of it at once, and then back to where one sees it. From there the player can zoom no further.
    constexpr float least = 0.2f, perSecond = 8, quickestZoom = 1.2f, nearly = 0.99f;
    float dt = Time::UnscaledDelta();
    bool isZooming = before >= nearly * wanted && wanted - present < quickestZoom * dt * Length(way);
    float next = isZooming || !isCarried
                     ? wanted
                     : std::max(least * wanted, Mix(wanted, present, std::exp(-perSecond * dt)));
    roomBeforeHeld = next;
    float depth = -Dot(way, ahead);
    Vector3 back = 2 * depth > Length(way) ? way / depth : -ahead;
    eye->SetPosition(eye->Position() + back * (next - present));
}

void LayoutMode::SetEnableUICam(bool enable) {
    if (uicam) uicam->GetSceneObject()->SetActive(enable);
}

Task<> LayoutMode::InitViewOnly(int layoutBaseId) {
    SetEnabled(true);
    viewOnlyMode = true;
    parameters = {layoutBaseId};
    NowTimeSettings::Instance()->Value().Set(LayoutTime::Daytime);
    CollectViewCameras();
    ReadyLayout(GetSceneObject()->GetScene());
    co_await Load();
    for (const Ref<TrainController>& train : GetTrains()) BringIntoSight(train, GetFirstPosCamera());
    co_await StartFilming();
}

Task<> LayoutMode::StartFilming() {
    if (!TryGetState<AutoViewState>()) RegisterState<AutoViewState>();
    co_await InitializeAsync();
    ReplaceState<AutoViewState>();
}

void LayoutMode::Review() {
    if (CurrentStateIs<AutoViewState>()) GetState<AutoViewState>().NextAutoChangeCamera();
}

Task<> LayoutMode::InitTrainViwer(Ref<Camera> camera) {
    cam = camera;
    viewOnlyMode = trainViewMode = true;
    parameters = {};
    CollectViewCameras();
    ReadyLayout(GetSceneObject()->GetScene());
    if (!PlacedModels().empty()) co_return;
    // Trains of the catalogue run past the town that the base comes with, whatever the player has built.
    for (const MLayoutBase* base : MLayoutBase::All())
        if (base->ModelName == GetSceneObject()->GetScene()->Name())
            if (std::shared_ptr<SaveData> first = LayoutModeSaveDataManager::LoadFirst(*base))
                co_await PlaceStructures(first);
}

Task<> LayoutMode::SetTrain(std::string coachs) {
    std::vector<std::int32_t> ids;
    for (std::string_view piece : Split(coachs, ",")) {
        std::int64_t id = 0;
        if (!ParseNumber(piece, id)) throw FormatError("'" + coachs + "' is no list of cars.");
        ids.push_back(MTrain::FromId(std::int32_t(id)).TrainId);
    }
    if (Rails().empty()) throw InvalidOperationError("There is no track for a train.");
    Ref<TrainController> train = co_await PutTrain(Rails().front(), std::move(ids));
    BringIntoSight(train, GetFirstPosCamera());
    train->SetAcceleration(1);
    co_await StartFilming();
}
