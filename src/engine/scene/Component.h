#pragma once

#include "engine/base/Type.h"
#include "engine/scene/Fwd.h"

namespace Engine {

template <class T>
class ObservableValue;
template <class T>
class ReadOnlyValue;

/// What a scene object can do. The engine makes components (SceneObject::AddComponent, scene files, copies)
/// and calls them at the moments below; override what you need. Main thread only.
///
/// An error thrown out of a callback is logged with the names of component and object, and the game goes on.
class Component : public Object {
public:
    static const Type<Component> type;

    const Ref<SceneObject>& GetSceneObject() const { return sceneObject; }
    const Ref<Transform>& GetTransform() const;

    bool IsEnabled() const { return isEnabled; }
    /// Runs the callbacks at once when the object is active.
    void SetEnabled(bool enabled);
    /// Enabled, and the object and everything above it are active.
    bool IsActiveAndEnabled() const;
    /// The same to be watched: subscribers are told after the component's own callback. Ends with it.
    ReadOnlyValue<bool> OnActiveAndEnabled();
    /// "LevelCrossing of 'Depot'".
    std::string NameInLog() const override;

protected:
    Component();
    ~Component() override;

    // In the order of a component's life. OnCreate and OnEnable run inside the call that makes or activates
    // the object, when all members are set; OnStart before the first update.

    /// Once, when the object is active for the first time; also for a component that is not enabled.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnFixedUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    virtual void OnDisable() {}
    /// While children and neighbours are still there. Only after an OnCreate.
    virtual void OnDestroy() {}

    /// This object, or one above it, has another parent.
    virtual void OnParentChanged() {}
    /// A child of this object has come, gone to another parent, changed its place among the others, or has
    /// been switched on or off.
    virtual void OnChildrenChanged() {}
    /// The object's rectangle has another size.
    virtual void OnRectChanged() {}
    /// The program is sent to the background or comes back.
    virtual void OnPause(bool /*isPaused*/) {}
    virtual void OnFocus(bool /*hasFocus*/) {}
    virtual void OnTriggerEnter(const Ref<Component>& /*collider*/) {}
    virtual void OnTriggerExit(const Ref<Component>& /*collider*/) {}
    /// The character controller of this object has run into a collider. The move is over, so the object may
    /// be put elsewhere.
    virtual void OnControllerHit(const Ref<Component>& /*collider*/) {}

private:
    friend class SceneObject;
    friend class Transform;
    friend class RectTransform;
    friend class ComponentCalls;

    void OnEnd() final;
    /// Brings the component into the state that its object and its own switch ask for.
    void Settle();
    void Switch(bool on);
    void TellActivity();

    Ref<SceneObject> sceneObject;
    bool isEnabled = true;
    bool isCreated = false;
    bool isOn = false;  // Between OnEnable and OnDisable.
    bool isStarted = false;
    int slots[3] = {-1, -1, -1};                      // Its places in the lists of updates.
    std::unique_ptr<ObservableValue<bool>> activity;  // Made when first asked for.
};

}  // namespace Engine
