#pragma once

#include "engine/base/Stream.h"

namespace Engine {

/// The moments of a frame, in order, at which other folders do their part.
enum class FrameMoment {
    Input,      // Devices are read, input actions fire.
    FixedStep,  // After the components' fixed updates: physics and triggers. Any number of times a frame.
    Pointers,   // Among the updates of order 0, before the others: what the fingers do to the UI.
    Animate,    // After the updates: timelines.
    FollowUp,   // After the late updates: the virtual cameras.
    Layout,     // Canvases are arranged and their meshes built.
    Render,     // Cameras, then overlay canvases.
    Present,    // The picture is shown.
};

/// What a folder does in each frame: one object of static life. Those of one moment run by their order.
class FrameStep {
public:
    FrameStep(FrameMoment moment, int order, Function<void()> step);
};

/// One frame after the other. A window, a run without one, and tests with a clock of their own step it alike.
///
///  1. Time is sampled, devices are read.
///  2. Scenes and assets whose loads are done.
///  3. Start callbacks.
///  4. Fixed steps, as many as game time asks for.
///  5. Updates: waiting tasks, then components by execution order.
///  6. Timelines.
///  7. Late updates, virtual cameras, tasks that wait for the end of all that.
///  8. Layout and drawing.
///  9. End of frame: its stream, then its tasks. Only when something was drawn.
/// 10. The picture is shown; what was destroyed goes.
class FrameLoop {
public:
    static void Step();
    /// Destroys all scenes and whatever waits, and says how much is left alive.
    static int Shutdown();

    /// Draws every n-th frame only.
    static void SetRenderInterval(int frames);
    static bool IsRenderingThisFrame();

    static Observable<> OnEndOfFrame();
};

}  // namespace Engine
