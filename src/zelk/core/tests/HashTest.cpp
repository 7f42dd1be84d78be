/*
 * Pins down hash values and the text forms of bytes. The hash tests feed the same data as typed
 * values, as raw bytes and in pieces, and expect equal results. The string calculator builds on
 * this: it puts a header in front of the hash digits, so that a text can be recomputed from its
 * own header and compared. The last test runs hex and both Base64 forms in both directions.
 */
#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/numbers/HashStringCalculator.h"
#include "zelk/core/numbers/OldHash.h"

namespace Zelk {
namespace {

using Bytes = std::vector<std::uint8_t>;

// A change to the algorithm or its start value has to fail here. The older calculator must agree
// with the newer one on "abc".
TEST(HashCalculator, ResultsThatStoredFilesRelyOn) {
    EXPECT_EQ(std::uint32_t(HashCalculator::Start().Finish()), 0xDC56D17A);
    EXPECT_EQ(std::uint32_t(HashExt::GetSimpleHashCode("abc")), 0x2F635EC7);
    EXPECT_EQ(std::uint32_t(Old::HashCalculator().Add("abc").Finish()), 0x2F635EC7);
    EXPECT_EQ(std::uint32_t(HashExt::GetSimpleHashCode(0)), 0x48CED841);
    EXPECT_EQ(std::uint32_t(HashExt::GetSimpleHashCode(1)), 0xAB286018);
}

TEST(HashCalculator, OnlyTheBytesAndTheirOrderCount) {
    // The same 18 bytes that the typed calls below add: 0x12345678 with its low byte first, the
    // two UTF-8 bytes of é, 1.f as 00 00 80 3F, nothing for the empty text, and the eight bytes of
    // 1.0.
    Bytes bytes{0x78, 0x56, 0x34, 0x12, 0xC3, 0xA9, 0, 0, 0x80, 0x3F, 0, 0, 0, 0, 0, 0, 0xF0, 0x3F};
    int all = HashExt::GetSimpleHashCode(bytes);
    EXPECT_EQ(HashCalculator::Start().Add(0x12345678).Add("é").Add(1.f).Add("").Add(1.0).Finish(), all);

    HashCalculator calculator;
    calculator.Add(bytes, 0, 5);
    // A copy goes on by itself: the 7 added to it must not reach the original. Finish does not
    // close a calculator either, since more bytes are added after it below.
    HashCalculator copy = calculator;
    copy.Add(7);
    calculator.Finish();
    EXPECT_EQ(calculator.Add(bytes, 5, 13).Finish(), all);
    EXPECT_NE(copy.Finish(), all);
    EXPECT_EQ(copy.Reset().Add(bytes).Finish(), all);
    // 5 + 14 is 19, one more than the 18 bytes there are.
    EXPECT_THROW(calculator.Add(bytes, 5, 14), IndexOutOfRangeError);
    EXPECT_THROW(calculator.Add(bytes, -1, 1), IndexOutOfRangeError);
}

TEST(HashStringCalculator, ATextCanBeCheckedUnderItsOwnHeader) {
    // With ':' as header the digits are those of a hash without input, whereas the other headers
    // used below change the hash.
    EXPECT_EQ(HashStringCalculator::Start().AddHeader(':').FinishWithHeader(), ":DC56D17A");

    std::string text =
        HashStringCalculator::Start().AddRandomHeader().Add("Layout").Add(3).FinishWithHeader();
    // One header character and eight hex digits.
    EXPECT_EQ(text.size(), 9);
    auto again = HashStringCalculator::Start().AddSameHeader(text);
    EXPECT_EQ(again.HeaderByte(), text[0]);
    EXPECT_EQ(again.Add("Layout").Add(3).FinishWithHeader(), text);
    // The first characters are cut off, so this compares the digits alone: the random header has
    // gone into the hash.
    EXPECT_NE(HashStringCalculator::Start().Add("Layout").Add(3).FinishWithHeader().substr(1),
              text.substr(1));

    // Only the low byte of a header goes into the hash.
    auto japanese = HashStringCalculator::Start().AddHeader(U'\u3042');
    EXPECT_EQ(japanese.Header(), "あ");
    // The header takes three bytes in UTF-8, hence substr(3). Its code 0x3042 has the low byte
    // 0x42.
    EXPECT_EQ(japanese.FinishWithHeader().substr(3),
              HashExt::ToStringX(std::uint32_t(HashExt::GetSimpleHashCode(std::uint8_t(0x42)))));
    EXPECT_EQ(again.Reset().AddSameHeader(":12345678").AddSameHeader("").Header(), ":");
}

TEST(HashExt, BytesAsTexts) {
    struct Case {
        Bytes bytes;
        const char* hex;
        const char* base64;
        const char* url;
    };
    // FB FF is 111110 111111 1111 in groups of six bits; the last is filled up to 111100, which
    // gives 62, 63, 60 or "+/8". The URL form writes "-_8" and leaves out the padding.
    for (const Case& each :
         std::vector<Case>{{{}, "", "", ""},
                           {{0xFB, 0xFF}, "FBFF", "+/8=", "-_8"},
                           {{0x0A}, "0A", "Cg==", "Cg"},
                           {{'f', 'o', 'o', 'b', 'a', 'r'}, "666F6F626172", "Zm9vYmFy", "Zm9vYmFy"}}) {
        EXPECT_EQ(HashExt::BytesToHexString(each.bytes), each.hex);
        EXPECT_EQ(HashExt::HexStringToBytes(each.hex), each.bytes);
        EXPECT_EQ(HashExt::ToBase64String(each.bytes), each.base64);
        EXPECT_EQ(HashExt::FromBase64String(each.base64), each.bytes);
        EXPECT_EQ(HashExt::ToBase64URLString(each.bytes), each.url);
        EXPECT_EQ(HashExt::FromBase64URLString(each.url), each.bytes);
    }
    // Lower case is accepted, and a single digit left at the end is dropped.
    EXPECT_EQ(HashExt::HexStringToBytes("0aF"), Bytes{0x0A});
    for (const char* wrong : {"0g", "-1", " 1"})
        EXPECT_THROW(HashExt::HexStringToBytes(wrong), FormatError) << wrong;
    // One character left over holds six bits, too few for a byte. Padding may stand just at the
    // end and not replace more than two characters, and '-' belongs to the URL alphabet.
    for (const char* wrong : {"A", "AAAAA", "AA=A", "A===", "====", "AA-A"})
        EXPECT_THROW(HashExt::FromBase64String(wrong), FormatError) << wrong;
    EXPECT_THROW(HashExt::FromBase64URLString("AAAAA"), FormatError);
}

}  // namespace
}  // namespace Zelk
