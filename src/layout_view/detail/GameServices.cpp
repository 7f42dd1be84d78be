#include "layout_view/detail/GameServices.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/base/Errors.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "layout_view/TrainCoach.h"
#include "master_data/MTrain.h"

using namespace Engine;

namespace GameServices {

Task<Ref<SceneObject>> InstantiateCar(int id) {
    std::string model(MTrain::FromId(id).ModelName);
    std::shared_ptr<AssetLoad> load = Assets::Load(TypeOf<SceneObject>(), model);
    if (!load->IsDone()) co_await First(load->Completed());
    Ref<SceneObject> original(dynamic_cast<SceneObject*>(load->Result().Get()));
    if (!original) throw InvalidOperationError("There is no car \"" + model + "\".");
    Ref<SceneObject> car = Instantiate(original);
    car->GetComponent<TrainCoach>().Id = id;
    co_return car;
}

Task<Ref<SceneObject>> InstantiateCarReversed(int id) {
    Ref<SceneObject> car = co_await InstantiateCar(id);
    Ref<TrainCoach> inner = car->TryGetComponent<TrainCoach>();
    float length = inner->Length;
    Ref<SceneObject> holder = SceneObject::Create(car->Name());
    car->GetTransform()->SetParent(holder->GetTransform(), false);
    car->GetTransform()->SetLocalPose({0, 0, length}, Quaternion::Euler({0, 180, 0}));
    DestroyNow(inner);
    Ref<TrainCoach> outer = holder->AddComponent<TrainCoach>();
    outer->Id = id;
    outer->Length = length;
    co_return holder;
}

Ref<AudioClip> JointSound() { return Assets::TryLoad<AudioClip>("SE/s_joint_low"); }

Ref<AudioMixerGroup> SceneSounds() {
    Ref<AudioMixer> mixer = Assets::TryLoad<AudioMixer>("GlobalAudioMixer");
    if (!mixer) return nullptr;
    std::vector<Ref<AudioMixerGroup>> groups = mixer->FindGroups("SE3D");
    return groups.empty() ? nullptr : groups.front();
}

}  // namespace GameServices
