/*
 * Compares the text helpers with literal results: conversion between UTF-8 and UTF-16, numbered
 * placeholders, splitting, joining, trimming, replacing and comparing. The tests share no state,
 * and many inputs are edges such as empty text, an embedded null or a broken encoding.
 */
#include "engine/base/Text.h"

#include <gmock/gmock.h>

#include <limits>

namespace Engine {
namespace {

using testing::ElementsAre;

TEST(Text, ConvertsBetweenUtf8AndUtf16) {
    struct Case {
        std::string utf8;
        std::u16string utf16;
    };
    // The null row gives its length, since a plain literal would end at the null. The last row
    // holds the edges of the encoded lengths: U+07FF is the last code point of two bytes, U+0800
    // the first of three, U+FFFF the last of three.
    const Case valid[] = {
        {"", u""},
        {"aé駅🚂\x7f", u"aé駅🚂\x7f"},
        {std::string("\0b", 2), std::u16string(u"\0b", 2)},
        {"\uFFFF\U0010FFFF\u0800\u07FF", u"\uFFFF\U0010FFFF\u0800\u07FF"},
    };
    for (const Case& each : valid) {
        EXPECT_EQ(ToUtf16(each.utf8), each.utf16);
        EXPECT_EQ(ToUtf8(each.utf16), each.utf8);
    }
    // Cut off, stray, overlong, surrogate, too large.
    const Case invalid[] = {
        {"a\xE9\xA7", u"a\uFFFD\uFFFD"},         {"\x85x", u"\uFFFDx"},
        {"\xC0\x80", u"\uFFFD\uFFFD"},           {"\xE0\x80\x80", u"\uFFFD\uFFFD\uFFFD"},
        {"\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"}, {"\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},
        {"\xFF\xE9\xA7\x85", u"\uFFFD駅"},
    };
    for (const Case& each : invalid) EXPECT_EQ(ToUtf16(each.utf8), each.utf16);
    // A high half before a letter, a low half alone and a high half at the end: one U+FFFD for
    // each.
    const char16_t lone[] = {'a', 0xD83D, 'b', 0xDE82, 0xD83D};
    EXPECT_EQ(ToUtf8(std::u16string_view(lone, 5)), "a\uFFFDb\uFFFD\uFFFD");

    std::u32string points;
    for (char32_t c : CodePoints("a駅🚂")) points += c;
    EXPECT_EQ(points, U"a駅🚂");
}

TEST(Text, Formats) {
    EXPECT_EQ(Format("Initialize singleton [{0}ms] {1}", 12, "Zelk::TimeManager"),
              "Initialize singleton [12ms] Zelk::TimeManager");
    EXPECT_EQ(Format("{1}{0}{1}", std::string("a"), std::string_view("b")), "bab");
    EXPECT_EQ(Format("{0} {1} {2} {3}", 0.1f, -0.5, true, std::numeric_limits<std::uint64_t>::max()),
              "0.1 -0.5 true 18446744073709551615");
    // Only the closed {0} has an argument. The int8_t must come out as a number, not as a
    // character.
    EXPECT_EQ(Format("{2} {} { {a} {0 {-1} {99999999999999999999} {0}}", std::int8_t(-1), 2),
              "{2} {} { {a} {0 {-1} {99999999999999999999} -1}");
    EXPECT_EQ(Format("no place"), "no place");
    // 1.25 is exact in binary, so this is a true tie, and it goes to the even digit.
    EXPECT_EQ(FixedText(1.25, 1), "1.2");
    EXPECT_EQ(FixedText(-3, 2), "-3.00");
}

TEST(Text, SplitsAndJoins) {
    // The first comma of ",, " is not followed by a space, so it stays with the b.
    EXPECT_THAT(Split("a, b,, c", ", "), ElementsAre("a", "b,", "c"));
    EXPECT_THAT(Split(",a,", ","), ElementsAre("", "a", ""));
    EXPECT_THAT(Split("", ","), ElementsAre(""));
    EXPECT_EQ(Join({"a", "", "a"}, "/"), "a//a");
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Trim(" \n"), "");
    EXPECT_EQ(ReplaceAll("aaa-a", "aa", "b"), "ba-a");
    EXPECT_EQ(ReplaceAll("abc", "", "x"), "abc");
    EXPECT_TRUE(EqualsIgnoringCase("Cancel1é", "cANCEL1é"));
    EXPECT_FALSE(EqualsIgnoringCase("Cancel", "Cance"));
    // These two differ by 0x20, just as the cases of a letter do.
    EXPECT_FALSE(EqualsIgnoringCase("[", "{"));
}

}  // namespace
}  // namespace Engine
