#pragma once

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"
#include "game/railway/Fwd.h"

/// Trains leave out stretches of their tracks. Where the camera rides in the car that does so, it is dark
/// behind the windows for a moment, as in a tunnel.
void CoverWarp(const TrainController& train, const Engine::Ref<TrainCoach>& coach,
               const Engine::Ref<Engine::VirtualCamera>& camera);
