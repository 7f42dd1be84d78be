/*
 * Gives the sound of a film as stereo at the engine's rate. Read copies from the last decoded
 * piece and calls DecodeMore when that is used up; where the track has nothing, it writes silence.
 * next is the frame to be read and start the frame at which samples begins, both counted from the
 * beginning of the film, and Seek resets the two together.
 */
#include "engine/video/detail/FilmSound.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioOutput.h"

namespace Engine::Detail {

FilmSound::FilmSound(const std::string& path)
    : track(path, AVMEDIA_TYPE_AUDIO),
      length(std::max<std::int64_t>(std::llround(track.Length() * AudioOutput::rate), 1)) {}

int FilmSound::Rate() const { return AudioOutput::rate; }

void FilmSound::Seek(std::int64_t frame) {
    next = start = frame;
    samples.clear();
    isInOrder = false;
    // A decoder needs some pieces before it is right again.
    constexpr double run = .2;
    if (track.Exists()) track.Seek(std::max(double(frame) / AudioOutput::rate - run, 0.));
}

int FilmSound::Read(float* to, int frames) {
    frames = int(std::min<std::int64_t>(frames, length - next));
    for (int done = 0; done < frames;) {
        std::int64_t end = start + std::ssize(samples) / 2;
        // Pieces that end before next are passed over here, which also discards the run-up that
        // Seek adds.
        if (next >= end && DecodeMore()) continue;
        // Before and after the track, silence.
        bool isSilent = next < start || next >= end;
        // With next at 100 and start at 340, 240 frames of silence come first; once the track has
        // ended, silence fills the rest.
        std::int64_t left = next < start ? start - next : next < end ? end - next : frames;
        int part = int(std::min<std::int64_t>(left, frames - done));
        if (isSilent)
            std::fill_n(to + 2 * done, 2 * part, 0.f);
        else
            std::copy_n(samples.begin() + 2 * (next - start), 2 * part, to + 2 * done);
        next += part;
        done += part;
    }
    return frames;
}

bool FilmSound::DecodeMore() {
    const AVFrame* frame = track.Exists() ? track.TryGetNext() : nullptr;
    if (!frame) return false;
    // Some films change it on the way.
    Form form{frame->format, frame->sample_rate, frame->ch_layout.nb_channels};
    if (!resampler || form != resampled) {
        AVChannelLayout stereo{}, source = frame->ch_layout;
        av_channel_layout_default(&stereo, 2);
        SwrContext* made = nullptr;
        swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_FLT, AudioOutput::rate, &source,
                            AVSampleFormat(frame->format), frame->sample_rate, 0, nullptr);
        resampler.reset(made);
        resampled = form;
        if (!made || swr_init(made) < 0) return false;
    }
    // Needs the size of the old samples, so it comes before the resize: a piece at 1000 with 2048
    // floats is followed by one at 2024. Counting on avoids gaps and overlaps from rounded
    // timestamps.
    start =
        isInOrder ? start + std::ssize(samples) / 2 : std::llround(track.TimeOf(*frame) * AudioOutput::rate);
    isInOrder = true;
    int room = swr_get_out_samples(resampler.get(), frame->nb_samples);
    samples.resize(2 * std::size_t(std::max(room, 0)));
    auto* to = reinterpret_cast<std::uint8_t*>(samples.data());
    int count = swr_convert(resampler.get(), &to, room,
                            const_cast<const std::uint8_t**>(frame->extended_data), frame->nb_samples);
    // room was an upper limit. A failed conversion leaves an empty piece, and Read goes on to the
    // next.
    samples.resize(2 * std::size_t(std::max(count, 0)));
    return true;
}

}  // namespace Engine::Detail
