// What is seen on a fighter's body and over his player's view.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "effects/body/flash.h"
#include "effects/fighter/body.h"
#include "effects/fighter/transform.h"
#include "effects/particles/emitters.h"
#include "effects/particles/light_rays.h"
#include "effects/shots/emitters/set.h"
#include "stages/filters/tint.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"

namespace {

// The constructor runs one frame after setting the camera, so each test starts with the effects
// layer initialised and a view already in use.
class BodyEffects : public ShotScene {
protected:
    BodyEffects()
    {
        BtlScene_Init(kLayerEffects);
        lookFrom({20, -16, -60}, {0, -11, 0});
        frame();
    }

    static u32 countLight() { return countLitPixels(draw()); }

    // Writes the movement of the pose directly, so fighter 0 counts as fast without any action
    // being played.
    static void setSpeed(Real speed) { BtlChar_Get(0)->pose.frameMovement = {speed, 0.0_r, 0.0_r, 0.0_r}; }
};

TEST_F(BodyEffects, TrailsLastAsLongAsAFighterIsFast)
{
    setSpeed(8.0_r);
    for (i32 i = 0; i < 5; i++) {
        EftSpdLine_SpawnBodyTrails(0);
        frame();
    }
    EXPECT_GT(countLight(), 100u);
    // No trail is spawned after the loop, so what is lit now has to outlast ten paused frames and
    // be gone two frames after the pause ends. Trails age in running frames, not in drawn ones.
    gBattleWork.flags |= BattleWork::kPaused;
    frames(10);
    EXPECT_GT(countLight(), 100u);
    gBattleWork.flags &= ~BattleWork::kPaused;
    frames(2);
    EXPECT_EQ(countLight(), 0u);
}

TEST_F(BodyEffects, ATransformationFlashesForTenFramesAndIsSucceededByAnother)
{
    constexpr i32 kKind = 1;

    EftTransform_Start(0, kKind);
    EftTransform_Start(1, kKind); // one at a time
    EXPECT_TRUE(EftTransform_OwnedBy(0));
    frames(10);
    EXPECT_GT(countLight(), 1000u);

    EftTransform_Flash();
    frame();
    EXPECT_TRUE(StgTint_IsOn(kTintWhite));
    frames(10);
    EftTransform_End();
    // Ownership ends with the call itself, before another frame has run, so fighter 1 can start at
    // once. The light takes longer to go, hence the 50 frames at the end.
    EXPECT_FALSE(EftTransform_OwnedBy(0));
    EftTransform_Start(1, kKind);
    EXPECT_TRUE(EftTransform_OwnedBy(1));
    EftTransform_End();
    frames(50);
    EXPECT_EQ(countLight(), 0u);
}

TEST_F(BodyEffects, ABattleCanEndInATransformationsFlash)
{
    EftTransform_Start(0, 1);
    EftTransform_Flash();
    frames(3);
    // The scene is torn down three frames into the flash and without EftTransform_End. Unless this
    // releases the owner, the start for fighter 1 in the next battle is refused like the one
    // above.
    BtlScene_Term();
    EXPECT_FALSE(EftTransform_OwnedBy(0));
    BtlScene_Init(kLayerEffects);
    EftTransform_Start(1, 1);
    EXPECT_TRUE(EftTransform_OwnedBy(1));
}

TEST_F(BodyEffects, AStunnedFighterSeesStars)
{
    EftBodyFx_Start(0, 0, 1.0_r);
    EftBodyFx_Start(10, 0, 1.0_r); // nobody
    frames(10);
    EXPECT_GT(countLight(), 50u);
    EftBodyFx_Stop(10);
    EftBodyFx_Stop(0);
    frames(40);
    EXPECT_EQ(countLight(), 0u);
    // A stopped effect must leave its place free, or the stars could be seen once in a battle and
    // not again.
    EftBodyFx_Start(0, 0, 1.0_r);
    frames(10);
    EXPECT_GT(countLight(), 50u);
}

TEST_F(BodyEffects, ABlindedPlayerSeesLittle)
{
    const auto getCorner = [] { return draw().at(5, 5) & 0xFF; };

    frame();
    EXPECT_EQ(getCorner(), 0u);
    BtlChar_Get(0)->skillHoldLevel = 45;
    frame();
    const u32 half = getCorner();
    // Level 45 must already be visible in the corner, and level 200 at least half as bright again:
    // if the corner reads 40 here, it must exceed 60 below. The growth needn't be proportional to
    // the level.
    EXPECT_GT(half, 30u);
    BtlChar_Get(0)->skillHoldLevel = 200;
    frame();
    EXPECT_GT(getCorner(), half * 3 / 2);
}

TEST_F(BodyEffects, AnotherFightersBlindnessIsNotSeen)
{
    sTagLocal = 1;
    sTagLocalActor = 1;
    TagBattle_ResetPairs();
    // Fighter 0 keeps his level in the second round, when both are blinded. The corner lights up
    // then because fighter 1 is the local one.
    for (const i32 blinded : {0, 1}) {
        BtlChar_Get(blinded)->skillHoldLevel = 90;
        frame();
        EXPECT_EQ((draw().at(5, 5) & 0xFF) > 0, blinded == sTagLocalActor);
    }
}

// The second player has merged into the first one's fighter, and sees him in his half.
TEST_F(BodyEffects, ABlindedFusionIsBlindInBothHalves)
{
    constexpr i32 kLeft = 5, kRight = 500;

    sTagLocal = 1;
    TagFusion_Reset();
    Battle_GetSetup()->splitScreen = 1;
    BtlScene_SetSingleView(0);
    BtlChar_Get(0)->skillHoldLevel = 90;
    frame();
    // No frame runs between the two states, so the right half has to follow the fusion record at
    // the moment of drawing. The left half shows the blindness in both.
    for (const i32 state : {TagFusionRecord::kNone, TagFusionRecord::kAbsent}) {
        sFusion[1].state = state;
        const Screenshot picture = draw();
        EXPECT_GT(picture.at(kLeft, 5) & 0xFF, 0u);
        EXPECT_EQ((picture.at(kRight, 5) & 0xFF) > 0, state == TagFusionRecord::kAbsent);
    }
}

TEST_F(BodyEffects, OnlyThoseWhomATechniqueConcernsAreDazzled)
{
    constexpr EftFlashReq kWhite = {{255.0_r, 255.0_r, 255.0_r, 255.0_r}, 0.1_r, 1.0_r, 0.1_r, 0, 0};
    constexpr i32 kUser = 0, kTarget = 1, kOther = 2;

    EftFlash_Start(&kWhite);
    frames(5);
    // The flash is started once and its last frame has run. The six pictures differ by mode and
    // viewer alone, and the third fighter's stays dark in a team battle.
    for (const i32 isTeamBattle : {0, 1}) {
        sTagLocal = isTeamBattle;
        TagBattle_ResetPairs();
        for (const i32 viewer : {kUser, kTarget, kOther}) {
            sTagTestView = viewer;
            EXPECT_EQ(countLight() > 0, !isTeamBattle || viewer != kOther) << isTeamBattle << viewer;
        }
    }
}

class LightRays : public BodyEffects {
protected:
    LightRays()
    {
        constexpr i32 kTransformation = 402;

        EftEmit_LoadSet(nullptr, &look_, nullptr, kEmitFromCommonPack, kTransformation);
        request_.position = {0.0_r, -12.0_r, 0.0_r, 1.0_r};
        request_.effectClass = 3;
        request_.size = 1.0_r;
        // The request points into look_, which therefore has to live as long as rays are made from
        // it.
        request_.textures = &look_.textures4[0];
        request_.definition = look_.definitions[0];
    }

