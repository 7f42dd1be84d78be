#include "game/puzzle/ModelPartsGlue.h"

#include "engine/scene/Instantiate.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsHintMarkManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;
using namespace Zelk;

const Type<ModelPartsGlue> ModelPartsGlue::type{"ModelPartsGlue",
                                                Component::type,
                                                {{"target", &ModelPartsGlue::target},
                                                 {"angle", &ModelPartsGlue::angle},
                                                 {"color", &ModelPartsGlue::color},
                                                 {"Randomize", &ModelPartsGlue::Randomize, CallButton{}}}};
const Type<ModelPartsGlueDestenation> ModelPartsGlueDestenation::type{"ModelPartsGlueDestenation",
                                                                      Component::type};

namespace {

void ShowMark(const Ref<Transform>& target, bool active, const ModelPartsGlue& look) {
    const Ref<ModelPartsHintMarkManager>& marks = ModelPartsHintMarkManager::Instance();
    if (!marks) return;
    if (active)
        marks->Add(target, look.angle, look.color);
    else
        marks->Remove(target);
}

}  // namespace

void ModelPartsGlue::OnCreate() {
    // What CopyToTarget leaves is no tab.
    Ref<SceneObject> above = Parent(this);
    if (!above || !above->TryGetComponent<ModelParts>()) DestroyNow(this);
}

Ref<ModelParts> ModelPartsGlue::TargetParts() const {
    return target ? target->TryGetComponentInParents<ModelParts>(true) : nullptr;
}

void ModelPartsGlue::CopyToTarget(const Ref<ModelParts>& source) {
    Ref<SceneObject> copy = Instantiate(GetSceneObject(), nullptr, true);
    RemoveComponentImmediate<ModelPartsGlue>(copy);
    copy->GetTransform()->SetParent(target->GetTransform());
    CopyWorldPosRotFrom(copy->GetTransform(), GetTransform());
    Ref<ModelPartsGlueDestenation> destination = copy->AddComponent<ModelPartsGlueDestenation>();
    destination->GlueSource = this;
    destination->Source = source;
}

void ModelPartsGlue::Randomize() {
    Xor128& random = Xor128::Instance();
    angle = float(RandExt::Range(random, 0, 360));
    for (float* channel : {&color.r, &color.g, &color.b}) *channel = RandExt::NextFloat(random);
    color.a = 1;
}

void ModelPartsGlue::Activate(bool active, bool /*instant*/) {
    if (color.a == 0) Randomize();
    ShowMark(GetTransform(), active, *this);
}

void ModelPartsGlueDestenation::Activate(bool active, bool /*instant*/) {
    if (GlueSource) ShowMark(GetTransform(), active, *GlueSource);
}

void ModelPartsGlueDestenation::ActivateAll(const Ref<SceneObject>& object, bool active,
                                            const Ref<ModelParts>& source) {
    object->ForEachComponentInChildren<ModelPartsGlueDestenation>(
        [&](ModelPartsGlueDestenation& destination) {
            if (destination.Source == source) destination.Activate(active);
        },
        true);
}
