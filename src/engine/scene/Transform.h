#pragma once

#include <string_view>
#include <vector>

#include "engine/math/Matrix.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Is told when a transform's pose in the world changes: once, and again only after the new pose was asked
/// for. For code that derives something from many poses and cannot compare all their versions.
class TransformWatcher {
public:
    explicit TransformWatcher(Transform& transform);
    TransformWatcher(const TransformWatcher&) = delete;
    virtual ~TransformWatcher();

protected:
    /// Inside the change: make a note, ask for no pose.
    virtual void OnMoved() = 0;

private:
    friend class Transform;
    TransformWatcher** link;  // What points at this one.
    TransformWatcher* next;
};

/// Where an object is: its pose relative to its parent, and its place among the parent's children. Each scene
/// object has exactly one. Children stay in order; indexes beyond the end mean the end.
class Transform : public Component {
public:
    static const Type<Transform> type;

    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalScale() const { return localScale; }
    virtual void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);
    void SetLocalPose(Vector3 position, Quaternion rotation);

    Vector3 Position() const { return LocalToWorld().Position(); }
    Quaternion Rotation() const;
    /// Along its own axes in the world; negative where it is mirrored.
    Vector3 LossyScale() const;
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPose(Vector3 position, Quaternion rotation);

    Vector3 Right() const { return Rotation() * Vector3::Right(); }
    Vector3 Up() const { return Rotation() * Vector3::Up(); }
    Vector3 Forward() const { return Rotation() * Vector3::Forward(); }
    void LookAt(Vector3 target, Vector3 up = Vector3::Up()) {
        SetRotation(Quaternion::LookRotation(target - Position(), up));
    }

    const Matrix4x4& LocalToWorld() const;
    Matrix4x4 WorldToLocal() const { return LocalToWorld().Inverse(); }

    /// Null at the root.
    Ref<Transform> Parent() const { return parent; }
    /// Null makes it a root of its scene. With or without keeping its pose in the world.
    void SetParent(const Ref<Transform>& newParent, bool keepWorldPose = true);
    int ChildCount() const { return int(children.size()); }
    Ref<Transform> Child(int index) const;
    /// Steps down at each "/". Null when there is no such child.
    Ref<Transform> TryFindChild(std::string_view path) const;
    const std::vector<Transform*>& Children() const { return children; }
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsLastSibling() { SetSiblingIndex(1 << 30); }
    /// True for the transform itself, too.
    bool IsChildOf(const Transform& ancestor) const;
    Transform& Root();

    /// Grows with each change of the pose in the world: cheap to compare for code that keeps something
    /// derived from the pose.
    unsigned Version() const;

protected:
    friend class RectTransform;
    friend class Scene;
    friend class SceneObject;
    friend class TransformWatcher;
    friend struct ObjectCopier;
    Transform() = default;

    /// The pose has changed: everything below must be worked out again.
    void MarkMoved();
    /// For rectangles: there is another parent, or its rectangle has changed.
    virtual void OnParentRectChanged() {}
    virtual void CopyPose(const Transform& other);

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale = Vector3::One();

private:
    /// Null while it is being made or destroyed.
    std::vector<Transform*>* Siblings() const;
    void MoveTo(Transform* newParent, Scene* newScene, bool keepWorldPose);
    void Leave();
    void TakePlaceOf(Transform& other);
    void TellChildrenChanged() const;

    Transform* parent = nullptr;
    std::vector<Transform*> children;
    mutable Matrix4x4 localToWorld;
    mutable bool isWorldKnown = false;
    mutable unsigned version = 0;
    TransformWatcher* watchers = nullptr;
};

}  // namespace Engine
