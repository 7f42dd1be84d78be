#pragma once

#include "engine/device/Device.h"
#include "zelk/rendering/video/ScreenRecorder.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Whether the player wants the screen to be recorded. On phones, which get warm of it, that is his decision.
class ScreenRecorderSettings final : public SerializableSingleton<ScreenRecorderSettings> {
public:
    static const Type<ScreenRecorderSettings> type;

    /// The game has to allow it, too: see LibrarySettings.
    bool IsEnable() const;
    void SetEnableRecording(bool enable) { SetValue(enableRecording, enable); }

private:
    bool enableRecording = !Device::Current().IsHandheld();
};

/// Makes films of what the player sees and hears:
///
///     ScreenRecorderManager::Instance()->StartRecording(0.2f);
///     ...
///     ScreenRecorderManager::Instance()->StopRecording(0);
///
/// Soon after that IsRecordingAvailable, and OutputVideoPath says where the film is until the next one
/// begins. Where recording is not supported nothing happens. Delays are in seconds.
class ScreenRecorderManager final : public Object {
public:
    static const Type<ScreenRecorderManager> type;
    static const Ref<ScreenRecorderManager>& Instance();
    static bool IsRecordingSupported();

    void StartRecording(float delay);
    /// Without sound, and faster than it was.
    void StartRecordingFasterRate(float delay);
    void StopRecording(float delay);
    /// Also while a delay passes.
    bool IsRecording() const { return recorder.Film().IsRecording(); }

    // Small pictures of the last seconds, for a button.
    bool IsThumbnailAvailable() const { return IsRecordingSupported() && recorder.IsThumbnailAvailable(); }
    /// Null when there is none.
    Ref<RenderTexture> GetThumbnail(int index) const;
    Size2D GetThumbnailSize() const { return IsThumbnailAvailable() ? recorder.ThumbnailSize() : Size2D(); }
    static constexpr float GetThumbnailTickSec() { return ScreenRecorder::thumbnailTick; }

    bool IsRecordingAvailable() const { return recorder.Film().IsAvairableVideo(); }
    std::string OutputVideoPath() const { return recorder.Film().OutputVideoPath(); }

    /// Why there is no film, for the player. Empty while all goes well.
    std::string Error();
    bool IsError() { return !Error().empty(); }
    void ClearError() { error.clear(); }

private:
    void Start(int fps, int movieFPS, float delay, bool audio);

    ScreenRecorder recorder;
    std::string error;
    bool isFailureTold = true;
};

}  // namespace Zelk
