#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

namespace Zelk {

/// Lifts its object above everything else on its canvas.
class UISortOrderUpPlusOne final : public Engine::Component {
public:
    static const Engine::Type<UISortOrderUpPlusOne> type;
    /// Back into its place.
    void Revert();

private:
    void OnStart() override;
    void OnDestroy() override { Revert(); }

    Engine::Ref<Engine::Canvas> canvas;
};

}  // namespace Zelk
