#pragma once

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"
#include "game/layout/Fwd.h"
#include "game/railway/Fwd.h"

/// Trains leave out stretches of their tracks. Where the camera rides in the car that does so, it is as dark
/// as in a tunnel for a moment. The keys stay.
void CoverWarp(const TrainController& train, const Engine::Ref<TrainCoach>& coach,
               const Engine::Ref<Engine::VirtualCamera>& camera, const LayoutMode& layout);
