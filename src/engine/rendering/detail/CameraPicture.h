#pragma once

#include "engine/rendering/Fwd.h"

namespace Engine::Detail {

/// Draws what a camera sees into its target: clears, then runs the passes by event. Leaves the camera's
/// target and view set.
void DrawPicture(Camera& camera);

}  // namespace Engine::Detail
