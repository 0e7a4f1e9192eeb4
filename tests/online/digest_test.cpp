/*
 * Checks the SHA-256 digests, the reading of hexadecimal texts and the signatures of releases.
 * Digests are compared between memory and files, and signatures are tried before and after a key
 * is made known, since without one nothing may count as signed.
 */
#include "online/digest.h"

#include "online/release_key.h"
#include "tests/online/release_signer.h"
#include "tests/run/folder.h"

#include <array>
#include <gtest/gtest.h>

namespace {

constexpr char kDigestOfAbc[] = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";

TEST(Digests, AreTheSameForMemoryPiecesAndFiles)
{
    const TestFolder folder;
    EXPECT_EQ(UpdSha256_Hex("abc"), kDigestOfAbc);
    EXPECT_EQ(UpdSha256_File(folder.write("abc", "abc").c_str()), kDigestOfAbc);
    const std::string large(200'000, 'x');
    EXPECT_EQ(UpdSha256_File(folder.write("large", large).c_str()), UpdSha256_Hex(large));
    // A folder can be opened on some systems but not read as a file, so there must be no digest
    // rather than that of an empty text.
    EXPECT_FALSE(UpdSha256_File(folder.path().c_str()));
}

TEST(Digests, HexadecimalTextsHaveTheirExactLength)
{
    // Two bytes need exactly four digits. A fifth digit is refused, while another character after
    // the fourth, such as a line break, ends the number.
    const struct {
        const char *text;
        bool isRead;
    } cases[] = {{"00fF", true}, {"00fF\n", true}, {"00fFg", true}, {"00fF0", false}, {"00f", false}, {"0x1f", false}};
    for (const auto &c : cases) {
        std::array<u8, 2> bytes = {};
        EXPECT_EQ(Upd_HexBytes(c.text, bytes), c.isRead) << c.text;
        EXPECT_EQ(bytes[1], c.isRead ? 0xFF : bytes[1]);
    }
}

TEST(ReleaseKey, OnlyItsOwnSignaturesHold)
{
    const ReleaseSigner makers, others(8);
    EXPECT_FALSE(ReleaseKey_IsThere());
    // With a key of zeros, this one holds for every fourth text, unless such keys are refused.
    const std::string forged = "01" + std::string(126, '0');
    // At one in four, about four of these sixteen texts would pass, so a single lucky refusal
    // can't hide it.
    for (i32 i = 0; i < 16; i++)
        EXPECT_FALSE(ReleaseKey_HasSigned("text " + std::to_string(i), forged));

    makers.makeKnown();
    EXPECT_TRUE(ReleaseKey_IsThere());
    EXPECT_TRUE(ReleaseKey_HasSigned("text", makers.sign("text")));
    EXPECT_FALSE(ReleaseKey_HasSigned("texT", makers.sign("text")));
    EXPECT_FALSE(ReleaseKey_HasSigned("text", others.sign("text")));
    EXPECT_FALSE(ReleaseKey_HasSigned("text", ""));
}

} // namespace
