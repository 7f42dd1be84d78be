#include "game/layout/building/PartsUI.h"

#include "engine/base/Time.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Text.h"
#include "game/common/MirokAudioManager.h"
#include "game/layout/building/LayoutModePartsUI.h"
#include "game/railway/IPartsList.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

const Type<PartsUI> PartsUI::type{"PartsUI",
                                  PrototypeElement::type,
                                  {{"Cost", &PartsUI::Cost, Bind{.path = "%Cost", .optional = true}},
                                   {"CostN", &PartsUI::CostN, Bind{.path = "%CostN", .optional = true}},
                                   {"Text", &PartsUI::Text, Bind{"%Text"}}}};

namespace {

// In units of the canvas.
constexpr float margin = 24;          // Between a toy and the edge of its card.
constexpr float leastWidth = 150;     // Of a card.
constexpr float mostWidth = 400;      // Of a toy.
constexpr float cardDepth = 200;      // Toys stand before their cards,
constexpr float carriedDepth = -600;  // and what is carried before all others.

/// Around what is to be seen, and not around the boxes of its meshes. The simple forms for the distance will
/// do.
Bounds BoundsOfShape(const Ref<SceneObject>& object, const Matrix4x4& toSpace) {
    Bounds bounds;
    bool isEmpty = true;
    object->ForEachComponentInChildren<MeshRenderer>([&](const MeshRenderer& shown) {
        const Ref<Mesh>& mesh = shown.GetMesh();
        if (!mesh) return;
        Matrix4x4 matrix = toSpace * shown.GetTransform()->LocalToWorld();
        for (Vector3 position : mesh->Positions()) {
            Vector3 point = matrix.Point(position);
            if (std::exchange(isEmpty, false)) bounds = {point, {}};
            bounds.Encapsulate(point);
        }
    });
    return bounds;
}

}  // namespace

void PartsUI::Init(const Ref<LayoutModePartsUI>& palette, int id, const Ref<SceneObject>& toy) {
    static const CachedLayerName ui{"UI"};
    parent = palette;
    itemId = id;
    parts = toy;
    parts->SetLayerRecursively(ui.Name());
    // Nothing runs into it here.
    SetColliderEnabled(parts, false);
    SetLOD(parts, 0);
    SetReflectionProbe(parts, false);

    const IPartsList& list = *parent->layoutPartsList;
    int cost = list.GetCost(id);
    if (Cost) Cost->SetActive(cost >= 0);
    if (CostN) CostN->SetText(std::to_string(cost));
    TextUtil::SetText(Text, list.GetName(id));
    Text->GetSceneObject()->SetActive(!Text->GetText().empty());
    Fit(parent->rotation);
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { DragWithGamepad(true); });
}

void PartsUI::Fit(float yaw) {
    offset = {0, -GetMeshLocalBounds(parts).Min().y, 0};
    wrapper = WrapRendererBoundsCenter(parts);
    const Ref<Transform>& pose = wrapper->GetTransform();
    pose->SetParent(GetTransform(), false);
    pose->SetLocalPose({}, Quaternion::Euler({-20, 0, 0}) * Quaternion::Euler({0, yaw, 0}));
    pose->SetLocalScale(Vector3::One());

    auto& card = GetSceneObject()->GetComponent<RectTransform>();
    Bounds seen = BoundsOfShape(parts, card.WorldToLocal());
    bool isEmpty = seen.extents == Vector3();
    float height = dynamic_cast<const RectTransform&>(*card.Parent()).Size().y;
    float floor = margin;
    if (!Text->GetText().empty()) floor += Text->GetRect().Size().y;
    float scale =
        isEmpty ? 1 : std::min((height - margin - floor) / seen.Size().y, mostWidth / seen.Size().x);
    card.SetSize({std::max(seen.Size().x * scale + 40, leastWidth), height});

    pose->SetLocalScale(Vector3::One() * scale);
    startPosition = {-seen.center.x * scale, card.Rect().y + floor - seen.Min().y * scale,
                     std::min(0.f, cardDepth - seen.Max().z * scale)};
    pose->SetLocalPosition(startPosition);
}

TrayHand& PartsUI::Hand() const { return parent->hand; }

