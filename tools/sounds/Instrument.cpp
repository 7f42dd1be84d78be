/*
 * Turns one note into samples by adding up the layers of an instrument. For each layer a Course
 * settles the length and the movement of the pitch, then tones, string and noise are summed into
 * one buffer, filtered, shaped by the Course's loudness and added to what the caller already has.
 * One Random serves all layers of a note, so their order decides which noise each of them gets.
 */
#include "Instrument.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Filter.h"
#include "Notation.h"
#include "Samples.h"

namespace Sounds {
namespace {

/// Low notes ring longer than high ones.
double LengthAt(double frequency, double secondsAt440) { return secondsAt440 * std::sqrt(440 / frequency); }

/// What is left after each sample.
double Fall(double seconds) { return std::pow(.001, 1 / (seconds * rate)); }

// For amplitudes: 20 decibels are a factor of 10, and -60 are the .001 that Fall counts with.
double Factor(double decibels) { return std::pow(10, decibels / 20); }

/// A note's way through its layer: how long it sounds, and how its pitch moves.
class Course {
public:
    // Keeps a reference to the layer, which must outlive the Course. A pitch set in the layer is a
    // frequency in Hz and overrides the note's own.
    Course(const Layer& layer, const Note& note)
        : layer(layer), frequency(layer.pitch > 0 ? layer.pitch : Frequency(note.pitch)) {
        double rings = std::max(LengthAt(frequency, layer.string), double(layer.noise));
        // The longest part decides. A tone that stays counts as 1e9 seconds, far too many samples
        // for an int, so a release has to bring it down below.
        for (auto [ratio, level, seconds] : layer.partials)
            rings = std::max(rings, seconds > 0 ? LengthAt(frequency, seconds) : 1e9);
        if (layer.release > 0) rings = std::min(rings, note.length + layer.release);
        length = int(rings * rate);
        // A note of .5 seconds with a release of .2 has at most 33600 samples and falls from 24000
        // on. If everything dies away before the note ends, this lies behind the length and
        // nothing falls.
        releaseFrom = layer.release > 0 ? int(note.length * rate) : length;
    }

    double FrequencyAt(int sample) const {
        double seconds = double(sample) / rate;
        double away = 0;
        // After slide[1] seconds exp(-5), or .0067, of the way is left: of 12 semitones, .08. The
        // vibrato below starts after .2 seconds and is complete at .5.
        if (layer.slide[1] > 0) away += layer.slide[0] * std::exp(-5 * seconds / layer.slide[1]);
        double depth = layer.vibrato * std::clamp((seconds - .2) / .3, 0., 1.);
        away += depth * std::sin(2 * std::numbers::pi * 5.3 * seconds);
        return frequency * std::exp2(away / 12);
    }

    /// Rises and falls in quarters of a wave, so that two sounds that meet are as loud as one.
    double LoudnessAt(int sample) const {
        double rise = layer.attack > 0 ? std::min(sample / double(layer.attack * rate), 1.) : 1;
        // The divisor cannot be 0 for a sample below length, as releaseFrom is smaller still.
        // Halfway through the release the fall is .5, and its sine .71.
        double fall = sample > releaseFrom ? double(length - sample) / (length - releaseFrom) : 1;
        return std::sin(rise * std::numbers::pi / 2) * std::sin(fall * std::numbers::pi / 2);
    }

