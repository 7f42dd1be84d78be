/*
 * Turns the data of a score into timed notes for its players. The constructor reads the settings,
 * then the players, then the sections in the order of the form; AddSection places the words of
 * each line, and AddNotes turns a word into notes in seconds. The member bars says where the
 * current section begins and moves on only when that section is complete. Mistakes in the music
 * are reported at the line they are in.
 */
#include "Score.h"

#include <algorithm>
#include <cmath>

#include "Notation.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

namespace Sounds {

using Engine::Data;

// The name and the notes are not read as members: the constructor takes the name from the entry,
// and AddNotes fills the notes.
const Engine::Type<Player> Player::type{"SoundPlayer",
                                        {
                                            {"instrument", &Player::instrument},
                                            {"level", &Player::level},
                                            {"pan", &Player::pan},
                                            {"spread", &Player::spread},
                                            {"room", &Player::room},
                                            {"from", &Player::from},
                                            {"strum", &Player::strum},
                                        }};

const Engine::Type<Score> Score::type{"SoundScore",
                                      {
                                          {"room", &Score::room},
                                          {"loudness", &Score::loudness},
                                          {"loops", &Score::loops},
                                          {"tempo", &Score::tempo},
                                          {"beats", &Score::beats},
                                          {"swing", &Score::swing},
                                          {"looseness", &Score::looseness},
                                          {"form", &Score::form},
                                      }};

namespace {

/// A word's loudness: "!" is louder, "?" is softer.
float TakeAccent(std::string_view& text) {
    // In decibels. As neither mark stands for 0, the accent also tells whether there is a mark to
    // take off.
    float accent = text.ends_with('!') ? 3 : text.ends_with('?') ? -4 : 0;
    if (accent != 0) text.remove_suffix(1);
    return accent;
}

/// "c4+e4", "1+3" of a chord, or "x": all of the chord, or simply a stroke.
std::vector<int> ReadTones(std::string_view text, const std::vector<int>& chord) {
    constexpr int tonesOfAChord = 4, stroke = 60;
    if (text == "x" && chord.empty()) return {stroke};
    // Needs a chord of at least four tones; AddNotes asks for nine, which also covers the digits
    // up to 9 below.
    if (text == "x") return {chord.begin(), chord.begin() + tonesOfAChord};
    std::vector<int> tones;
    // Goes on to the end itself, so a "+" with nothing after it leaves an empty tone, which
    // ReadPitch refuses.
    for (std::size_t at = 0; at <= text.size();) {
        std::size_t end = std::min(text.find('+', at), text.size());
        std::string_view tone = text.substr(at, end - at);
        bool isOfChord = tone.size() == 1 && tone[0] >= '1' && tone[0] <= '9' && !chord.empty();
        tones.push_back(isOfChord ? chord[tone[0] - '1'] : ReadPitch(tone));
        at = end + 1;
    }
    return tones;
}

/// Whatever is wrong in a line is reported with its place.
template <class Function>
void WithPlace(const Data& line, Function read) {
    try {
        read();
    } catch (const Engine::ArgumentError& error) {
        line.Fail(error.what());
    }
}

// Takes the first chord that ends after the given place, counted from the start of the section.
// The small tolerance gives a word on the seam to the next chord, even when sums of thirds are
// slightly off. Rests are no longer in the list, so during a rest the chord after it counts.
const std::string& ChordAt(const std::vector<Word>& harmony, double bar) {
    for (const Word& chord : harmony)
        if (bar < chord.start + chord.length - 1e-6) return chord.text;
    throw Engine::ArgumentError("there is no harmony in bar " + std::to_string(int(bar) + 1));
}

}  // namespace

Score::Score(const Data& data) {
    // Players and sections are kept out, as they are not members that Score::type knows.
    Data settings = Data::Map();
    for (const Data& each : data.Items())
        if (each.Name() != "players" && each.Name() != "sections") settings.Add(each.Name(), each);
    Engine::ReadContext context;
    Engine::ReadMembers(type, this, settings, context);
    // Written as a negation so that values that are not numbers fail as well. TimeAt divides by
    // the tempo.
    if (!(tempo > 0 && beats > 0)) data.Fail("tempo and beats must be above 0");

    // Must come before the sections, whose lines look for their players by name.
    for (const Data& each : data.Get("players").Items()) {
        Player& player = players.emplace_back();
        Engine::ReadMembers(Player::type, &player, each, context);
        player.name = each.Name();
    }
    const Data& sections = data.Get("sections");
    // A section may be named several times and is then written out each time. Without a form, all
    // sections follow in the order of the data.
    for (const std::string& name : form) AddSection(sections.Get(name));
    if (form.empty())
        for (const Data& section : sections.Items()) AddSection(section);
}

void Score::AddSection(const Data& section) {
    std::vector<Word> harmony;
    int length = 0;
    // The longest line, harmony included, sets the length of the section.
    auto read = [&](const Data& line, int& lineBars) {
        std::vector<Word> words = ReadLine(line.AsText(), lineBars);
        length = std::max(length, lineBars);
        return words;
    };
    // A first round over all lines, since notes need the harmony and the full length, and either
    // may come from a line further down.
    for (const Data& line : section.Items()) {
        WithPlace(line, [&] {
            int lineBars;
            std::vector<Word> words = read(line, lineBars);
            if (line.Name() == "harmony") harmony = std::move(words);
        });
    }
    for (const Data& line : section.Items()) {
        if (line.Name() == "harmony") continue;
        auto player = std::ranges::find(players, line.Name(), &Player::name);
        if (player == players.end()) line.Fail("there is no player '" + line.Name() + "'");
        WithPlace(line, [&] {
            int lineBars;
            std::vector<Word> words = read(line, lineBars);
            // Shorter lines start again until the section is full: in three bars, a line of two is
            // played at 0 and 2, and its second bar is dropped the second time. The harmony is not
            // repeated, so it has to reach as far as the players that use it.
            for (int repeated = 0; repeated < length; repeated += lineBars)
                for (Word word : words) {
                    word.start += repeated;
                    if (word.start < length) AddNotes(*player, word, harmony);
                }
        });
    }
    // Only now, as AddNotes adds bars to the place of each word.
    bars += length;
}

void Score::AddNotes(Player& player, const Word& word, const std::vector<Word>& harmony) {
    std::string_view text = word.text;
    float accent = TakeAccent(text);
    std::vector<int> chord;
    if (!player.from.empty()) chord = ChordTones(ChordAt(harmony, word.start), ReadPitch(player.from), 9);
    double start = TimeAt(bars + word.start);
    // The difference of two times, because with swing the same share of a bar can last longer or
    // shorter.
    double length = TimeAt(bars + word.start + word.length) - start;
    if (looseness > 0) {
        // People lean on the first beat, pass lightly over what lies between two, and are never quite on
        // time.
        double beat = word.start * beats;
        // The remainder goes to the nearest multiple, so a beat that is slightly below or above it
        // still counts as on it.
        bool isFirst = std::abs(std::remainder(beat, beats)) < 1e-6;
        bool isBetween = std::abs(std::remainder(beat, 1)) > 1e-6;
        accent += random.Next() + (isFirst ? .8f : isBetween ? -1.2f : 0);
        // Between 0 and twice the looseness too late, but not too early, so no note starts before
        // the beginning.
        start += looseness * (1 + random.Next());
    }
    for (int tone : ReadTones(text, chord)) {
        player.notes.push_back({start, length, double(tone), accent});
        // The tones of a chord follow one another by the strum, each with the full length.
        start += player.strum;
    }
}

double Score::TimeAt(double bar) const {
    double beat = bar * beats;
    double part = beat - std::floor(beat + 1e-9);
    // Swing is the share of the first half of a beat; .5 is even. With 2/3, tempo 120 and 4 beats,
    // an eighth of a bar comes at .333 seconds instead of .25. The tiny number added before
    // rounding down keeps a beat that is just short of a whole one from counting as the end of the
    // last.
    part = part < .5 ? part * 2 * swing : swing + (part - .5) * 2 * (1 - swing);
    return (std::floor(beat + 1e-9) + part) * 60 / tempo;
}

}  // namespace Sounds
