// Finds the weights by which the game splits Japanese into words; see README.md.
//     words GAME-TEXTS OTHER-TEXTS > content/words/Japanese.yaml
// Each file has a word a line, a tab, how it is read, and "EOS" behind each sentence.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <numeric>
#include <random>
#include <span>
#include <unordered_map>
#include <vector>

#include "zelk/ui/texts/WordPlaces.h"

namespace {

using Zelk::TetradChar;
using Zelk::WordPlaces;

/// What speaks for a boundary everywhere, and how much weight makes it e times as likely.
constexpr double bias = 2252, unit = 1300;

/// How many weights each table has. A few more would be a little better; together they stay a page of text.
constexpr int sizes[WordPlaces::tableCount] = {3,  1,  1,  4,  3,                                 // UP BP
                                               17, 35, 58, 63, 31, 13, 29, 49, 45, 2,  6, 4, 9,   // UW BW TW
                                               3,  5,  3,  4,  2,  4,  6,  14, 3,  5,  7, 8, 10,  // UC BC TC
                                               5,  2,  4,  2,  6,  5,  7,  3,  3,  11, 7};        // UQ BQ TQ

/// The same in every version, so that what they stand for never changes.
struct FixedRow {
    std::string_view table;
    std::u16string_view key;
    int weight;
};
constexpr FixedRow fixedRows[] = {
    {"UP1", u"B", 92},    {"UP1", u"O", 403},       {"UP1", u"U", -451},     {"BC1", u"IH", -2384},
    {"BC1", u"II", 3270}, {"BC1", u"IK", -100},     {"BC1", u"NH", 2173},    {"BC1", u"OH", -1008},
    {"BC1", u"OO", 1343}, {"UC3", u"O", 10912},     {"UC3", u"M", -4795},    {"UW4", u"を", 17597},
    {"UW3", u"、", 6254}, {"BW2", u"もの", -13605}, {"BW2", u"こと", -8616}, {"BW3", u"こと", 8301}};

struct Sentence {
    std::u16string text;
    std::vector<bool> hasBoundary;  // Before each character.
};

struct Weight {
    int table = 0;
    TetradChar key;
    double value = 0;     // In units.
    double slope = 1e-6;  // Sum of the squares of all steps' slopes: the next step is the smaller for it.
    double use = 0;       // How much would be lost without it is about use * value * value.
    bool isFixed = false;
    bool isDropped = false;
};

std::u16string ToUtf16(std::string_view text) {
    std::u16string result;
    for (std::size_t i = 0; i < text.size();) {
        auto lead = static_cast<unsigned char>(text[i++]);
        int more = lead < 0x80 ? 0 : lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
        char32_t point = more == 0 ? lead : lead & (0x3Fu >> more);
        for (; more > 0 && i < text.size(); more--) point = point << 6 | (text[i++] & 0x3Fu);
        result += point < 0x10000 ? char16_t(point) : u'\uFFFD';
    }
    return result;
}

bool HasKanji(std::u16string_view word) {
    return std::ranges::any_of(word, [](char16_t c) { return WordPlaces::GetCharType(c) == 'H'; });
}

/// With words written as they are read, the way children's books do it, in place of most kanji.
enum class Writing { AsItIs, Read };

std::vector<Sentence> ReadSentences(const char* path, Writing writing) {
    std::ifstream file(path);
    std::mt19937 random(1);
    std::vector<Sentence> sentences(1);
    for (std::string line; std::getline(file, line);) {
        Sentence& sentence = sentences.back();
        if (line == "EOS") {
            if (sentence.text.size() > 1)
                sentences.emplace_back();
            else
                sentence = {};
            continue;
        }
        std::size_t tab = line.find('\t');
        std::u16string word = ToUtf16(line.substr(0, tab)), reading = ToUtf16(line.substr(tab + 1));
        // Blanks belong to the word before them.
        while (word.starts_with(u' ')) {
            if (!sentence.text.empty()) {
                sentence.text += u' ';
                sentence.hasBoundary.push_back(false);
            }
            word.erase(0, 1);
        }
        if (writing == Writing::Read && HasKanji(word) && !reading.empty() && random() % 4 != 0) {
            word = reading;
            for (char16_t& c : word)
                if (c >= u'ァ' && c <= u'ヴ') c = char16_t(c - u'ァ' + u'ぁ');
        }
        for (std::size_t i = 0; i < word.size(); i++) sentence.hasBoundary.push_back(i == 0);
        sentence.text += word;
    }
    sentences.pop_back();
    return sentences;
}

class Trainer {
public:
    Trainer() {
        for (const FixedRow& row : fixedRows) {
            auto table = std::ranges::find(WordPlaces::tables, row.table, &WordPlaces::Table::name);
            Weight& weight = weights[std::size_t(
                Find(int(table - WordPlaces::tables.begin()), TetradChar(row.key), true))];
            weight.value = row.weight / unit;
            weight.isFixed = true;
        }
    }

