/*
 * Links switches in the scene to effects, and moves one object along a curve from frame to frame.
 * OnStart looks up the switches by name below `switches` and subscribes to their values: the
 * effects in `pictures` and `particles` go on and off through a request of their own, the rest
 * through small lambdas. ChangeLens exchanges the camera's angle and pose with stored ones instead
 * of setting them, so its calls have to alternate between on and off.
 */
#include <vector>

#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Component.h"
#include "zelk/rendering/effects/FisheyeLensRenderer.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/effects/UIImageEffectBase.h"
#include "zelk/ui/effects/UISimpleDissolveEffect.h"
#include "zelk/ui/lists/UIFrame.h"

using namespace Engine;
using namespace Zelk;

/// A sample: the scene "Effects", with a switch for each effect of the screen, and a toy that moves to set
/// them off.
class EffectShow final : public Component {
public:
    static const Type<EffectShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Dissolve(bool isOn);
    void ChangeLens(bool isOn);
    void ChangeFrame(bool isOn);

    // Saved.
    Ref<Transform> toy;
    /// With the names of their switches.
    std::vector<Ref<UIImageEffectBase>> pictures;
    std::vector<Ref<UIEffect>> particles;
    std::vector<Ref<UISimpleDissolveEffect>> dissolving;
    Ref<OutlineRenderer> outlines;
    Ref<FisheyeLensRenderer> lens;
    /// Where the camera is with the lens, and without it the place for it.
    Ref<Transform> close;
    // The angle of view not in use. With a camera at 60 it holds 96 until the lens comes on, then
    // 60 until it goes off.
    float lensAngle = 96;
    /// Each time it comes, the frame goes round another toy.
    Ref<Transform> toys;
    Ref<UIFrame> frame;
    Ref<SceneObject> switches;

    float way = 0;
    int framed = 0;
};

const Type<EffectShow> EffectShow::type{"EffectShow",
                                        Component::type,
                                        {{"toy", &EffectShow::toy},
                                         {"pictures", &EffectShow::pictures},
                                         {"particles", &EffectShow::particles},
                                         {"dissolving", &EffectShow::dissolving},
                                         {"outlines", &EffectShow::outlines},
                                         {"lens", &EffectShow::lens},
                                         {"close", &EffectShow::close},
                                         {"toys", &EffectShow::toys},
                                         {"frame", &EffectShow::frame},
                                         {"switches", &EffectShow::switches}}};

void EffectShow::OnStart() {
    auto bind = [this](auto& effect) {
        // The switch must have the same name as the object of its effect.
        Ref<SceneObject> key = Find(switches, effect->GetSceneObject()->Name());
        auto request = effect->Register(false)->EndWith(this);
        // The request is captured by value: the local variable ends with this call, while the
        // switch goes on using it.
        UISimpleButtonExt::ToggleOnValueChanged(key).Subscribe(
            this, [request](bool isOn) { request->SetEnabled(isOn); });
    };
    for (auto& effect : pictures) bind(effect);
    for (auto& effect : particles) bind(effect);
    auto follow = [this](const char* key, Function<void(bool)> action) {
        UISimpleButtonExt::ToggleOnValueChanged(Find(switches, key)).Subscribe(this, action);
    };
    follow("Pieces", [this](bool isOn) { Dissolve(isOn); });
    follow("Outlines", [this](bool isOn) { outlines->SetEnabled(isOn); });
    follow("Lens", [this](bool isOn) { ChangeLens(isOn); });
    follow("Frame", [this](bool isOn) { ChangeFrame(isOn); });
}

void EffectShow::Dissolve(bool isOn) {
    for (const auto& effect : dissolving) isOn ? effect->StartDissolve(14) : effect->StopDissolve();
}

void EffectShow::ChangeLens(bool isOn) {
    lens->SetEnabled(isOn);
    std::swap(lens->GetSceneObject()->GetComponent<Camera>().fieldOfView, lensAngle);
    Transform& camera = *lens->GetTransform();
    // Both are copied before the camera gets its new pose, because `close` then takes over the old
    // one. The next call brings both back.
    Vector3 position = camera.Position();
    Quaternion rotation = camera.Rotation();
    camera.SetPose(close->Position(), close->Rotation());
    close->SetPose(position, rotation);
    frame->MakeLateUpdateRetarget();
}

void EffectShow::ChangeFrame(bool isOn) {
    frame->GetSceneObject()->SetActive(isOn);
    // Switching off leaves the counter alone. With three toys the frame goes round children 0, 1,
    // 2 and then 0 again. `toys` needs at least one child, as their count is the divisor.
    if (isOn) frame->SetTargetByMeshBounds(toys->Child(framed++ % toys->ChildCount())->GetSceneObject());
}

void EffectShow::OnUpdate() {
    way += Time::Delta();
    // The height swings twice as fast as the side, which draws a lying eight, 430 to either side
    // and 150 up and down, in about 5.7 seconds (2π / 1.1).
    toy->SetLocalPosition({430 * std::sin(way * 1.1f), 150 * std::sin(way * 2.2f), 0});
}
