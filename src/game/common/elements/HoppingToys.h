#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"

/// What stands on its object hops now and then, one after the other.
class HoppingToys final : public Engine::Component {
public:
    static const Engine::Type<HoppingToys> type;

private:
    void OnStart() override;
    Engine::Task<> Run();
    void Hop();

    // Saved.
    float height = 24;
    float pause = 7;  // Seconds from one time to the next.
};