    /// Learns from the sentences with all weights that occur, then with fewer and fewer of them.
    void Train(std::span<const Sentence> sentences) {
        Collect(sentences, true);
        Learn();
        for (double share : {16., 8., 5., 3.5, 2.5, 2., 1.6, 1.35, 1.2, 1.1, 1.}) {
            Drop(share);
            StepFarther();
            Learn();
        }
        // From now on with the boundaries that it finds itself, as in the game, and in smaller and smaller
        // steps.
        StepFarther();
        for (int i = 0; i < 3; i++) {
            Collect(sentences, false);
            Learn();
            Learn();
        }
        for (Weight& weight : weights) weight.value = std::round(weight.value * unit) / unit;
    }

    /// How many of 100 places are right.
    double Test(std::span<const Sentence> sentences) {
        int right = 0, all = 0;
        for (const Sentence& sentence : sentences)
            for (WordPlaces place(sentence.text); !place.IsAtEnd(); all++) {
                bool isBoundary = Score(place) > 0;
                right += isBoundary == sentence.hasBoundary[place.Index()];
                place.Decide(isBoundary);
            }
        return 100.0 * right / all;
    }

    void Write() const {
        for (int table = 0; table < WordPlaces::tableCount; table++) {
            std::vector<const Weight*> rows;
            for (const Weight& weight : weights)
                if (weight.table == table && !weight.isDropped) rows.push_back(&weight);
            std::ranges::sort(rows, {}, [](const Weight* row) { return row->key.bits; });
            std::printf("%s: {", std::string(WordPlaces::tables[std::size_t(table)].name).c_str());
            for (const Weight* row : rows) {
                std::printf(row == rows.front() ? "\"" : ", \"");
                for (int i = 0; i < row->key.count; i++) WriteCharacter(char16_t(row->key.bits >> 16 * i));
                std::printf("\": %d", int(std::round(row->value * unit)));
            }
            std::puts("}");
        }
    }

private:
    struct Place {
        int weights[WordPlaces::tableCount];  // -1 for none.
        bool isBoundary;
    };

    int Find(int table, TetradChar key, bool isAdded = false) {
        auto& known = indexes[std::size_t(table)];
        if (auto found = known.find(key); found != known.end()) return found->second;
        if (!isAdded) return -1;
        known.emplace(key, int(weights.size()));
        weights.push_back({.table = table, .key = key});
        return int(weights.size()) - 1;
    }

    double Score(const WordPlaces& place) {
        double score = bias / unit;
        for (int table = 0; table < WordPlaces::tableCount; table++)
            if (int found = Find(table, place.Key(table)); found >= 0)
                score += weights[std::size_t(found)].value;
        return score;
    }

    /// Looks at each place once, behind the true boundaries or behind those that it would set.
    void Collect(std::span<const Sentence> sentences, bool areBoundariesTrue) {
        places.clear();
        for (const Sentence& sentence : sentences)
            for (WordPlaces at(sentence.text); !at.IsAtEnd();) {
                Place& place = places.emplace_back();
                for (int table = 0; table < WordPlaces::tableCount; table++)
                    place.weights[table] = Find(table, at.Key(table), areBoundariesTrue);
                place.isBoundary = sentence.hasBoundary[at.Index()];
                at.Decide(areBoundariesTrue ? place.isBoundary : Score(at) > 0);
            }
        std::ranges::shuffle(places, random);
    }