    EftEmitBind look_;
    EftEmitterReq request_{};
};

TEST_F(LightRays, HoldAndFadeOnceTheyAreStopped)
{
    request_.hold = 3;
    request_.fade = 4;
    BtlTask *rays = EftRays_Create(&request_);
    frames(5);
    EXPECT_GT(countLight(), 1000u);
    EftEmitter_Stop(rays);
    // Holding for 3 frames and fading for 4 makes 7 after the stop: the rays are still alive after
    // 6 and gone after 8.
    frames(3 + 3);
    EXPECT_TRUE(EftEmitter_IsAlive(rays));
    frames(2);
    EXPECT_FALSE(EftEmitter_IsAlive(rays));
    EXPECT_EQ(countLight(), 0u);
}

TEST_F(LightRays, AreThreeFansOfTwentyRaysAtMost)
{
    reinterpret_cast<LightRaysDef *>(request_.definition.get())->count = 1000; // damaged: ten
    BtlTask *fans[3];
    for (BtlTask *&fan : fans)
        fan = EftRays_Create(&request_);
    EXPECT_TRUE(fans[2]);
    // There is room for three fans, so the fourth request returns null. Rays are counted apart
    // from fans: two fans of ten use up all twenty, and the third exists without any.
    EXPECT_FALSE(EftRays_Create(&request_));
    EftEmitter_Kill(fans[0]);
    EftEmitter_Kill(fans[1]);
    frames(3);
    EXPECT_EQ(countLight(), 0u); // the third got none
    // Killing two fans has given back both their places and their rays, so this one can be made
    // and is seen.
    EXPECT_TRUE(EftRays_Create(&request_));
    frames(2);
    EXPECT_GT(countLight(), 1000u);
}

} // namespace
