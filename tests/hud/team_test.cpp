/*
 * Checks the cards of team members by finding the green health bar in one row of the finished
 * picture. Its width tells the health, and its left end tells how many cards there are and whether
 * one is turning.
 */
#include "hud/team.h"

#include "battle/fighter.h"
#include "tests/hud/hud_scene.h"

#include <gtest/gtest.h>

namespace {

struct Bar {
    u32 left, width;
};

// The green health bar on side 0's card, in one of the screen's rows.
Bar findBar(const Screenshot &picture, u32 row)
{
    Bar bar{};
    for (u32 x = 0; x < 256; x++) {
        const u32 pixel = picture.at(x, row), red = pixel & 0xFF, green = pixel >> 8 & 0xFF;
        // Green must be strong and lead red by at least 60: with a green of 200, a red of 140
        // still passes and 141 doesn't.
        if (green < 150 || red > 170 || red + 60 > green)
            continue;
        // The first match sets the left end. The width counts matching pixels, so gaps don't add
        // to it.
        if (!bar.width++)
            bar.left = x;
    }
    return bar;
}

TEST_F(HudPictures, CardsShowTheTargetsHealthAndTheReserve)
{
    constexpr u32 kRow = 73;
    BtlChar &fighter = gBtlChars->fighters[0];
    fighter.members[1].gauge.health = 20000;
    run();
    const Bar alone = findBar(look(), kRow);
    EXPECT_NEAR(alone.width, 15, 1);

    fighter.memberCount = 3;
    // A third member with the same health: the bar moves by 14 pixels.
    fighter.members[2] = fighter.members[1];
    const Bar withMore = findBar(look(), kRow);
    EXPECT_EQ(withMore.left, alone.left + 14);

    HudTeam_StartFlipNext(0);
    EXPECT_NE(findBar(look(), kRow).left, withMore.left);
    // Eight frames are enough for the flip to end with the bar back in place.
    run(8);
    EXPECT_EQ(findBar(look(), kRow).left, withMore.left);

    fighter.members[1].gauge.health = fighter.members[2].gauge.health = 0;
    EXPECT_FALSE(findBar(look(), kRow).width);
}

// While he is frozen, what he has chosen stays on his record.
TEST_F(HudPictures, ACardFlipsOnceForAChoice)
{
    constexpr u32 kRow = 73;
    BtlChar &fighter = gBtlChars->fighters[0];
    run();
    const u32 place = findBar(look(), kRow).left;
    BtlChar_SetFlag(&fighter, kFlagNextMember);
    // The choice stays set through the freeze and must not start a flip in each of its frames.
    fighter.freezeFrames = 1;
    run(3);
    EXPECT_EQ(findBar(look(), kRow).left, place);
    fighter.freezeFrames = 0;
    EXPECT_NE(findBar(look(), kRow).left, place);
}

} // namespace
