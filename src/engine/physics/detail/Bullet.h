#pragma once

#include <LinearMath/btVector3.h>

#include "engine/math/Vector.h"

// For the sources of this folder that call Bullet.

namespace Engine::Detail {

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

}  // namespace Engine::Detail
