#include "game/puzzle/ModelPartsHintMarkManager.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Graphic.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/effects/UIFollowTarget.h"

using namespace Engine;
using namespace Zelk;

const Type<ModelPartsHintMarkManager> ModelPartsHintMarkManager::type{
    "ModelPartsHintMarkManager",
    Component::type,
    {{"targetCamera", &ModelPartsHintMarkManager::targetCamera},
     {"prototype", &ModelPartsHintMarkManager::prototype}}};

void ModelPartsHintMarkManager::OnCreate() {
    instance = this;
    prototype->SetActive(false);
}

void ModelPartsHintMarkManager::Add(const Ref<Transform>& target, float angle, Color color) {
    auto [mark, isNew] = dict.try_emplace(target);
    if (!isNew) return;
    const Ref<SceneObject>& object = mark->second = Instantiate(prototype, GetTransform());
    Ref<UIFollowTarget> follower = RequireComponent<UIFollowTarget>(object);
    follower->targetCamera = targetCamera;
    follower->target = target;
    object->GetComponent<Graphic>().SetColor(color);
    object->GetTransform()->SetLocalRotation(Quaternion::Euler({0, 0, angle}));
    UIAnimUtil::UIAnimIn(object);
}

void ModelPartsHintMarkManager::Remove(const Ref<Transform>& target) {
    auto mark = dict.find(target);
    if (mark == dict.end()) return;
    UIAnimUtil::UIAnimOutAndDestroy(mark->second);
    dict.erase(mark);
}

void ModelPartsHintMarkManager::OnUpdate() {
    std::erase_if(dict, [](const auto& mark) {
        const auto& [target, object] = mark;
        if (target)
            object->SetActive(target->GetSceneObject()->IsActiveInHierarchy());
        else
            Destroy(object);
        return !target;
    });
}
