#pragma once

#include <vector>

namespace Sounds {

/// A filter of second order.
class Filter {
public:
    static Filter LowPass(double frequency);
    static Filter HighPass(double frequency);
    /// Raises everything well above the frequency by so many decibels.
    static Filter HighShelf(double frequency, double decibels);

    double operator()(double in) {
        double out = b0 * in + kept1;
        kept1 = b1 * in - a1 * out + kept2;
        kept2 = b2 * in - a2 * out;
        return out;
    }
    void Run(std::vector<double>& samples) {
        for (double& sample : samples) sample = (*this)(sample);
    }

private:
    Filter(double b0, double b1, double b2, double a0, double a1, double a2)
        : b0(b0 / a0), b1(b1 / a0), b2(b2 / a0), a1(a1 / a0), a2(a2 / a0) {}

    double b0, b1, b2, a1, a2;
    double kept1 = 0, kept2 = 0;
};

}  // namespace Sounds
