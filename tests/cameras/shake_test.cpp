/*
 * Checks how shakes are merged when added, and how one moves the camera until its time is up.
 * CamShake_Calc gives the offsets of the current frame, and CamShake_Tick then runs the time down.
 */
#include "cameras/shake.h"

#include <gtest/gtest.h>

TEST(CamShake, KeepsWhatIsStrongerOrLonger)
{
    CamShake shake{};
    CamShake_Add(&shake, 2.0_r, 1.0_r);
    CamShake_Add(&shake, 1.0_r, 0.5_r); // hidden by the first
    CamShake_Add(&shake, 3.0_r, 0.5_r);
    EXPECT_EQ(shake.strength[1], 3.0_r);
    // The second shake was weaker and shorter than the first and took no place, so three calls
    // fill two.
    EXPECT_EQ(shake.strength[2], 0.0_r);
    EXPECT_EQ(CamShake_GetTime(&shake), 0.5_r) << "the strongest shows";

    CamShake_Add(&shake, 3.0_r, 2.0_r);
    EXPECT_EQ(shake.strength[0], 3.0_r);
    EXPECT_EQ(shake.time[0], 2.0_r);
}

TEST(CamShake, MovesTheCameraALittleUntilItEnds)
{
    CamShake shake{};
    CamShake_Add(&shake, 4.0_r, 1.0_r);
    Vec4 offset, rotation;
    i32 frames = 0, moved = 0;
    // The limit of 100 ends the loop even if the time doesn't run down.
    for (; CamShake_GetTime(&shake) > 0.0_r && frames < 100; frames++) {
        CamShake_Calc(&shake, &offset, &rotation);
        for (const Real shift : {offset.x, offset.y, offset.z}) {
            EXPECT_LE(shift, 6.41_r);
            EXPECT_GE(shift, -6.41_r);
        }
        moved += offset.x != 0.0_r && offset.y != 0.0_r && rotation.x != 0.0_r;
        CamShake_Tick(&shake);
    }
    EXPECT_GT(moved, 20);
    EXPECT_NEAR(frames, 30, 1);
    CamShake_Calc(&shake, &offset, &rotation);
    EXPECT_EQ(offset.x, 0.0_r);
}
