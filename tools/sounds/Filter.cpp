/*
 * Works out the coefficients of second-order filters from a corner frequency in Hz and the common
 * sample rate. Each function passes b0, b1, b2, a0, a1, a2 in that order to the private
 * constructor, which divides by a0.
 */
#include "Filter.h"

#include <cmath>
#include <numbers>

#include "Samples.h"

namespace Sounds {
namespace {

/// The angle that a frequency turns in one sample, and the width of a filter without a peak.
struct Corner {
    explicit Corner(double frequency) {
        double angle = 2 * std::numbers::pi * frequency / rate;
        cosine = std::cos(angle);
        width = std::sin(angle) / std::numbers::sqrt2;
    }
    double cosine;
    double width;
};

}  // namespace

Filter Filter::LowPass(double frequency) {
    Corner at(frequency);
    // Leaves a steady level as it is: the b's and the a's both add up to 2 - 2 * cosine.
    double b = (1 - at.cosine) / 2;
    return {b, 2 * b, b, 1 + at.width, -2 * at.cosine, 1 - at.width};
}

Filter Filter::HighPass(double frequency) {
    Corner at(frequency);
    double b = (1 + at.cosine) / 2;
    return {b, -2 * b, b, 1 + at.width, -2 * at.cosine, 1 - at.width};
}

Filter Filter::HighShelf(double frequency, double decibels) {
    Corner at(frequency);
    // The square of a is the full gain: 4 decibels give 1.259, and 1.259 squared is 1.585.
    double a = std::pow(10, decibels / 40);
    double more = a + 1, less = a - 1, slope = 2 * std::sqrt(a) * at.width;
    return {a * (more + less * at.cosine + slope), -2 * a * (less + more * at.cosine),
            a * (more + less * at.cosine - slope), more - less * at.cosine + slope,
            2 * (less - more * at.cosine),         more - less * at.cosine - slope};
}

}  // namespace Sounds
