/*
 * Takes a component through its life. SetEnabled ends in Settle, which compares what object and
 * switch ask for with isOn and calls Switch when they differ; OnEnd runs the last callbacks. Flags
 * change before the callbacks run, because a callback may come back into these methods.
 */
#include "engine/scene/Component.h"

#include "engine/base/Stream.h"
#include "engine/scene/ComponentCalls.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/Guard.h"

namespace Engine {

const Type<Component> Component::type{"Component",
                                      {{"enabled", &Component::IsEnabled, &Component::SetEnabled}}};

Component::Component() { ComponentCalls::LearnDefaults(*this); }
Component::~Component() = default;

const Ref<Transform>& Component::GetTransform() const { return sceneObject->GetTransform(); }

bool Component::IsActiveAndEnabled() const {
    return isEnabled && sceneObject && sceneObject->IsActiveInHierarchy();
}

ReadOnlyValue<bool> Component::OnActiveAndEnabled() {
    if (!activity) {
        // Begins with isOn, the state already reached, and is closed at once for a component that
        // has ended.
        activity = std::make_unique<ObservableValue<bool>>(isOn);
        if (!Exists()) activity->Dispose();
    }
    return *activity;
}

std::string Component::NameInLog() const {
    return GetType().Name() + (sceneObject ? " of " + sceneObject->NameInLog() : "");
}

void Component::SetEnabled(bool enabled) {
    // Kept even without an object, where Settle does nothing.
    isEnabled = enabled;
    Settle();
}

void Component::Settle() {
    // Its own last callbacks don't switch it on again.
    if (!sceneObject || Detail::HeaderOf(this).Is(Detail::ObjectHeader::Ending)) return;
    if (!isCreated && sceneObject->IsActiveInHierarchy()) {
        // Set first, so a Settle from within OnCreate doesn't run it again.
        isCreated = true;
        Detail::Guard(*this, "OnCreate", [this] { OnCreate(); });
    }
    // The callback may have switched or destroyed something; so may those that follow.
    bool shallBeOn = Exists() && IsActiveAndEnabled();
    if (shallBeOn != isOn) Switch(shallBeOn);
}

void Component::Switch(bool on) {
    isOn = on;
    if (on) {
        ComponentCalls::Add(*this);
        Detail::Guard(*this, "OnEnable", [this] { OnEnable(); });
    } else {
        // Off the lists before OnDisable, as it is on them before OnEnable.
        ComponentCalls::Remove(*this);
        Detail::Guard(*this, "OnDisable", [this] { OnDisable(); });
    }
    TellActivity();
}

void Component::TellActivity() {
    if (!activity) return;
    // The callback may already have switched again.
    Detail::Guard(*this, "OnActiveAndEnabled", [this] { activity->SetFrom([this] { return isOn; }); });
}

void Component::OnEnd() {
    // OnDisable comes before OnDestroy, and the object forgets the component last, so the
    // callbacks can still reach it.
    if (isOn) Switch(false);
    if (isCreated) Detail::Guard(*this, "OnDestroy", [this] { OnDestroy(); });
    if (activity) Detail::Guard(*this, "OnActiveAndEnabled", [this] { activity->Dispose(); });
    if (sceneObject) sceneObject->Forget(*this);
}

}  // namespace Engine
