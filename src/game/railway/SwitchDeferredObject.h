#pragma once

#include "engine/scene/Component.h"

/// Shows its object only where lamps can be shown, or only where they cannot.
class SwitchDeferredObject final : public Engine::Component {
public:
    static const Engine::Type<SwitchDeferredObject> type;
    /// Any of them: a sum.
    enum class Kind { None = 0, Deferred = 2, NotDeferred = 4 };

    Kind Value = Kind::None;  // Saved.

private:
    void OnCreate() override;
};
