#include "zelk/rendering/video/Recorder.h"

#include "engine/audio/AudioOutput.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/video/VideoWriter.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

Recorder::Recorder() = default;
Recorder::~Recorder() { CancelRecording(); }

void Recorder::StartRecording(Size2D size, int framerate, bool audio) {
    CancelRecording();
    path = Device::Current().TemporaryFolder() + "/" + RenderTextureUtil::DatedName("Video", ".mp4");
    writer = std::make_unique<VideoWriter>(
        path,
        VideoOptions{.width = size.width, .height = size.height, .framerate = framerate, .hasSound = audio});
    isStopped = false;
}

void Recorder::StopRecording() {
    if (!IsRecording()) return;
    writer->Finish();
    isStopped = true;
}

void Recorder::CancelRecording() {
    if (!writer) return;
    writer = nullptr;
    Log::Guard("Deleting a film", [this] { Files::Delete(path); });
}

bool Recorder::IsProcessing() const { return writer && isStopped && !writer->IsOver(); }
bool Recorder::IsAvairableVideo() const { return writer && writer->IsOver() && writer->Error().empty(); }
std::string Recorder::Error() const { return writer ? writer->Error() : ""; }

bool Recorder::IsBehind() {
    if (!writer) return false;
    // Without a sound device frames may be quicker than time, and then they wait for the film.
    if (!AudioOutput::HasDevice()) writer->WaitWhileBehind();
    return writer->IsBehind();
}

void Recorder::CommitFrame(Image picture, double time) {
    if (IsRecording()) writer->AddPicture(std::move(picture), time);
}
void Recorder::CommitSamples(std::span<const float> samples) {
    if (IsRecording()) writer->AddSound(samples);
}

}  // namespace Zelk
