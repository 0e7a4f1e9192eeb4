// A room's battle of two against two: the cook and the baker, who can fuse, against computers who throw bombs.
#include "actions/action.h"
#include "actions/body_change.h"
#include "actions/ki_blasts.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/vibration.h"
#include "battle/frame.h"
#include "battle/load.h"
#include "battle/scene.h"
#include "battle/sequence.h"
#include "battle/tag/directions.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/revive.h"
#include "battle/tag/state.h"
#include "cameras/demo_camera.h"
#include "core/input/pad_record.h"
#include "core/settings.h"
#include "effects/camera.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/fighter/kinds.h"
#include "effects/ki_request.h"
#include "hud/queries.h"
#include "objects/object.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"
#include "peer/tag_rules.h"
#include "stages/file/info.h"
#include "tests/battle/played_battle.h"
#include "watch/pads/clash_aids.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The constructor ends the running battle, drafts the teams and starts again under their rules
// until the fight is on. Seats 0 and 1 are allies against seats 2 and 3. Most tests then take the
// fighters out of the computers' hands or fuse the first two before they check anything.
class TeamBattle : public PlayedBattle {
protected:
    TeamBattle()
    {
        constexpr i32 kBaker = 114, kCabinBoy = 147, kMusic = 2, kNoLimit = 4, kMost = 600;
        constexpr i32 kFighters[] = {kCook, kBaker, kCabinBoy, kCabinBoy};

        Battle_Term();
        Port_TagStartOffline(kPlayTogether, 2, 2, kNoLimit, 1, 0, 0);
        // The draft decides which seat chooses next and gives a negative one when it is done, so
        // the table is indexed by seat and not by turn: 0 is the cook, 1 the baker, 2 and 3 are
        // cabin boys.
        for (i32 seat = Port_TagDraftSeat(); seat >= 0; seat = Port_TagDraftSeat())
            Port_TagChoiceItems(kFighters[seat], 0, nullptr);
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

        // Everybody gets full health and stands still in a row, at x 0, 20, 40 and 60, so that no
        // blow disturbs the fusion.
        for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
            Scene_MakeHuman(actor, 0);
            Scene_Fill(actor, kSceneHealth);
            Scene_Place(actor, {Real(20 * actor), 0.0_r, 0.0_r, 1.0_r});
        }
        run(20);
        // Given to the computer only now, after the quiet frames, since a human partner would have
        // to accept by pad.
        BattleSide_Get(1)->control = BattleSide::kCpu; // who accepts
        TagFusion_Request(0, kForATime);
        float height = 0;
        for (i32 i = 0; i < kMost && sFusion[0].state != TagFusionRecord::kFused; i++) {
            run(1);
            // Up is negative y, so the sign is turned: y at -150 is a height of 150.
            height = std::max(height, -float(fighter(0)->pose.position.y));
        }
        // Not an ASSERT, because those can't be used in a function that returns a value. A failed
        // fusion is reported here, and the test goes on.
        EXPECT_EQ(sFusion[0].state, TagFusionRecord::kFused);
        return height;
    }
};

TEST_F(TeamBattle, HasOneFirstHit)
{
    i32 announced = 0;
    for (i32 frame = 0; frame < 600; frame++) {
        run(1);
        // Adds up over all frames and fighters, so this also fails if one fighter's first hit is
        // reported for two frames running.
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            announced += BtlCtrl_HitFirst(actor);
    }
    EXPECT_EQ(announced, 1);
}

TEST_F(TeamBattle, FusedAlliesRiseAndPartAsTheyWere)
{
    constexpr i32 kMost = 100;
    // A reference, so it shows the files in use at any time, whereas the two pointers below keep
    // what he had before the fusion.
    const BtlObjFiles &files = BtlChar_GetObj(fighter(0))->files;
    const BtlParamBlock *own = files.parameters;
    const BtlSuperBlock *techniques = files.techniques;

    EXPECT_GT(fuse(), 150);
    EXPECT_NE(files.parameters, own);
    TagFusion_Separate(0);
    for (i32 i = 0; i < kMost && TagFusion_Busy(0); i++)
        run(1);
    // The very same pointers are expected, not merely equal contents.
    EXPECT_EQ(files.parameters, own);
    EXPECT_EQ(files.techniques, techniques);
}

