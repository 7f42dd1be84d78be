#include "layout_view/TrainCoach.h"

#include "engine/audio/AudioSource.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "layout_view/SwitchTimeObject.h"
#include "layout_view/TrainInnerBounds.h"
#include "layout_view/detail/GameServices.h"
#include "master_data/MTrain.h"
#include "scene_objects/FindObjects.h"

using namespace Engine;

const Type<TrainCoach> TrainCoach::type{
    "TrainCoach", Component::type, {{"Length", &TrainCoach::Length}, {"Id", &TrainCoach::Id}}};

namespace {

void FindLamps(const Ref<SceneObject>& car, std::string_view path, std::vector<Ref<SceneObject>>& lamps) {
    for (const Ref<SceneObject>& lamp : Zelk::FindAllListPool(car, path)) lamps.push_back(lamp);
}

void Shine(const std::vector<Ref<SceneObject>>& lamps, bool on) {
    for (const Ref<SceneObject>& lamp : lamps) {
        if (!lamp) continue;
        if (Ref<SwitchTimeObject> timed = lamp->TryGetComponent<SwitchTimeObject>())
            timed->SetDisplay(on);
        else
            lamp->SetActive(on);
    }
}

}  // namespace

const MTrain& TrainCoach::TrainRecord() const { return MTrain::FromId(Id); }
bool TrainCoach::IsHead() const { return TrainRecord().IsHead != 0; }
bool TrainCoach::IsMiddle() const { return TrainRecord().IsMiddle != 0; }

void TrainCoach::OnEnable() {
    SetTailLamp(false);
    SetHeadLight(false);
}

void TrainCoach::SetTailLamp(bool shines) {
    if (!lamps) {
        FindLamps(GetSceneObject(), "%TailLamp", lamps.emplace());
        FindLamps(GetSceneObject(), "%TailLampQuad", *lamps);
        lampsEnable = !shines;
    }
    if (lampsEnable == shines) return;
    lampsEnable = shines;
    Shine(*lamps, shines);
}

void TrainCoach::SetHeadLight(bool shines) {
    if (!lights) FindLamps(GetSceneObject(), "%HeadLight", lights.emplace());
    Shine(*lights, shines);
}

const Ref<AudioSource>& TrainCoach::AudioSource() {
    if (audioSource) return audioSource;
    audioSource = GetSceneObject()->AddComponent<Engine::AudioSource>();
    audioSource->SetMixerGroup(GameServices::SceneSounds());
    audioSource->SetRollOff(10, 100);
    audioSource->SetSpatialBlend(1);
    return audioSource;
}

void TrainCoach::TranslateZ(float z) {
    for (Transform* child : GetTransform()->Children())
        child->SetPosition(child->Position() + Vector3{0, 0, z});
    if (Ref<BoxCollider> box = GetSceneObject()->TryGetComponent<BoxCollider>())
        box->SetCenter(box->Center() + Vector3{0, 0, z});
    if (Ref<TrainInnerBounds> inner = GetSceneObject()->TryGetComponent<TrainInnerBounds>())
        inner->TranslateZ(z);
    Length += z;
}
