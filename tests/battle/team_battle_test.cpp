// A room's battle of two against two: the cook and the baker, who can fuse, against computers.
#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/vibration.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/sequence.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/state.h"
#include "core/input/pad_record.h"
#include "hud/queries.h"
#include "objects/object.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"
#include "tests/battle/played_battle.h"
#include "watch/pads/clash_aids.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>
#include <cstdlib>

namespace {

class TeamBattle : public PlayedBattle {
protected:
    TeamBattle()
    {
        constexpr i32 kBaker = 114, kTeam[] = {kCook, kBaker}, kMusic = 2, kNoLimit = 4, kMost = 600;

        Battle_Term();
        Port_TagStartOffline(kPlayTogether, 2, 2, kNoLimit, 1, 0, 0);
        for (i32 seat = Port_TagDraftSeat(); seat >= 0; seat = Port_TagDraftSeat())
            Port_TagChoiceItems(seat < 2 ? kTeam[seat] : kSailor, 0, nullptr);
        TagBattle_SetArena(kMole, kMusic);
        EXPECT_TRUE(TagBattle_ConfigureLocal());
        Battle_Init();
        for (i32 i = 0; i < kMost && !BtlSeq_IsFighting(); i++)
            run(1);
    }

    // How high he rises meanwhile.
    static float fuse()
    {
        constexpr i32 kForATime = 2, kMost = 300;

        for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
            Scene_MakeHuman(actor, 0);
            Scene_Fill(actor, kSceneHealth);
            Scene_Place(actor, {Real(20 * actor), 0.0_r, 0.0_r, 1.0_r});
        }
        run(20);
        BattleSide_Get(1)->control = BattleSide::kCpu; // who accepts
        TagFusion_Request(0, kForATime);
        float height = 0;
        for (i32 i = 0; i < kMost && sFusion[0].state != TagFusionRecord::kFused; i++) {
            run(1);
            height = std::max(height, -float(fighter(0)->pose.position.y));
        }
        EXPECT_EQ(sFusion[0].state, TagFusionRecord::kFused);
        return height;
    }
};

TEST_F(TeamBattle, HasOneFirstHit)
{
    i32 announced = 0;
    for (i32 frame = 0; frame < 600; frame++) {
        run(1);
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            announced += BtlCtrl_HitFirst(actor);
    }
    EXPECT_EQ(announced, 1);
}

TEST_F(TeamBattle, FusedAlliesRiseAndPartAsTheyWere)
{
    constexpr i32 kMost = 100;
    const BtlObjFiles &files = BtlChar_GetObj(fighter(0))->files;
    const BtlParamBlock *own = files.parameters;
    const BtlSuperBlock *techniques = files.techniques;

    EXPECT_GT(fuse(), 150);
    EXPECT_NE(files.parameters, own);
    TagFusion_Separate(0);
    for (i32 i = 0; i < kMost && TagFusion_Busy(0); i++)
        run(1);
    EXPECT_EQ(files.parameters, own);
    EXPECT_EQ(files.techniques, techniques);
}

TEST_F(TeamBattle, AFusedAllyComesBackOnHisFeetAfterAnotherStage)
{
    constexpr i32 kOtherStage = 2, kMost = 400;

    fuse();
    ASSERT_TRUE(BtlLoad_RequestStageChange(kOtherStage));
    run(kMost);
    TagFusion_Separate(0);
    for (i32 i = 0; i < kMost && TagFusion_Busy(0); i++)
        run(1);
    run(1);
    EXPECT_EQ(fighter(1)->action, kActionNeutral);
}

// He has merged into the first fighter, and his seat steers both.
TEST_F(TeamBattle, OnlineTheOneWhoSteersAFusionFeelsIt)
{
    setenv("KLW_CLASH_SQUARE", "1", 1);
    fuse();
    sFusion[0].controller = 1;
    sTagClient.isNetwork = true;
    sTagClient.room.options.version = 2;
    TagClient_Show();
    BtlChar *fused = fighter(0);
    fused->vibration.enabled = 1;
    for (const i32 seat : {0, 1}) {
        SCOPED_TRACE(seat);
        sTagLocalActor = seat;
        gPad[0].vibrationLevel = 0.0_r;
        BtlChar_Vibrate(fused, 1.0_r, 1.0_r);
        BtlChar_UpdateVibration(fused);
        EXPECT_EQ(gPad[0].vibrationLevel > 0.0_r, seat == 1);

        fused->action = kActionClashBlows;
        u32 buttons = kPadSquare;
        StickBytes stick;
        ClashAids_Apply(0, &buttons, &stick);
        EXPECT_EQ(buttons, seat == 1 ? 0u : u32{kPadSquare}) << "the other one helps with it";
        fused->action = kActionNeutral;

        sTagCommandPads[seat].pressed = kPadSelect;
        run(1);
        EXPECT_EQ(TagBattle_CameraMode(0), seat);
        sTagCommandPads[seat].pressed = 0;
    }
}

} // namespace
