/*
 * Decodes long sounds ahead of their playing. Fill writes pieces into the ring and Take copies
 * them out; the counts of written and taken frames tell each side how far it may go. StreamFeeder
 * calls Fill for all living streams, again and again on its thread.
 */
#include "engine/audio/detail/SoundStream.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>

#include "engine/audio/detail/Sound.h"
#include "engine/base/Log.h"

namespace Engine {

SoundStream::SoundStream(const Sound& sound, std::int64_t start)
    : path(sound.path), reader(sound.open()), samples(piece * reader->Channels()), frames(piece) {
    Restart(start);
}

void SoundStream::Restart(std::int64_t frame) {
    next = frame;
    reader->Seek(frame);
    // Counts what is left of the old place as taken. Nothing here is locked, so neither Fill nor
    // Take may run meanwhile.
    taken.store(ring.Written(), std::memory_order_relaxed);
    DecodePiece();
}

void SoundStream::Fill() {
    // Goes on only while a whole piece fits, or the ring would write over frames that are still to
    // be taken.
    while (ring.Written() - taken.load(std::memory_order_acquire) <= ring.Size() - piece)
        if (!DecodePiece()) return;
}

bool SoundStream::DecodePiece() {
    if (next == reader->Length()) {
        // Looked at only at the end, so a change of looping during a round counts when that round
        // is over.
        if (!isLooping.load(std::memory_order_relaxed)) return false;
        next = 0;
        reader->Seek(0);
    }
    int wanted = int(std::min<std::int64_t>(piece, reader->Length() - next));
    int count = reader->Read(samples.data(), wanted);
    if (count < wanted) {
        // The file has changed since it was checked. Silence keeps the sound's time.
        if (!std::exchange(isDamaged, true)) Log::Error(path + ": the sound breaks off while it plays");
        std::fill(samples.begin() + count * reader->Channels(), samples.end(), 0.f);
    }
    bool isStereo = reader->Channels() == 2;
    for (int i = 0; i < wanted; i++)
        frames[i] =
            isStereo ? StereoFrame{samples[2 * i], samples[2 * i + 1]} : StereoFrame{samples[i], samples[i]};
    ring.Write(frames.data(), wanted);
    next += wanted;
    return true;
}

int SoundStream::Take(StereoFrame* to, int count) {
    std::int64_t from = taken.load(std::memory_order_relaxed);
    // Gives fewer frames when decoding is behind; the caller has to deal with the rest.
    count = int(std::min<std::int64_t>(count, ring.Written() - from));
    for (int i = 0; i < count; i++) to[i] = ring[from + i];
    // Moved on after the copying, as Fill may write over these frames from then on.
    taken.store(from + count, std::memory_order_release);
    return count;
}

void StreamFeeder::Add(const std::shared_ptr<SoundStream>& stream) {
    std::lock_guard lock(mutex);
    streams.push_back(stream);
}

void StreamFeeder::Feed() {
    {
        std::lock_guard lock(mutex);
        std::erase_if(streams, [](const auto& stream) { return stream.expired(); });
        for (const auto& each : streams)
            if (auto stream = each.lock()) fed.push_back(std::move(stream));
    }
    // Decoding happens outside the lock, so Add need not wait for it. The shared pointers in fed
    // keep the streams alive meanwhile.
    for (const auto& stream : fed) stream->Fill();
    fed.clear();
}

void StreamFeeder::StartThread() {
    thread = std::jthread([this](std::stop_token stop) {
        std::mutex napping;
        std::condition_variable_any alarm;
        while (!stop.stop_requested()) {
            Feed();
            std::unique_lock lock(napping);
            // A nap of 20 milliseconds, which a request to stop cuts short.
            alarm.wait_for(lock, stop, std::chrono::milliseconds(20), [] { return false; });
        }
    });
}

}  // namespace Engine
