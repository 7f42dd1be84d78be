#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/graphics/Image.h"
#include "engine/video/detail/FilmTrack.h"

namespace Engine::Detail {

/// The pictures of a film that plays, decoded some ahead of their time on a thread of its own.
class PictureStream {
public:
    /// Throws a FormatError that names the file when there are no pictures to be shown.
    explicit PictureStream(const std::string& path);

    int Width() const { return track.Decoder().width; }
    int Height() const { return track.Decoder().height; }
    /// In seconds.
    double Length() const { return track.Length(); }

    /// At the end, goes on from the beginning.
    void SetLooping(bool loops) { isLooping.store(loops, std::memory_order_relaxed); }
    /// The picture for a moment, counted from the beginning of the first round; empty when there is no newer
    /// one than last time. Pictures that come too late are left out, unless the caller waits for them.
    Image Take(double time, bool waits);

private:
    struct Timed {
        double time = 0;
        Image picture;
    };
    void Run(const std::stop_token& stop);
    Image Convert(const AVFrame& frame);

    FilmTrack track;
    FfmpegScaler scaler;
    std::atomic<bool> isLooping = false;

    std::mutex mutex;
    std::condition_variable_any change;
    std::deque<Timed> ready;
    bool isOver = false;
    std::jthread thread;  // Ends before all others go.
};

}  // namespace Engine::Detail
