#include "zelk/ui/texts/TextSegments.h"

#include <cmath>

#include "engine/base/Text.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/LineBreaks.h"
#include "engine/ui/Text.h"
#include "zelk/ui/texts/WordSegmenter.h"

namespace Zelk {

const Type<AutomaticLineBreak> AutomaticLineBreak::type{"Zelk::AutomaticLineBreak", Component::type};

namespace {

using Segments = std::vector<std::u16string>;

constexpr std::u16string_view opening = u"(<「『【（", closing = u")>」』】）", pauses = u"、。！？ 　";

bool IsPause(char16_t character) { return pauses.find(character) != std::u16string_view::npos; }

const WordSegmenter& Segmenter() {
    static const WordSegmenter segmenter;
    return segmenter;
}

bool IsTag(std::u16string_view segment) { return segment.starts_with('<'); }

/// Particles and endings, which are words of their own to the segmenter, but not to a reader. Behind a pause,
/// they are the beginning of something else.
bool IsEnding(std::u16string_view word, char16_t before) {
    static constexpr std::u16string_view endings[] = {
        u"が",   u"の",     u"を",     u"に",       u"へ",      u"と",       u"も",   u"は",   u"や",
        u"たい", u"か",     u"ね",     u"よ",       u"な",      u"ば",       u"て",   u"で",   u"た",
        u"だ",   u"です",   u"でし",   u"でした",   u"でしょ",  u"でしょう", u"ます", u"まし", u"ました",
        u"ませ", u"ません", u"ましょ", u"ましょう", u"ん",      u"う",       u"ない", u"なく", u"さ",
        u"し",   u"する",   u"れ",     u"れる",     u"られ",    u"られる",   u"せ",   u"せる", u"い",
        u"いる", u"たら",   u"たり",   u"ながら",   u"から",    u"まで",     u"より", u"だけ", u"など",
        u"ので", u"さん",   u"ちゃん", u"たち",     u"ください"};
    std::u16string_view letters = word.substr(0, word.find_last_not_of(pauses) + 1);
    return !IsPause(before) && std::ranges::find(endings, letters) != std::end(endings);
}

/// Whether somebody has put blanks between the phrases of a Japanese text. They know better than the
/// segmenter.
bool HasPhrases(std::u16string_view text) {
    auto isJapanese = [](char16_t c) { return c > u'　'; };
    for (std::size_t i = 1; i + 1 < text.size(); i++)
        if ((text[i] == ' ' || text[i] == u'　') && isJapanese(text[i - 1]) && isJapanese(text[i + 1]))
            return true;
    return false;
}

/// The segmenter also finds words where there are none, mostly among simple letters. It is believed there
/// only behind a particle, and not where a single sign hangs on a word, as in お花, 6両 or 先頭車.
bool IsTorn(std::u16string_view before, std::u16string_view word) {
    auto isSimple = [](char16_t c) { return c >= u'ぁ' && c <= u'ゟ'; };
    auto isKanji = [](char16_t c) { return (c >= u'一' && c <= u'鿿') || c == u'々'; };
    auto isKatakana = [](char16_t c) { return c >= u'ァ' && c <= u'ー'; };
    char16_t last = before.back(), next = word.front();
    if (isSimple(last) && isSimple(next)) return !IsEnding(before, 0);
    bool isSuffix = word.size() == 1 && isKanji(next) && (isKanji(last) || isKatakana(last));
    return before == u"お" || isSuffix || (last >= '0' && last <= '9');
}

/// Null when nothing but tags has been added since.
std::u16string* TryGetLastWord(Segments& output, std::size_t first) {
    for (std::size_t i = output.size(); i-- > first;)
        if (!IsTag(output[i])) return &output[i];
    return nullptr;
}

/// Adds a word to the list, or to the one before it when no line may begin with it.
void AddWord(Segments& output, std::size_t first, std::u16string_view word, bool isTorn = false) {
    std::u16string* last = TryGetLastWord(output, first);
    if (IsTag(word) || !last || last->back() == '\n' ||
        (!isTorn && CanBreakBetween(last->back(), word.front()) && !IsEnding(word, last->back()))) {
        output.emplace_back(word);
        return;
    }
    // Tags between the two belong to what stands behind them, or they end there.
    auto tags = output.begin() + (last - output.data()) + 1;
    for (auto tag = tags; tag != output.end(); tag++) *last += *tag;
    output.erase(tags, output.end());
    output.back() += word;
}

void AddPhrases(Segments& output, std::size_t first, std::u16string_view text) {
    while (!text.empty()) {
        std::size_t end = text.find_first_of(pauses);
        std::u16string_view phrase = text.substr(0, end == text.npos ? end : end + 1);
        text.remove_prefix(phrase.size());
        const std::u16string* before = TryGetLastWord(output, first);
        AddWord(output, first, phrase, before && !IsPause(before->back()));
    }
}

void AddWords(Segments& output, std::size_t first, std::u16string_view text) {
    Segments words;
    Segmenter().Segment(text, words);
    for (std::size_t i = 0; i < words.size(); i++)
        AddWord(output, first, words[i], i > 0 && IsTorn(words[i - 1], words[i]));
}

}  // namespace

void TextUtil::GetSegments(std::u16string_view text, std::vector<std::u16string>& output) {
    std::size_t first = output.size(), begin = 0;
    bool hasPhrases = HasPhrases(text);
    auto endPart = [&](std::size_t end, bool isWhole) {
        std::u16string_view part = text.substr(begin, end - begin);
        begin = end;
        if (isWhole)
            AddWord(output, first, part);
        else if (hasPhrases)
            AddPhrases(output, first, part);
        else
            AddWords(output, first, part);
    };
    for (std::size_t i = 0; i < text.size(); i++) {
        if (opening.find(text[i]) != std::u16string_view::npos) endPart(i, false);
        if (closing.find(text[i]) != std::u16string_view::npos) endPart(i + 1, true);
        if (text[i] == '\n') endPart(i + 1, false);
    }
    endPart(text.size(), false);
}

namespace {

/// Puts segment after segment into a text, and a line feed before each that would be torn apart. Where the
/// text has pages, it begins anew with each of them.
class LineBreaker {
public:
    LineBreaker(const Text& text, TextStyle style, int page) : text(&text), style(style), page(page) {}