TEST_F(TeamBattle, AFusedBodyTakesItsHealthAlong)
{
    // Two different amounts, so that a swap can be told from a copy: afterwards each must have
    // what the other had.
    constexpr i32 kEnemy = 2, kMost = 200, kOwn = 50000, kEnemys = 10000;

    fuse();
    BtlMember_GetActiveGauge(fighter(0))->health = kOwn;
    BtlMember_GetActiveGauge(fighter(kEnemy))->health = kEnemys;
    KlxBodyChange_Queue(0, kEnemy);
    for (i32 i = 0; i < kMost && KlxBodyChange_Active(0); i++)
        run(1);
    EXPECT_EQ(BtlMember_GetActiveGauge(fighter(0))->health, kEnemys);
    EXPECT_EQ(BtlMember_GetActiveGauge(fighter(kEnemy))->health, kOwn);
}

// Also when the seat that the view begins with has merged into another.
TEST_F(TeamBattle, OfComputersCanBeWatchedFreely)
{
    constexpr i32 kEnemy = 2;

    fuse();
    sTagClient.offlineMode = kPlayComputers;
    // Seat 1 has merged into fighter 0, so the view has to begin with fighter 0 in his place.
    sTagLocalActor = 1;
    TagBattle_ResetViews();
    TagBattle_UpdateSpectator(0);
    EXPECT_EQ(TagBattle_ViewActor(), 0);
    // One step on from fighter 0 has to pass over the merged ally and reach the first opponent.
    TagBattle_UpdateSpectator(1);
    EXPECT_EQ(TagBattle_ViewActor(), kEnemy);
}

TEST_F(TeamBattle, AFusedAllyComesBackOnHisFeetAfterAnotherStage)
{
    constexpr i32 kOtherStage = 2, kMost = 400;

    fuse();
    // The stage changes while the ally is still merged, so he has to be put down later on a stage
    // where he has not stood yet.
    ASSERT_TRUE(BtlLoad_RequestStageChange(kOtherStage));
    run(kMost);
    TagFusion_Separate(0);
    for (i32 i = 0; i < kMost && TagFusion_Busy(0); i++)
        run(1);
    run(1);
    EXPECT_EQ(fighter(1)->action, kActionNeutral);
}

// A player who watches can look at somebody else meanwhile, and back again.
TEST_F(TeamBattle, AFilmEndsWithItsChangeWhoeverIsSeen)
{
    constexpr i32 kFilmed = kActionTransform + 2, kMost = 600;

    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        Scene_MakeHuman(actor, 0);
    run(20);
    BtlObj *first = BtlChar_GetObj(fighter(0)), *second = BtlChar_GetObj(fighter(1));
    // Both get the same film, borrowed from another fighter, so that the test doesn't depend on
    // their own files having one.
    const Ref<u8> film = BtlChar_GetObj(fighter(3))->files.cameras[0];
    // In the first pass the first fighter's film is the one playing when his change ends, and it
    // has to end as well. In the second pass the other's film has taken its place by then and has
    // to go on.
    for (const bool secondIsFilmed : {false, true}) {
        first->files.techniqueCameras[0] = second->files.techniqueCameras[0] = film;
        BtlAct_Request(fighter(0), kFilmed);
        // Filled in after the request but before the next frame, which is when the action begins.
        fighter(0)->formRequest.chara = kCook;
        run(2);
        ASSERT_EQ(DemoCam_GetFilmed(), first);
        sTagTestView = 1;
        if (secondIsFilmed)
            DemoCam_PlayCharAnim(second->id, 0);
        for (i32 i = 0; i < kMost && fighter(0)->action == kFilmed; i++)
            run(1);
        // The view comes back before the check, with one frame for the camera to follow.
        sTagTestView = 0;
        run(1);
        EXPECT_EQ(DemoCam_IsActive(), secondIsFilmed) << "only his own ends with it";
    }
}

