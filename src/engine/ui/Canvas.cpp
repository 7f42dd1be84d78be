#include "engine/ui/Canvas.h"

#include <algorithm>
#include <tuple>

#include "engine/device/Device.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Layout.h"
#include "engine/ui/detail/CanvasPicture.h"
#include "engine/ui/detail/GlyphTexture.h"

namespace Engine {
namespace {

/// In the order in which they were enabled.
std::vector<Canvas*>& Enabled() {
    static std::vector<Canvas*> enabled;
    return enabled;
}

bool IsHidden(const Canvas& canvas) {
    for (Ref<Transform> at = canvas.GetTransform()->Parent(); at; at = at->Parent()) {
        Ref<Canvas> above = at->GetSceneObject()->TryGetComponent<Canvas>();
        if (above && !above->IsEnabled()) return true;
    }
    return false;
}

auto PlaceInOrder(const Canvas& canvas) {
    Ref<Camera> camera = canvas.EventCamera();
    return std::tuple(!camera, camera ? camera->depth : 0, canvas.SortingOrder());
}

bool areAllHidden = false;

/// Good until the next call.
const std::vector<Canvas*>& Sorted() {
    static std::vector<Canvas*> inOrder;
    inOrder.clear();
    for (Canvas* canvas : Enabled()) {
        if (!canvas->IsDrawnByItself() || IsHidden(*canvas)) continue;
        auto place = inOrder.end();
        while (place != inOrder.begin() && PlaceInOrder(*canvas) < PlaceInOrder(**std::prev(place))) place--;
        inOrder.insert(place, canvas);
    }
    return inOrder;
}

void FitAll() {
    // Whoever hears of a new size may make others.
    for (std::size_t i = 0; i < Enabled().size(); i++) Enabled()[i]->FitToScreen();
}

// Updates that read a new size of the screen find canvases that fit it.
const FrameStep fitBeforeUpdates(FrameMoment::Input, 100, FitAll);
const FrameStep update(FrameMoment::Layout, 0, Canvas::UpdateAll);

}  // namespace

const Type<Canvas> Canvas::type{"Canvas",
                                UiComponent::type,
                                {{"mode", &Canvas::mode},
                                 {"camera", &Canvas::camera},
                                 {"planeDistance", &Canvas::planeDistance},
                                 {"order", &Canvas::SortingOrder, &Canvas::SetSortingOrder},
                                 {"overridesSorting", &Canvas::overridesSorting},
                                 {"channels", &Canvas::channels},
                                 {"scaleFactor", &Canvas::scaleFactor}},
                                {.onePerObject = true}};

Canvas::Canvas() : picture(std::make_unique<Detail::CanvasPicture>(*this)) {}
Canvas::~Canvas() = default;

const std::vector<Canvas*>& Canvas::InOrder() {
    static const std::vector<Canvas*> nothing;
    return areAllHidden ? nothing : Sorted();
}

void Canvas::SetAllHidden(bool areHidden) { areAllHidden = areHidden; }

void Canvas::UpdateAll() {
    FitAll();
    Layout::RebuildMarked();
    UpdateGraphics();
    static std::vector<Ref<Canvas>> canvases;
    canvases.assign(Sorted().begin(), Sorted().end());
    for (const Ref<Canvas>& canvas : canvases)
        if (canvas) canvas->picture->Update();
    canvases.clear();
    Detail::GlyphTexture::UpdateAll();
}

bool Canvas::IsAnyMarked() {
    return Layout::IsAnyMarked() ||
           std::ranges::any_of(Sorted(), [](const Canvas* canvas) { return canvas->picture->IsMarked(); });
}

void Canvas::UpdateGraphics() { Detail::CanvasPicture::UpdateTrees(Sorted()); }

void Canvas::MarkTreeOf(const SceneObject& object) {
    for (Ref<Transform> at = object.GetTransform(); at; at = at->Parent())
        if (Ref<Canvas> canvas = at->GetSceneObject()->TryGetComponent<Canvas>()) canvas->picture->MarkTree();
}

void Canvas::SetMode(CanvasMode newMode) {
    mode = newMode;
    FitToScreen();
}

void Canvas::SetWorldCamera(const Ref<Camera>& newCamera) {
    camera = newCamera;
    FitToScreen();
}

void Canvas::SetPlaneDistance(float distance) {
    planeDistance = distance;
    FitToScreen();
}

int Canvas::SortingOrder() const { return sortingOrder; }
void Canvas::SetSortingOrder(int order) { sortingOrder = std::clamp(order, -32768, 32767); }

void Canvas::SetOverridesSorting(bool overrides) {
    overridesSorting = overrides;
    if (GetSceneObject()) MarkTreeOf(*GetSceneObject());
}

bool Canvas::IsDrawnByItself() const { return overridesSorting || &Root() == this; }

Canvas& Canvas::Root() const {
    auto* root = const_cast<Canvas*>(this);
    for (Ref<Transform> at = GetTransform()->Parent(); at; at = at->Parent())
        if (Ref<Canvas> above = at->GetSceneObject()->TryGetComponent<Canvas>()) root = above.Get();
    return *root;
}

Ref<Camera> Canvas::EventCamera() const {
    const Canvas& root = Root();
    if (root.mode == CanvasMode::Overlay) return nullptr;
    return root.mode == CanvasMode::World && !root.camera ? Camera::Main() : root.camera;
}

const std::vector<Graphic*>& Canvas::Graphics() const { return picture->Graphics(); }

void Canvas::FitToScreen() {
    if (!GetSceneObject() || !IsActiveAndEnabled() || mode == CanvasMode::World || &Root() != this) return;
    Vector2 screen;
    if (mode == CanvasMode::Camera && camera) {
        screen = camera->PixelRect().Size();
    } else {
        PixelSize size = Device::Current().ScreenSize();
        screen = {float(size.width), float(size.height)};
    }
    if (screen.x <= 0 || screen.y <= 0) return;
    Ref<CanvasScaler> scaler = GetSceneObject()->TryGetComponent<CanvasScaler>();
    if (scaler && scaler->IsEnabled()) scaleFactor = scaler->FactorFor(screen);

    Vector2 size = screen / scaleFactor;
    if (mode == CanvasMode::Overlay || !camera) {
        Place({screen.x / 2, screen.y / 2, 0}, {}, scaleFactor, size);
        return;
    }
    const Ref<Transform>& eye = camera->GetTransform();
    float height = camera->isOrthographic ? camera->orthographicSize * 2
                                          : planeDistance * 2 * std::tan(Radians(camera->fieldOfView) / 2);
    Place(eye->Position() + eye->Forward() * planeDistance, eye->Rotation(), scaleFactor * height / screen.y,
          size);
}

void Canvas::Place(Vector3 position, Quaternion rotation, float scale, Vector2 size) {
    RectTransform& rect = GetRect();
    // Nothing below hears of what stays as it is.
    Vector2 middle{0.5f, 0.5f};
    if (rect.Pivot() != middle) rect.SetPivot(middle);
    if (rect.LocalScale() != Vector3{scale, scale, scale}) rect.SetLocalScale({scale, scale, scale});
    if (rect.Size() != size) rect.SetSize(size);
    // Below a parent that is turned itself, the same pose comes out a little different.
    Quaternion present = rect.Rotation();
    float turn = std::abs(present.x - rotation.x) + std::abs(present.y - rotation.y) +
                 std::abs(present.z - rotation.z) + std::abs(present.w - rotation.w);
    if (turn > 1e-6f) rect.SetRotation(rotation);
    if (!AreClose(rect.Position(), position)) rect.SetPosition(position);
}

void Canvas::OnEnable() {
    Enabled().push_back(this);
    MarkTreeOf(*GetSceneObject());
    FitToScreen();
}

void Canvas::OnDisable() {
    std::erase(Enabled(), this);
    picture->Clear();
    MarkTreeOf(*GetSceneObject());
    if (Enabled().empty()) Layout::ForgetMarks();
}

void Canvas::OnCanvasGroupChanged() { picture->MarkTree(); }

}  // namespace Engine
