/*
 * Checks which voice variant a fighter plays and when a new shake replaces the one that runs. The
 * first test feeds in a voice row of its own through gBtlChars->voices and reads the choice from
 * voiceVariants; the second reads the vibration fields after each request.
 */
#include "battle/fighter/voices.h"

#include "battle/fighter/vibration.h"
#include "tests/battle/two_fighters.h"

namespace {

class Voices : public TwoFighters {};

TEST_F(Voices, TheSameVariantIsNeverHeardTwiceRunning)
{
    constexpr i32 kSlot = 20;
    BtlVoiceRow rows[BtlChar::kVoices]{};
    // Variants 100 to 102, with a pause of 0.1 seconds, which the three ticks below use up at 30
    // frames a second.
    rows[kSlot] = {100, 3, 0.1_r};
    gBtlChars->voices = rows;
    i32 last = 0;
    for (i32 i = 0; i < 10; i++) {
        BtlChar_PlayVoice(fighter, kSlot);
        const i32 heard = fighter->voiceVariants[kSlot];
        EXPECT_TRUE(heard != last && heard >= 100 && heard < 103) << heard;
        last = heard;

        gBtlChars->frame++;
        BtlChar_PlayVoice(fighter, kSlot); // too soon
        EXPECT_EQ(fighter->voiceVariants[kSlot], last);
        for (i32 frame = 0; frame < 3; frame++)
            BtlChar_TickVoiceTimers(fighter);
    }
}

TEST_F(Voices, AStrongerShakeReplacesAWeakerOne)
{
    // 0.25 seconds are 7.5 frames, cut to 7.
    BtlChar_SetVibration(fighter, 0.5_r, 0.25_r);
    EXPECT_EQ(fighter->vibration.strongFrames, 7);
    // Weaker, so it is dropped although it would last far longer.
    BtlChar_SetVibration(fighter, 0.4_r, 9.0_r);
    EXPECT_EQ(fighter->vibration.strongFrames, 7);
    BtlChar_SetVibration(fighter, 3.0_r, 0.5_r);
    EXPECT_EQ(fighter->vibration.strength, 1.0_r);
    EXPECT_EQ(fighter->vibration.strongFrames, 15);
}

} // namespace
