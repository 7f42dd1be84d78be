/*
 * Resamples one sound to the output's rate and adds it to the mix, with its loudness sliding from
 * one order to the next. Mix cuts a request into pieces, and MixPiece puts the new frames from
 * Fetch behind the four left over from the piece before, so the curve runs on across pieces. Fetch
 * reads ahead of the place that is heard, wraps for loops and fades the end. SettlePosition closes
 * each piece and publishes the time and the end for other threads. The rest of the playing state
 * belongs to the mixing thread and has no lock.
 */
#include "engine/audio/detail/Voice.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioOutput.h"
#include "engine/audio/detail/SoundStream.h"

namespace Engine {
namespace {

// How many frames a change of loudness takes, so that it never clicks. A sound's own beginning stays crisp.
constexpr int framesToStart = 48;
constexpr int framesToHold = 240;
constexpr int framesToChange = 960;
/// At the end of a sound that breaks off.
constexpr int framesToEnd = 48;

/// One frame, as steps count them.
constexpr std::uint64_t whole = 1ull << 32;

constexpr int mostAtOnce = 256;
/// Of the sound, for those of the mix.
constexpr int mostFetched = 2048;

/// The curve through four even steps, between the second and the third.
float Between(float a, float b, float c, float d, float t) {
    // A cubic that gives b at t = 0 and c at t = 1, with slopes taken from the neighbours, so that
    // stretches join without a kink.
    float slope = .5f * (c - a);
    float bend = a - 2.5f * b + 2 * c - .5f * d;
    float twist = .5f * (d - a) + 1.5f * (b - c);
    return ((twist * t + bend) * t + slope) * t + b;
}

}  // namespace

Voice::Voice(std::shared_ptr<const Sound> played, std::int64_t start) : sound(std::move(played)) {
    if (sound->samples.empty()) stream = std::make_shared<SoundStream>(*sound, start);
    StartAt(start);
}

void Voice::StartAt(std::int64_t frame) {
    next = frame;
    fraction = 0;
    // Nothing comes before the first frame, so this is silence. The three frames fetched next put
    // that first frame into around[1] and leave next at frame + 3.
    around[0] = {};
    Fetch(around + 1, 3);
    SettlePosition();
}

void Voice::SettlePosition() {
    // Just after a loop has wrapped, this is negative and means the tail: next = 1 gives -2, the
    // last frame but one.
    double frame = double(next - 3) + double(fraction) / whole;
    if (frame < 0) frame += double(sound->length);
    position.store(frame / sound->rate, std::memory_order_relaxed);
    if (!isLooping && frame >= double(sound->length)) isOver.store(true, std::memory_order_release);
}

void Voice::Follow(const VoiceOrder& order) {
    bool holds = order.kind != VoiceOrder::Kind::Play;
    if (!holds) {
        isLooping = order.isLooping;
        if (stream) stream->SetLooping(isLooping);
        step = std::uint64_t(std::llround(double(order.pitch) * sound->rate / AudioOutput::rate * whole));
    }
    Loudness wanted = holds ? Loudness{} : order.loudness;
    if (wanted == aim && holds == isHeld) return;
    if (holds == isHeld)
        framesToAim = framesToChange;
    else
        framesToAim = Position() == 0 ? framesToStart : framesToHold;
    aim = wanted;
    isHeld = holds;
}

void Voice::Mix(const VoiceOrder& order, StereoFrame* mix, int count) {
    if (IsOver()) return;
    Follow(order);
    while (count > 0 && !IsOver()) {
        // The fade-out is done. A voice whose first order is a pause leaves here too, while step
        // is still 0 and must not divide below.
        if (isHeld && framesToAim == 0) {
            if (order.kind == VoiceOrder::Kind::End) isOver.store(true, std::memory_order_release);
            return;
        }
        // The last bound keeps what is fetched within the buffer of MixPiece: a step of 16 frames
        // allows 2048 / 16 = 128 at once.
        int part = std::min({count, mostAtOnce, int(mostFetched * whole / step)});
        if (framesToAim > 0) part = std::min(part, framesToAim);
        MixPiece(mix, part);
        mix += part;
        count -= part;
    }
}

void Voice::MixPiece(StereoFrame* mix, int count) {
    StereoFrame frames[mostFetched + 4];
    // With a fraction of .5, a step of 1.5 frames and a count of 3, the sound is read at .5, 2 and
    // 3.5. The end is 5, so 5 new frames come in and the fraction becomes 0.
    std::uint64_t end = fraction + count * step;
    int passed = int(end / whole);
    std::copy_n(around, 4, frames);
    Fetch(frames + 4, passed);

    StereoFrame added[mostAtOnce];
    if (step == whole && fraction == 0) {
        std::copy_n(frames + 1, count, added);
    } else {
        for (int i = 0; i < count; i++) {
            std::uint64_t at = fraction + i * step;
            const StereoFrame* near = frames + at / whole;
            float t = float(std::uint32_t(at)) / float(whole);
            added[i] = {Between(near[0].left, near[1].left, near[2].left, near[3].left, t),
                        Between(near[0].right, near[1].right, near[2].right, near[3].right, t)};
        }
    }
    std::copy_n(frames + passed, 4, around);
    fraction = end % whole;

    Loudness change;
    if (framesToAim > 0) change = (aim - now) * (1 / float(framesToAim));
    for (int i = 0; i < count; i++) {
        Loudness here = now + change * float(i + 1);
        float both = .5f * (added[i].left + added[i].right);
        added[i] = {added[i].left * here.flat + both * here.left,
                    added[i].right * here.flat + both * here.right};
        mix[i].left += added[i].left;
        mix[i].right += added[i].right;
    }
    if (framesToAim > 0) {
        framesToAim -= count;
        // Takes the goal itself at the end, so that rounding leaves no rest of sound after a fade
        // to silence.
        now = framesToAim == 0 ? aim : now + change * float(count);
    }
    heard.Write(added, count);
    SettlePosition();
}

void Voice::Fetch(StereoFrame* frames, int count) {
    while (count > 0) {
        if (next >= sound->length) {
            if (!isLooping) {
                std::fill_n(frames, count, StereoFrame{});
                // The silence counts too, or SettlePosition would never see the end.
                next += count;
                return;
            }
            next = 0;
        }
        int part = int(std::min<std::int64_t>(count, sound->length - next));
        if (stream) {
            part = stream->Take(frames, part);
            if (part == 0) {
                // The decoder is late: it goes on from here when it can.
                std::fill_n(frames, count, StereoFrame{});
                return;
            }
        } else {
            const float* from = &sound->samples[std::size_t(next * sound->channels)];
            for (int i = 0; i < part; i++)
                frames[i] = sound->channels == 2 ? StereoFrame{from[2 * i], from[2 * i + 1]}
                                                 : StereoFrame{from[i], from[i]};
        }
        if (!isLooping) {
            std::int64_t left = sound->length - next;
            // With 100 frames left, the fade begins at index 52 with 48/48 and gives the last
            // frame 1/48.
            for (std::int64_t i = std::max<std::int64_t>(left - framesToEnd, 0); i < part; i++) {
                float fade = float(left - i) / framesToEnd;
                frames[i] = {frames[i].left * fade, frames[i].right * fade};
            }
        }
        next += part;
        frames += part;
        count -= part;
    }
}

void Voice::Skip(const VoiceOrder& order, std::int64_t count) {
    if (IsOver()) return;
    Follow(order);
    now = aim;
    framesToAim = 0;
    if (isHeld) return;
    double length = double(sound->length);
    double target = double(next - 3) + (double(fraction) + double(count) * double(step)) / whole;
    // The length is added first because the place can be negative after a wrap, and fmod keeps the
    // sign.
    if (isLooping) target = std::fmod(target + length, length);
    if (target >= length) {
        isOver.store(true, std::memory_order_release);
        return;
    }
    // Comes before StartAt, which takes three frames from the stream at once. StartAt also clears
    // the fraction, so that is set last.
    if (stream) stream->Restart(std::int64_t(target));
    StartAt(std::int64_t(target));
    fraction = std::uint64_t((target - std::floor(target)) * whole);
}

}  // namespace Engine
