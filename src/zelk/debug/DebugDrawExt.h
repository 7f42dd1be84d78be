#pragma once

#include "engine/math/Shapes.h"
#include "zelk/debug/IDebugDrawable.h"

/// Shapes out of lines, for anything that draws lines:
///
///     gizmos.Begin();
///     DebugDrawExt::DrawWireArrow(gizmos, car->Position(), car->Forward());
///     gizmos.End();
namespace Zelk::DebugDrawExt {

void DrawWireBounds(IDebugDrawable& self, const Bounds& bounds);
void DrawWireCube(IDebugDrawable& self, Vector3 center, Vector3 size);
/// Around the axis `up`; round the world's when that is zero.
void DrawWireCircle(IDebugDrawable& self, Vector3 position, Vector3 up, float radius = 1);
void DrawWireCircle(IDebugDrawable& self, Vector3 position, float radius = 1);
/// A grid of 16 x 16 cells that faces `forword`. Its sides lie along `cross`, and at right angles to that.
void DrawWirePlane(IDebugDrawable& self, Vector3 position, Vector3 forword, Vector3 cross, Vector2 size);
void DrawWirePlane(IDebugDrawable& self, Vector3 position, Vector2 size);
void DrawWireCylinder(IDebugDrawable& self, Vector3 start, Vector3 end, float radius = 1);
/// From its tip as far as the direction goes. The angle is that between axis and side, in degrees.
void DrawWireCone(IDebugDrawable& self, Vector3 position, Vector3 direction, float angle = 45);
void DrawWireCone(IDebugDrawable& self, Vector3 position, float angle = 45);
void DrawWireArrow(IDebugDrawable& self, Vector3 position, Vector3 direction);
/// From one end to the other, both round.
void DrawWireCapsule(IDebugDrawable& self, Vector3 start, Vector3 end, float radius = 1);
/// Its lines have the colour of all others that are drawn there, whichever is given.
void DrawWireCapsule(IDebugDrawable& self, Vector3 start, Vector3 end, Color color, float radius = 1);
/// Upright.
void DrawRect(IDebugDrawable& self, const Rect& rect);

}  // namespace Zelk::DebugDrawExt
