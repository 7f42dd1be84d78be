#include "samples/EffectShow.h"

#include "engine/base/Time.h"
#include "scene_objects/FindObjects.h"
#include "ui/buttons/UISimpleButtonExt.h"

using namespace Engine;
using namespace Zelk;

const Type<EffectShow> EffectShow::type{"EffectShow",
                                        Component::type,
                                        {{"toy", &EffectShow::toy},
                                         {"pictures", &EffectShow::pictures},
                                         {"particles", &EffectShow::particles},
                                         {"dissolving", &EffectShow::dissolving},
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
    UISimpleButtonExt::ToggleOnValueChanged(Find(switches, "Pieces")).Subscribe(this, [this](bool isOn) {
        Dissolve(isOn);
    });
}

void EffectShow::Dissolve(bool isOn) {
    for (const auto& effect : dissolving) isOn ? effect->StartDissolve(14) : effect->StopDissolve();
}

void EffectShow::OnUpdate() {
    way += Time::Delta();
    toy->SetLocalPosition({430 * std::sin(way * 1.1f), 150 * std::sin(way * 2.2f), 0});
}
