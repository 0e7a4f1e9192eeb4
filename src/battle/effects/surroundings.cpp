// What a fighter's movement does to the picture, the ground and the water.
#include "actions/attack_records.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/sound_requests.h"
#include "core/math/library.h"
#include "effects/fighter/body.h"
#include "effects/ground_dust.h"
#include "effects/rays.h"
#include "stages/filters/blur.h"
#include "stages/stage.h"
#include "stages/water/reactions.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

// Turns a fighter's movement, read from his effect bits, flags and pose, into screen blur, speed
// lines, dust, splashes and the burst around a rush. BtlFx_UpdateScreenFilter keeps its blur level
// between frames in the fighter and writes it to the view of his side. The ground, water and rush
// functions start lasting effects when a bit is new and stop them when it ends, so they rely on
// being called each frame. Water levels are read only after BtlStage_GetWaterLevel has reported
// one.
void BtlFx_UpdateScreenFilter(BtlChar *fighter)
{
    // As single precision floats these are 1/6 and 1/3, so the blur needs about six passes to
    // build up and three to fade.
    constexpr Real kRise = Real::fromBits(0x3E2AAAAB), kFall = Real::fromBits(0x3EAAAAAB);
    constexpr Real kStrengths[] = {8.0_r, 32.0_r, 128.0_r};
    constexpr i32 kPasses = 3, kEveryPass = 3;

    Real *level = &fighter->effects.blur;
    const bool rises = BtlChar_TestFxBit(fighter, kFxBlurRises);
    if (BtlChar_TestFxBit(fighter, kFxBlurFull))
        *level = 1.0_r;
    else
        *level = std::clamp(rises ? *level + kRise : *level - kFall, 0.0_r, 1.0_r);

    const i32 view = fighter->side;
    StgBlur_SetPasses(view, kPasses);
    StgBlur_SetColor(view, kEveryPass, 128, 128, 128, 64);
    // Each pass gets its share of the level: at 0.5 the last arguments are 4, 16 and 64.
    for (i32 i = 0; i < 3; i++)
        StgBlur_SetColor(view, i, 128, 128, 128, static_cast<u32>(static_cast<i32>(*level * kStrengths[i])));
    // The centre is set only while the blur rises, so it keeps its last direction as the blur
    // fades.
    if (rises)
        StgBlur_SetCenter(view, &fighter->pose.direction, 0);
}

void BtlFx_ShowSpeedLines(BtlChar *fighter)
{
    constexpr Real kNothing = 0.001_r;

    if (!BtlChar_TestFxBit(fighter, kFxSpeedLines))
        return;
    Vec4 way;
    BtlOpp_GetDelta(fighter, &way);
    Real angle = 0.0_r;
    // An opponent straight above or below has no usable yaw, so the angle stays 0 there. Otherwise
    // it lies between 0, when the camera looks towards him, and pi.
    if (Port_fabsf(way.x) > kNothing || Port_fabsf(way.z) > kNothing)
        angle = Port_fabsf(BtlUtil_WrapAngle(Port_atan2f(way.x, way.z) - fighter->camera.yaw));
    EftRayCreateRec rays{};
    rays.center.w = 1.0_r;
    rays.colour[0] = rays.colour[1] = rays.colour[2] = 128;
    rays.alpha = 64;
    // From 0.3 when looking at the opponent to 0.8 when looking away; a right angle gives 0.55.
    rays.life = angle / kPi * 0.5_r + 0.3_r;
    rays.length = 800.0_r;
    rays.width = 1.5_r;
    // A distance of 100 gives -30. From 300 on the limit of -50 holds.
    rays.offset = std::max(Vec3_Length(&way) * -0.1_r - 20.0_r, -50.0_r);
    rays.offsetSpread = 50.0_r;
    rays.mode = EftRayCreateRec::kEndsWithTechnique;
    rays.rays = 48;
    rays.actor = fighter->objectId;
    rays.layer = rays.isOnScreen = rays.endsWhenFaded = 1;
    EftRay_Create(&rays);
}

static Vec4 groundAt(const BtlChar *fighter, i32 node)
{
    Vec4 position;
    BtlCharApi_GetNodePos(fighter->objectId, node, &position);
    // The node's own height is replaced, so the dust lies on the ground even if the foot is
    // raised.
    position.y = fighter->pose.groundHeight;
    return position;
}

static void land(const BtlChar *fighter)
{
    const BtlPose &pose = fighter->pose;
    Real level;
    // If the ground's value is greater than that of the water level, a burst takes the place of
    // the landing dust. level is written only when the stage has water, so it must be tested
    // second.
    if (BtlStage_GetWaterLevel(&level) && pose.groundHeight > level) {
        EftGndDust_SpawnBurst(fighter->objectId, 1.0_r, 1.0_r);
        return;
    }
    const Vec4 ground = {pose.position.x, pose.groundHeight, pose.position.z, 1.0_r};
    EftGndDust_SpawnLanding(fighter->objectId, &ground, &pose.groundNormal, 1.0_r);
}

