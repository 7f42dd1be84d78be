#pragma once

#include <string_view>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/text/Fwd.h"
#include "zelk/core/Fwd.h"

/// Rectangles, pictures and names, to stand beside the lines of a GizmosDraw: between its Begin and End, and
/// for one frame like those.
///
///     gizmos.Begin(sign->LocalToWorld());
///     GizmosUtil::DrawTexture(texture, {0, 3}, 2);
///     GizmosUtil::HandleLabel({0, 5, 0}, texture->Name());
///     gizmos.End();
namespace Zelk::GizmosUtil {

/// Upright, as all flat things here.
void DrawRect(const Rect& rect);
/// The whole texture, `scale` wide and as high as it then has to be, around the centre.
void DrawTexture(const Ref<Texture>& tex, Vector2 center, float scale);
/// Letters so many metres high, which face the camera, around the position. Without a colour, in that of the
/// lines.
void HandleLabel(Vector3 position, std::string_view label, float fontSize, Color color);
void HandleLabel(Vector3 position, std::string_view label, float fontSize = 1);
/// How all labels look, but for size and colour. May be changed.
TextStyle& HandleLabelGuiStyle();

}  // namespace Zelk::GizmosUtil
