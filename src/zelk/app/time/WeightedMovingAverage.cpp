/*
 * Keeps the last N samples in a ring and weighs them anew at each Add once it is full.
 */
#include "zelk/app/time/WeightedMovingAverage.h"

#include <algorithm>

namespace Zelk {

void WeightedMovingAverage::Reset2(int limit) {
    N = std::max(limit, 0);
    ringBuffer.clear();
    ringBuffer.reserve(std::size_t(N));
    wma = 0;
}

void WeightedMovingAverage::Fill(float v) {
    ringBuffer.assign(std::size_t(N), v);
    pos = 0;
    wma = v;
}

void WeightedMovingAverage::Add(float v) {
    if (N == 0) return;
    if (int(ringBuffer.size()) < N) {
        pos = int(ringBuffer.size());
        ringBuffer.push_back(v);
    } else {
        // Past the newest lies the oldest, which gives way.
        pos = (pos + 1) % N;
        ringBuffer[std::size_t(pos)] = v;
    }
    if (!IsEnabled()) return;
    float sum = 0;
    // Samples 1, 2, 3 with N = 3 give 3*3 + 2*2 + 1*1 = 14, divided by 6.
    for (int age = 0; age < N; age++) sum += float(N - age) * ringBuffer[std::size_t((pos - age + N) % N)];
    wma = sum / float(N * (N + 1) / 2);
}

}  // namespace Zelk
