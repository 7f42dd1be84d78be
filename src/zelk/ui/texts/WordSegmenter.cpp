#include "zelk/ui/texts/WordSegmenter.h"

#include "engine/assets/Description.h"
#include "engine/base/Data.h"
#include "engine/base/Text.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

WordSegmenter::WordSegmenter() {
    AssetFile file = Assets::FindFile("words/*.yaml", "Japanese");
    const Data tables = ReadDescription(file);
    for (std::size_t i = 0; i < weights.size(); i++)
        for (const Data& weight : tables.Get(WordPlaces::tables[i].name).Items())
            weights[i].emplace(TetradChar(ToUtf16(weight.Name())), int(weight.AsInteger()));
}

bool WordSegmenter::IsBoundary(const WordPlaces& place) const {
    int score = Bias;
    for (int i = 0; i < WordPlaces::tableCount; i++) {
        const auto& table = weights[std::size_t(i)];
        if (auto found = table.find(place.Key(i)); found != table.end()) score += found->second;
    }
    return score >= 1;
}

void WordSegmenter::Segment(std::u16string_view input, std::vector<std::u16string>& output) const {
    if (input.empty()) return;
    WordPlaces place(input);
    std::size_t begin = 0;
    while (!place.IsAtEnd()) {
        bool isBoundary = IsBoundary(place);
        if (isBoundary) {
            output.emplace_back(input.substr(begin, place.Index() - begin));
            begin = place.Index();
        }
        place.Decide(isBoundary);
    }
    output.emplace_back(input.substr(begin));
}

}  // namespace Zelk
