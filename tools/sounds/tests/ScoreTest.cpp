#include "Score.h"

#include <gmock/gmock.h>

#include "Recording.h"
#include "Samples.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

namespace Sounds {
namespace {

using testing::HasSubstr;

Engine::Data Read(const std::string& text) { return Engine::ReadYaml(text, "score"); }

/// Two bars of two seconds, played by one.
std::string ScoreOf(const std::string& line, const std::string& settings = "{instrument: Bell}") {
    return "tempo: 120\nplayers: {it: " + settings + "}\nsections: {All: {harmony: 'Am | F G7', it: '" +
           line + "'}}";
}

TEST(ScoreTest, ReadsLinesOfMusic) {
    struct Case {
        const char* line;
        const char* settings;
        const char* notes;
    };
    for (const Case& each : {
             Case{"c4 - . d4 | e4", "{instrument: Bell}",
                  "60 at 0 for 1, 62 at 1.5 for 0.5, 64 at 2 for 2, "},
             Case{"c4 (d#4 eb4) | - .", "{instrument: Bell}",
                  "60 at 0 for 1, 63 at 1 for 0.5, 63 at 1.5 for 1.5, "},
             Case{"bb3+b3 .", "{instrument: Bell}",
                  "58 at 0 for 1, 59 at 0 for 1, 58 at 2 for 1, 59 at 2 for 1, "},
             // By the harmony, which changes on the way.
             Case{"1 | 1 3", "{instrument: Bell, from: c4}", "60 at 0 for 2, 60 at 2 for 1, 67 at 3 for 1, "},
             Case{"x | .", "{instrument: Bell, from: g3, strum: 0.25}",
                  "57 at 0 for 2, 60 at 0.25 for 2, 64 at 0.5 for 2, 69 at 0.75 for 2, "},
         }) {
        std::string notes;
        Score score(Read(ScoreOf(each.line, each.settings)));
        for (const Note& note : score.players[0].notes)
            notes += Engine::NumberText(note.pitch) + " at " + Engine::NumberText(note.start) + " for " +
                     Engine::NumberText(note.length) + ", ";
        EXPECT_EQ(notes, each.notes) << each.line;
    }
}

TEST(ScoreTest, SaysWhereAMistakeIs) {
    for (auto [line, reason] : {std::pair{"c4 h4", "score:3: 'h4' is no tone"},
                                {"- c4", "score:3: there is nothing that '-' could hold"},
                                {"c4 (d4", "score:3: '(d4' has no end"},
                                {"c", "score:3: 'c' is no tone"}}) {
        try {
            Score score(Read(ScoreOf(line)));
            ADD_FAILURE() << line;
        } catch (const Engine::FormatError& error) {
            EXPECT_STREQ(error.what(), reason);
        }
    }
}

TEST(ScoreTest, NamesTheScoreThatWantsAnUnknownInstrument) {
    try {
        Record(Read(ScoreOf("c4")), Engine::ReadYaml("Flute: []", "instruments"));
        ADD_FAILURE();
    } catch (const Engine::FormatError& error) {
        EXPECT_STREQ(error.what(), "score:2: there is no instrument 'Bell'");
    }
}

/// What rings on at the end of a loop is heard at its beginning, so that there is no seam to be heard.
TEST(ScoreTest, LoopsGoRoundInACircle) {
    Engine::Data instruments = Read("Bell: [{partials: [[1, 0, 3]]}]");
    std::string early = ScoreOf("a4 . . . | .") + "\nloops: true",
                late = ScoreOf(". | . . . a4") + "\nloops: true";
    std::vector<float> a = Record(Read(early), instruments), b = Record(Read(late), instruments);
    ASSERT_EQ(a.size(), 4u * rate * 2);
    ASSERT_EQ(b.size(), a.size());
    std::size_t shift = 3.5 * rate * 2;
    for (std::size_t i = 0; i < a.size(); i++) ASSERT_NEAR(a[i], b[(i + shift) % b.size()], 1e-3) << i;
}

}  // namespace
}  // namespace Sounds
