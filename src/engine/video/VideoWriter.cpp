/*
 * Hands pictures and sound from the callers to an encoder on a separate thread. Add puts pieces
 * into a queue, Run takes them out in the same order and encodes them, and Finish marks the end of
 * the queue. The mutex guards the queue, both flags and the error; the encoder needs no lock, as
 * Run alone uses it after construction.
 */
#include "engine/video/VideoWriter.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/video/detail/FilmEncoder.h"

namespace Engine {
namespace {

constexpr int mostWaiting = 16;

}  // namespace

VideoWriter::VideoWriter(const std::string& path, const VideoOptions& options)
    : encoder(std::make_unique<Detail::FilmEncoder>(path, options)),
      thread([this](const std::stop_token& stop) { Run(stop); }) {}

VideoWriter::~VideoWriter() = default;

void VideoWriter::AddPicture(Image picture, double time) {
    Add({.picture = std::move(picture), .time = time, .samples = {}});
}

void VideoWriter::AddSound(std::span<const float> samples) {
    Add({.picture = {}, .samples{samples.begin(), samples.end()}});
}

void VideoWriter::Add(Piece piece) {
    std::lock_guard lock(mutex);
    if (isComplete) throw InvalidOperationError("VideoWriter: the film is finished already.");
    // Once Run has ended nobody takes pieces out any more, so they are dropped here; after a
    // failure the caller learns why from Error.
    if (isOver) return;
    pieces.push_back(std::move(piece));
    change.notify_all();
}

bool VideoWriter::IsBehind() const {
    std::lock_guard lock(mutex);
    return std::ranges::count_if(pieces, [](const Piece& each) { return !each.picture.IsEmpty(); }) >=
           mostWaiting;
}

void VideoWriter::Finish() {
    std::lock_guard lock(mutex);
    isComplete = true;
    change.notify_all();
}

bool VideoWriter::IsOver() const {
    std::lock_guard lock(mutex);
    return isOver;
}

std::string VideoWriter::Error() const {
    std::lock_guard lock(mutex);
    return error;
}

void VideoWriter::Run(const std::stop_token& stop) {
    std::string reason;
    try {
        for (;;) {
            std::unique_lock lock(mutex);
            // Gives false only when a stop is requested and there is nothing to do. With pieces
            // left it gives true, hence the second look at stop below.
            if (!change.wait(lock, stop, [this] { return isComplete || !pieces.empty(); })) break;
            if (pieces.empty()) {
                lock.unlock();
                encoder->Finish();
                break;
            }
            Piece piece = std::move(pieces.front());
            pieces.pop_front();
            lock.unlock();
            if (stop.stop_requested()) break;
            if (piece.picture.IsEmpty())
                encoder->AddSound(piece.samples);
            else
                encoder->AddPicture(piece.picture, piece.time);
        }
    } catch (...) {
        reason = Describe(std::current_exception());
    }
    // Goes before isOver is set, so the encoder's destructor has dealt with an unfinished film by
    // the time IsOver gives true.
    encoder = nullptr;
    std::lock_guard lock(mutex);
    pieces.clear();
    error = std::move(reason);
    isOver = true;
}

}  // namespace Engine
