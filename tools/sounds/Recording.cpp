/*
 * Makes the finished sound of a score. Each player is played note by note, brought to its own
 * level and mixed, then the room is added once for all of them. Record filters the mix, folds the
 * tail of a loop back to its beginning, sets the loudness and interleaves the two sides. The
 * loudness is measured after the folding, because the overlap can make the beginning louder.
 */
#include "Recording.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "Filter.h"
#include "Reverb.h"
#include "Score.h"
#include "engine/base/Data.h"

namespace Sounds {
namespace {

float Factor(float decibels) { return std::pow(10.f, decibels / 20); }

/// The loudest 0.4 seconds as people hear them, in LUFS.
float Loudness(const Stereo& mix) {
    constexpr int block = rate / 10;
    // Counted in tenths of a second. The spare blocks give even a very short sound a complete
    // window of four.
    std::vector<double> powers(mix[0].size() / block + 4);
    for (const std::vector<float>& side : mix) {
        // Filters remember what went through them, so each side gets new ones.
        Filter head = Filter::HighShelf(1500, 4), low = Filter::HighPass(38);
        for (std::size_t i = 0; i < side.size(); i++) {
            double heard = low(head(side[i]));
            powers[i / block] += heard * heard;
        }
    }
    double most = 0;
    for (std::size_t i = 0; i + 4 <= powers.size(); i++)
        most = std::max(most, powers[i] + powers[i + 1] + powers[i + 2] + powers[i + 3]);
    // The small number keeps the logarithm finite: silence gives about -120.7.
    return float(-.691 + 10 * std::log10(most / (4 * block) + 1e-12));
}

void Add(std::vector<float>& sum, const std::vector<float>& samples, float factor) {
    if (sum.size() < samples.size()) sum.resize(samples.size());
    for (std::size_t i = 0; i < samples.size(); i++) sum[i] += factor * samples[i];
}

/// Each note from its direction.
Stereo Play(const Player& player, const Instrument& instrument) {
    // Notes from one direction share a buffer, so each direction is turned into left and right
    // only once.
    std::map<float, std::vector<float>> directions;
    std::uint32_t seed = 0;
    for (const Note& note : player.notes) {
        // Three semitones are one step of a quarter of the spread: pitch 72 lies a whole spread to
        // the right of 60. The rounding keeps the number of directions small.
        float pan = player.pan + player.spread * std::round(float(note.pitch - 60) / 3) / 4;
        // Counting the seed up gives each note its own noise, yet the same at each run.
        instrument.Play(note, ++seed, directions[std::clamp(pan, -1.f, 1.f)]);
    }
    Stereo sound;
    for (const auto& [pan, samples] : directions) {
        // The angle goes from 0 at the left to a quarter turn at the right. In the middle both
        // sides get .71, so the power stays the same everywhere.
        float angle = (1 + pan) * std::numbers::pi_v<float> / 4;
        Add(sound[0], samples, std::cos(angle));
        Add(sound[1], samples, std::sin(angle));
    }
    return sound;
}

/// All players and their room.
Stereo Play(const Score& score, const Engine::Data& instruments) {
    Stereo mix, toRoom;
    for (const Player& player : score.players) {
        Stereo sound = Play(player, Instrument(instruments.Get(player.instrument)));
        // Measuring first makes the level independent of how loud the instrument is: from -30 to
        // -20 takes a factor of 3.16.
        float factor = Factor(player.level - Loudness(sound));
        for (int side = 0; side < 2; side++) {
            Add(mix[side], sound[side], factor);
            Add(toRoom[side], sound[side], factor * Factor(player.room));
        }
    }
    Stereo room = AddRoom(toRoom, score.room);
    for (int side = 0; side < 2; side++) Add(mix[side], room[side], 1);
    return mix;
}

/// What lies behind the end is heard from the beginning on, as in the round before.
void Wrap(std::vector<float>& samples, std::size_t length) {
    // A tail longer than the loop goes round several times. The length must be above 0.
    for (std::size_t i = length; i < samples.size(); i++) samples[i % length] += samples[i];
    samples.resize(length);
}

/// Rounds off the few peaks that would be too high.
float Soften(float sample) {
    constexpr float straight = .7f, highest = .93f;
    float size = std::abs(sample);
    // The curve leaves the straight part with the same slope, so there is no kink: .93 becomes
    // .875, and nothing gets above .93.
    if (size <= straight) return sample;
    return std::copysign(
        straight + (highest - straight) * std::tanh((size - straight) / (highest - straight)), sample);
}

/// Nobody hears what is 30 decibels below the loudest moment; who waits for the end of a sound hears silence
/// then.
void CutTail(std::vector<float>& samples) {
    float loudest = 0;
    for (float sample : samples) loudest = std::max(loudest, std::abs(sample));
    auto isHeard = [loudest](float sample) { return std::abs(sample) > loudest / 30; };
    // The place after the last sample that is heard, or 0 in silence. It is rounded up to an even
    // number to keep left and right paired, and one pair stays in any case.
    auto end = std::find_if(samples.rbegin(), samples.rend(), isHeard).base() - samples.begin();
    samples.resize(std::size_t(std::max<std::ptrdiff_t>(end + end % 2, 2)));
    // At most .2 seconds, as both sides are counted. With fewer than four samples the fade is 0
    // and the loop does not run.
    std::size_t fade = std::min<std::size_t>(samples.size() / 4, 2 * rate / 5);
    for (std::size_t i = 0; i < fade; i++) samples[samples.size() - 1 - i] *= float(i) / float(fade);
}

}  // namespace

std::vector<float> Record(const Engine::Data& sound, const Engine::Data& instruments) {
    Score score(sound);
    // Checked before anything is played, so that the message points to the player in the score.
    for (const Player& player : score.players)
        if (!instruments.TryFind(player.instrument))
            sound.Get("players").Get(player.name).Fail("there is no instrument '" + player.instrument + "'");
    Stereo mix = Play(score, instruments);
    for (std::vector<float>& side : mix) {
        // Runs before the folding, over the sound in one piece, so that the tail goes round
        // already filtered.
        Filter rumble = Filter::HighPass(30);
        for (float& sample : side) sample = float(rumble(sample));
        if (score.loops) Wrap(side, std::size_t(std::llround(score.Seconds() * rate)));
    }
    float factor = Factor(score.loudness - Loudness(mix));
    std::vector<float> samples(2 * mix[0].size());
    for (std::size_t i = 0; i < samples.size(); i++) samples[i] = Soften(mix[i % 2][i / 2] * factor);
    if (!score.loops) CutTail(samples);
    return samples;
}

}  // namespace Sounds
