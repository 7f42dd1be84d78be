#include "zelk/rendering/video/ScreenRecorderManager.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

constexpr const char* cannotRecord = "text/ここではビデオをとれません";
constexpr const char* cannotWrite = "text/ビデオを書きこめませんでした。ディスクはいっぱいですか？";

}  // namespace

const Type<ScreenRecorderSettings> ScreenRecorderSettings::type{
    "Zelk::ScreenRecorderSettings",
    SavedRecord::type,
    {{"enableRecording", &ScreenRecorderSettings::enableRecording}}};
const Type<ScreenRecorderManager> ScreenRecorderManager::type{"Zelk::ScreenRecorderManager", Object::type};

bool ScreenRecorderSettings::IsEnable() const {
    return LibrarySettings::Instance()->enableScreenRecording && enableRecording;
}

const Ref<ScreenRecorderManager>& ScreenRecorderManager::Instance() {
    return SingletonUtil::Require<ScreenRecorderManager>();
}

bool ScreenRecorderManager::IsRecordingSupported() {
    const Ref<ScreenRecorderSettings>& settings = ScreenRecorderSettings::Instance();
    return settings && settings->IsEnable();
}

void ScreenRecorderManager::StartRecording(float delay) {
    int fps = std::clamp(int(FramerateManager::Instance()->TargetFramerate()), 1, 30);
    Start(fps, fps, delay, true);
}

void ScreenRecorderManager::StartRecordingFasterRate(float delay) { Start(15, 24, delay, false); }

void ScreenRecorderManager::Start(int fps, int movieFPS, float delay, bool audio) {
    if (!IsRecordingSupported()) return;
    Size2D screen = ScreenResolutionManager::RawSize();
    // Phones have more pixels than processors.
    if (Device::Current().IsHandheld()) screen = screen / 2;
    Size2D size = screen.AdjustedMaxPixels(360000);
    error.clear();
    isFailureTold = false;
    try {
        recorder.StartRecording({.videoSize = size,
                                 .thumbnailSize = size.AdjustedMaxPixels(22500),
                                 .fps = fps,
                                 .movieFPS = movieFPS,
                                 .delay = delay,
                                 .audio = audio});
    } catch (const Engine::Error& reason) {
        Log::Error(reason.what());
        bool isMissing = dynamic_cast<const NotSupportedError*>(&reason);
        error = TextUtil::Localized(isMissing ? cannotRecord : cannotWrite);
    }
}

void ScreenRecorderManager::StopRecording(float delay) {
    if (IsRecordingSupported()) recorder.StopRecording(delay);
}

Ref<RenderTexture> ScreenRecorderManager::GetThumbnail(int index) const {
    return IsThumbnailAvailable() ? recorder.GetThumbnail(index) : nullptr;
}

std::string ScreenRecorderManager::Error() {
    if (std::string reason = recorder.Film().Error();
        !reason.empty() && !std::exchange(isFailureTold, true)) {
        Log::Error(reason);
        error = TextUtil::Localized(cannotWrite);
    }
    return error;
}

}  // namespace Zelk
