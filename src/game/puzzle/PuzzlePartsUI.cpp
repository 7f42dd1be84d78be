#include "game/puzzle/PuzzlePartsUI.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Sprite.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/layers/UISortOrderUpPlusOne.h"

using namespace Engine;
using namespace Zelk;

using PartsUI = PuzzleModePartsUI::PartsUI;

const Type<PartsUI> PartsUI::type{"PuzzleModePartsUI.PartsUI",
                                  UiComponent::type,
                                  {{"child", &PartsUI::child, Bind{"%Parts"}},
                                   {"shade", &PartsUI::shade, Bind{.path = "%Shade", .optional = true}}}};

namespace {

// In units of the canvas.
constexpr float carriedDepth = -600;  // What is carried lies before all others.
constexpr float margin = 20;          // Around a part on its card.
constexpr float leastWidth = 170;     // Of a part there.
constexpr float mostWidth = 420;

RectTransform& RectOf(const ObjectOrComponent& object) { return object->GetComponent<RectTransform>(); }

}  // namespace

void PartsUI::Init(const Ref<PuzzleModePartsUI>& tray, const Ref<ModelParts>& part, Photo photo,
                   PlaceCallback place) {
    parent = tray;
    parts = part;
    callback = std::move(place);
    picture = std::move(photo);
    const Ref<Transform>& pose = parts->GetTransform();
    partsRot = Quaternion::Euler({0, 90 * float(parts->GetRotation()), 0}) * pose->Rotation();
    pose->SetParent(child->GetTransform());
    if (picture.sprite) {
        child->SetSprite(picture.sprite);
        child->SetColor(Color::White());
        Ref<SceneObject> outline =
            SceneObject::CreateRect("Outline", Zelk::Find(parent->canvas, "%Images")->GetTransform());
        outlineImage = outline->AddComponent<Picture>();
        outlineImage->SetRaycastTarget(false);
        outlineImage->SetSprite(picture.outline);
        outlineImage->SetColor(Color(float(parent->uiList.size() % 7) / 7, 1, 1));  // See its material.
        static CachedResource<Material> look{"PartsOutline"};
        outlineImage->SetMaterial(look.Value());
    }
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { DragWithGamepad(false); });
    Hide();
}

// On the card.

void PartsUI::Show(bool asSilhouette) {
    static const CachedLayerName ui{"UI"};
    Hide();
    parts->GetSceneObject()->SetLayerRecursively(ui.Name());
    SetShadows(false);
    parts->GetTransform()->SetParent(child->GetTransform());
    parts->GetSceneObject()->SetActive(!picture.sprite);
    GetSceneObject()->SetActive(true);
    SetSilhouette(asSilhouette);
    Refresh();
}

void PartsUI::Hide() {
    PutBack(true);
    SetShadows(true);
    SetSilhouette(false);
    if (outlineImage) outlineImage->GetSceneObject()->SetActive(false);
    GetSceneObject()->SetActive(false);
}

void PartsUI::SetShadows(bool casts) const {
    parts->GetSceneObject()->ForEachComponentInChildren<MeshRenderer>(
        [casts](MeshRenderer& renderer) { renderer.castsShadows = casts; }, true);
}

void PartsUI::SetSilhouette(bool isOn) {
    silhouette = isOn;
    for (const auto& [renderer, materials] : std::exchange(matDict, {}))
        if (renderer) renderer->SetSharedMaterials(materials);
    if (!isOn) return;
    static CachedResource<Material> dark{"SilhouetteMaterial"};
    parts->GetSceneObject()->ForEachComponentInChildren<MeshRenderer>([this](MeshRenderer& renderer) {
        matDict.emplace_back(&renderer, renderer.SharedMaterials());
        renderer.SetSharedMaterials({dark.Value()});
    });
}

void PartsUI::Refresh() {
    if (!GetSceneObject()->IsActive() || IsTouching()) return;
    AdjustSize();
    if (shade) shade->SetActive(!HasPlace());
    if (!outlineImage) return;
    PlaceOutline();
    outlineImage->GetSceneObject()->SetActive(IsAcceptable(parts));
}

Rect PartsUI::PictureArea() const {
    // From top to bottom the camera sees as much in any window.
    const Rect& area = picture.area;
    Vector2 screen = parent->uicam->TargetSize();
    float scale = screen.y / picture.screen.y;
    Vector2 corner = screen / 2 + (Vector2{area.x, area.y} - picture.screen / 2) * scale;
    return {corner.x, corner.y, area.width * scale, area.height * scale};
}

