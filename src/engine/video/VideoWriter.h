#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <thread>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/video/Fwd.h"

namespace Engine {

namespace Detail {
class FilmEncoder;
}

struct VideoOptions {
    /// Both even.
    int width = 0;
    int height = 0;
    /// The most pictures a second.
    int framerate = 30;
    bool hasSound = true;
    /// FFmpeg's names. These two make films that every phone, computer and browser shows.
    std::string pictureEncoder = "libx264";
    std::string soundEncoder = "aac";
};

/// Writes a film into an MP4 file, and encodes it on a thread of its own while more is coming. The file is
/// there when all of it is written, and not before; when that fails or is given up, nothing stays.
///
///     VideoWriter film("train.mp4", {.width = 640, .height = 360});
///     film.AddPicture(Graphics::ReadFrame(), 0);
///     film.Finish();
///     co_await WaitUntil([&] { return film.IsOver(); });
///     if (!film.Error().empty()) ...
class VideoWriter {
public:
    /// Throws a NotSupportedError when an encoder is missing and an IoError when the file cannot be written.
    VideoWriter(const std::string& path, const VideoOptions& options);
    /// Gives the film up unless it is over.
    ~VideoWriter();

    /// It is to be seen from that second of the film on. Pictures come in order, the first one at 0; those
    /// that are too close to the one before are left out.
    void AddPicture(Image picture, double time);
    /// Goes on with the sound, from the film's beginning: 48000 samples a second and channel, left and right
    /// by turns. At the end it is made as long as the pictures are.
    void AddSound(std::span<const float> samples);
    /// So many pictures wait to be encoded that whoever films the present should leave some out.
    bool IsBehind() const;

    /// No more is coming.
    void Finish();
    /// The file is there, or there is an error.
    bool IsOver() const;
    /// Why there will be no film; empty while all goes well.
    std::string Error() const;

private:
    struct Piece {
        Image picture;
        double time = 0;
        std::vector<float> samples;
    };
    void Add(Piece piece);
    void Run(const std::stop_token& stop);

    std::unique_ptr<Detail::FilmEncoder> encoder;  // Only the thread's, once that runs.
    mutable std::mutex mutex;
    std::condition_variable_any change;
    std::deque<Piece> pieces;
    bool isComplete = false;
    bool isOver = false;
    std::string error;
    std::jthread thread;  // Ends before all others go.
};

}  // namespace Engine
