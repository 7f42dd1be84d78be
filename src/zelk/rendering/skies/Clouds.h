#pragma once

#include <span>

#include "engine/base/Value.h"
#include "engine/graphics/CommandBuffer.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/rendering/Fwd.h"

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

/// What a sky with clouds has, and saves.
struct Weather {
    Kind cloudKind = Kind::Radiatus;
    /// The share of the sky that is covered.
    float cloudAmount = 0;
    float cloudRandom = 0;
    /// The wind turns: where it blows now, in radians, and by how much a second.
    float windRot = 0;
    float windSpeed = 0;

protected:
    void DrawWeather(Xor128& random, std::span<const Kind> kinds);
    /// Tells all shaders of the clouds: the keyword of their kind, and `_CloudParams`, which has how far the
    /// wind has carried them, which share of the sky they cover, and a number of these clouds' own.
    void PublishClouds(float offset) const;
};

/// The same from others who make weather.
void Publish(Kind kind, Vector4 params);

/// Gives the shaders of skies what clouds and the milky way are made of. Comes with the weather, too.
void PublishStuff();

/// Draws clouds of the kind that was published last, unless that is none. The shader has one pass for each
/// kind.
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
