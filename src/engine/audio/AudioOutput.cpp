/*
 * Keeps sound going, with or without a device. While a device is open, its callback pulls frames
 * from the mixdown and the feeder works on its own thread; otherwise the main thread feeds and
 * mixes as much as the passed time calls for, so sounds still move on. At the end of a game frame
 * the sources' orders are published to the mixdown. Samples, spectrum and taps look back into the
 * ring of what was mixed.
 */
#include "engine/audio/AudioOutput.h"

#include <kiss_fftr.h>

#include <cmath>
#include <string>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/audio/detail/Mixdown.h"
#include "engine/audio/detail/SoundDevice.h"
#include "engine/audio/detail/SoundStream.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/scene/FrameLoop.h"

namespace Engine {

/// All that sounds, and what drives it.
struct Studio {
    Mixdown mixdown;
    StreamFeeder feeder;
    std::vector<VoiceOrder> orders;
    std::vector<StereoFrame> frames = std::vector<StereoFrame>(4096);
    double now = 0;
    // What rounding to whole audio frames left over, from -0.5 to 0.5, carried into the next call
    // of MixFor.
    double partOfFrame = 0;

    // Its callback uses the mixdown. Members are destroyed in reverse order, so the device has to
    // be declared after it.
    SoundDevice device{[this](StereoFrame* to, int count) { mixdown.Mix(to, count); }};
    // What the game asked for, not what is there: it stays true when a device gets lost, and so
    // BeginFrame looks for another.
    bool wantsDevice = false;
    double nextAttempt = 0;

    static Studio& Get() {
        static Studio studio;
        return studio;
    }

    ~Studio() { Close(); }

    // The thread starts only when the device goes from closed to open; a second call changes
    // nothing.
    bool Open() {
        if (!device.IsOpen() && device.Open()) feeder.StartThread();
        return device.IsOpen();
    }

    // The device stops asking for frames before the thread that feeds the streams ends.
    void Close() {
        device.Close();
        feeder.StopThread();
    }

    void BeginFrame() {
        // The exchange stores the new time and yields the old one. A clock that was set back
        // counts as no time passed.
        double passed =
            std::max(Clock::Current().Seconds() - std::exchange(now, Clock::Current().Seconds()), 0.);
        if (device.IsLost()) {
            Log::Information("The sound device has gone.");
            Close();
            // Lets the next condition try again in this same frame; after that, attempts are 3
            // seconds apart: one that fails at 10 is followed by one at 13.
            nextAttempt = now;
        }
        if (wantsDevice && !device.IsOpen() && now >= nextAttempt) {
            constexpr double pause = 3;
            nextAttempt = now + pause;
            if (Open()) Log::Information("There is a sound device.");
        }
        if (!device.IsOpen()) MixFor(passed);
    }

    // If 800.4 frames are wanted, 800 are mixed and 0.4 is kept; at 800.6 it is 801, and -0.4 is
    // kept. Without this, short game frames would add up to a drift.
    void MixFor(double seconds) {
        double wanted = partOfFrame + seconds * AudioOutput::rate;
        std::int64_t due = std::llround(wanted);
        partOfFrame = wanted - double(due);
        // After a long break, only what can still be asked for is mixed.
        std::int64_t skipped = due - mixdown.Heard().Size();
        if (skipped > 0) {
            mixdown.Skip(skipped);
            due -= skipped;
        }
        // Goes in blocks that fit the buffer, such as 4096, 4096 and 808 for 9000. No thread feeds
        // the streams here, so it is done before each block.
        while (due > 0) {
            int part = int(std::min<std::int64_t>(due, std::ssize(frames)));
            feeder.Feed();
            mixdown.Mix(frames.data(), part);
            due -= part;
        }
    }