TEST_F(TeamBattle, AnAllyBehindAColumnHidesNoOpponent)
{
    // All stand on one line. Fighter 0 at 80 has both opponents, at 60 and 40, on his side of the
    // column, and only his ally beyond it. For fighter 1 at 140, both opponents are behind the
    // column, so he alone of the two gets the flag.
    constexpr float kPlaces[] = {80, 140, 60, 40}; // the column is at 110

    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        Scene_Place(actor, {Real(kPlaces[actor]), 0.0_r, 110.0_r, 1.0_r});
    run(2);
    EXPECT_FALSE(BtlChar_TestFlag(fighter(0), kFlagNoSight));
    EXPECT_TRUE(BtlChar_TestFlag(fighter(1), kFlagNoSight));
}

// On the stage with the lake, the ground in the middle lies higher than where the teams' starts are now.
TEST_F(TeamBattle, BeginsOnTheGround)
{
    constexpr i32 kLakeStage = 5, kChange = 400, kFight = 200;
    constexpr float kDepth = 30, kStep = 15;

    ASSERT_TRUE(BtlLoad_RequestStageChange(kLakeStage));
    run(kChange);
    // The starts are moved out to z -250 and 250, where the ground lies lower than in the middle.
    for (i32 team = 0; team < 2; team++)
        StgInfo_Get<StgPlace>(kInfoStarts, team)->position.z = team ? 250.0_r : -250.0_r;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        BtlChar_PlaceAtStart(fighter(actor));
    for (i32 frame = 0; frame < kFight; frame++) {
        run(1);
        // Down is positive y, so somebody who falls through the ground shows as a growing value.
        // Anything from 45 on fails.
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            ASSERT_LT(float(fighter(actor)->pose.position.y), kDepth + kStep) << actor << " in frame " << frame;
    }
}

// Who has merged into another stands still for all that time.
TEST_F(TeamBattle, BombsFlyAndExplodeWhileAlliesAreFused)
{
    constexpr i32 kThrower = 2, kLife = 300;

    fuse();
    // The thrower stands at z 100 and the fused fighter at 0, so the bomb's direction along
    // negative z leads straight to him.
    Scene_Place(kThrower, {0.0_r, 0.0_r, 100.0_r, 1.0_r});
    Scene_Place(0, {0.0_r, 0.0_r, 0.0_r, 1.0_r});
    run(1);
    EftKiReq bomb{};
    bomb.direction = {0.0_r, 0.0_r, -1.0_r, 0.0_r};
    bomb.fighter = bomb.owner = kThrower;
    bomb.record = kChargedKiBlast;
    bomb.frames = 30;
    bomb.speed = 10.0_r;
    bomb.size = 1.0_r;
    bomb.hits = 1;
    EftKiBomb_Fire(&bomb);
    const BtlTaskList *bombs = EftChar_GetList(kThrower, kKindChargedKiBlast);
    // Shows that the bomb exists at all. Without this, the empty list at the end would prove
    // nothing.
    ASSERT_TRUE(bombs->head);
    const i32 health = BtlCharApi_GetHp(0);
    run(kLife);
    EXPECT_LT(BtlCharApi_GetHp(0), health);
    EXPECT_FALSE(bombs->head);
}

// The other one stands still until they part, and so would all that he has thrown.
TEST_F(TeamBattle, NothingThrownOutlastsWhoMergesIntoAnAlly)
{
    constexpr i32 kMerges = 1;

    EftKiReq blast{};
    blast.direction = {0.0_r, 0.0_r, -1.0_r, 0.0_r};
    blast.fighter = blast.owner = kMerges;
    // Far more than the 320 frames that fuse() takes at most, so the blast can't be gone just
    // because its time was up. Its speed is left at 0.
    blast.frames = 1000;
    blast.size = 1.0_r;
    EftKiBlast_Fire(&blast);
    const BtlTaskList *blasts = EftChar_GetList(kMerges, kKindKiBlast);
    run(1);
    ASSERT_TRUE(blasts->head);
    fuse();
    EXPECT_FALSE(blasts->head);
}

