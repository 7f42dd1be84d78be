/*
 * Reduces a spectrum to the loudest amplitude near each middle frequency, then moves a slowly
 * falling peak and a smoothed mean after it by the unscaled frame time.
 */
#include "zelk/app/sound/AudioSpectrum.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioOutput.h"
#include "engine/base/Time.h"

namespace Zelk {

using Engine::AudioOutput;
using Engine::Time;

void AudioSpectrum::Update(std::span<const float> spectrum, float scale) {
    constexpr float bandwidth = 1.414f;
    constexpr float fallSpeed = 0.08f;  // A second.
    constexpr float sensibility = 8;
    float fall = fallSpeed * Time::UnscaledDelta();
    float filter = std::exp(-sensibility * Time::UnscaledDelta());
    auto indexOf = [&](float frequency) {
        // With 1024 values and a rate of 48000, 1000 Hz gives 42. The spectrum must not be empty,
        // since size() - 1 is the last index.
        auto index = std::size_t(frequency / AudioOutput::rate * 2 * float(spectrum.size()));
        return std::min(index, spectrum.size() - 1);
    };
    for (std::size_t band = 0; band < levels.size(); band++) {
        std::size_t low = indexOf(middleFrequencies[band] / bandwidth);
        std::size_t high = indexOf(middleFrequencies[band] * bandwidth);
        float level = 0;
        for (std::size_t i = low; i <= high; i++) level = std::max(level, spectrum[i] * scale);
        levels[band] = level;
        peakLevels[band] = std::max(level, peakLevels[band] - fall);
        // The exponential makes the speed independent of the frame rate: at 60 frames a second the
        // mean goes about an eighth of the way each time.
        meanLevels[band] = level - (level - meanLevels[band]) * filter;
    }
}

}  // namespace Zelk
