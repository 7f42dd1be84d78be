#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Shows the version of the game: "Ver 1.2".
class VersionText final : public Component {
public:
    static const Type<VersionText> type;

private:
    void OnStart() override;
};

/// Gives its object's text the font that LibrarySettings name for the game.
class UseDefaultTextMaterial final : public Component {
public:
    static const Type<UseDefaultTextMaterial> type;

private:
    void OnStart() override;
};

}  // namespace Zelk