    void EndFrame() {
        // Clearing keeps the memory, so the list need not grow anew each time.
        orders.clear();
        AudioSource::GiveAllOrders(orders);
        mixdown.Publish(orders);
        // Nobody is there to hear it, and it goes on from here.
        device.SetPaused(Application::IsPaused());
    }
};

namespace {

const FrameStep beginning(FrameMoment::Input, -100, [] { Studio::Get().BeginFrame(); });
/// When everything stands where it will be seen.
const FrameStep end(FrameMoment::FollowUp, 100, [] { Studio::Get().EndFrame(); });

void CheckChannel(int channel) {
    if (channel != 0 && channel != 1)
        throw ArgumentOutOfRangeError("AudioOutput: there is no channel " + std::to_string(channel));
}

/// The last samples; silence where there were none.
void ReadLast(const FrameRing* heard, int channel, std::span<float> samples) {
    // Written counts on without wrapping: with 10000 written and 1024 asked for, this reads 8976
    // to 9999.
    std::int64_t first = heard ? heard->Written() - std::ssize(samples) : 0;
    for (int i = 0; i < int(samples.size()); i++) {
        StereoFrame frame = heard ? (*heard)[first + i] : StereoFrame{};
        samples[i] = channel == 0 ? frame.left : frame.right;
    }
}

/// Reads the amplitudes of a real signal that is twice as long as the answer.
class SpectrumReader {
public:
    SpectrumReader() {
        double sum = 0;
        for (int i = 0; i < size; i++) {
            // Blackman and Harris: neighbouring tones stay apart, and far ones do not leak.
            double turn = 2 * 3.14159265358979 * i / size;
            double value =
                .35875 - .48829 * std::cos(turn) + .14128 * std::cos(2 * turn) - .01168 * std::cos(3 * turn);
            weights[i] = float(value);
            sum += value;
        }
        // Scales the weights to a sum of 2. A steady tone splits evenly between positive and
        // negative frequencies, and only one half is read, so a tone of amplitude 1 in the middle
        // of a band shows as 1.
        for (float& weight : weights) weight *= float(2 / sum);
    }

    void Read(const FrameRing* heard, int channel, std::span<float> amplitudes) {
        ReadLast(heard, channel, samples);
        for (int i = 0; i < size; i++) samples[i] *= weights[i];
        kiss_fftr(plan.get(), samples, tones);
        // The transform gives size / 2 + 1 tones; the last, at half the sample rate, has no place
        // in the answer.
        for (int i = 0; i < size / 2; i++) amplitudes[i] = std::hypot(tones[i].r, tones[i].i);
    }

private:
    static constexpr int size = 2 * AudioOutput::window;
    struct Free {
        void operator()(kiss_fftr_cfg plan) const { kiss_fftr_free(plan); }
    };
    std::unique_ptr<kiss_fftr_state, Free> plan{kiss_fftr_alloc(size, 0, nullptr, nullptr)};
    float weights[size];
    float samples[size];
    kiss_fft_cpx tones[size / 2 + 1];
};

}  // namespace

bool AudioOutput::OpenDevice() {
    Studio::Get().wantsDevice = true;
    // Should opening fail now, the next BeginFrame may try again without a pause.
    Studio::Get().nextAttempt = 0;
    return Studio::Get().Open();
}

void AudioOutput::CloseDevice() {
    // Cleared as well as closing, or BeginFrame would soon open the device again.
    Studio::Get().wantsDevice = false;
    Studio::Get().Close();
}

bool AudioOutput::HasDevice() { return Studio::Get().device.IsOpen(); }

void AudioOutput::Feed(const std::shared_ptr<SoundStream>& stream) { Studio::Get().feeder.Add(stream); }

// No source means the whole mix. A source without a main gives null, which ReadLast turns into
// silence.
const FrameRing* AudioOutput::TryGetHeard(const Ref<AudioSource>& source) {
    return source == nullptr ? &Studio::Get().mixdown.Heard()
           : source->main    ? &source->main->Heard()
                             : nullptr;
}

void AudioOutput::ReadSamples(int channel, std::span<float, window> samples, const Ref<AudioSource>& source) {
    CheckChannel(channel);
    ReadLast(TryGetHeard(source), channel, samples);
}

void AudioOutput::ReadSpectrum(int channel, std::span<float, window> amplitudes,
                               const Ref<AudioSource>& source) {
    CheckChannel(channel);
    // Made at the first call and kept, since plan and weights do not change. Its buffers are
    // shared by all calls, so two must not run at once.
    static SpectrumReader reader;
    reader.Read(TryGetHeard(source), channel, amplitudes);
}

// Starts at the present end, so a new tap gets only what is mixed from now on.
AudioTap::AudioTap() : next(Studio::Get().mixdown.Heard().Written()) {}

// Gives left and right by turns and returns the number of floats, not frames: room for 1024 takes
// up to 512 frames. What does not fit waits for the next call, unless the reader falls behind by
// more than three quarters of the ring; then the oldest is passed over.
int AudioTap::Read(std::span<float> samples) {
    const FrameRing& heard = Studio::Get().mixdown.Heard();
    std::int64_t end = heard.Written();
    // What the mixing is about to write over is lost, too.
    next = std::max(next, end - heard.Size() * 3 / 4);
    int count = int(std::min<std::int64_t>(end - next, std::ssize(samples) / 2));
    for (int i = 0; i < count; i++) {
        StereoFrame frame = heard[next + i];
        samples[2 * i] = frame.left;
        samples[2 * i + 1] = frame.right;
    }
    next += count;
    return 2 * count;
}

}  // namespace Engine