// Else the picture would stand still for good, since nobody ends the film.
TEST_F(TeamBattle, ATechniquesFilmGoesOnWhileAnotherFighterChanges)
{
    constexpr i32 kRush = 1, kOther = 2, kMost = 100;

    run(10);
    BtlAct_Request(fighter(0), kActionRushSuperStraight + kRush);
    for (i32 i = 0; i < kMost && !BtlCharApi_IsInTechnique(0); i++)
        run(1);
    // Started by hand for fighter 0, so that the film is surely running when the other fighter is
    // rebuilt.
    EftCam_Start(reinterpret_cast<CamAnim *>(BtlChar_GetObj(fighter(0))->files.cameras[0].get()), 0);
    run(1);
    ASSERT_TRUE(DemoCam_IsInUse());
    // Fighter 2 is taken down and set up anew, as happens when he changes. Fighter 0 must still
    // count as the film's owner afterwards, or the stop for him would not end it.
    BtlScene_FreeChar(kOther);
    BtlScene_CreateChar(kOther);
    EftCam_StopFor(0);
    run(2);
    EXPECT_FALSE(DemoCam_IsInUse());
}

TEST_F(TeamBattle, WhoeverIsBeatenCanBeRevived)
{
    constexpr i32 kVictim = 2, kRush = 1, kMost = 600;

    Port_SettingSave(kTagRules[kTagReviveRight].key, 1);
    // Comes after the setting is saved, so that reviving starts afresh under the changed rule.
    TagRevive_Reset();
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        Scene_MakeHuman(actor, 0);
    run(10);
    auto *techniques = const_cast<BtlSuperBlock *>(BtlChar_GetObj(fighter(0))->files.techniques.get());
    // Changes the loaded technique in place and keeps its other flags, so the rush knocks out with
    // a fall whatever the fighter's file says.
    techniques->moreFlags[kRush] |= BtlSuperBlock::kKnockOutFalls;
    Scene_Gauge(kVictim)->health = 1;
    Scene_Place(0, {0.0_r, 0.0_r, -50.0_r, 1.0_r});
    Scene_Place(kVictim, {0.0_r, 0.0_r, 50.0_r, 1.0_r});
    BtlAct_Request(fighter(0), kActionRushSuperStraight + kRush);
    for (i32 i = 0; i < kMost && !TagRevive_Downed(kVictim); i++)
        run(1);
    EXPECT_TRUE(TagRevive_Downed(kVictim)) << "he is in action " << fighter(kVictim)->action;
}

// Whomever he looked at before, only his attacker counts until he is free.
class TeamBattleVictim : public TeamBattle {
protected:
    static constexpr i32 kAlly = 1, kVictim = 3;

    TeamBattleVictim()
    {
        // Attacker 0 and victim 3 stand 12 apart around the middle, face to face, as a yaw of 3 is
        // almost half a turn. The other two are well out of the way.
        constexpr struct {
            float x, z, yaw;
        } kPlaces[] = {{0, -6, 0}, {100, -100, 3}, {300, 0, 0}, {0, 6, 3}};

        for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
            const auto &place = kPlaces[actor];
            const Vec4 position = {Real(place.x), 0.0_r, Real(place.z), 1.0_r};
            const Vec4 rotation = {0.0_r, Real(place.yaw), 0.0_r, 0.0_r};
            Scene_MakeHuman(actor, 0);
            BtlChar_Place(fighter(actor), &position, &rotation, 0);
        }
        EXPECT_TRUE(TagBattle_SetTarget(0, kVictim));
        // The victim looks at the attacker's ally, at x 100 and z -100, so whatever wrongly goes
        // by his own target points in another direction.
        EXPECT_TRUE(TagBattle_SetTarget(kVictim, kAlly));
        run(20);
    }
};

TEST_F(TeamBattleVictim, FliesAwayFromHisThrower)
{
    BtlAct_Request(fighter(0), kActionGrabDash);
    run(50);
    // He starts at z 6 with the thrower at -6, so beyond 20 he has flown straight away from him.
    EXPECT_GT(float(fighter(kVictim)->pose.position.z), 20);
}