    /// As at the beginning, since other weights are gone.
    void StepFarther() {
        for (Weight& weight : weights) weight.slope = 1e-6 + weight.slope * 0.002;
    }

    /// Logistic regression: two rounds of small steps from place to place.
    void Learn() {
        for (Weight& weight : weights) weight.use = 0;
        for (int round = 0; round < 2; round++) {
            for (const Place& place : places) {
                double score = bias / unit;
                for (int i : place.weights)
                    if (i >= 0) score += weights[std::size_t(i)].value;
                double likely = 1 / (1 + std::exp(-score)), slope = likely - place.isBoundary;
                for (int i : place.weights) {
                    if (i < 0) continue;
                    Weight& weight = weights[std::size_t(i)];
                    if (weight.isFixed || weight.isDropped) continue;
                    weight.use += likely * (1 - likely);
                    weight.slope += slope * slope;
                    weight.value -= 0.2 * slope / std::sqrt(weight.slope);
                }
            }
        }
    }

    /// Keeps so many times the weights that each table may have in the end: those that matter most.
    void Drop(double share) {
        for (int table = 0; table < WordPlaces::tableCount; table++) {
            std::vector<Weight*> rows;
            int left = int(std::ceil(sizes[table] * share));
            for (Weight& weight : weights) {
                if (weight.table != table) continue;
                if (weight.isFixed)
                    left--;
                else if (!weight.isDropped)
                    rows.push_back(&weight);
            }
            std::ranges::sort(rows, std::greater(),
                              [](const Weight* row) { return row->use * row->value * row->value; });
            for (std::size_t i = std::size_t(std::max(left, 0)); i < rows.size(); i++) {
                rows[i]->isDropped = true;
                rows[i]->value = 0;
            }
        }
    }

    static void WriteCharacter(char16_t c) {
        if (c < 0x20)
            std::printf("\\x%02X", c);
        else if (c == '"' || c == '\\')
            std::printf("\\%c", c);
        else if (c < 0x80)
            std::printf("%c", c);
        else if (c < 0x800)
            std::printf("%c%c", 0xC0 | c >> 6, 0x80 | (c & 0x3F));
        else
            std::printf("%c%c%c", 0xE0 | c >> 12, 0x80 | (c >> 6 & 0x3F), 0x80 | (c & 0x3F));
    }

    std::vector<Weight> weights;
    std::unordered_map<TetradChar, int> indexes[WordPlaces::tableCount];
    std::vector<Place> places;
    std::mt19937 random{5};
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("usage: words GAME-TEXTS OTHER-TEXTS\n", stderr);
        return 2;
    }
    std::vector<Sentence> game = ReadSentences(arguments[1], Writing::AsItIs);
    std::vector<Sentence> others = ReadSentences(arguments[2], Writing::AsItIs);
    std::vector<Sentence> read = ReadSentences(arguments[2], Writing::Read);

    // The last ones are not learned from.
    std::size_t learned = others.size() - others.size() / 20, third = learned / 3;
    std::vector<Sentence> sentences(others.begin(), others.begin() + std::ptrdiff_t(learned));
    sentences.insert(sentences.end(), read.begin(), read.begin() + std::ptrdiff_t(third));
    for (int i = 0; i < 80; i++) sentences.insert(sentences.end(), game.begin(), game.end());

    Trainer trainer;
    trainer.Train(sentences);
    trainer.Write();
    auto unseen = [&](const std::vector<Sentence>& all) {
        return trainer.Test(std::span(all).subspan(learned));
    };
    std::fprintf(
        stderr,
        "Of 100 places are right: %.1f in unseen sentences, %.1f in those written as they are read, %.1f in "
        "the game's texts.\n",
        unseen(others), unseen(read), trainer.Test(game));
}
