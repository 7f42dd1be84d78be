/*
 * Picks the virtual camera to show among the enabled ones and writes its pose and lens to the
 * brain's object and the Camera on it. UpdateAll first advances the virtual cameras, then lets the
 * enabled brains choose and show, and last tells the listeners of OnMoved. That order matters,
 * since a brain reads the state its live camera has just worked out. The enabled brains stand in
 * one shared list, in the order they were enabled.
 */
#include "engine/cameras/CameraBrain.h"

#include "engine/base/Ease.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/Device.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

std::vector<CameraBrain*>& Brains() {
    static std::vector<CameraBrain*> enabled;
    return enabled;
}

Subject<>& Moved() {
    static Subject<> stream;
    return stream;
}

/// Does something with each of the components, whatever they do to each other meanwhile.
template <class T>
void ForEach(const std::vector<T*>& list, auto&& action) {
    // Holding Refs in a copy keeps the walk valid when an action enables, disables or destroys
    // components. Calls with the same T share this buffer, so an action must not start another
    // such walk.
    static std::vector<Ref<T>> present;
    present.assign(list.begin(), list.end());
    for (const Ref<T>& each : present) {
        if (!each || !each->IsActiveAndEnabled()) continue;
        try {
            action(*each);
        } catch (...) {
            Log::Exception(std::current_exception(),
                           each->GetType().Name() + " '" + each->GetSceneObject()->Name() + "'");
        }
    }
    present.clear();
}

}  // namespace

const Type<CameraBlend> CameraBlend::type{
    "CameraBlend", {{"style", &CameraBlend::style}, {"seconds", &CameraBlend::seconds}}};

const Type<CameraBrain> CameraBrain::type{"CameraBrain",
                                          Component::type,
                                          {{"defaultBlend", &CameraBrain::defaultBlend}},
                                          {.needs = &Camera::type, .onePerObject = true}};

const std::vector<CameraBrain*>& CameraBrain::Enabled() { return Brains(); }

float CameraBrain::PictureAspect() {
    for (CameraBrain* brain : Brains())
        if (Ref<Camera> camera = brain->OutputCamera()) return camera->Aspect();
    PixelSize screen = Device::Current().ScreenSize();
    return float(screen.width) / float(screen.height);
}

Ref<Camera> CameraBrain::OutputCamera() const { return GetSceneObject()->TryGetComponent<Camera>(); }

void CameraBrain::OnEnable() { Brains().push_back(this); }
void CameraBrain::OnDisable() { std::erase(Brains(), this); }

bool CameraBrain::IsBlending() const { return Time::UnscaledNow() < blendStart + blendSeconds; }

void CameraBrain::UpdateNow() {
    Choose();
    if (!live) return;
    // A camera enabled since the last advance has at best an old state; the negative step works
    // out a new one with nothing damped.
    if (!live->hasSettled) live->Update(-1);
    Show();
}

void CameraBrain::Choose() {
    VirtualCamera* best = nullptr;
    // The list is in order of enabling, so >= lets the later of two equals win.
    for (VirtualCamera* camera : VirtualCamera::Enabled())
        if (!best || camera->priority >= best->priority) best = camera;
    if (live == best) return;

    // The first picture comes at once.
    bool isCut = !live.Id() || defaultBlend.style == CameraBlend::Style::Cut;
    // What was last shown may itself be the middle of a blend, so an interrupted one goes on from
    // there without a jump.
    blendFrom = shown;
    blended = 0;
    blendStart = Time::UnscaledNow();
    // With 0, IsBlending is false at once and Show does not come to divide by it.
    blendSeconds = isCut ? 0 : defaultBlend.seconds;

    Ref<VirtualCamera> outgoing = std::exchange(live, best);
    if (live) activated.Push({live, outgoing});
}

void CameraBrain::Show() {
    shown = live->State();
    if (IsBlending()) {
        float t = Eased(Ease::OutCubic, float((Time::UnscaledNow() - blendStart) / blendSeconds));
        // From frame to frame: where it goes may turn meanwhile, and so change which way round is shorter.
        // Near its end the curve may be there already.
        float share = blended < 1 ? (t - blended) / (1 - blended) : 1;
        // If the eased part goes from 0.5 to 0.75, share is 0.25 / 0.5 = 0.5, half of what is
        // left. On a way from 0 to 8 that leads from 4 to 6, just where a single mix at 0.75 would
        // be.
        shown = blendFrom = CameraState::Mix(blendFrom, shown, share);
        blended = t;
    }

    GetTransform()->SetPose(shown.Position(), shown.Orientation());
    Ref<Camera> camera = OutputCamera();
    if (!camera) return;
    camera->isOrthographic = shown.lens.isOrthographic;
    camera->orthographicSize = shown.lens.orthographicSize;
    camera->fieldOfView = shown.lens.fieldOfView;
    camera->nearClip = shown.lens.nearClip;
}

void CameraBrain::UpdateAll() {
    ForEach(VirtualCamera::Enabled(), [](VirtualCamera& camera) { camera.Advance(Time::UnscaledDelta()); });
    ForEach(Brains(), [](CameraBrain& brain) { brain.UpdateNow(); });
    Moved().Push();
}

Observable<> CameraBrain::OnMoved() { return Moved(); }

namespace {
const FrameStep updateAll(FrameMoment::FollowUp, 0, CameraBrain::UpdateAll);
}

}  // namespace Engine
