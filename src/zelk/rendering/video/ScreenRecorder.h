#pragma once

#include <optional>

#include "engine/audio/AudioOutput.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/rendering/targets/RenderTarget.h"
#include "zelk/rendering/video/Recorder.h"

namespace Zelk {

/// Films the finished frames with UI and sound, without the device's borders, and keeps small pictures of the
/// last six seconds. Times are real ones, in seconds.
class ScreenRecorder {
public:
    struct Options {
        /// At most so large, in the shape of the safe area.
        Size2D videoSize;
        Size2D thumbnailSize;
        /// So many pictures are taken each second, and so many shown: with more, all goes faster.
        int fps = 15;
        int movieFPS = 24;
        /// From now to the first picture; at least some frames pass.
        float delay = 0;
        bool audio = false;
    };

    ScreenRecorder();
    ~ScreenRecorder();

    /// Ends the recording before. Throws when no film can be written.
    void StartRecording(const Options& options);
    /// A recording that has not begun never does.
    void StopRecording(float delay);
    const Recorder& Film() const { return recorder; }

    /// While a film is made, and as long as there is a finished one.
    bool IsThumbnailAvailable() const;
    /// Counted from any number on, round and round. Null before the first one.
    Ref<RenderTexture> GetThumbnail(int index) const;
    Size2D ThumbnailSize() const { return thumbssize; }

    static constexpr float thumbnailTick = .1f;

private:
    enum class Phase { None, LazyRecording, Recording, LazyStopping };

    void Update();
    void Capture();
    void ReadSound();
    /// Hands the film the picture that was taken last.
    void Commit(const Ref<RenderTexture>& picture);
    void StopRecording2();

    Phase phase = Phase::None;
    Options options;
    float shape = 1;  // Of the film, whatever becomes of the window.
    Size2D ssize;
    Size2D thumbssize;
    float lazyRecordingSec = 0;
    int lazyRecordingFrame = 0;
    float lazyStoppingSec = 0;

    double start = 0;  // Of the first picture, on the Clock.
    int frameIndex = 0;
    int lastStep = 0;                 // When the last picture was taken, in steps of `fps`.
    RenderTarget target{"Recorder"};  // The last picture, and the one before.
    Ref<Texture2D> readable;
    std::vector<std::unique_ptr<RenderTarget>> thumbnail;
    int thumbnailCount = 0;
    bool writeThumbnail = false;
    FramerateTimingWatch thumbnailTiming{1 / thumbnailTick};

    Recorder recorder;
    std::optional<AudioTap> tap;
    std::vector<float> samples;
    std::shared_ptr<ControlToken<int>> captureScreen;
    StructChangeChecker lastRenderUICountChecker;
    Subscription update;
};

}  // namespace Zelk