void PartsUI::PlaceOutline() const {
    float pixels = parent->PixelsPerUnit();
    RectTransform& rect = RectOf(outlineImage);
    for (auto set : {&RectTransform::SetAnchorMin, &RectTransform::SetAnchorMax, &RectTransform::SetPivot})
        (rect.*set)({0, 1});
    Rect area = PictureArea();
    rect.SetAnchoredPosition(Vector2{area.x, area.y} / pixels);
    rect.SetSize(area.Size() / pixels);
}

void PartsUI::AdjustSize() {
    if (picture.sprite)
        realSize = PictureArea().Size() / parent->PixelsPerUnit();
    else
        MeasureParts();
    RectTransform& card = RectOf(this);
    scaleFactor = std::min((card.Size().y - margin) / realSize.y, mostWidth / realSize.x);
    card.SetSize({std::max(realSize.x * scaleFactor, leastWidth) + 2 * margin, card.Size().y});
    PutBack(true);
}

void PartsUI::MeasureParts() {
    const Ref<Transform>& pose = parts->GetTransform();
    middle = {};
    SetLift(1);
    pose->SetRotation(partsRot);
    Matrix4x4 toChild = child->GetTransform()->WorldToLocal();
    Bounds seen;
    bool isEmpty = true;
    for (Vector3 corner : GetMeshBoundsWorldPointsNonAlloc(parts)) {
        Vector3 point = toChild.Point(corner);
        if (std::exchange(isEmpty, false)) seen = {point, {}};
        seen.Encapsulate(point);
    }
    middle = seen.center;
    realSize = {std::max(seen.Size().x, 1.f), std::max(seen.Size().y, 1.f)};
}

void PartsUI::SetLift(float amount) {
    lift = amount;
    float scale = Mix(scaleFactor, 1.f, amount);
    if (picture.sprite) {
        // Pictures have no depth: without an order of its own, the next cards would cover it.
        if (amount > 0)
            RequireComponent<UISortOrderUpPlusOne>(child);
        else
            DestroyNow(child->GetSceneObject()->TryGetComponent<UISortOrderUpPlusOne>());
        return RectOf(child).SetSize(realSize * scale);
    }
    const Ref<Transform>& pose = parts->GetTransform();
    const Ref<Transform>& holder = child->GetTransform();
    if (pose->Parent() != holder) return;  // It stands in the model.
    pose->SetLocalScale(parts->OriginalLossyScale() * (scale / holder->LossyScale().x));
    pose->SetLocalPosition(middle * -scale);
}

void PartsUI::PutBack(bool isInstant) {
    wayBack.Kill();
    const Ref<Transform>& holder = child->GetTransform();
    if (isInstant || lift <= 0) {
        holder->SetLocalPosition({});
        return SetLift(0);
    }
    constexpr float seconds = 0.18f;
    auto bring = [this, away = holder->LocalPosition() / lift](float amount) {
        child->GetTransform()->SetLocalPosition(away * amount);
        SetLift(amount);
    };
    wayBack = Tween::To([this] { return lift; }, bring, 0, seconds)
                  .SetEase(Ease::OutCubic)
                  .SetUnscaled()
                  .EndWith(this);
}

// In the player's hand.

TrayHand& PartsUI::Hand() const { return parent->hand; }

void PartsUI::OnTake() {
    // Where he took hold of it. A quick finger is elsewhere by the time it lifts the part.
    Vector2 finger;
    if (!InputMonitor::Instance()->IsGamePadMode())
        TryScreenToLocal(RectOf(this), Hand().Position(), parent->uicam, finger);
    childOffset = -finger;
    parent->dragStartPartsSubject.Push(parts);
}

void PartsUI::OnLift() { wayBack.Kill(); }

void PartsUI::OnCarry(Vector2 point) {
    constexpr float seconds = 0.12f;     // Until the player has it quite in his hand.
    constexpr float aboveFinger = 1.2f;  // In centimetres, so that he sees it.
    SetLift(std::min(lift + Time::UnscaledDelta() / seconds, 1.f));
    if (!InputMonitor::Instance()->IsGamePadMode())
        point.y += lift * ScreenUnitExt::Convert(aboveFinger, ScreenUnit::CM, ScreenUnit::Pixel);
    Vector2 place;
    if (!TryScreenToLocal(RectOf(this), point, parent->uicam, place)) return;
    place = (place + childOffset) * lift;
    child->GetTransform()->SetLocalPosition({place.x, place.y, carriedDepth});
    Goal goal = CalcDist();
    ShowNearness(goal.distance <= 1);
    // The last bit is the hardest with a stick.
    constexpr float reach = 3, pixelsPerSecond = 200;
    float step = pixelsPerSecond * Time::UnscaledDelta();
    if (goal.distance < reach)
        Hand().Pull(goal.way * std::min(step / std::max(Length(goal.way), 1e-3f), 1.f));
}

