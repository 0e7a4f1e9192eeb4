/*
 * Compares the game's generator with std::mt19937 and with known outputs, then checks the ranges
 * built on it. The generator's state is global, so each test seeds it before drawing.
 */
#include "sys/random.h"

#include "console/console.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace {

TEST(Random, RenewsOnlyTheFirstWordsOfATwister)
{
    Rand_Seed(5489);
    std::mt19937 reference(5489);
    std::vector<u32> first(624);
    for (u32 &value : first)
        value = Rand_Next();
    // A twister renews its first 624 - 397 = 227 words from old words alone, so they agree with
    // the reference even though the words after them are not renewed.
    for (i32 i = 0; i < 227; i++)
        ASSERT_EQ(first[i], reference()) << i;
    EXPECT_NE(first[227], reference());

    for (i32 i = 0; i < 624; i++) {
        const u32 value = Rand_Next();
        // In the second round words 227 to 622 come out unchanged; the last word is renewed again.
        const bool stale = i >= 227 && i < 623;
        ASSERT_EQ(value == first[i], stale) << i;
    }
}

TEST(Random, SeedsFromWordsAsTheReferenceDoes)
{
    // The published first outputs for these four words, valid as long as only renewed words are drawn.
    const u32 words[] = {0x123, 0x234, 0x345, 0x456};
    Rand_SeedByArray(words, 4);
    for (const u32 expected : {1067595299u, 955945823u, 477289528u, 4107218783u, 4228976476u})
        EXPECT_EQ(Rand_Next(), expected);
}

TEST(Random, StaysWithinItsBounds)
{
    Port_Srand(1);
    i32 seen[6] = {};
    // The bounds may come in either order and both can be drawn, so 2 to 5 must all turn up.
    for (i32 i = 0; i < 200; i++)
        seen[Rand_IntRange(5, 2)]++;
    EXPECT_EQ(seen[0] + seen[1], 0);
    for (i32 i = 2; i < 6; i++)
        EXPECT_GT(seen[i], 0);
    EXPECT_EQ(Rand_IntRange(7, 7), 7);
    Rand_IntRange(INT32_MIN, INT32_MAX);
    EXPECT_EQ(Rand_Range(0), 0u);

    for (i32 i = 0; i < 100; i++) {
        const Real value = Rand_FloatRange(3.0_r, -1.0_r);
        ASSERT_TRUE(value >= -1.0_r && value <= 3.0_r);
    }
}

} // namespace
