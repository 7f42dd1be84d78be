#include "Copyright.h"

#include <gtest/gtest.h>

namespace {

TEST(CopyrightTest, TellsWhatConcernsTheProgram) {
    constexpr const char* file = R"(Format: https://www.debian.org/copyright-format/1.0/
Source: https://trams.example/

Files: *
Copyright: 2001 Tom Tram <tom@trams.example>
           1999-2003 Lea Line
License: Short

Files: tools/bell.c
 src/bell.c
Copyright: 2002-2005 Tom Tram
License: Bell
 Ring it.
 .
 On Debian systems, the rest is elsewhere.

Files: src/horn.c
License: Short or GPL-3

Files: tests/* debian/*
Copyright: 2009 Somebody Else
License: GPL-3

License: Short
 Take it.
 .
   * And run.

License: GPL-3
 Too long.
)";
    EXPECT_EQ(
        CopyrightText("Trams", file),
        "<size=48>Trams</size>\nhttps://trams.example/\n\nCopyright\n2001 Tom Tram\n1999-2003 Lea Line\n\n"
        "<b>Short</b>\nTake it.\n\n  * And run.\n\n<b>Bell</b>\nRing it.");
}

TEST(CopyrightTest, TakesAPartOfAFreeText) {
    constexpr const char* file = "Trams:\n\nStop here.\n\n\nBells:\n\nRing.\n\nOr not.\n\n\nHorns:\n";
    EXPECT_EQ(CopyrightTextAfter("Bells:", "Bell", file), "<size=48>Bell</size>\n\nRing.\n\nOr not.");
    EXPECT_EQ(CopyrightTextAfter("Wheels:", "Wheel", file), "");
}

}  // namespace
