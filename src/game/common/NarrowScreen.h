#pragma once

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"

/// Where the screen is narrower than 4:3, the camera sees as much from left to right as there, from now on.
/// Once for each camera.
void FitToNarrowScreen(const Engine::Ref<Engine::VirtualCamera>& view);
