#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Sounds {

/// One word of a line of music, and when it sounds, in bars.
///
/// Lines read like this: "c5 - e5 g5 | (a5 g5) . c6! -". A bar is shared out evenly among its words; those in
/// brackets share the place of one. "-" holds what came before, "." is a rest.
struct Word {
    std::string text;
    double start = 0;
    double length = 0;
};

/// Throws an ArgumentError that says what is wrong, as all of these do.
std::vector<Word> ReadLine(std::string_view line, int& bars);

/// Pitches are counted in semitones; 60 is c4, the middle c, and 69 is a4. Flats are written like "bb3".
int ReadPitch(std::string_view name);
double Frequency(double pitch);

/// The tones of a chord like "F#m7", from the given pitch upwards.
std::vector<int> ChordTones(std::string_view name, int from, int count);

}  // namespace Sounds
