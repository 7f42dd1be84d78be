#include "game/puzzle/ModelPartsBase.h"

#include "engine/cameras/VirtualCamera.h"
#include "game/puzzle/ModelParts.h"
#include "zelk/core/numbers/Guid.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;

const Type<ModelPartsBase> ModelPartsBase::type{
    "ModelPartsBase",
    Component::type,
    {{"id", &ModelPartsBase::id},
     {"modelBaseName", &ModelPartsBase::modelBaseName},
     {"CameraOrthoSize", &ModelPartsBase::CameraOrthoSize},
     {"NoRotation", &ModelPartsBase::NoRotation},
     {"FixedViewCamera", &ModelPartsBase::FixedViewCamera},
     {"UIPriority", &ModelPartsBase::UIPriority, Zelk::Limits{-10000, 10000}},
     {"ScreenshotScale", &ModelPartsBase::ScreenshotScale}}};

ModelPartsBase::ModelPartsBase() : id(Zelk::NewGuid()) {}

void ModelPartsBase::Setup() {
    Ref<SceneObject> above = Zelk::Parent(this);
    parentModelBase = above ? above->TryGetComponentInParents<ModelPartsBase>(true) : nullptr;
    parts.clear();
    GetSceneObject()->ForEachComponentInChildren<ModelParts>([&](ModelParts& part) {
        if (part.IsEnabled() && part.ParentModelBase() == this) parts.push_back(&part);
    });
    std::ranges::stable_sort(parts, std::greater(), [](const auto& part) { return part->Priority(); });
}
