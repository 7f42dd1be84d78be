#pragma once

#include <array>
#include <span>

namespace Zelk {

/// What a spectrum display shows: how loud eight bands around these frequencies are.
class AudioSpectrum {
public:
    static constexpr std::array<float, 8> middleFrequencies{63, 125, 500, 1000, 2000, 4000, 6000, 8000};
    using Values = std::array<float, middleFrequencies.size()>;

    /// Amplitudes of even steps from 0 to half the rate of the output; once in a frame.
    void Update(std::span<const float> spectrum, float scale);

    /// Of the last update.
    const Values& Levels() const { return levels; }
    /// Rise at once and fall slowly.
    const Values& PeakLevels() const { return peakLevels; }
    /// Follow within a moment.
    const Values& MeanLevels() const { return meanLevels; }

private:
    Values levels{};
    Values peakLevels{};
    Values meanLevels{};
};

}  // namespace Zelk
