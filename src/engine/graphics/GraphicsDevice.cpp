#include "engine/graphics/GraphicsDevice.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/detail/GraphicsState.h"
#include "engine/graphics/detail/SampleTimer.h"

namespace Engine {
namespace {

std::unique_ptr<Detail::GlDevice> device;

}  // namespace

Detail::GlDevice* Detail::GlDevice::TryGet() { return device.get(); }

void GraphicsDevice::Start(const DeviceOptions& options) {
    if (device) throw InvalidOperationError("GraphicsDevice.Start: the device runs already");
    auto context = options.hasWindow ? Detail::OpenWindowContext(options) : Detail::OpenOffscreenContext();
    int width = context->Width() ? context->Width() : options.width;
    int height = context->Height() ? context->Height() : options.height;
    device = std::make_unique<Detail::GlDevice>(std::move(context), options.missingFormats);
    Detail::GraphicsState::Get().ResizeFrame(width, height);
}

void GraphicsDevice::Shutdown() {
    Detail::SampleTimer::Get().ForgetMarks();
    device.reset();
}

bool GraphicsDevice::IsRunning() { return device != nullptr; }
std::string GraphicsDevice::Name() { return device ? device->Name() : "none"; }

int GraphicsDevice::Width() { return Detail::GraphicsState::Get().frameWidth; }
int GraphicsDevice::Height() { return Detail::GraphicsState::Get().frameHeight; }

void GraphicsDevice::Resize(int width, int height) {
    bool followsWindow = device && device->Context().Width() > 0;
    if (!followsWindow) Detail::GraphicsState::Get().ResizeFrame(width, height);
}

void GraphicsDevice::Present() {
    Detail::GraphicsState& state = Detail::GraphicsState::Get();
    if (device && device->Context().Width() > 0) {
        device->Show(device->TargetOf(state.Frame().Get(), nullptr));
        // The next frame is drawn at the window's new size.
        state.ResizeFrame(device->Context().Width(), device->Context().Height());
    }
    Detail::SampleTimer::Get().EndFrame();
    state.EndFrame();
}

const FrameStatistics& GraphicsDevice::Statistics() { return Detail::GraphicsState::Get().lastFigures; }
const std::vector<TimedSample>& GraphicsDevice::Samples() { return Detail::SampleTimer::Get().LastFrame(); }

}  // namespace Engine
