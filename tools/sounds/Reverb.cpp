/*
 * Computes the echoes of a room with eight delays that feed each other. The sound of each side
 * waits a moment, is smeared by four short delays in a row and then enters every second way. What
 * leaves the ways is damped, heard, mixed and sent in again until it has died away.
 */
#include "Reverb.h"

#include <cmath>

#include "Filter.h"

namespace Sounds {
namespace {

// A ring of fixed length. Next has to be read before Push, which overwrites that very place and
// moves on.
struct Delay {
    explicit Delay(int length) : samples(length) {}
    double Next() const { return samples[at]; }
    void Push(double sample) {
        samples[at] = sample;
        at = (at + 1) % samples.size();
    }
    std::vector<double> samples;
    std::size_t at = 0;
};

/// Smears a sound without colouring it.
struct Smear {
    Delay delay;
    double operator()(double in) {
        constexpr double mix = .62;
        double late = delay.Next();
        double kept = in + mix * late;
        delay.Push(kept);
        return late - mix * kept;
    }
};

}  // namespace

Stereo AddRoom(const Stereo& played, float seconds) {
    // Eight ways through the room, of lengths that have nothing in common.
    constexpr int lengths[8] = {1187, 1319, 1511, 1733, 1949, 2203, 2467, 2741};
    std::vector<Delay> ways;
    std::vector<double> losses;
    std::vector<Filter> walls;
    for (int length : lengths) {
        ways.emplace_back(length);
        // What is left after one pass, so that 60 decibels are gone after the given seconds: for
        // 1187 samples and one second, .843. The shelf takes a little more from high tones at each
        // pass.
        losses.push_back(std::pow(.001, length / (seconds * rate)));
        walls.push_back(Filter::HighShelf(3500, -2.5));
    }
    std::vector<Smear> smears[2];
    // The right side's delays are 23 samples longer, which makes the two sides differ.
    for (int side = 0; side < 2; side++)
        for (int length : {241, 167, 577, 431}) smears[side].push_back({Delay(length + side * 23)});
    Delay before[2] = {Delay(700), Delay(850)};

    std::size_t size = std::max(played[0].size(), played[1].size()) + std::size_t(seconds * 1.2f * rate);
    Stereo room{std::vector<float>(size), std::vector<float>(size)};
    for (std::size_t i = 0; i < size; i++) {
        double in[2];
        for (int side = 0; side < 2; side++) {
            in[side] = before[side].Next();
            before[side].Push(i < played[side].size() ? played[side][i] : 0);
            for (Smear& smear : smears[side]) in[side] = smear(in[side]);
        }
        // All ways are read before one is written. Taking off a quarter of the sum keeps the
        // power: a lone 1 becomes .75 and seven times -.25, whose squares add up to 1.
        double out[8], sum = 0;
        for (int way = 0; way < 8; way++) {
            out[way] = walls[way](ways[way].Next()) * losses[way];
            sum += out[way];
        }
        // Each way ends in all others, and nothing gets lost there.
        for (int way = 0; way < 8; way++) ways[way].Push(in[way % 2] + out[way] - sum / 4);
        for (int way = 0; way < 8; way++) room[way % 2][i] += float((way % 4 < 2 ? .4 : -.4) * out[way]);
    }
    return room;
}

}  // namespace Sounds
