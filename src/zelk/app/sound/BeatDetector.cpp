/*
 * Compares each look at the music with the looks before it and reports which kinds of beat begin
 * now. BeginUpdate takes spectrum and samples of both channels and undoes the music volume;
 * EndUpdate then judges the bands and the whole energy, and combines them into flags. All
 * histories share one write position and one fill count, which move on only after each of them has
 * been read and written. Hithats also drive the tempo.
 */
#include "zelk/app/sound/BeatDetector.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioMixer.h"
#include "engine/base/Time.h"
#include "zelk/app/sound/AudioVolumeManager.h"

namespace Zelk {
namespace {

/// Between two beats of the same band, in seconds.
constexpr double minBeatSeparation = 0.05f;

/// As the mixer plays it, in decibels.
float MusicVolume() {
    const Ref<AudioMixer>& mixer = AudioVolumeManager::Instance()->GetAudioMixer();
    return mixer ? mixer->TryGetVolume("BGMVolume").value_or(0) : 0;
}

}  // namespace

bool BeatDetector::Onset::Begins(bool isAbove, double now) {
    // Only a rise counts. One that comes too early is lost, not delayed: after a beat at 1.00, a
    // rise at 1.03 gives none, nor does the same sound still going on at 1.06.
    bool begins = isAbove && !wasAbove && now - last >= minBeatSeparation;
    wasAbove = isAbove;
    if (begins) last = now;
    return begins;
}

float BeatDetector::History::Sum(int count) const {
    float sum = 0;
    for (int i = 0; i < count; i++) sum += values[std::size_t(i)];
    return sum;
}

// Requests and added decibels count too, since this is the volume that the mixer has, not the
// player's setting.
bool BeatDetector::IsMusicSilent() { return MusicVolume() <= -80; }

void BeatDetector::InitDetector() {
    time = Time::RealSinceStart();
    bands = {};
    energyOnset = {};
    energies = surplus = {};
    heardCount = next = 0;
    detectedBeat = BeatType::None;
    bpm.Reset();
    sinceHithat = {};
    // Counts the reset as a beat, so that a sound already playing at a look right after it is not
    // taken for a new one.
    for (Band& band : bands) band.onset.last = time;
    energyOnset.last = time;
}

bool BeatDetector::Update() {
    bool isHeard = BeginUpdate();
    if (isHeard) EndUpdate();
    return isHeard;
}

bool BeatDetector::BeginUpdate() {
    if (IsMusicSilent()) return false;
    // As if the music played at full volume. More than this would make beats of faint other sounds, too.
    constexpr float mostScale = 8;
    // At -6 dB the factor is about 2; from about -18 dB down it stays at 8.
    float scale = std::min(std::pow(10.f, -MusicVolume() / 20), mostScale);
    time = Time::RealSinceStart();
    for (int channel : {0, 1}) {
        Samples& spectrum = spectra[std::size_t(channel)];
        Samples& samples = frames[std::size_t(channel)];
        AudioOutput::ReadSpectrum(channel, spectrum, audioSource);
        AudioOutput::ReadSamples(channel, samples, audioSource);
        for (float& amplitude : spectrum) amplitude *= scale;
        for (float& sample : samples) sample *= scale;
    }
    return true;
}

void BeatDetector::EndUpdate() {
    audioSpectrum.Update(spectra[0], 1);
    // The lowest band is more rumble than music.
    for (int band = 1; band < bandCount; band++) FindBeats(band);

    detectedBeat = HasEnergyBeat() ? BeatType::Energy : BeatType::None;
    constexpr int firstOfSnare = 8, endOfSnare = bandCount - 4;
    if (CountBeats(1, 7) >= 2) detectedBeat = detectedBeat | BeatType::Kick;
    // The limit is (23 - 1 - 8) / 3 = 4 of the 15 bands from 8 to 22. The top two of these count
    // for the hithat as well.
    if (CountBeats(firstOfSnare, endOfSnare) >= (endOfSnare - 1 - firstOfSnare) / 3)
        detectedBeat = detectedBeat | BeatType::Snare;
    if (CountBeats(bandCount - 6, bandCount) >= 1) detectedBeat = detectedBeat | BeatType::Hithat;

    // Must come after FindBeats and HasEnergyBeat, which compare with the earlier looks and then
    // write this one at next. Once 43 places are full, the oldest is overwritten.
    heardCount = std::min(heardCount + 1, History::length);
    next = (next + 1) % History::length;
    if (Contains(detectedBeat, BeatType::Hithat)) MeasureTempo();
}

/// Three bands to an octave, the lowest from 0 on. Amplitudes are taken at half their frequency, which is
/// where the limits below were found.
float BeatDetector::AverageOf(int band) const {
    constexpr float highest = AudioOutput::rate / 2.f;
    constexpr int count = AudioOutput::window;
    int octave = band / 3;
    // Each octave starts where the one below ends, at half its own upper end. With a rate of
    // 48000, band 12 opens octave 4, which runs from 750 to 1500 Hz, and covers 750 to 1000.
    float low = octave == 0 ? 0 : std::ldexp(highest, octave - octaves);
    float step = (std::ldexp(highest, octave + 1 - octaves) - low) / 3;
    auto indexOf = [](float frequency) {
        return std::clamp(int(frequency / AudioOutput::rate * count), 0, count / 2 - 1);
    };
    int first = indexOf(low + step * float(band % 3)), last = indexOf(low + step * float(band % 3 + 1));
    float loudest = 0;
    for (const Samples& spectrum : spectra) {
        float sum = 0;
        for (int i = first; i <= last; i++) sum += spectrum[std::size_t(i)];
        // The louder channel decides, so a sound on one side only is not halved. Both ends of the
        // range are included, so the divisor is at least 1.
        loudest = std::max(loudest, sum / float(last - first + 1));
    }
    return loudest;
}

void BeatDetector::FindBeats(int index) {
    Band& band = bands[std::size_t(index)];
    float floor = index <= 6 ? 0.003f : 0.001f;
    float factor = index <= 6 ? 2 : index <= 19 ? 3 : 4;
    float average = AverageOf(index);
    float mean = heardCount > 0 ? band.history.Sum(heardCount) / float(heardCount) : 0;
    // The floor keeps near silence from beating, where a tiny rise is already a multiple of the
    // mean. In band 10 a mean of 0.004 asks for more than 0.012; at the first look the mean is 0
    // and only the floor counts.
    band.isBeating = band.onset.Begins(average > floor && average > factor * mean, time);
    band.history.values[std::size_t(next)] = average;
}

int BeatDetector::CountBeats(int first, int end) const {
    return int(std::count_if(bands.begin() + first, bands.begin() + end,
                             [](const Band& band) { return band.isBeating; }));
}

/// The more evenly loud the music is, the less it takes.
bool BeatDetector::HasEnergyBeat() {
    float sum = 0;
    for (const Samples& samples : frames)
        for (float sample : samples) sum += sample * sample;
    float energy = std::sqrt(sum / AudioOutput::window) * 100;

    float above = energy, usual = 0;
    if (heardCount > 0) {
        float mean = energies.Sum(heardCount) / float(heardCount), variance = 0;
        int positive = 0;
        for (int i = 0; i < heardCount; i++) {
            float distance = energies.values[std::size_t(i)] - mean;
            variance += distance * distance / float(heardCount);
            positive += surplus.values[std::size_t(i)] > 0;
        }
        // The factor on the mean falls as the variance grows: about 1.51 at 0 and 1 at 200. With a
        // mean of 10 and no variance, an energy of 20 leaves a surplus of about 4.9.
        above = std::max(energy - mean * (-0.0025714f * variance + 1.5142857f), 0.f);
        // Looks without a surplus are left out of this average: 0, 0, 3 and 5 give 4, not 2.
        if (positive > 0) usual = surplus.Sum(heardCount) / float(positive);
    }
    energies.values[std::size_t(next)] = energy;
    surplus.values[std::size_t(next)] = above;
    return energyOnset.Begins(energy > 2 && above > usual, time);
}

void BeatDetector::MeasureTempo() {
    // Zero at the first hithat, which only starts the watch. An early return leaves it running, so
    // the interval is still measured from the first of two close hits. Half a second gives 120.
    double passed = sinceHithat.Elapsed();
    // One beat may reach some bands a frame later.
    if (passed > 0 && passed < minBeatSeparation) return;
    if (passed > 0) bpm.Add(float(60 / passed));
    sinceHithat = {};
    sinceHithat.Start();
}

}  // namespace Zelk
