/*
 * Walks a fighter through the phases of a frame and checks when a flag counts as set, raised or
 * dropped. A flag's frame runs from the phase that wrote it to the same phase of the next frame,
 * so each phase sees a change once.
 */
#include "tests/battle/two_fighters.h"

namespace {

class FighterFlags : public TwoFighters {
protected:
    static constexpr i32 kFlag = 200;

    // Through the rest of the frame and into the next one.
    void enter(i32 phase)
    {
        while (BtlChar_GetStage(fighter) != phase) {
            const i32 now = BtlChar_GetStage(fighter);
            BtlChar_SetStage(fighter, now == kPhaseDone ? kPhaseInput : now + 1);
        }
    }

    // In the phase where it was written, and just before that phase comes round.
    struct Seen {
        i32 set, raised, dropped;
        bool operator==(const Seen &) const = default;
    };
    Seen see() const
    {
        return {BtlChar_TestFlag(fighter, kFlag), BtlChar_IsFlagRaised(fighter, kFlag),
                BtlChar_IsFlagDropped(fighter, kFlag)};
    }
};

constexpr bool kYes = true, kNo = false;

TEST_F(FighterFlags, AFlagForOneFrameIsSeenOnceInEveryPhase)
{
    enter(kPhasePushOut);
    BtlChar_SetFlag(fighter, kFlag);
    EXPECT_EQ(see(), (Seen{kYes, kYes, kNo}));
    enter(kPhasePartner);
    EXPECT_EQ(see(), (Seen{kYes, kYes, kNo}));
    enter(kPhasePushOut);
    EXPECT_EQ(see(), (Seen{kNo, kNo, kYes}));
}

TEST_F(FighterFlags, AHeldFlagIsRaisedForAFrame)
{
    enter(kPhaseBegin);
    BtlChar_SetHeldFlag(fighter, kFlag);
    enter(kPhaseInput);
    EXPECT_EQ(see(), (Seen{kYes, kYes, kNo}));
    // A whole frame later the flag is still set but no longer new.
    enter(kPhaseBegin);
    EXPECT_EQ(see(), (Seen{kYes, kNo, kNo}));
}

TEST_F(FighterFlags, AFlagIsDroppedForAFrameThoughItWasSetInALaterPhase)
{
    enter(kPhaseGround);
    BtlChar_SetHeldFlag(fighter, kFlag);
    enter(kPhaseBegin);
    // The flag was set after this phase in the frame before. The drop is still seen until this
    // phase comes again.
    BtlChar_ClearFlag(fighter, kFlag);
    EXPECT_EQ(see(), (Seen{kNo, kNo, kYes}));
    enter(kPhaseInput);
    EXPECT_EQ(see(), (Seen{kNo, kNo, kYes}));
    enter(kPhaseBegin);
    EXPECT_EQ(see(), (Seen{kNo, kNo, kNo}));
}

TEST_F(FighterFlags, FlagsOfAResetEndWithTheFirstFrame)
{
    // The reset lies outside the usual round, so its flags last through the first frame and drop
    // at the next input phase.
    BtlChar_SetStage(fighter, kPhaseReset);
    BtlChar_SetFlag(fighter, kFlag);
    enter(kPhaseDone);
    EXPECT_EQ(see(), (Seen{kYes, kYes, kNo}));
    enter(kPhaseInput);
    EXPECT_EQ(see(), (Seen{kNo, kNo, kYes}));
}

TEST_F(FighterFlags, ARangeIsClearedWithBothEndsFromEitherSide)
{
    for (const i32 flag : {151, 152, 153, 154})
        BtlChar_SetHeldFlag(fighter, flag);
    // The ends are given in reverse, and both are cleared; 151 and 154 stay.
    BtlChar_ClearFlagRange(fighter, 153, 152);
    EXPECT_TRUE(BtlChar_TestFlag(fighter, 151) && BtlChar_TestFlag(fighter, 154));
    EXPECT_FALSE(BtlChar_TestFlag(fighter, 152) || BtlChar_TestFlag(fighter, 153));
}

} // namespace