    const Layer& layer;
    double frequency;
    int length;
    int releaseFrom;
};

void AddTone(const Course& course, std::array<float, 3> partial, float accent, std::vector<double>& samples) {
    auto [ratio, decibels, seconds] = partial;
    // Above half the rate, 24000 Hz, a tone would fold back to a lower one. The limit of 19200
    // leaves some room for slide and vibrato, which are not counted here.
    if (course.frequency * ratio > .4 * rate) return;
    // What is played harder is brighter, too.
    double loudness = Factor(decibels + .25 * accent * std::log2(std::max(ratio, 1.f)));
    double fall = seconds > 0 ? Fall(LengthAt(course.frequency, seconds)) : 1;
    // A point on the unit circle is turned a little for each sample, which saves a call of sin
    // each time. The angle is renewed every 64 samples; the point itself goes on from where it is,
    // so a change of pitch makes no jump.
    double sine = 0, cosine = 1, turnSine = 0, turnCosine = 1;
    for (int i = 0; i < course.length && loudness > 1e-6; i++) {
        if (i % 64 == 0) {
            double turn = 2 * std::numbers::pi * ratio * course.FrequencyAt(i) / rate;
            turnSine = std::sin(turn);
            turnCosine = std::cos(turn);
        }
        samples[i] += loudness * sine;
        loudness *= fall;
        // Kept aside because the new cosine still needs the old sine.
        double next = sine * turnCosine + cosine * turnSine;
        cosine = cosine * turnCosine - sine * turnSine;
        sine = next;
    }
}

/// A wave that runs round and round a string, and loses its edges on the way.
void AddString(const Course& course, std::vector<double>& samples) {
    double period = rate / course.frequency;
    // Taking off .6 keeps part between .1 and 1.1, where the tuning stays well below 1. At 440 Hz
    // the period is 109.09, so whole is 108, part .59 and tuning .26.
    int whole = int(period - .6);
    double part = period - .5 - whole;  // The mean of neighbours is half a sample late.
    double tuning = (1 - part) / (1 + part);
    // The loss is applied once in a round, so it gathers the fall of a whole period.
    double loss = std::pow(Fall(LengthAt(course.frequency, course.layer.string)), period);

    // Plucked at a seventh of its length, with the flesh of a finger.
    constexpr double place = 1 / 7., softness = .6;
    std::vector<double> string(whole);
    double soft = 0;
    // The first round only settles the smoothing, so that the end of the string joins its
    // beginning without a step. A seventh at 6/7 and the rest at -1/7 cancel out, which leaves
    // hardly any steady offset to go round.
    for (int i = 0; i < 2 * whole; i++) {
        double wanted = i % whole < place * whole ? 1 - place : -place;
        string[i % whole] = soft = softness * soft + (1 - softness) * wanted;
    }

    double before = 0, tunedIn = 0, tunedOut = 0;
    for (int i = 0; i < course.length; i++) {
        // A reference: what is heard now is replaced by what comes round next time.
        double& here = string[i % whole];
        samples[i] += here;
        double mean = loss * .5 * (here + before);
        before = here;
        // Lets all frequencies through equally loud but late by about part of a sample, which
        // tunes the string between whole lengths.
        tunedOut = tuning * (mean - tunedOut) + tunedIn;
        tunedIn = mean;
        here = tunedOut;
    }
}

void AddNoise(const Course& course, Random& random, std::vector<double>& samples) {
    double loudness = 1, fall = Fall(course.layer.noise);
    for (int i = 0; i < course.length; i++, loudness *= fall) samples[i] += loudness * random.Next();
}

}  // namespace

const Engine::Type<Layer> Layer::type{"SoundLayer",
                                      {
                                          {"partials", &Layer::partials},
                                          {"string", &Layer::string},
                                          {"noise", &Layer::noise},
                                          {"level", &Layer::level},
                                          {"attack", &Layer::attack},
                                          {"release", &Layer::release},
                                          {"pitch", &Layer::pitch},
                                          {"slide", &Layer::slide},
                                          {"vibrato", &Layer::vibrato},
                                          {"low", &Layer::low},
                                          {"high", &Layer::high},
                                      }};

Instrument::Instrument(const Engine::Data& data) {
    Engine::ReadContext context;
    Engine::ValueRules<std::vector<Layer>>::Read(layers, data, context);
    // Course relies on this: without a release the length of such a tone would not fit into an
    // int.
    for (const Layer& layer : layers)
        for (auto [ratio, level, seconds] : layer.partials)
            if (seconds <= 0 && layer.release <= 0) data.Fail("a tone that stays needs a release");
}

void Instrument::Play(const Note& note, std::uint32_t seed, std::vector<float>& samples) const {
    std::size_t first = std::size_t(note.start * rate);
    Random random(seed);
    std::vector<double> added;
    for (const Layer& layer : layers) {
        Course course(layer, note);
        // One buffer serves all layers, so it has to be set back to zeros for each.
        added.assign(course.length, 0);
        for (const auto& partial : layer.partials) AddTone(course, partial, note.accent, added);
        if (layer.string > 0) AddString(course, added);
        if (layer.noise > 0) AddNoise(course, random, added);
        if (layer.low > 0) Filter::LowPass(layer.low).Run(added);
        if (layer.high > 0) Filter::HighPass(layer.high).Run(added);

        // Only ever grows, since notes played before may reach further than this one.
        if (samples.size() < first + added.size()) samples.resize(first + added.size());
        double loudness = Factor(layer.level + note.accent);
        for (int i = 0; i < course.length; i++)
            samples[first + i] += float(loudness * course.LoudnessAt(i) * added[i]);
    }
}

}  // namespace Sounds
