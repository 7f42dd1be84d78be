#pragma once

#include "engine/base/Value.h"
#include "engine/graphics/CommandBuffer.h"
#include "rendering/Fwd.h"

namespace Zelk::Clouds {

enum class Kind {
    None,
    /// Bands that meet at the horizon.
    Radiatus,
    /// Rings.
    Circle,
    /// White heaps.
    Cumulus,
    /// Towers.
    Cumulonibmus,
    /// A chessboard, to see where clouds are drawn.
    Test
};

/// Tells all shaders of the clouds: the keyword of their kind, and `_CloudParams`, which has how far the wind
/// has carried them, which share of the sky they cover, and a number of these clouds' own.
void Publish(Kind kind, float windRot, float offset, float amount, float random);

/// Draws the clouds that were published last, unless there are none. The shader has one pass for each kind.
void Draw(CommandBuffer& commands, const TargetId& target, const Ref<Material>& material);

}  // namespace Zelk::Clouds

template <>
inline const Engine::EnumerationNames<Zelk::Clouds::Kind> Engine::enumerationNames<Zelk::Clouds::Kind>{
    {{"None", Zelk::Clouds::Kind::None},
     {"Radiatus", Zelk::Clouds::Kind::Radiatus},
     {"Circle", Zelk::Clouds::Kind::Circle},
     {"Cumulus", Zelk::Clouds::Kind::Cumulus},
     {"Cumulonibmus", Zelk::Clouds::Kind::Cumulonibmus},
     {"Test", Zelk::Clouds::Kind::Test}}};
