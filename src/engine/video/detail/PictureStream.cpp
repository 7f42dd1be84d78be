/*
 * Decodes a film's pictures on a worker thread and hands them over by time. Run pulls frames from
 * the track, turns each into an RGBA Image and queues it with its moment; Take removes from the
 * front of that queue what is due. The mutex guards the queue and isOver, and one condition
 * variable serves both sides: room for the worker, news for a waiting caller.
 */
#include "engine/video/detail/PictureStream.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine::Detail {
namespace {

constexpr std::size_t mostAhead = 6;

/// Those of the film, or what its size lets expect.
int ColoursOf(const AVFrame& frame) {
    if (frame.colorspace != AVCOL_SPC_UNSPECIFIED) return frame.colorspace;
    return frame.height >= 720 ? SWS_CS_ITU709 : SWS_CS_ITU601;
}

}  // namespace

PictureStream::PictureStream(const std::string& path) : track(path, AVMEDIA_TYPE_VIDEO) {
    if (!track.Exists() || Width() <= 0 || Height() <= 0)
        throw FormatError(path + " cannot be played: there are no pictures in it.");
    thread = std::jthread([this](const std::stop_token& stop) {
        Log::Guard("A film", [&] { Run(stop); });
        // Set under the lock once Run has ended, so that a caller waiting in Take wakes and does
        // not wait for ever.
        std::lock_guard lock(mutex);
        isOver = true;
        change.notify_all();
    });
}

void PictureStream::Run(const std::stop_token& stop) {
    double roundStart = 0;
    bool hasPictures = false;
    while (!stop.stop_requested()) {
        const AVFrame* frame = track.TryGetNext();
        if (!frame) {
            // A round without any is the last one: the file may be gone.
            if (!isLooping || !std::exchange(hasPictures, false)) return;
            track.Seek(0);
            // Times keep growing over the rounds: in a film of 2 s, the frame at 0.5 s of the
            // second round is due at 2.5.
            roundStart += Length();
            continue;
        }
        hasPictures = true;
        Timed next{roundStart + track.TimeOf(*frame), Convert(*frame)};
        std::unique_lock lock(mutex);
        // A stop ends this wait too; otherwise joining the thread would hang while the queue is
        // full.
        change.wait(lock, stop, [this] { return ready.size() < mostAhead; });
        ready.push_back(std::move(next));
        change.notify_all();
    }
}

Image PictureStream::Convert(const AVFrame& frame) {
    Image picture(Width(), Height());
    auto format = AVPixelFormat(frame.format);
    // The call reuses or frees the old context, so the scaler has to let go of it first.
    scaler.reset(sws_getCachedContext(scaler.release(), frame.width, frame.height, format, Width(), Height(),
                                      AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!scaler) throw FormatError("its colours are of a kind that cannot be shown.");
    const int* colours = sws_getCoefficients(ColoursOf(frame));
    bool isFull = frame.color_range == AVCOL_RANGE_JPEG;
    sws_setColorspaceDetails(scaler.get(), colours, isFull, colours, 1, 0, 1 << 16, 1 << 16);
    // Films begin with their top row, pictures here with the lowest.
    int row = 4 * Width();
    // Starts at the last row in memory and steps backwards: for 70 by 46 a row is 280 bytes, and
    // the film's first row goes to byte 45 * 280 = 12600.
    std::uint8_t* rows[] = {picture.Bytes().data() + std::ptrdiff_t(Height() - 1) * row};
    int steps[] = {-row};
    sws_scale(scaler.get(), frame.data, frame.linesize, 0, frame.height, rows, steps);
    return picture;
}

Image PictureStream::Take(double time, bool waits) {
    Image due;
    std::unique_lock lock(mutex);
    for (;;) {
        // A later due picture replaces the one before: with 0, 0.03 and 0.07 queued, a call for
        // 0.05 returns the second and leaves the third.
        while (!ready.empty() && ready.front().time <= time) {
            due = std::move(ready.front().picture);
            ready.pop_front();
            change.notify_all();
        }
        if (!waits || isOver || !ready.empty()) return due;
        change.wait(lock, [this] { return isOver || !ready.empty(); });
    }
}

}  // namespace Engine::Detail
