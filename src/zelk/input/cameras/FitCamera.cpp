/*
 * Sets the size of an orthographic camera so that a rectangle around it fits the screen, whatever
 * its shape. Position, width and height are the state that counts: a move writes just these, and
 * OnLateUpdate derives the cached rectangle and the camera's size from them. Push and Pop keep
 * earlier areas on a stack and glide back to them, the last one first.
 */
#include "zelk/input/cameras/FitCamera.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/objects/CameraExt.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/GizmosUtil.h"
#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<FitCameraTarget> FitCameraTarget::type{
    "Zelk::FitCameraTarget",
    Component::type,
    {{"width", &FitCameraTarget::width},
     {"height", &FitCameraTarget::height},
     {"DrawGizmos", &FitCameraTarget::DrawGizmos, OnDrawGizmos{}}}};

const Type<FitCamera> FitCamera::type{"Zelk::FitCamera",
                                      Component::type,
                                      {{"inner", &FitCamera::inner},
                                       {"width", &FitCamera::width},
                                       {"height", &FitCamera::height},
                                       {"DrawGizmos", &FitCamera::DrawGizmos, OnDrawGizmos{}}}};

static Rect Around(Vector3 center, float width, float height) {
    return {center.x - width / 2, center.y - height / 2, width, height};
}

static void DrawRange(const Rect& range, Color color) {
    GizmosDraw gizmos{color};
    gizmos.Begin();
    GizmosUtil::DrawRect(range);
    Vector2 min = range.Min(), middle = range.Center(), max = range.Max();
    gizmos.DrawLine({min.x, middle.y, 0}, {max.x, middle.y, 0});
    gizmos.DrawLine({middle.x, min.y, 0}, {middle.x, max.y, 0});
    gizmos.End();
}
void FitCameraTarget::DrawGizmos() { DrawRange(Range(), Color::Hex(0x3CDC5A)); }
void FitCamera::DrawGizmos() { DrawRange(Range(), Color::Hex(0xFF0000)); }

Rect FitCameraTarget::Range() const { return Around(GetTransform()->Position(), width, height); }

// Range answers from this copy, which has to hold before the first late update.
void FitCamera::OnCreate() { rect = Around(GetTransform()->Position(), width, height); }

void FitCamera::OnLateUpdate() {
    rect = Around(GetTransform()->Position(), width, height);
    SetSize(AdjustedSize());
}

Ref<Camera> FitCamera::Cam() const { return GetSceneObject()->TryGetComponent<Camera>(); }

float FitCamera::GetAspect() const {
    Ref<Camera> camera = Cam();
    return camera ? camera->Aspect() : ScreenResolutionManager::GameSize().AspectWH();
}

float FitCamera::AdjustedSize() const {
    float fromWidth = width / 2 / GetAspect(), fromHeight = height / 2;
    // For 32 by 32 on a screen twice as wide as high the candidates are 8 and 16. The smaller
    // shows 32 by 16, inside the rectangle; the larger shows 64 by 32, around it.
    return inner ? std::min(fromWidth, fromHeight) : std::max(fromWidth, fromHeight);
}

void FitCamera::SetSize(float size) {
    if (Ref<Camera> camera = Cam()) CameraExt::SetOrthographicSize(*camera, size);
}

void FitCamera::SetWH(float size) {
    width = height = size;
    // Brings the rectangle and the camera up to date now instead of at the next late update.
    OnLateUpdate();
}

void FitCamera::MoveToTarget(const Ref<FitCameraTarget>& target, float seconds) {
    MoveToTarget(target->GetTransform()->Position(), target->width, target->height, seconds);
}

void FitCamera::MoveToTarget(Vector3 position, float newWidth, float newHeight, float seconds) {
    // An old glide would go on writing the same fields. It stops where it has got to, and the new
    // one starts from there.
    move.Kill();
    Area from{GetTransform()->Position(), width, height}, to{position, newWidth, newHeight};
    auto go = [this, from, to](float t) {
        width = Mix(from.width, to.width, t);
        height = Mix(from.height, to.height, t);
        GetTransform()->SetPosition(Mix(from.pos, to.pos, t));
    };
    if (seconds <= 0) return go(1);
    // The steps write through this, so the tween must not outlive the component.
    move = Tween::To([] { return 0.f; }, go, 1, seconds).SetEase(Ease::OutCubic).SetUnscaled().EndWith(this);
}

// During a glide this is the area in between, not the one it is heading for.
void FitCamera::Push() { stack.push_back({GetTransform()->Position(), width, height}); }

void FitCamera::Pop(float seconds) {
    if (stack.empty()) throw InvalidOperationError("FitCamera::Pop: nothing was pushed");
    Area area = stack.back();
    stack.pop_back();
    MoveToTarget(area.pos, area.width, area.height, seconds);
}

}  // namespace Zelk
