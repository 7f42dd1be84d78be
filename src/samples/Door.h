#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

/// A sample: a door that the key E opens and closes, while whoever has the tag "Player" is inside its
/// trigger. Turns about its object's place.
class Door final : public Engine::Component {
public:
    static const Engine::Type<Door> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnTriggerEnter(const Engine::Ref<Engine::Component>& collider) override;
    void OnTriggerExit(const Engine::Ref<Engine::Component>& collider) override;
    /// What the key would do.
    void ShowHint();

    // Saved.
    bool open = false;
    float smooth = 2;          // How much of the way it goes in a second.
    float DoorOpenAngle = 90;  // Degrees.
    Engine::Ref<Engine::Text> txt;

    // This run only.
    bool trig = false;  // Somebody is there.
    Engine::Quaternion defaulRot;
    Engine::Quaternion openRot;
};
