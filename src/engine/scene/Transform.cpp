#include "engine/scene/Transform.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Errors.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/Guard.h"

namespace Engine {

const Type<Transform> Transform::type{
    "Transform", Component::type, {}, {.onePerObject = true, .create = [] { return new Transform; }}};

TransformWatcher::TransformWatcher(Transform& transform)
    : link(&transform.watchers), next(transform.watchers) {
    *link = this;
    if (next) next->link = &next;
}

TransformWatcher::~TransformWatcher() {
    *link = next;
    if (next) next->link = link;
}

void Transform::SetLocalPosition(Vector3 position) {
    localPosition = position;
    MarkMoved();
}

void Transform::SetLocalRotation(Quaternion rotation) {
    localRotation = rotation;
    MarkMoved();
}

void Transform::SetLocalScale(Vector3 scale) {
    localScale = scale;
    MarkMoved();
}

void Transform::SetLocalPose(Vector3 position, Quaternion rotation) {
    SetLocalPosition(position);
    SetLocalRotation(rotation);
}

Quaternion Transform::Rotation() const {
    Quaternion rotation = localRotation;
    for (const Transform* at = parent; at; at = at->parent) rotation = at->localRotation * rotation;
    return rotation;
}

/// By how much the axes of one matrix are longer than those of the other, and negative where they point the
/// other way.
static Vector3 ScaleBetween(const Matrix4x4& from, const Matrix4x4& to) {
    Vector3 scale;
    for (int axis = 0; axis < 3; axis++) {
        Vector3 before = from.columns[axis].Xyz(), after = to.columns[axis].Xyz();
        if (float length = Length(before); length > 0)
            scale[axis] = std::copysign(Length(after) / length, Dot(before, after));
    }
    // Of what is turned below something mirrored, no axis may point the other way. Then x shows it.
    bool isMirrored = from.LossyScale().x * to.LossyScale().x < 0;
    if (scale.x * scale.y * scale.z * (isMirrored ? -1.f : 1.f) < 0) scale.x = -scale.x;
    return scale;
}

Vector3 Transform::LossyScale() const {
    return ScaleBetween(Matrix4x4::Compose({}, Rotation(), Vector3::One()), LocalToWorld());
}

void Transform::SetPosition(Vector3 position) {
    SetLocalPosition(parent ? parent->WorldToLocal().Point(position) : position);
}

void Transform::SetRotation(Quaternion rotation) {
    SetLocalRotation(parent ? parent->Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPose(Vector3 position, Quaternion rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

const Matrix4x4& Transform::LocalToWorld() const {
    if (!isWorldKnown) {
        Matrix4x4 local = Matrix4x4::Compose(localPosition, localRotation, localScale);
        localToWorld = parent ? parent->LocalToWorld() * local : local;
        isWorldKnown = true;
        version++;
    }
    return localToWorld;
}

unsigned Transform::Version() const {
    LocalToWorld();
    return version;
}

void Transform::MarkMoved() {
    // Below something unknown, everything is unknown already.
    if (!isWorldKnown) return;
    isWorldKnown = false;
    for (TransformWatcher* each = watchers; each; each = each->next) each->OnMoved();
    for (Transform* child : children) child->MarkMoved();
}

Ref<Transform> Transform::Child(int index) const {
    if (index < 0 || index >= ChildCount())
        throw IndexOutOfRangeError("Transform::Child: '" + GetSceneObject()->Name() + "' has no child " +
                                   std::to_string(index));
    return children[std::size_t(index)];
}

Ref<Transform> Transform::TryFindChild(std::string_view path) const {
    const Transform* at = this;
    while (at) {
        std::size_t slash = path.find('/');
        std::string_view step = path.substr(0, slash);
        auto found = std::ranges::find_if(
            at->children, [&](Transform* child) { return child->GetSceneObject()->Name() == step; });
        if (found == at->children.end()) return nullptr;
        if (slash == std::string_view::npos) return *found;
        at = *found;
        path.remove_prefix(slash + 1);
    }
    return nullptr;
}

bool Transform::IsChildOf(const Transform& ancestor) const {
    for (const Transform* at = this; at; at = at->parent)
        if (at == &ancestor) return true;
    return false;
}

Transform& Transform::Root() {
    Transform* at = this;
    while (at->parent) at = at->parent;
    return *at;
}

std::vector<Transform*>* Transform::Siblings() const {
    if (parent) return &parent->children;
    Scene* scene = GetSceneObject() ? GetSceneObject()->scene : nullptr;
    return scene ? &scene->roots : nullptr;
}

int Transform::SiblingIndex() const {
    const std::vector<Transform*>* siblings = Siblings();
    return siblings ? int(std::ranges::find(*siblings, this) - siblings->begin()) : 0;
}

void Transform::SetSiblingIndex(int index) {
    std::vector<Transform*>* siblings = Siblings();
    if (!siblings) return;
    std::erase(*siblings, this);
    siblings->insert(siblings->begin() + std::clamp(index, 0, int(siblings->size())), this);
    // Pictures are drawn in the order of the hierarchy.
    MarkMoved();
    if (parent) parent->TellChildrenChanged();
}

void Transform::TellChildrenChanged() const {
    if (!GetSceneObject()) return;
    GetSceneObject()->ForEachComponent<Component>(
        [](Component& each) { Detail::Guard(each, "OnChildrenChanged", [&] { each.OnChildrenChanged(); }); });
}

void Transform::Leave() {
    if (std::vector<Transform*>* siblings = Siblings()) std::erase(*siblings, this);
    parent = nullptr;
    if (GetSceneObject()) GetSceneObject()->scene = nullptr;
}

void Transform::TakePlaceOf(Transform& other) {
    other.MarkMoved();
    if (std::vector<Transform*>* siblings = other.Siblings()) std::ranges::replace(*siblings, &other, this);
    parent = std::exchange(other.parent, nullptr);
    children = std::exchange(other.children, {});
    for (Transform* child : children) child->parent = this;
    watchers = std::exchange(other.watchers, nullptr);
    if (watchers) watchers->link = &watchers;
    version = other.version;
    localRotation = other.localRotation;
    localScale = other.localScale;
    SetLocalPosition(other.localPosition);
    for (Transform* child : children) child->OnParentRectChanged();
}

void Transform::SetParent(const Ref<Transform>& newParent, bool keepWorldPose) {
    Ref<Scene> scene = GetSceneObject()->GetScene();
    if (!newParent && !scene) return;
    MoveTo(newParent.Get(), newParent ? nullptr : scene.Get(), keepWorldPose);
}

void Transform::MoveTo(Transform* newParent, Scene* newScene, bool keepWorldPose) {
    SceneObject& object = *GetSceneObject();
    if (newParent && newParent->IsChildOf(*this))
        throw ArgumentError("SetParent: '" + object.Name() + "' cannot go below itself.");

    Matrix4x4 before = LocalToWorld();
    Quaternion rotation = Rotation();
    Ref<Transform> former = parent;
    Leave();
    parent = newParent;
    object.scene = newScene;
    Siblings()->push_back(this);
    if (keepWorldPose) {
        SetRotation(rotation);
        Matrix4x4 unscaled = Matrix4x4::Compose({}, localRotation, Vector3::One());
        localScale = ScaleBetween(parent ? parent->LocalToWorld() * unscaled : unscaled, before);
        SetPosition(before.Position());
    }
    MarkMoved();
    OnParentRectChanged();
    object.SettleActivity();
    if (former) former->TellChildrenChanged();
    if (parent) parent->TellChildrenChanged();
    object.ForEachComponentInChildren<Component>(
        [](Component& each) { Detail::Guard(each, "OnParentChanged", [&] { each.OnParentChanged(); }); },
        true);
}

void Transform::CopyPose(const Transform& other) {
    localPosition = other.localPosition;
    localRotation = other.localRotation;
    localScale = other.localScale;
    MarkMoved();
}

}  // namespace Engine
