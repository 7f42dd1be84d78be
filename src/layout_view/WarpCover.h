#pragma once

#include <memory>

#include "core/tokens/ControlToken.h"
#include "engine/cameras/Fwd.h"
#include "layout_view/Fwd.h"

/// Trains leave out stretches of their tracks. Where the camera rides in the car that does so, the screen is
/// covered for a second.
void CoverWarp(const Engine::Ref<TrainCoach>& coach, const Engine::Ref<Engine::VirtualCamera>& camera,
               std::shared_ptr<Zelk::ControlToken<float>>& cover);
