/*
 * Forward declares the mesh building classes for headers that need only pointers or references.
 */
#pragma once

#include "core/Fwd.h"
#include "engine/graphics/Fwd.h"

namespace Zelk {

class MeshBuilderBase;
class MeshBuilder;
class MeshCutter;
class MeshSeparator;
class PointsBuilder;
class PolygonBuilder;

}  // namespace Zelk
