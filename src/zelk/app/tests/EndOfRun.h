#pragma once

#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/graphics/Graphics.h"
#include "engine/scene/FrameLoop.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// For benchmarks that run the whole program: the next one finds everything as at its start.
inline void EndRun() {
    Application::Quit();
    FrameLoop::Shutdown();
    SingletonUtil::FinishAll();
    Application::Reset();
    FrameLoop::Shutdown();
    Graphics::Reset();
    SweepObjects();
    Clock::Replace(nullptr);
}

}  // namespace Zelk
