/*
 * Prepares a part of the kit for play: hangs it below what it is glued to, notes what it depends
 * on, and leaves a ghost where it belongs. ReplaceParent has to run before Setup, since it fills
 * `Glues` and `originalParent`, which Setup reads. Setup ends by making the dummy, on which
 * AdjustDummyTransform, DummyBoundsCenter and the gizmos rely. Build links parts that can stand in
 * for one another, and the hint methods switch the glue marks on this part and on its targets.
 */
#include "game/puzzle/ModelParts.h"

#include "engine/base/Log.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/ModelPartsGlue.h"
#include "game/puzzle/NextModelParts.h"
#include "zelk/core/numbers/Guid.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;
using namespace Zelk;

const Type<ModelParts> ModelParts::type{"ModelParts",
                                        Component::type,
                                        {{"id", &ModelParts::id},
                                         {"sameId", &ModelParts::sameId},
                                         {"partsName", &ModelParts::partsName},
                                         {"UIPriority", &ModelParts::UIPriority, Limits{-10000, 10000}},
                                         {"rot", &ModelParts::rot},
                                         {"acceptRot", &ModelParts::acceptRot},
                                         {"obstacleList", &ModelParts::obstacleList},
                                         {"dependentList", &ModelParts::dependentList},
                                         {"parent", &ModelParts::parent},
                                         {"DrawGizmos", &ModelParts::DrawGizmos, OnDrawGizmos{}}}};

namespace {

// Drops empty references and keeps the order of the others, so that later loops over Dependents
// and Obstacles need no check.
std::vector<Ref<ModelParts>> WithoutMissing(const std::vector<Ref<ModelParts>>& parts) {
    std::vector<Ref<ModelParts>> present;
    std::ranges::copy_if(parts, std::back_inserter(present), [](const auto& part) { return bool(part); });
    return present;
}

Ref<SceneObject> AddPoint(const Ref<Transform>& parent, const std::string& name, Vector3 place) {
    Ref<SceneObject> point = SceneObject::Create(name, parent);
    // The place is in world space and is set once the parent is known, so the parent's own pose
    // does not shift the point.
    point->GetTransform()->SetPosition(place);
    return point;
}

/// Those below another part belong to that one.
void CollectGlues(const Ref<SceneObject>& object, const ModelParts& owner,
                  std::vector<Ref<ModelPartsGlue>>& glues) {
    if (Ref<ModelParts> part = object->TryGetComponent<ModelParts>(); part && part != &owner) return;
    object->ForEachComponent<ModelPartsGlue>([&](ModelPartsGlue& glue) {
        // Glues without a target are left out, which is why ReplaceParent and Setup may use
        // `target` unchecked. Objects are visited from the top down, so the first glue found is
        // the one that decides the parent.
        if (glue.target) glues.push_back(&glue);
    });
    for (Transform* child : object->GetTransform()->Children())
        CollectGlues(child->GetSceneObject(), owner, glues);
}

}  // namespace

ModelParts::ModelParts() : id(NewGuid()) {}

// Looks upward from the object above, so a base on the part itself does not count. A base that was
// found is kept, even if the part is moved below another one later; a search without result is
// repeated at the next call.
const Ref<ModelPartsBase>& ModelParts::ParentModelBase() {
    if (!parentModelBase)
        if (Ref<SceneObject> above = Parent(this))
            parentModelBase = above->TryGetComponentInParents<ModelPartsBase>(true);
    return parentModelBase;
}

// For a part that is itself a sub-assembly its own base comes first. Setup asks glue targets this
// way, so parts glued to a sub-assembly count as members of it.
Ref<ModelPartsBase> ModelParts::SelfOrParentModelBase() {
    Ref<ModelPartsBase> self = GetSceneObject()->TryGetComponent<ModelPartsBase>();
    return self ? self : ParentModelBase();
}

// Follows the part wherever it is moved, while DummyBoundsCenter stays with the ghost. Both give
// the zero vector until Setup has made the points.
Vector3 ModelParts::BoundsCenter() const {
    return boundsCenter ? boundsCenter->GetTransform()->Position() : Vector3();
}

Vector3 ModelParts::DummyBoundsCenter() const {
    return dummyBoundsCenter ? dummyBoundsCenter->GetTransform()->Position() : Vector3();
}

bool ModelParts::IsEmptyParts(bool includeInactive) const {
    // A single renderer with a mesh is enough to make the part count as not empty. Without any
    // renderer the answer is true.
    bool isEmpty = true;
    GetSceneObject()->ForEachComponentInChildren<MeshRenderer>(
        [&](MeshRenderer& renderer) { isEmpty &= !renderer.GetMesh(); }, includeInactive);
    return isEmpty;
}

void ModelParts::ReplaceParent() {
    // Has to be noted before the part moves, as Setup hangs the dummy below it when no glue leads
    // to another part. A second call would note the new parent instead.
    originalParent = Zelk::Parent(this);
    Glues.clear();
    CollectGlues(GetSceneObject(), *this, Glues);
    Ref<Transform> newParent = Glues.empty() ? parent : Glues.front()->target->GetTransform();
    // One that is glued to itself stays where it is, and Setup says so.
    if (newParent && !newParent->IsChildOf(*GetTransform())) GetTransform()->SetParent(newParent);
}

