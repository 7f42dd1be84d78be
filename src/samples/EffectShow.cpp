#include "samples/EffectShow.h"

#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Engine;
using namespace Zelk;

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
        Ref<SceneObject> key = Find(switches, effect->GetSceneObject()->Name());
        auto request = effect->Register(false)->EndWith(this);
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
    Vector3 position = camera.Position();
    Quaternion rotation = camera.Rotation();
    camera.SetPose(close->Position(), close->Rotation());
    close->SetPose(position, rotation);
    frame->MakeLateUpdateRetarget();
}

void EffectShow::ChangeFrame(bool isOn) {
    frame->GetSceneObject()->SetActive(isOn);
    if (isOn) frame->SetTargetByMeshBounds(toys->Child(framed++ % toys->ChildCount())->GetSceneObject());
}

void EffectShow::OnUpdate() {
    way += Time::Delta();
    toy->SetLocalPosition({430 * std::sin(way * 1.1f), 150 * std::sin(way * 2.2f), 0});
}
