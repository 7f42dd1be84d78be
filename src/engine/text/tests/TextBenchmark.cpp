/*
 * Measures with Google Benchmark how long a font takes to lay out texts of several lengths, to
 * measure a growing one, to search for the best size and to draw letters. The layout benchmarks
 * change the first letter in each round and hand the old layout back, so its memory is used again
 * but its words are not. Loading the font is not timed.
 */
#include <benchmark/benchmark.h>

#include <limits>

#include "engine/assets/Assets.h"
#include "engine/text/Font.h"

namespace Engine {
namespace {

constexpr std::u16string_view sentence =
    u"「つぎの電車は、二番線にまいります。」駅員さんが手をふると、赤い汽車が桜の木の下をゆっくり走ってきました。"
    u"Toy Railway!";

Ref<Font> LoadFont() { return New<Font>(Assets::FolderOfProgram() + "/fonts/RocknRollOne.ttf"); }

// Repeats the sentence and cuts it to the exact number of code units.
std::u16string Text(std::int64_t characters) {
    std::u16string text;
    while (std::int64_t(text.size()) < characters) text += sentence;
    text.resize(std::size_t(characters));
    return text;
}

/// So that nothing of its layout can be kept.
void Change(std::u16string& text) { text[0] = text[0] == u'あ' ? u'い' : u'あ'; }

void LayOut(benchmark::State& state) {
    Ref<Font> font = LoadFont();
    std::u16string text = Text(state.range(0));
    TextLayout layout;
    for (auto _ : state) {
        Change(text);
        layout = font->Layout(text, {}, {1000, 400}, std::move(layout));
    }
}
BENCHMARK(LayOut)->Arg(60)->Arg(1000)->Arg(300000)->Unit(benchmark::kMicrosecond);

/// How a text is placed word by word: each time, all before it is measured again.
void MeasureGrowingText(benchmark::State& state) {
    // Lengths of 3, 6 and so on up to 60 make 20 measurements in each round.
    Ref<Font> font = LoadFont();
    std::u16string text = Text(60);
    for (auto _ : state)
        for (std::size_t end = 3; end <= text.size(); end += 3)
            font->Measure(std::u16string_view(text).substr(0, end), {}, {1000, 400});
}
BENCHMARK(MeasureGrowingText)->Unit(benchmark::kMicrosecond);

// Each round includes reading the text at its largest size as well as the search.
void FindBestFit(benchmark::State& state) {
    Ref<Font> font = LoadFont();
    std::u16string text = Text(60);
    TextLayout layout;
    for (auto _ : state) {
        Change(text);
        layout = font->Layout(text, {.isBestFit = true}, {400, 200}, std::move(layout));
    }
}
BENCHMARK(FindBestFit)->Unit(benchmark::kMicrosecond);

/// At a size on the screen.
void DrawNewLetters(benchmark::State& state) {
    std::u16string text;
    // Steps of 7 give 100 different letters, so none is found because it was drawn before in the
    // same round.
    for (char16_t letter = u'一'; text.size() < 100; letter += 7) text += letter;
    for (auto _ : state) {
        // A new font for each round has none of the letters drawn yet. Shaping them falls into the
        // pause too, which leaves the drawing to be timed.
        state.PauseTiming();
        Ref<Font> font = LoadFont();
        TextLayout layout = font->Layout(text, {}, {1000, 400});
        std::vector<TextGlyph> glyphs;
        // An argument of 200 gives 200 / 36, about 5.6 pixels per unit.
        TextView view = {.pixelsPerUnit = float(state.range(0)) / 36};
        state.ResumeTiming();
        font->Draw(layout, glyphs, view);
    }
    // Counts letters rather than rounds, so the rate is in letters per second.
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(DrawNewLetters)->Arg(36)->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
