#pragma once

#include "engine/scene/Component.h"

/// Makes solid what is to be seen of its object and below it: ground to stand and to build on, a track to run
/// into. Takes the simple form that the model has for the distance, and is done once, when the object is
/// created.
class GroundCollider final : public Engine::Component {
public:
    static const Engine::Type<GroundCollider> type;

private:
    void OnCreate() override;
};
