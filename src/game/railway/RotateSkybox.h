#pragma once

#include "engine/graphics/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"

/// Draws a sky that turns slowly behind everything that its object's camera shows.
class RotateSkybox final : public Engine::Component {
public:
    static const Engine::Type<RotateSkybox> type;

    // Saved.
    /// What the sky looks like.
    Engine::Ref<Engine::Material> mat;
    /// In degrees for a sixtieth of a second.
    float rotateSpeed = 0.1f;
    /// Of the axis that it turns about, in degrees. Another tilt lets the sky begin anew.
    float tilt = 0;

private:
    void OnStart() override;
    void OnUpdate() override;

    // This run only.
    Engine::Ref<Engine::Transform> sky;
    float prevTilt = 0;
};
