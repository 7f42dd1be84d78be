#pragma once

#include <string>
#include <vector>

#include "Instrument.h"

namespace Sounds {

struct Word;

/// Who plays: an instrument in its place of the room.
struct Player {
    static const Engine::Type<Player> type;

    std::string instrument;
    /// In decibels, how loud its loudest moment is to people's ears: the others matter, not the instrument.
    float level = 0;
    /// -1 is left, 1 is right.
    float pan = 0;
    /// How much farther to the right each octave above the middle c is.
    float spread = 0;
    /// What of it goes into the reverb, in decibels.
    float room = -60;
    /// For those who play by the harmony: their lowest tone.
    std::string from;
    /// Seconds from tone to tone of a chord.
    float strum = 0;

    std::string name;
    std::vector<Note> notes;
};

/// A piece of music, or a sound of a few notes:
///
///     tempo: 96                        # Beats a minute.
///     beats: 3                         # In a bar.
///     swing: 0.6                       # Where the second half of a beat begins.
///     looseness: 0.005                 # Seconds by which people miss the beat.
///     players:
///         tune:   {instrument: MusicBox, level: -12}
///         guitar: {instrument: Guitar, from: g3}
///     form: [Verse, Verse]             # Left out, all sections in order.
///     sections:
///         Verse:
///             harmony: "C | F G7"
///             tune:    "g4 - c5 e5 - d5 | c5 - -"
///             guitar:  "1 (2 3) x"     # Tones of the harmony from the lowest on, and all four. Repeated.
class Score {
public:
    explicit Score(const Engine::Data& data);

    double Seconds() const { return bars * beats * 60 / tempo; }

    std::vector<Player> players;

private:
    void AddSection(const Engine::Data& section);
    void AddNotes(Player& player, const Word& word, const std::vector<Word>& harmony);
    double TimeAt(double bar) const;

    float tempo = 120;
    float beats = 4;
    float swing = 0.5f;
    float looseness = 0;
    int bars = 0;
    Random random{1};
};

}  // namespace Sounds
