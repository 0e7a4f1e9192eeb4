/*
 * Checks the combo display by drawing its group alone and comparing the packets of successive
 * frames. The tests set hits, damage, messages or texts, let frames pass by drawing them, and then
 * look at the packets, at the bits of HudCombo_TagOccupied or at a node's position. Drawing is
 * what moves the display on, so an additional draw() is also an additional frame.
 */
#include "hud/combo.h"

#include "battle/work.h"
#include "hud/hud.h"
#include "hud/node.h"
#include "sys/gfx/texture_set.h"
#include "tests/hud/hud_scene.h"

#include <gtest/gtest.h>

namespace {

class ComboTest : public HudScene {
protected:
    static std::vector<u64> draw() { return drawAlone(HudWork::kCombo); }

    static i32 framesUntilStill()
    {
        // Counts the changes after the second frame has been drawn. Packets A, B, C, C give 2: B
        // differs from A, C from B, and the last pair is equal. A still display gives 0.
        i32 frames = 0;
        for (std::vector<u64> last = draw(), now = draw(); now != last; now = draw(), frames++)
            last = now;
        return frames;
    }
};

TEST_F(ComboTest, DamageCountsUpFasterTheMoreItIs)
{
    struct Case {
        i32 damage, frames;
    };
    // More than 99999 is not shown, so it stops early.
    for (const auto &[damage, frames] : {Case{6000, 18}, {9500, 30}, {19000, 45}, {300000, 22}}) {
        HudCombo_Reset();
        HudCombo_SetDamage(0, damage, 1);
        EXPECT_NEAR(framesUntilStill(), frames, 1) << damage;
    }
    HudCombo_SetDamage(0, 20000, 0);
    draw();
    gBattleWork.flags |= BattleWork::kPaused;
    EXPECT_EQ(framesUntilStill(), 0);
}

TEST_F(ComboTest, OneHitIsNoneAndPanelsLeaveAfterTheLast)
{
    HudCombo_SetHits(0, 1);
    EXPECT_EQ(HudCombo_TagOccupied(), 0);
    HudCombo_SetHits(0, 2);
    draw();
    EXPECT_EQ(HudCombo_TagOccupied(), 1);
    const std::size_t two = (framesUntilStill(), draw().size());
    HudCombo_SetHits(0, 12);
    framesUntilStill();
    EXPECT_GT(draw().size(), two); // another digit
    HudCombo_SetHits(0, 0);
    framesUntilStill();
    EXPECT_EQ(HudCombo_TagOccupied(), 0);
}

TEST_F(ComboTest, MessagesSlideInByTheirOwnWidth)
{
    constexpr i32 kMessages = 3, kRightSide = 1, kRests = 367;
    // TEX0 holds the logarithm of the texture's width from bit 26 on, so adding one there doubles
    // the width.
    constexpr u64 kTwiceAsWide = 1ull << 26;

    const HudNode *message = gHud->comboRoot->childList[0]->childList[0];
    const auto startsFrom = [message] {
        HudCombo_Reset();
        HudCombo_SetMessage(kRightSide, 0);
        draw();
        return message->ofsX - kRests;
    };
    const i32 narrow = startsFrom();
    EXPECT_GT(narrow, 0);
    gHud->texSetCombo->records[kMessages].tex0 += kTwiceAsWide;
    EXPECT_NEAR(startsFrom(), 2 * narrow, 1);
}

TEST_F(ComboTest, TextsFadeAwayWithoutATrace)
{
    HudCombo_SetText(1, 2);
    HudCombo_SetMessage(0, 1);
    draw();
    EXPECT_EQ(HudCombo_TagOccupied(), 1 | 4);
    for (i32 frame = 0; frame < 43; frame++)
        draw();
    EXPECT_EQ(HudCombo_TagOccupied(), 0);
}

} // namespace
