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
    float level = 0;
    float pan = 0;
    float spread = 0;
    float room = -60;
    std::string from;
    float strum = 0;

    std::string name;
    std::vector<Note> notes;
};

/// A piece of music, or a sound of a few notes, with all notes of its players. README.md explains the words.
class Score {
public:
    static const Engine::Type<Score> type;

    explicit Score(const Engine::Data& data);

    double Seconds() const { return bars * beats * 60 / tempo; }

    std::vector<Player> players;
    float room = 1;
    float loudness = -20;
    bool loops = false;

private:
    void AddSection(const Engine::Data& section);
    void AddNotes(Player& player, const Word& word, const std::vector<Word>& harmony);
    double TimeAt(double bar) const;

    float tempo = 120;
    float beats = 4;
    float swing = 0.5f;
    float looseness = 0;
    std::vector<std::string> form;
    int bars = 0;
    Random random{1};
};

}  // namespace Sounds
