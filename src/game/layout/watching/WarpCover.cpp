#include "game/layout/watching/WarpCover.h"

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/geometry/MeshBuilderUtil.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// The walls of a tunnel, close around a car. From its seats one sees them through the windows. Goes by
/// itself when the car comes into the light again.
class WarpDarkness final : public Component {
public:
    static const Type<WarpDarkness> type;

    static void Show(const TrainCoach& coach) {
        Ref<WarpDarkness> around = coach.GetSceneObject()->TryGetComponentInChildren<WarpDarkness>(true);
        if (!around) around = Build(coach);
        around->shownTime = Time::Now();
        around->SetAlpha(1);
        around->GetSceneObject()->SetActive(true);
    }

private:
    static Ref<WarpDarkness> Build(const TrainCoach& coach) {
        constexpr float wide = 3.4f, high = 4.2f;
        // In curves the body stands beside the line between the car's ends.
        Ref<Transform> body = coach.GetTransform()->Child(0);
        Ref<SceneObject> object = SceneObject::Create("Darkness", body);
        object->SetLayer(coach.GetSceneObject()->Layer());
        object->GetTransform()->SetLocalPose({0, high / 2, coach.Length / 2}, {});
        object->GetTransform()->SetLocalScale({wide, high, coach.Length + 1});
        Ref<MeshRenderer> walls = object->AddComponent<MeshRenderer>();
        walls->SetMesh(MeshBuilderUtil::CreateCube());
        walls->SetSharedMaterials({Assets::TryLoad<Material>("Darkness")});
        walls->castsShadows = false;
        return object->AddComponent<WarpDarkness>();
    }

    void OnUpdate() override {
        constexpr float lasts = 0.15f, fades = 0.3f;
        float alpha = 1 - Clamp01((float(Time::Now() - shownTime) - lasts) / fades);
        SetAlpha(alpha);
        if (alpha == 0 || !IsAroundPlayer()) GetSceneObject()->SetActive(false);
    }

    void SetAlpha(float alpha) {
        GetSceneObject()->GetComponent<MeshRenderer>().Properties().SetFloat("_Alpha", alpha);
    }

    /// Who has left the car meanwhile would see a dark box.
    bool IsAroundPlayer() const {
        Ref<Camera> camera = Camera::Main();
        if (!camera) return false;
        Vector3 eye = GetTransform()->WorldToLocal().Point(camera->GetTransform()->Position());
        return std::max({std::abs(eye.x), std::abs(eye.y), std::abs(eye.z)}) < 0.5f;
    }

    double shownTime = 0;
};
const Type<WarpDarkness> WarpDarkness::type{"WarpDarkness", Component::type};

}  // namespace

void CoverWarp(const TrainController& train, const Ref<TrainCoach>& coach, const Ref<VirtualCamera>& camera) {
    if (!camera || !IsAncestorOf(camera->GetTransform(), coach->GetTransform())) return;
    // Trains tell of a warp early, when there is still something to be seen.
    constexpr float near = 6;
    if (train.Rail()->IsWarp(coach->TrainPos + coach->Length + near)) WarpDarkness::Show(*coach);
}
