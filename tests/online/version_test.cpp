/*
 * Checks that UpdateVer_Compare orders version texts by sign and answers kNoVersion when either
 * text is malformed. UpdateVer_Display is tested alongside: it rewrites some release suffixes and
 * hands malformed texts back unchanged.
 */
#include "online/version.h"

#include <gtest/gtest.h>

namespace {

TEST(Versions, AreInOrder)
{
    const char *const inOrder[] = {"0.1.39.1",      "0.1.39.2",    "0.1.39.3", "v0.1.39.6", "0.1.39.6-R1",
                                   "0.1.39.6 r1.2", "0.1.39.6-R3", "V0.1.40",  "0.2",       "0.123456789"};
    for (std::size_t i = 0; i < std::size(inOrder); i++) {
        // Each pair is compared both ways round, and each text with itself, so i = 2, k = 5 must
        // give exactly -1 and the reverse 1.
        for (std::size_t k = 0; k < std::size(inOrder); k++)
            EXPECT_EQ(UpdateVer_Compare(inOrder[i], inOrder[k]), (i > k) - (i < k)) << inOrder[i] << " " << inOrder[k];
    }
    // Different texts may still name equal versions.
    EXPECT_EQ(UpdateVer_Compare("0.1.39.2", "0.1.39.1-R1"), 0);
    // Absent numbers count as zero.
    EXPECT_EQ(UpdateVer_Compare("1.2", "1.2.0.0"), 0);
}

TEST(Versions, OtherTextsAreNone)
{
    // Ten digits in one number are too many, while the nine of 0.123456789 above still pass.
    for (const char *text : {"", "v", "1", "1.", "1.2.3.4.5", "1.2 ", "1.2-R", "1.2-R1.", "1.2-R1.2.3", "1.2-beta",
                             "0.1234567890", "-1.2", "latest", "1.2-R3\n"}) {
        EXPECT_EQ(UpdateVer_Compare(text, "1.2"), kNoVersion) << text;
        EXPECT_EQ(UpdateVer_Compare("1.2", text), kNoVersion) << text;
        EXPECT_EQ(UpdateVer_Display(text), text);
    }
}

TEST(Versions, AreShownAsPlayersKnowThem)
{
    const struct {
        const char *text, *shown;
    } cases[] = {
        {"0.1.39.6-R3", "0.1.39.6 R3"},
        {"1.2-R3", "1.2.0.0 R3"},
        {"v0.1.40", "v0.1.40"},
        {"0.1.39.6-R2.4", "0.1.39.6 R2.4"},
        {"0.1.39.6-R1.8", "0.1.39.6 R1 1.7"},
        {"0.1.39.6-R1.9", "0.1.39.6 R1 1.7"},
        {"0.1.39.6-R1.17", "0.1.39.6 R1 1.9"},
        {"0.1.39.2-R7.1", "0.1.39.2 R7 Hotfix"},
        {"0.1.39.5-R5.5", "0.1.39.5 R5 1.4"},
    };
    for (const auto &version : cases)
        EXPECT_EQ(UpdateVer_Display(version.text), version.shown);
}

} // namespace
