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

/// What all shaders know of the clouds: the keyword of their kind, and `_CloudParams`, which has how far the
/// wind has carried them, which share of the sky they cover, and a number of these clouds' own.
void Publish(Kind kind, float windRot, float offset, float amount, float random);

/// Gives the shaders of clouds what clouds are made of; call it before they draw.
void Prepare(CommandBuffer& commands);

}  // namespace Zelk::Clouds

template <>
inline const Engine::EnumerationNames<Zelk::Clouds::Kind> Engine::enumerationNames<Zelk::Clouds::Kind>{
    {{"None", Zelk::Clouds::Kind::None},
     {"Radiatus", Zelk::Clouds::Kind::Radiatus},
     {"Circle", Zelk::Clouds::Kind::Circle},
     {"Cumulus", Zelk::Clouds::Kind::Cumulus},
     {"Cumulonibmus", Zelk::Clouds::Kind::Cumulonibmus},
     {"Test", Zelk::Clouds::Kind::Test}}};
