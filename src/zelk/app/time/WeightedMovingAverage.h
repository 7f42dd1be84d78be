#pragma once

#include <vector>

namespace Zelk {

/// The average of the last samples, of which the newest weighs most: with 5 of them it counts five times, the
/// oldest once. 0 before there were enough.
class WeightedMovingAverage {
public:
    explicit WeightedMovingAverage(int limit) { Reset2(limit); }

    /// Begins anew with another number of samples.
    void Reset2(int limit);
    void Reset() { ringBuffer.clear(); }
    /// As if all samples had been this one.
    void Fill(float v);
    void Add(float v);

    /// There are enough samples.
    bool IsEnabled() const { return N > 0 && int(ringBuffer.size()) == N; }
    float Value() const { return wma; }
    /// The newest sample.
    float Near() const { return ringBuffer.empty() ? 0 : ringBuffer[std::size_t(pos)]; }

private:
    std::vector<float> ringBuffer;
    float wma = 0;
    int pos = 0;  // Of the newest sample.
    int N = 0;
};

}  // namespace Zelk
