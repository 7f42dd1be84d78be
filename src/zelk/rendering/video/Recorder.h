#pragma once

#include <memory>
#include <span>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/video/Fwd.h"
#include "zelk/core/numbers/Size2D.h"

namespace Zelk {

/// Makes a film of pictures and sound while they come, so that it is ready soon after the last one. There is
/// one film at a time: it is deleted when the next one begins, unless it was saved elsewhere. Main thread
/// only; the work is done on another one.
class Recorder {
public:
    Recorder();
    ~Recorder();

    /// Throws what VideoWriter throws.
    void StartRecording(Size2D size, int framerate, bool audio);
    /// No more is coming.
    void StopRecording();
    /// Nothing stays of it.
    void CancelRecording();

    bool IsRecording() const { return writer && !isStopped; }
    /// The recording has ended and is not written yet.
    bool IsProcessing() const;
    /// There is a film to be seen.
    bool IsAvairableVideo() const;
    /// Of that film; empty without one.
    std::string OutputVideoPath() const { return IsAvairableVideo() ? path : ""; }
    /// Why the film is lost; empty while all goes well.
    std::string Error() const;
    /// Pictures come faster than they are encoded, so the next one should be left out.
    bool IsBehind();

    // While recording; see VideoWriter.
    void CommitFrame(Image picture, double time);
    void CommitSamples(std::span<const float> samples);

private:
    std::unique_ptr<VideoWriter> writer;  // Null before the first film.
    std::string path;
    bool isStopped = false;
};

}  // namespace Zelk
