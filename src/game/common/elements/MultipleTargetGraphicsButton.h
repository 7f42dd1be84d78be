#pragma once

#include <optional>
#include <vector>

#include "engine/ui/controls/Button.h"

/// Its colours change all graphics on and below the target together.
class MultipleTargetGraphicsButton final : public Engine::Button {
public:
    static const Engine::Type<MultipleTargetGraphicsButton> type;

    /// Those that were there at the first use, hidden ones too.
    const std::vector<Engine::Ref<Engine::Graphic>>& Graphics();

private:
    /// Fails with any transition but that of colours.
    void ShowState(Engine::SelectionState state, bool isInstant) override;
    void TintTarget(Engine::Color color) override;

    std::optional<std::vector<Engine::Ref<Engine::Graphic>>> m_graphics;
};
