#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/scene/Fwd.h"

/// The post with an arm for each way to go. Its arms swing in, one after the other, when the screen can be
/// seen.
class Signpost final : public Engine::Component {
public:
    static const Engine::Type<Signpost> type;

private:
    void OnStart() override;
    Engine::Task<> SwingIn();
};