    void Place(const Segments& segments) {
        for (std::size_t i = 0; i < segments.size(); i++) {
            if (IsTag(segments[i])) {
                placed += segments[i];
                continue;
            }
            std::u16string segment = segments[i];
            // The two before the last stay together.
            if (i + 3 == segments.size()) segment += segments[++i];
            Place(segment);
        }
    }

    bool Fits() const {
        if (fullPages > 0) return false;
        Vector2 size = LayOut(placed).preferredSize, room = text->GetRect().Size();
        return size.x <= room.x + 0.01f && size.y <= room.y + 0.01f;
    }
    float Size() const { return style.size; }
    const TextLayout& LayOut(std::u16string_view any) const { return text->LayoutOf(any, style); }

    /// Empty when there is no such page.
    std::u16string_view TakePage() const { return fullPages == page ? placed : chosen; }

private:
    void Place(std::u16string_view segment) {
        std::size_t before = placed.size();
        int first = int(LayOut(placed).characters.size());
        placed += segment;
        const TextLayout* layout = &LayOut(placed);
        int end = int(layout->characters.size());
        // Tags only. One that was written in pieces even takes letters away.
        if (end <= first) return;
        if (!isLineNew && first > 0 && IsTorn(*layout, first)) {
            placed.resize(before);
            placed += '\n';
            isLineNew = true;
            Place(segment);
            return;
        }
        bool isTooLong = layout->characters[std::size_t(first)].line != layout->characters.back().line;
        if (isTooLong) {
            Segments words = Split(segment);
            if (words.size() > 1) {
                placed.resize(before);
                for (const std::u16string& word : words) Place(word);
                return;
            }
        }
        isLineNew = false;

        if (layout->PageOf(end - 1) == 0) return;
        // What is longer than a page is cut where that ends.
        if (first == 0) {
            auto next = std::ranges::find_if(layout->characters, [&](const TextCharacter& each) {
                return layout->lines[each.line].page > 0;
            });
            before = std::size_t(next->index);
            if (before == 0) return;
        }
        std::u16string rest = first == 0 ? placed.substr(before) : std::u16string(segment);
        EndPage(placed.substr(0, before));
        Place(rest);
    }

    /// Into words, where a line may end at all. Tags stay whole.
    static Segments Split(std::u16string_view segment) {
        Segments words;
        bool hasPhrases = HasPhrases(segment);
        while (!segment.empty()) {
            std::size_t tagEnd = IsTag(segment) ? segment.find('>') : segment.npos;
            std::size_t end = tagEnd == segment.npos ? segment.find('<', 1) : tagEnd + 1;
            std::u16string_view part = segment.substr(0, end);
            segment.remove_prefix(part.size());
            if (tagEnd != segment.npos)
                words.emplace_back(part);
            else if (hasPhrases)
                AddPhrases(words, 0, part);
            else
                AddWords(words, 0, part);
        }
        return words;
    }

    void EndPage(std::u16string full) {
        isLineNew = true;
        placed.clear();
        if (full.ends_with('\n')) full.pop_back();
        // An empty line is no page; tags without letters go with the next one.
        if (LayOut(full).characters.empty())
            placed = std::move(full);
        else if (fullPages++ == page)
            chosen = std::move(full);
    }

    /// A segment that wraps stays where it is when there is next to nothing before it on its line.
    static bool IsTorn(const TextLayout& layout, int first) {
        int line = layout.characters[std::size_t(first)].line;
        int count = 0;
        for (int i = first; i > 0 && layout.characters[std::size_t(i)].line == line; i--) count++;
        return count >= 5 && layout.characters.back().line != line;
    }

    const Text* text;
    TextStyle style;
    int page;
    std::u16string placed;  // On the present page.
    bool isLineNew = true;  // Nothing has been put onto it yet.
    int fullPages = 0;
    std::u16string chosen;  // The page that was asked for, once it is full.
};

}  // namespace

int TextUtil::SetTextSegment(const ObjectOrComponent& object, std::string_view text, int page) {
    Engine::Text& shown = object->GetComponent<Engine::Text>();
    Segments segments;
    GetSegments(ToUtf16(text), segments);

    TextStyle style = shown.Style();
    auto placeAt = [&](float size) {
        style.isBestFit = false;
        style.size = size;
        LineBreaker lines(shown, style, page);
        lines.Place(segments);
        return lines;
    };
    // Where lines end depends on the size of the letters, and that on where lines end.
    float smallest = style.minimumSize;
    int fitting = 0, tooLarge = int(std::ceil(style.maximumSize - smallest));
    LineBreaker lines = placeAt(style.isBestFit ? style.maximumSize : style.size);
    if (shown.Style().isBestFit && !lines.Fits()) {
        while (tooLarge - fitting > 1) {
            int middle = (fitting + tooLarge) / 2;
            (placeAt(smallest + float(middle)).Fits() ? fitting : tooLarge) = middle;
        }
        lines = placeAt(smallest + float(fitting));
    }

    std::u16string_view chosen = lines.TakePage();
    shown.SetText(ToUtf8(chosen));
    shown.LimitSize(lines.Size());
    return int(lines.LayOut(chosen).characters.size());
}

}  // namespace Zelk
