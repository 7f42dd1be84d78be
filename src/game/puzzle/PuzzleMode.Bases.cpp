// From one sub-assembly to the next, and pictures of them.
#include "game/puzzle/PuzzleMode.h"
#include "engine/base/Log.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sprite.h"
#include "game/common/elements/ButtonElement.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "game/puzzle/PuzzleModePartsUI.h"
#include "game/puzzle/PuzzlePlayStates.h"
#include "game/puzzle/PuzzleScreens.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/ui/images/UISimpleImages.h"

using namespace Engine;
using namespace Zelk;

/// Of the screens that kits are made for.
static constexpr float usualAspect = 16.f / 9;

void PuzzleMode::SetCurrent(const Ref<ModelPartsBase>& base) {
    current = base;
    saveData.SetCurrentTab(base->Id());
}

void PuzzleMode::ChangeBase(const Ref<ModelPartsBase>& next, std::string_view effect,
                            Function<void()> callback) {
    AsyncForget(this, [this, next, effect = std::string(effect), callback] {
        return ChangeBaseCovered(next, effect, callback);
    });
}

Task<> PuzzleMode::ChangeBaseCovered(Ref<ModelPartsBase> next, std::string effect,
                                     Function<void()> callback) {
    std::shared_ptr<void> cover = co_await SceneTransitionManager::Instance()->CoverScreen(effect);
    if (callback) callback();
    co_await ChangeBaseRaw(next);
    PlaceEmptyParts();
}

Task<> PuzzleMode::ChangeBaseRaw(Ref<ModelPartsBase> next) {
    Log::Information("ChangeBaseRaw " + next->GetSceneObject()->Name());
    PuzzleModeModelPlacedManager::Instance()->SetCurrentBase(next);
    LayDownCurrent();
    SetCurrent(next);
    TakeUp(next);

    LookThrough(next->FixedViewCamera ? next->FixedViewCamera : defaultCamera);
    if (!next->FixedViewCamera) {
        VirtualCameraManager::Instance()->ResetFollowZoomScale();
        VirtualCameraManager::Instance()->SetOrthographicSizeWH(SeenWidth(*next));
    }
    ShowButtonsFor(*next);
    // The tray takes its size from what the camera sees, and its cards from the tray.
    co_await WaitFrames(1);
    partsUI->ChangeTab(next);
    co_await WaitFrames(1);
    partsUI->RefreshUI();
    partsUI->ResetScroll();
}

Task<> PuzzleMode::FitToScreen() {
    if (currentObj && VirtualCameraManager::Instance()->ActiveVC() == defaultCamera) {
        VirtualCameraManager::Instance()->SetOrthographicSizeWH(SeenWidth(*current));
        ShowAt(heightInView);
    }
    co_await WaitFrames(1);
    partsUI->FitToScreen();
    co_await WaitFrames(1);
    partsUI->RefreshUI();
}

void PuzzleMode::LookThrough(const Ref<VirtualCamera>& camera) {
    VirtualCameraManager::Instance()->ChangeCamera(camera, 0);
    // Behind all parts, and not so far away that the haze takes its colours.
    constexpr float distance = 485, distanceFromNearby = 80;
    mat->SetPlaneDistance(camera->lens.isOrthographic ? distance : distanceFromNearby);
    // From wherever he looks, the sun comes over the player's shoulder.
    Environment::Current().sunAzimuth =
        EnvironmentSettings().sunAzimuth + camera->GetTransform()->Rotation().ToEuler().y;
}

/// Puts the sub-assembly back into the kit, where the tray finds it.
void PuzzleMode::LayDownCurrent() {
    static const CachedLayerName uiLayer{"UI"};
    if (!current) return;
    current->GetSceneObject()->SetLayerRecursively(uiLayer.Name());
    currentBaseBackupTransform.Revert();
    current->GetSceneObject()->SetActive(false);
    if (currentObj) DestroyNow(currentObj);
}

/// Has the sub-assembly stand alone: in the middle of the view, or where its own camera sees it.
void PuzzleMode::TakeUp(const Ref<ModelPartsBase>& next) {
    static const CachedLayerName partsLayer{"Parts"};
    Ref<SceneObject> object = next->GetSceneObject();
    const Ref<Transform>& pose = object->GetTransform();
    if (Ref<ModelParts> part = object->TryGetComponent<ModelParts>()) {
        const Ref<Transform>& place = part->Dummy()->GetTransform();
        pose->SetParent(place->Parent());
        CopyLocalFrom(pose, place);
    }
    currentBaseBackupTransform = ParentTransformState(pose);
    pose->SetParent(nullptr);
    // Its place may be on another one that lies in the tray, turned and small.
    pose->SetRotation(kit.copiedBaseDict.Get(next)->GetTransform()->Rotation());
    pose->SetLocalScale(Vector3::One());
    object->SetActive(true);
    object->SetLayerRecursively(partsLayer.Name());
    if (next->FixedViewCamera) return;
    pose->SetPosition({});
    currentObj = WrapCenterPoint(object, GetBounds(next).center);
    ShowAt(partsUI->HasTabs() ? 0.185f : 0.15f);  // Above the tray.
}