void BtlFx_UpdateGround(BtlChar *fighter)
{
    constexpr u32 kNoDust = 0x30000065; // of the ground's attributes
    constexpr i32 kFeet[] = {15, 11};

    // One matching attribute is enough to drop the whole run of ground bits. This has to come
    // before the tests below, which would otherwise raise dust on such ground.
    if (fighter->pose.groundAttributes & kNoDust)
        for (i32 bit = kFxFirstGround; bit <= kFxLastGround; bit++)
            BtlChar_ClearFxBit(fighter, bit);
    const i32 actor = fighter->objectId;
    // Calls the setter only when the bit changes: 0 as second argument starts the effect, 1 ends
    // it.
    const auto follow = [=](i32 bit, void (*set)(i32, i32, Real)) {
        if (BtlChar_IsFxBitNew(fighter, bit))
            set(actor, 0, 1.0_r);
        else if (BtlChar_IsFxBitEnded(fighter, bit))
            set(actor, 1, 1.0_r);
    };
    follow(kFxSlides, EftGndDust_SetSlide);
    if (BtlChar_TestFxBit(fighter, kFxSteps))
        for (const i32 node : kFeet) {
            const Vec4 position = groundAt(fighter, node);
            EftGndDust_SpawnImpact(actor, &position, 1.0_r);
        }
    follow(kFxDashes, EftGndDust_SetDash);
    if (BtlChar_TestFxBit(fighter, kFxDustBurst))
        EftGndDust_SpawnBurst(actor, 1.0_r, 1.0_r);
    if (BtlChar_TestFxBit(fighter, kFxLands))
        land(fighter);
}

static void crossSurface(BtlChar *fighter, Real level)
{
    constexpr i32 kEnterSound = 58, kLeaveSound = 59;

    const BtlPose &pose = fighter->pose;
    // Called on the frame of the crossing, so the present state of the flag tells the direction:
    // set means he has just gone in. Bubbles come only then.
    const bool enters = BtlChar_TestFlag(fighter, kFlagInWater);
    // On the surface itself, at the fighter's x and z, since his own height may already be past
    // it.
    const Vec4 place = {pose.position.x, level, pose.position.z, 1.0_r};
    EftWater_AddSplashFor(fighter->objectId, &place, 0, pose.frameMovement.y);
    BtlCharSnd_PlayCommon(fighter, enters ? kEnterSound : kLeaveSound);
    if (enters)
        EftBubble_StartBurst(fighter->objectId);
}

void BtlFx_UpdateWaterFx(BtlChar *fighter)
{
    constexpr Real kFast = Real::fromBits(0x40CF684A); // 70 km/h

    Real level;
    const bool isIn = BtlChar_TestFlag(fighter, kFlagInWater), wasIn = BtlChar_TestPrevFlag(fighter, kFlagInWater);
    // The order protects level, which crossSurface may use only if the stage has given one.
    if (isIn != wasIn && !BtlChar_TestFlag(fighter, kFlagUnmeasured) && BtlStage_GetWaterLevel(&level))
        crossSurface(fighter, level);
    // Set before the bit is tested below, so the wake can start in this same pass.
    if (BtlChar_TestFlag(fighter, kFlagAtWaterSurface) && Vec3_Length(&fighter->pose.frameMovement) > kFast)
        BtlChar_SetFxBit(fighter, kFxWake);
    if (BtlChar_IsFxBitNew(fighter, kFxWake))
        EftWater_SetWake(fighter->objectId, 0);
    else if (BtlChar_IsFxBitEnded(fighter, kFxWake))
        EftWater_SetWake(fighter->objectId, 1);
}

void BtlFx_UpdateRushBurst(BtlChar *fighter)
{
    constexpr i32 kAttack = 134;

    const i32 actor = fighter->objectId;
    if (BtlChar_IsFxBitNew(fighter, kFxRushBurst)) {
        // The direction is taken from attack 134 once, at the start, and is not updated while the
        // burst lasts. The sum needs no wrapping, as it only goes into a sine and a cosine.
        const Real yaw = fighter->pose.headingYaw + BtlAtk_GetLaunchYawOf(fighter, kAttack);
        const EftRushBurstReq request{BtlFx_Direction(yaw, BtlAtk_GetLaunchPitchOf(fighter, kAttack)), actor,
                                      fighter->effects.burstNode, 1.0_r};
        EftRushBurst_Start(&request);
    }
    // Tested apart from the start, so a burst can begin and explode or stop within one pass, in
    // that order.
    if (BtlChar_IsFxBitNew(fighter, kFxRushBurstExplodes))
        EftRushBurst_Explode(actor);
    if (BtlChar_IsFxBitNew(fighter, kFxRushBurstEnd))
        EftRushBurst_Stop(actor);
}
