/*
 * Reads music written as text. ReadLine cuts a line at its bars and lets Place share out each bar,
 * which yields words with times in bars but does not look at what they say. ReadPitch and
 * ChordTones give a meaning to such words later; both begin with TakeStep and count in semitones.
 * Text that cannot be read ends in an ArgumentError.
 */
#include "Notation.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "engine/base/Errors.h"

namespace Sounds {
namespace {

using Engine::ArgumentError;

/// Cuts at spaces, and keeps what is in brackets together.
std::vector<std::string_view> Split(std::string_view text) {
    std::vector<std::string_view> words;
    for (std::size_t at = 0; at < text.size();) {
        if (std::isspace(static_cast<unsigned char>(text[at]))) {
            at++;
            continue;
        }
        std::size_t end = at;
        // Spaces count only outside of brackets, so "(a (b c)) d" gives two words. A bracket that
        // is not closed runs to the end of the text.
        for (int depth = 0; end < text.size() && (depth > 0 || text[end] != ' '); end++)
            depth += text[end] == '(' ? 1 : text[end] == ')' ? -1 : 0;
        words.push_back(text.substr(at, end - at));
        at = end;
    }
    return words;
}

// Shares the length evenly and calls itself for brackets. In "(a5 g5) . c6! -" each part gets 1/4,
// a5 and g5 get 1/8 each, and c6! grows to 1/2.
void Place(std::string_view text, double start, double length, std::vector<Word>& words) {
    std::vector<std::string_view> parts = Split(text);
    double share = length / double(parts.size());
    for (std::string_view part : parts) {
        if (part.front() == '(') {
            if (part.back() != ')' || part.size() < 3)
                throw ArgumentError("'" + std::string(part) + "' has no end");
            Place(part.substr(1, part.size() - 2), start, share, words);
        } else if (part == "-") {
            // The words of earlier bars are in the list too, so a "-" can hold a tone across the
            // bar line. Rests are still words here, so after a "." it makes the rest longer.
            if (words.empty()) throw ArgumentError("there is nothing that '-' could hold");
            words.back().length += share;
        } else {
            words.push_back({std::string(part), start, share});
        }
        start += share;
    }
}

/// Takes the letter and its sharps and flats off the text.
int TakeStep(std::string_view& text) {
    constexpr int steps[] = {9, 11, 0, 2, 4, 5, 7};  // From a.
    int letter = text.empty() ? -1 : std::tolower(static_cast<unsigned char>(text[0])) - 'a';
    if (letter < 0 || letter > 6) throw ArgumentError("'" + std::string(text) + "' is no tone");
    int step = steps[letter];
    text.remove_prefix(1);
    // The first letter is gone by now, so in "bb" the second b is a flat: 11 - 1 = 10. The step
    // may leave the octave: "cb" gives -1, which makes "cb4" the same as "b3".
    for (; !text.empty() && (text[0] == '#' || text[0] == 'b'); text.remove_prefix(1))
        step += text[0] == '#' ? 1 : -1;
    return step;
}

// Steps above the root must lie between 0 and 11, because ChordTones compares within one octave: a
// ninth is 2, not 14.
struct ChordKind {
    std::string_view name;
    std::vector<int> steps;
};
const ChordKind chordKinds[] = {
    {"", {0, 4, 7}},        {"m", {0, 3, 7}},         {"6", {0, 4, 7, 9}},   {"m6", {0, 3, 7, 9}},
    {"7", {0, 4, 7, 10}},   {"maj7", {0, 4, 7, 11}},  {"m7", {0, 3, 7, 10}}, {"m7b5", {0, 3, 6, 10}},
    {"dim7", {0, 3, 6, 9}}, {"7sus4", {0, 5, 7, 10}}, {"sus4", {0, 5, 7}},   {"add9", {0, 2, 4, 7}},
    {"9", {2, 4, 7, 10}},   {"maj9", {2, 4, 7, 11}},  {"m9", {2, 3, 7, 10}}, {"7b9", {1, 4, 7, 10}},
};

}  // namespace

std::vector<Word> ReadLine(std::string_view line, int& bars) {
    std::vector<Word> words;
    bars = 0;
    // The end of the line counts as a bar line, so even an empty line has one bar, and a "|" at
    // the end adds an empty one.
    for (std::size_t at = 0; at <= line.size();) {
        std::size_t end = std::min(line.find('|', at), line.size());
        Place(line.substr(at, end - at), bars++, 1, words);
        at = end + 1;
    }
    std::erase_if(words, [](const Word& word) { return word.text == "."; });
    return words;
}

int ReadPitch(std::string_view name) {
    std::string_view rest = name;
    int step = TakeStep(rest);
    if (rest.size() != 1 || !std::isdigit(static_cast<unsigned char>(rest[0])))
        throw ArgumentError("'" + std::string(name) + "' is no tone");
    // "a4" gives 12 * 5 + 9 = 69.
    return 12 * (rest[0] - '0' + 1) + step;
}

double Frequency(double pitch) { return 440 * std::exp2((pitch - 69) / 12); }

std::vector<int> ChordTones(std::string_view name, int from, int count) {
    std::string_view rest = name;
    int root = TakeStep(rest);
    const ChordKind* kind = std::ranges::find(chordKinds, rest, &ChordKind::name);
    if (kind == std::end(chordKinds)) throw ArgumentError("'" + std::string(name) + "' is no chord");
    std::vector<int> tones;
    // Adding 120 keeps the remainder from being negative for low pitches. "F#m7" from 57 has the
    // root 6 and gives 57, 61, 64 and 66 as its first four tones.
    for (int pitch = from; int(tones.size()) < count; pitch++)
        if (std::ranges::find(kind->steps, (pitch - root + 120) % 12) != kind->steps.end())
            tones.push_back(pitch);
    return tones;
}

}  // namespace Sounds
