/*
 * Breaks the green's columns as the second player and checks which one yields the ranked match's
 * hidden rock. The fixture loads the stage and puts the battle into the fighting state first.
 */
#include "battle/sequence.h"
#include "battle/setup.h"
#include "online/rooms/state.h"
#include "stages/breakables/breakables.h"
#include "stages/model.h"
#include "stages/stage.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "tests/hud/hud_scene.h"

namespace {

class HiddenRock : public HudScene {
protected:
    HiddenRock()
    {
        constexpr i32 kGreen = 1552;
        gCommonRes->stage = static_cast<u8 *>(File_LoadSync(kGreen, nullptr));
        gCommonRes->stageSize = File_GetSize(kGreen);
        StgModel_InitStage();
        gBtlSeq->state = BtlSeqWork::kFighting;
        for (i32 side = 0; side < 2; side++)
            BattleSide_SetObjId(side, side);
    }

    // What the second player finds in it.
    static i32 breakOne(i32 object)
    {
        const Vec4 across = {80.0_r, 0.0_r, 0.0_r, 1.0_r};
        BtlStage_DestroyObjByAttack(1, object, &across);
        return Port_RankedRockEvent();
    }
};

TEST_F(HiddenRock, LiesWhereTheMatchsSeedSays)
{
    constexpr i32 kFirst = 0, kSecond = 2; // columns; on each lies a ball, which may hide it, too
    EXPECT_EQ(breakOne(kSecond), 0) << "there is none";
    // Puts the broken column back, so it can be broken again with a seed set.
    BtlStage_Reset();
    online::rankedRockSeed = 1 + kSecond;
    EXPECT_EQ(breakOne(kFirst), 0);
    // The seed 3 picks column 2, and the event is 1 + 1 + 2 * 2 = 6, plus 128 times the stage's
    // id. An event of 0 means no rock.
    EXPECT_EQ(breakOne(kSecond), 1 + 1 + 2 * kSecond + 128 * BtlStage_GetId());
}

} // namespace