void PartsUI::OnTake() {
    static const CachedLayerName placed{"Parts"};
    way.Kill();
    outOfUIArea = isPlaced = false;
    selectedObject = Instantiate(parts);
    SetColliderEnabled(selectedObject, true);
    SetLOD(selectedObject, -1);
    SetReflectionProbe(selectedObject, true);
    selectedObject->SetActive(false);
    selectedObject->SetLayerRecursively(placed.Name());
    SetLocalIdentity(selectedObject->GetTransform());
}

void PartsUI::OnRise(float height) {
    wrapper->GetTransform()->SetLocalPosition(startPosition +
                                              Vector3::Up() * (height / parent->uiCanvas->ScaleFactor()));
}

void PartsUI::OnLift() {
    Vector3 before = wrapper->GetTransform()->LocalPosition();
    HoldAt(Hand().Position());
    lag = before - wrapper->GetTransform()->LocalPosition();
    lag.z = 0;
    MirokAudioManager::Instance()->Play("s_push");
}

void PartsUI::HoldAt(Vector2 screenPoint) {
    constexpr float aboveFinger = 1.2f;  // In centimetres, so that the player sees it.
    if (!InputMonitor::Instance()->IsGamePadMode())
        screenPoint.y += ScreenUnitExt::Convert(aboveFinger, ScreenUnit::CM, ScreenUnit::Pixel);
    screenPosition = screenPoint;
    Vector2 place;
    auto& card = GetSceneObject()->GetComponent<RectTransform>();
    if (!TryScreenToLocal(card, screenPoint, parent->uicam, place)) return;
    // Where the toy touches the ground: there its copy will stand.
    const Ref<Transform>& pose = wrapper->GetTransform();
    Vector3 ground = pose->LocalRotation() * (parts->GetTransform()->LocalPosition() * pose->LocalScale().x);
    pose->SetLocalPosition(Vector3{place.x - ground.x, place.y - ground.y, carriedDepth} + lag);
}

void PartsUI::OnCarry(Vector2 point) {
    lag = lag * std::exp(-25 * Time::UnscaledDelta());
    HoldAt(point);
    const LayoutModePartsUI::Callbacks& callbacks = parent->callbacks;
    bool isInside = parent->IsOver(point);
    wrapper->SetActive(isInside);
    selectedObject->SetActive(!isInside);
    if (isInside == outOfUIArea) {
        outOfUIArea = !isInside;
        if (isInside) parent->Slide(true);
        (isInside ? callbacks.end : callbacks.start)(*this);
    }
    if (outOfUIArea) callbacks.update(*this);
}

bool PartsUI::OnOffer() {
    isPlaced = outOfUIArea && parent->callbacks.place(*this, true);
    return isPlaced || !outOfUIArea;
}

void PartsUI::OnLetGo(bool isCancelled) {
    const LayoutModePartsUI::Callbacks& callbacks = parent->callbacks;
    bool isOutside = std::exchange(outOfUIArea, false);
    if (GetState() == State::None && !isCancelled)
        Hop();
    else
        PutBack(isOutside);
    if (!isPlaced && isOutside && !isCancelled)
        callbacks.place(*this, false);
    else if (!isPlaced)
        callbacks.cancel(*this);
    selectedObject = nullptr;
    parent->SetFirstSelectableObject(GetSceneObject());
}

/// Who only taps it sees which way it goes.
void PartsUI::Hop() {
    constexpr float height = 70, seconds = 0.35f;
    const Ref<Transform>& pose = wrapper->GetTransform();
    way = Tween::Jump(pose, &Transform::LocalPosition, &Transform::SetLocalPosition, startPosition, height, 1,
                      seconds)
              .SetUnscaled();
}

void PartsUI::PutBack(bool isInstant) {
    wrapper->SetActive(true);
    const Ref<Transform>& pose = wrapper->GetTransform();
    if (isInstant) return pose->SetLocalPosition(startPosition);
    way = Tween::To(pose, &Transform::LocalPosition, &Transform::SetLocalPosition, startPosition, 0.15f)
              .SetEase(Ease::OutCubic)
              .SetUnscaled();
}
