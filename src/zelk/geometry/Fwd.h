/*
 * Forward declarations of the mesh builders, for headers that only name them.
 */
#pragma once

#include "engine/graphics/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

class MeshBuilderBase;
class MeshBuilder;
class MeshCutter;
class MeshSeparator;
class PointsBuilder;
class PolygonBuilder;

}  // namespace Zelk
