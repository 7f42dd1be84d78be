/*
 * Owns the one connection to the driver and passes calls on to it. Start makes the context, then
 * the device around it. TryGet lends the device out as a plain pointer, null before Start and
 * after Shutdown, and the calls here that need a device do nothing then. Present closes the frame
 * for the timer and the state even without a device.
 */
#include "engine/graphics/GraphicsDevice.h"

#include "engine/base/Errors.h"
#include "engine/graphics/detail/GraphicsState.h"
#include "engine/graphics/detail/MappedFiles.h"
#include "engine/graphics/detail/SampleTimer.h"

namespace Engine {
namespace {

std::unique_ptr<Detail::GlDevice> device;

}  // namespace

Detail::GlDevice* Detail::GlDevice::TryGet() { return device.get(); }

void GraphicsDevice::Start(const DeviceOptions& options) {
    if (device) throw InvalidOperationError("GraphicsDevice.Start: the device runs already");
    auto context = options.hasWindow ? Detail::OpenWindowContext(options) : Detail::OpenOffscreenContext();
    // Before the driver compiles the first shader.
    Detail::FillMappedFiles();
    device = std::make_unique<Detail::GlDevice>(std::move(context), options.missingFormats);
}

void GraphicsDevice::Shutdown() {
    Detail::SampleTimer::Get().ForgetMarks();
    // The pointer is cleared before the device is destroyed, so TryGet already returns null while
    // its destructor runs.
    device.reset();
}

bool GraphicsDevice::IsRunning() { return device != nullptr; }
void GraphicsDevice::SetVerticalSync(int displayFrames) {
    if (device) device->Context().SetVerticalSync(displayFrames);
}

void GraphicsDevice::SetFramerate(float framerate) {
    if (device) device->Context().SetFramerate(framerate);
}

void GraphicsDevice::Wait() {
    if (device) device->Context().Wait();
}

void GraphicsDevice::Present() {
    Detail::GraphicsState& state = Detail::GraphicsState::Get();
    // With a context width of 0 nothing is shown, but the frame still ends below.
    if (device && device->Context().Width() > 0) device->Show(device->TargetOf(state.Frame().Get(), nullptr));
    Detail::SampleTimer::Get().EndFrame();
    state.EndFrame();
}

const FrameStatistics& GraphicsDevice::Statistics() { return Detail::GraphicsState::Get().lastFigures; }
const std::vector<TimedSample>& GraphicsDevice::Samples() { return Detail::SampleTimer::Get().LastFrame(); }

}  // namespace Engine