float PuzzleMode::SeenWidth(const ModelPartsBase& base) const {
    // On a wider screen there is more to see at the sides, and no less above and below.
    return base.GetCameraOrthoSize() * std::max(cam->Aspect() / usualAspect, 1.f);
}

void PuzzleMode::ShowAt(float height) {
    heightInView = height;
    // On an upright one, too, it lies between the tools on the mat.
    float metres = height * current->GetCameraOrthoSize() / usualAspect;
    currentObj->GetTransform()->SetPosition({0, metres / defaultCamera->GetTransform()->Up().y, 0});
}

void PuzzleMode::ShowButtonsFor(const ModelPartsBase& base) {
    bool isFree = !base.FixedViewCamera;
    directionModel->SetActive(isFree);
    for (const Ref<ButtonElement>& button : {ui->ViewButton, ui->ZoomButton})
        button->GetSceneObject()->SetActive(isFree);
    for (const Ref<ButtonElement>& button : {ui->RotateLeftButton, ui->RotateRightButton})
        button->GetSceneObject()->SetActive(isFree && !base.NoRotation);
    ui->HintButton->GetSceneObject()->SetActive(true);
}

// Pictures.

Bounds PuzzleMode::GetBounds(const Ref<ModelPartsBase>& base) {
    Ref<SceneObject> copy = kit.copiedBaseDict.Get(base);
    TemporaryChange activity(copy, &SceneObject::IsActive, &SceneObject::SetActive);
    copy->SetActive(true);
    copy->GetTransform()->SetPosition({});
    return GetRendererBounds(copy);
}

Ref<Sprite> PuzzleMode::CaptureScreenshot(const Ref<ModelPartsBase>& base, float rot) {
    static const CachedLayerName prototype{"Prototype"};
    Ref<SceneObject> copy = kit.copiedBaseDict.Get(base);
    const Ref<Transform>& pose = copy->GetTransform();
    TemporaryChange activity(copy, &SceneObject::IsActive, &SceneObject::SetActive);
    TemporaryChange rotation(pose, &Transform::Rotation, &Transform::SetRotation);
    copy->SetActive(true);
    copy->SetLayerRecursively(prototype.Name());
    pose->SetRotation(pose->Rotation() * Quaternion::Euler({0, rot, 0}));
    pose->SetPosition(pose->Position() - GetRendererBounds(copy).center);
    return Capture(Size2D(ui->ScreenshotImage->GetRect().Size()), copy,
                   base->CameraOrthoSize / base->ScreenshotScale);
}

Ref<Sprite> PuzzleMode::Capture(Size2D size, const Ref<SceneObject>& model, float width) {
    static const CachedLayerMask prototype{"Prototype"};
    ObjectDestroyer atEnd;
    Ref<RenderTexture> target = atEnd.AddDestroy(New<RenderTexture>(size.width, size.height, 24));
    TemporaryChange hint(BlurPartsHint(), [this](float strength) { SetBlurPartsHint(strength); });
    TemporaryChange settings(cam, &Camera::Settings, &Camera::SetSettings);
    TemporaryChange place(TransformState::MakeFromWorld(cam->GetTransform()),
                          [this](const TransformState& pose) { pose.ToWorld(cam->GetTransform()); });
    GraphicsScope restore;
    // What comes next is no secret, but does not belong there.
    Ref<OutlineRenderer> outlines = cam->GetSceneObject()->TryGetComponent<OutlineRenderer>();
    TemporaryChange outlining(outlines, &OutlineRenderer::IsEnabled, &OutlineRenderer::SetEnabled);
    outlines->SetEnabled(false);
    SetBlurPartsHint(0);
    cam->clearMode = ClearMode::Color;
    cam->background = Color::Hex(0xCFE8E6);
    cam->cullingMask = prototype.Mask();
    cam->targetTexture = target;
    cam->isOrthographic = true;
    cam->orthographicSize = width / cam->Aspect();
    CopyWorldPosRotFrom(cam->GetTransform(), defaultCamera->GetTransform());
    // What is larger than its kit says shall be seen, too.
    constexpr float filled = 0.9f;
    MinMax seen = GetScreenRange(*cam, *GetMeshBoundsWorldPointsNonAlloc(model));
    Vector2 share = (seen.max - seen.min) / size.ToVector();
    cam->orthographicSize *= std::max({share.x / filled, share.y / filled, 1.f});
    cam->Render();
    return New<Sprite>(RenderTextureUtil::ConvertToTexture2D(target));
}

void PuzzleMode::SetScreenshotImage(const Ref<ModelPartsBase>& base) {
    if (!currentObj) return;
    // The next one that the model comes to, but a whole quarter turn is itself.
    constexpr float inexactness = 0.01f;
    float turns = currentObj->GetTransform()->Rotation().ToEuler().y / 90;
    auto index = std::size_t(int(std::ceil(turns - inexactness)) + 400) % 4;
    Ref<Sprite>& picture = viewSprite.Access(base)[index];
    if (!picture) picture = CaptureScreenshot(base, 90 * float(index));
    static const PropertyId image{"_ImageTex"};
    ui->ScreenshotImage->RequireImageMaterial()->SetTexture(image, picture->GetTexture());
}
