#pragma once

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "zelk/ui/texts/WordPlaces.h"

namespace Zelk {

/// Splits Japanese, which has no blanks, into words. It knows none: at each place between two characters it
/// adds up what speaks for a boundary there. The weights come from content/words/Japanese.yaml, which
/// tools/words makes.
class WordSegmenter {
public:
    /// With the game's weights, or with others.
    WordSegmenter();
    using Weights = std::array<std::unordered_map<TetradChar, int>, WordPlaces::tableCount>;
    explicit WordSegmenter(Weights weights) : weights(std::move(weights)) {}

    /// Adds the words to the list.
    void Segment(std::u16string_view input, std::vector<std::u16string>& output) const;
    /// Whether a word ends at this place.
    bool IsBoundary(const WordPlaces& place) const;

    /// Speaks for a boundary everywhere.
    static constexpr int Bias = 2252;

private:
    Weights weights;
};

}  // namespace Zelk
