#pragma once

#include "engine/physics/Solid.h"

namespace Engine::Detail {

/// From the centre of a solid to the corner of its core that lies farthest in a direction.
Vector3 FarthestCorner(const Solid& solid, Vector3 direction);

/// Where two cores are nearest: a point of the second one, and the way from there to the first. False when
/// they overlap.
///
/// Bullet has such a search, too. It is made for contacts that are found again in every frame, and gives a
/// wrong point in one of a hundred cases: too many for an answer that is asked for once.
bool FindNearest(const Solid& solid, const Solid& other, Vector3& point, Vector3& way);

}  // namespace Engine::Detail