void PartsUI::OnLetGo(bool isCancelled) {
    ShowNearness(false);
    parent->dragEndPartsSubject.Push(parts);
    bool isOffered = GetState() == State::MovingParts && !isCancelled;
    Goal goal = isOffered ? CalcDist() : Goal();
    bool fits = goal.distance < 1;
    // It may be the place of another one that looks the same. Then this one is still here.
    if (fits) callback(goal.part);
    PutBack(fits);
    parent->CheckHint();
    parent->UpdateHintState();
    parent->next = parent->FindNext(this);
    parent->SetFirstSelectableObject();
}

void PartsUI::ShowNearness(bool isNear) {
    if (picture.sprite) {
        bool isFar = GetState() == State::MovingParts && IsTouching() && !isNear;
        return child->SetColor(Color(1, 1, 1, isFar ? 0.55f : 1));
    }
    if (isNear)
        RequireComponent<OutlineTarget>(parts)->SetEnabled(true);
    else if (Ref<OutlineTarget> outline = parts->GetSceneObject()->TryGetComponent<OutlineTarget>())
        outline->SetEnabled(false);
}

bool PartsUI::HasPlace() const {
    auto isOpen = [](const Ref<ModelParts>& part) {
        return PuzzleModeModelPlacedManager::Instance()->IsNext(part);
    };
    // A picture fits only where it was taken.
    return !silhouette &&
           (isOpen(parts) || (!picture.sprite && std::ranges::any_of(parts->ExchangableItems, isOpen)));
}

bool PartsUI::IsAcceptable(const Ref<ModelParts>& part) const {
    constexpr float tolerance = 2;  // Degrees.
    if (silhouette || !PuzzleModeModelPlacedManager::Instance()->IsNext(part)) return false;
    if (picture.sprite) return true;
    float turn = (part->Dummy()->GetTransform()->Rotation() * partsRot.Inverse()).ToEuler().y;
    for (int quarter = 0; quarter < 4; quarter++) {
        bool isAllowed = quarter == 0 || (int(part->GetAcceptRot()) & (1 << (quarter - 1)));
        if (isAllowed && std::abs(std::remainder(turn - 90 * float(quarter), 360.f)) < tolerance) return true;
    }
    return false;
}

Vector2 PartsUI::SeenAt() const {
    Vector3 middle = picture.sprite ? child->GetTransform()->Position() : parts->BoundsCenter();
    return parent->uicam->WorldToScreen(middle).Xy();
}

Vector2 PartsUI::BelongsAt() const {
    if (!picture.sprite) return parent->uicam->WorldToScreen(parts->DummyBoundsCenter()).Xy();
    Rect area = PictureArea();
    return {area.x + area.width / 2, area.y - area.height / 2};
}

PartsUI::Goal PartsUI::CalcDist() {
    Vector2 here = SeenAt();
    if (picture.sprite) {
        constexpr float pixels = 20;
        if (!IsAcceptable(parts)) return {};
        Vector2 way = BelongsAt() - here;
        Log::Information(Format("Dist = {0}", Length(way)));
        return {Length(way) / pixels, parts, way};
    }
    const Ref<Camera>& uicam = parent->uicam;
    // As a share of half the height that is seen. A child's hand is not steadier than that.
    float near = 0.1f * uicam->orthographicSize;
    Ray ray = uicam->ScreenToRay(here);
    Goal goal;
    auto consider = [&](const Ref<ModelParts>& part) {
        if (!part || !IsAcceptable(part)) return;
        Vector3 place = part->DummyBoundsCenter();
        float distance = Length(Cross(ray.direction, place - ray.origin)) / near;
        if (distance < goal.distance) goal = {distance, part, uicam->WorldToScreen(place).Xy() - here};
    };
    consider(parts);
    std::ranges::for_each(parts->ExchangableItems, consider);
    return goal;
}

void PartsUI::UpdateHintState() {
    if (parts->IsShowedHint()) parts->ShowTargetHint(IsAcceptable(parts));
}