// And not whoever stands behind him, at whom it was aimed.
TEST_F(TeamBattleVictim, TakesAllBlowsOfTheTechniqueThatHitHim)
{
    constexpr i32 kBehind = 2;

    const_cast<BtlSuperBlock *>(BtlChar_GetObj(fighter(0))->files.techniques.get())->type[0] =
        BtlSuperBlock::kBeamToFinish;
    // The beam is aimed at somebody at z 200, in line behind the victim at z 6, who therefore gets
    // in its way.
    ASSERT_TRUE(TagBattle_SetTarget(0, kBehind));
    Scene_Place(kBehind, {0.0_r, 0.0_r, 200.0_r, 1.0_r});
    // Serves as the measure for both, since seats 2 and 3 hold the same fighter.
    const i32 health = BtlCharApi_GetHp(kBehind);
    BtlAct_Request(fighter(0), kActionBeam);
    run(100);
    EXPECT_LT(BtlCharApi_GetHp(kVictim), health);
    EXPECT_EQ(BtlCharApi_GetHp(kBehind), health);
}

TEST_F(TeamBattleVictim, IsHeldUntilTheLastBlow)
{
    ASSERT_TRUE(TagBattle_ReservePair(0, kVictim));
    BtlRushState rush{};
    rush.slot = BtlSuperBlock::kFirstSlot;
    rush.loopsCaughtMotion = 1;
    // Both get the same state by hand, as if the rush had already hit, so the test can begin with
    // its last part.
    fighter(0)->rush = fighter(kVictim)->rush = rush;
    BtlAct_Request(fighter(0), kActionRushSuperFinish);
    BtlAct_Request(fighter(kVictim), kActionRushCaught);
    run(1);
    ASSERT_EQ(fighter(0)->action, kActionRushSuperFinish);
    // Checked in every frame while the last part runs. The loop ends in the frame in which the
    // attacker leaves it, so the victim may be let go in that same frame.
    for (; fighter(0)->action == kActionRushSuperFinish; run(1))
        ASSERT_EQ(fighter(kVictim)->action, kActionRushCaught);
}

// He has merged into the first fighter, and his seat steers both.
TEST_F(TeamBattle, OnlineTheOneWhoSteersAFusionFeelsIt)
{
    // Has to be set before the aids are applied below, whose effect on Square it switches on.
    setenv("KLW_CLASH_SQUARE", "1", 1);
    fuse();
    sFusion[0].controller = 1;
    sTagClient.isNetwork = true;
    sTagClient.room.options.version = 2;
    TagClient_Show();
    BtlChar *fused = fighter(0);
    fused->vibration.enabled = 1;
    // The order matters: seat 1 switches the camera of the fused fighter to 1, and nothing
    // switches it back.
    for (const i32 seat : {0, 1}) {
        SCOPED_TRACE(seat);
        sTagLocalActor = seat;
        // Cleared in each pass, so that what is measured comes from this seat alone.
        gPad[0].vibrationLevel = 0.0_r;
        BtlChar_Vibrate(fused, 1.0_r, 1.0_r);
        BtlChar_UpdateVibration(fused);
        EXPECT_EQ(gPad[0].vibrationLevel > 0.0_r, seat == 1);

        fused->action = kActionClashBlows;
        u32 buttons = kPadSquare;
        StickBytes stick;
        ClashAids_Apply(0, &buttons, &stick);
        EXPECT_EQ(buttons, seat == 1 ? 0u : u32{kPadSquare}) << "the other one helps with it";
        // Put back before the frame below runs, so that it doesn't play a clash without an
        // opponent.
        fused->action = kActionNeutral;

        sTagCommandPads[seat].pressed = kPadSelect;
        run(1);
        // Select from seat 0 must change nothing, which leaves mode 0, while from seat 1, who
        // steers, it gives mode 1.
        EXPECT_EQ(TagBattle_CameraMode(0), seat);
        EXPECT_EQ(TagBattle_CameraMode(1), 0) << "he parts from him with the camera that he had";
        sTagCommandPads[seat].pressed = 0;
    }
}

} // namespace
