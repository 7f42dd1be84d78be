#pragma once

#include "engine/scene/Component.h"

/// Marks a button that makes a sound when it is pressed. Which one is up to its screen.
class SeButton final : public Engine::Component {
public:
    static const Engine::Type<SeButton> type;
};
