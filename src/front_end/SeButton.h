#pragma once

#include "engine/scene/Component.h"

/// Marks a button that is heard.
class SeButton final : public Engine::Component {
public:
    static const Engine::Type<SeButton> type;
};
