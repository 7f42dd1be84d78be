#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/texts/TextDatasheet.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"
#include "zelk/ui/texts/WordSegmenter.h"

namespace Zelk {
namespace {

constexpr int count = 200;

std::string IdOf(int i) { return "text/" + std::to_string(i); }

/// A screen of 200 texts.
struct Screen {
    Screen() {
        Assets::SetFolders({Assets::FolderOfProgram()});
        Ref<TextDatasheet> sheet = New<TextDatasheet>();
        sheet->languages = {"ja", "en"};
        sheet->countries = {""};
        for (int i = 0; i < count; i++) {
            sheet->ids.push_back(IdOf(i));
            sheet->values.push_back({i, 0, 0, std::to_string(i) + "ばんめの ことば"});
            sheet->values.push_back({i, 1, 0, "Text number " + std::to_string(i)});
        }
        TextManager::Instance()->Register(sheet);
        for (int i = 0; i < count; i++) {
            labels.push_back(SceneObject::CreateRect("Label")->AddComponent<Text>());
            TextUtil::SetTextLocalized(labels.back(), IdOf(i));
        }
    }
    ~Screen() {
        SingletonUtil::FinishAll();
        FrameLoop::Shutdown();
        Assets::SetFolders({});
    }

    std::vector<Ref<Text>> labels;
};

void LookUpText(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) benchmark::DoNotOptimize(TextManager::Instance()->ContainsKey("text/100"));
}
BENCHMARK(LookUpText);

/// Until all texts are in their places again.
void ChangeLanguage(benchmark::State& state) {
    Screen screen;
    bool isJapanese = false;
    for (auto _ : state) {
        TextManager::Instance()->ChangeLanguage(isJapanese ? "en" : "ja", isJapanese ? "US" : "JP");
        isJapanese = !isJapanese;
        for (const Ref<Text>& label : screen.labels) label->GetLayout();
    }
}
BENCHMARK(ChangeLanguage)->Unit(benchmark::kMicrosecond);

void FindWords(benchmark::State& state) {
    Assets::SetFolders({Assets::FolderOfProgram()});
    WordSegmenter segmenter;
    std::vector<std::u16string> words;
    for (auto _ : state) {
        words.clear();
        segmenter.Segment(u"ここはあなたの鉄道模型です。指でなぞると、まわりを見わたせます。", words);
    }
    Assets::SetFolders({});
}
BENCHMARK(FindWords)->Unit(benchmark::kMicrosecond);

/// Sentences of 32 characters.
void EndLinesBetweenWords(benchmark::State& state) {
    Screen screen;
    const Ref<Text>& text = screen.labels[0];
    text->GetRect().SetSize({800, 400});
    std::string sentences;
    for (int i = 0; i < state.range(0); i++)
        sentences += "ここはあなたの鉄道模型です。指でなぞると、まわりを見わたせます。";
    for (auto _ : state) TextUtil::SetTextSegment(text, sentences);
}
BENCHMARK(EndLinesBetweenWords)->Arg(3)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Zelk