void ModelParts::Setup() {
    // Taken after ReplaceParent, so this is the world scale below the new parent.
    originalLossyScale = GetTransform()->LossyScale();
    Dependents = WithoutMissing(dependentList);
    Obstacles = WithoutMissing(obstacleList);
    dependTransform = originalParent ? originalParent->GetTransform() : nullptr;
    // Errors in the data are logged and Setup goes on. A glue whose target is no part adds no
    // dependency and leaves `dependTransform` alone; among those that lead to parts, the last one
    // decides it.
    for (const Ref<ModelPartsGlue>& glue : Glues) {
        glue->CopyToTarget(this);
        Ref<ModelParts> target = glue->TargetParts();
        if (!target) continue;
        const std::string& name = glue->GetSceneObject()->Name();
        if (target == this) Log::Error("のりしろ先が同じパーツを指している " + name);
        if (target->SelfOrParentModelBase() != ParentModelBase()) {
            Log::Error("のりしろ先が同じパーツ郡に属していない " + name);
            for (const Ref<ModelPartsBase>& base : {ParentModelBase(), target->SelfOrParentModelBase()})
                Log::Information(base ? base->GetSceneObject()->Name() : "");
        }
        dependTransform = glue->target->GetTransform();
        Dependents.push_back(target);
    }
    MakeDummy();
}

/// Leaves an anchor and a ghost where the part belongs.
void ModelParts::MakeDummy() {
    const std::string& name = GetSceneObject()->Name();
    const Ref<Transform>& transform = GetTransform();
    Vector3 center = GetRendererBounds(this).center;
    // The copy is made before the anchor is added below the part, otherwise the ghost would
    // contain an anchor too.
    Ref<SceneObject> ghost = Instantiate(GetSceneObject(), nullptr, true);

    boundsCenter = AddPoint(transform, name + "_BoundsCenter", center);
    // The dummy hangs below what the part depends on, so the place moves along when that is moved.
    // It takes over the pose, and the ghost then sits in it without any offset.
    dummy = SceneObject::Create(name + "_Dummy", dependTransform);
    dummy->GetTransform()->SetPose(transform->Position(), transform->Rotation());
    dummyBoundsCenter = AddPoint(dummy->GetTransform(), name + "_DummyBoundsCenter", center);

    ghost->GetTransform()->SetParent(dummy->GetTransform());
    SetLocalIdentity(ghost->GetTransform());
    // The way back from the ghost to the part it stands for.
    ghost->AddComponent<NextModelParts>()->parts = this;
}

/// Where it belongs, with lines to what must be there before it.
void ModelParts::DrawGizmos() {
    if (!dummy) return;
    GizmosDraw gizmos{Color::Hex(0x7BE08C)};
    gizmos.Begin();
    gizmos.DrawSphere(DummyBoundsCenter(), 0.2f);
    for (const Ref<ModelParts>& part : Dependents)
        if (part) gizmos.DrawLine(DummyBoundsCenter(), part->DummyBoundsCenter());
    gizmos.End();
}

void ModelParts::Build(const std::vector<Ref<ModelParts>>& allParts) {
    // An empty `sameId` means that the part has no equals; without this check all parts with an
    // empty one would match. With "a", "a" and "" the first two get each other and the third gets
    // nothing. Items are added to what is there, so a second call would enter them twice.
    if (sameId.empty()) return;
    for (const Ref<ModelParts>& part : allParts)
        if (part != this && part->sameId == sameId) ExchangableItems.push_back(part);
}

// Puts the part where its dummy is, until RevertAdjustDummyTransform takes it back. Parent and
// local state are saved first because SetParent changes them, and the dummy's local values fit
// only once both share a parent. There is room for one saved state, so calls must come in pairs
// and not nest.
void ModelParts::AdjustDummyTransform() {
    const Ref<Transform>& transform = GetTransform();
    beforeParent = transform->Parent();
    beforeTransformState = TransformState::MakeFromLocal(transform);
    transform->SetParent(dummy->GetTransform()->Parent());
    CopyLocalFrom(transform, dummy->GetTransform());
}

void ModelParts::RevertAdjustDummyTransform() {
    // The parent comes first, since the saved values are local to it.
    GetTransform()->SetParent(beforeParent);
    beforeTransformState.ToLocal(GetTransform());
}

void ModelParts::ShowHint(bool shows) {
    showedHint.Set(shows);
    // Reaches inactive glues as well, and those of other parts below this one, unlike `Glues`,
    // which stops at them.
    GetSceneObject()->ForEachComponentInChildren<ModelPartsGlue>(
        [&](ModelPartsGlue& glue) { glue.Activate(shows); }, true);
    ShowTargetHint(shows);
}

void ModelParts::ShowTargetHint(bool shows) {
    GetSceneObject()->ForEachComponentInChildren<ModelPartsGlue>(
        [&](ModelPartsGlue& glue) {
            // A target that is a part switches on its own marks; any other object is handled
            // directly. The part is passed along as the source in both cases.
            if (Ref<ModelParts> target = glue.TargetParts())
                target->ShowGlueDestenation(shows, this);
            else if (glue.target)
                ModelPartsGlueDestenation::ActivateAll(glue.target, shows, this);
        },
        true);
}

void ModelParts::ShowGlueDestenation(bool shows, const Ref<ModelParts>& source, bool /*instant*/) {
    ModelPartsGlueDestenation::ActivateAll(GetSceneObject(), shows, source);
}
