#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/PropertyId.h"
#include "engine/graphics/RenderTexture.h"

namespace Engine {

struct DeviceOptions {
    /// Shows frames in a window; otherwise they are drawn all the same and can be read.
    bool hasWindow = false;
    std::string title = "Toy Railway";
    /// Of the window at first, if there is room for it. Device::SetResolution changes it, with a window or
    /// without.
    int width = 1280;
    int height = 720;
    bool isFullScreen = false;
    /// Formats to do without, as on a lesser device.
    std::vector<RenderFormat> missingFormats = {};
};

/// Figures of one frame.
struct FrameStatistics {
    int draws = 0;
    int triangles = 0;
};

/// How long a named part of a frame took.
struct TimedSample {
    PropertyId id;
    double milliseconds = 0;
    /// On the graphics side; -1 when the driver does not tell. Comes a few frames late.
    double gpuMilliseconds = -1;
};

/// The connection to the graphics driver: OpenGL ES 3.1, with a window or without one. There is one at most,
/// and the pictures are the same. Textures and meshes may be made before it starts; shut it down before the
/// program ends.
class GraphicsDevice {
public:
    /// Throws an IoError that says what is missing.
    static void Start(const DeviceOptions& options = {});
    /// What textures held on the graphics side is lost, and so is what was not readable.
    static void Shutdown();
    static bool IsRunning();

    // Without a window these do nothing.
    /// Frames of the display that each picture stays; 0 does not wait for the display.
    static void SetVerticalSync(int displayFrames);
    /// How many frames a second there are where they do not wait for the display; 0 for as many as possible.
    static void SetFramerate(float framerate);
    /// Until the next frame may begin. Also after frames in which nothing was drawn.
    static void Wait();

    /// Ends the frame: shows the frame buffer in the window, if there is one, and begins new figures.
    static void Present();
    /// Of the last frame that was presented.
    static const FrameStatistics& Statistics();
    /// Of the last frame, in order of their beginning.
    static const std::vector<TimedSample>& Samples();
};

}  // namespace Engine
