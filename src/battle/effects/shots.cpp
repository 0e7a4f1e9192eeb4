// Shots of skills and techniques, and ki blasts.
#include "actions/ki_blasts.h"
#include "actions/skills.h"
#include "actions/super/records.h"
#include "actions/utilities.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/sound_requests.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/ki_request.h"
#include "effects/shots/slot.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/math/vector.h"

#include <algorithm>

// Turns a fighter's effect bits and motion events into requests for shots, ki blasts and held
// charges. BtlFx_RequestShot searches the slots from kUltimate downwards and stops at the first
// whose bit is set, so the highest slot wins and at most one shot is requested per call.
// BtlFx_FireKiBlast fills one request from the current blast record, gives each shot its own
// direction and passes it to the effect of its type. BtlFx_UpdateHeldCharge shows the charge in
// the hand for as long as its bit is set.
void BtlFx_RequestShot(BtlChar *fighter)
{
    i32 slot = BtlSuperBlock::kUltimate;
    while (slot >= 0 && !BtlChar_TestFxBit(fighter, kFxShot + slot))
        slot--;
    if (slot < 0)
        return;
    EftShotReq request{fighter->objectId, slot, BtlChar_GetObj(fighter)->zone, {}, {}, {}, {}};
    // Slots from kFirstSlot on read the technique's record, lower ones the skill's. Sizes come as
    // the raw bits of a Real, so they go through fromBits; a plain conversion would turn the bit
    // pattern into a huge number.
    if (slot >= BtlSuperBlock::kFirstSlot) {
        request.size = Real::fromBits(BtlSuper_GetShotSizeBits(fighter, slot));
        request.shotTime = BtlSuper_GetShotTime(fighter, slot);
        request.speed = BtlSuper_GetShotSpeed(fighter, slot);
        request.turnRate = BtlSuper_GetShotTurnRate(fighter, slot);
    } else {
        request.size = Real::fromBits(static_cast<u32>(BtlSkill_GetShotSizeBits(fighter, slot)));
        request.shotTime = Real(BtlSkill_GetShotTime(fighter, slot));
        request.speed = BtlSkill_GetShotSpeed(fighter, slot);
        request.turnRate = BtlSkill_GetShotTurnRate(fighter, slot);
    }
    EftShot_Request(&request);
}

// He who looks like somebody else fires plain blasts.
static i32 typeOf(const BtlChar *fighter, i32 kind)
{
    if (!BtlChar_UsesCommonTables(fighter))
        return BtlKiBlast_GetType(fighter);
    // The comparison itself is the type: 0 for the three plain kinds and 1 for the rest.
    return kind != kKiBlast && kind != kDashKiBlast && kind != kDownKiBlast;
}

// Fills in all that the shots of one volley share. The direction stays zero, and the caller must
// set it before firing.
static EftKiReq makeRequest(const BtlChar *fighter, i32 node)
{
    constexpr u32 kHomes = 1 << 5;

    const i32 kind = BtlKiBlast_GetCurrentKind(fighter);
    const BtlObj *object = BtlChar_GetObj(fighter);
    EftKiReq request{};
    request.fighter = request.owner = static_cast<i16>(fighter->objectId);
    request.node = static_cast<i16>(node);
    request.zone = static_cast<i16>(object->zone);
    request.record = static_cast<u16>(kind);
    request.type = static_cast<u8>(typeOf(fighter, kind));
    request.hitKind = static_cast<u8>(BtlKiBlast_GetVariant(fighter));
    request.frames = static_cast<i16>(BtlKiBlast_GetFrames(fighter));
    request.speed = BtlKiBlast_GetSpeed(fighter);
    request.turnRate = BtlKiBlast_GetTurnRate(fighter);
    request.size = Real::fromBits(BtlKiBlast_GetSizeBits(fighter));
    request.secondSize = Real::fromBits(BtlKiBlast_GetSecondSizeBits(fighter));
    // Only kinds from kChargedKiBlast up to, but not including, kKiBlastVolley have a strength,
    // which is the remainder by 4: a kind of 6 in that range would give 2.
    request.strength = kind >= kChargedKiBlast && kind < kKiBlastVolley ? kind % 4 : 0;
    // One hit per request, because BtlFx_FireKiBlast turns the count of hits into separate shots.
    request.word52 = request.hits = 1;
    request.homes = (BtlKiBlast_GetFlags(fighter) & kHomes) != 0;
    request.volley = static_cast<u8>(BtlObjAnim_QueryEvent(object, BtlMotionEvent::kFiresBlast, 0, kEventCount));
    return request;
}

static void scatter(const BtlChar *fighter, Vec4 *direction)
{
    constexpr Real kSize = 0.4_r;

    // Low means no more than three body heights. Then y is only shifted to the negative side: a
    // roll of 0.25 gives -0.15, and a roll of 1 gives 0. When high, the same rolls give -0.1 and
    // 0.2.
    const bool isHigh = BtlAct_GetHeight(fighter) > 3.0_r * BtlCharApi_GetHeight(fighter->objectId);
    direction->x += (BtlChar_RandF() - 0.5_r) * kSize;
    // Drawn outside the choice, so that three random numbers are used at either height.
    const Real up = BtlChar_RandF();
    direction->y += isHigh ? (up - 0.5_r) * kSize : (up - 1.0_r) * 0.2_r;
    direction->z += (BtlChar_RandF() - 0.5_r) * kSize;
}

// So that blasts that home come from all sides.
static void bend(BtlChar *fighter, const EftKiReq &request, i32 aim, Vec4 *direction)
{
    // Estimates the frames needed for 0.8 of the distance and turns the shot by half of what it
    // can steer back in that time. Distance 100, speed 4 and turn rate 0.05 give 20 frames and an
    // angle of 0.5. The clamp keeps near shots at 0.2 at least and far ones at 0.75 at most.
    const Real frames = BtlOpp_GetDistance(fighter) * 0.8_r / request.speed;
    const Real angle = std::clamp(frames * request.turnRate * 0.5_r, 0.2_r, 0.75_r);
    Vec4 axis = {0.0_r, 1.0_r, 0.0_r, 0.0_r};
    bool isBack = false;
    switch (aim) {
    case 2:
        // Level and at right angles to the direction, so the shot bends in height instead of
        // sideways: (0, 0, 1) gives the axis (1, 0, 0). It is normalized because a steep direction
        // leaves it short.
        axis = {direction->z, 0.0_r, -direction->x, 0.0_r};
        Vec3_Normalize(&axis, &axis);
        break;
    case 3:
        // The flag is read before it is toggled, so shots that follow one another go to opposite
        // sides, within one volley as well as between volleys.
        isBack = BtlChar_TestFlag(fighter, kFlagBendsBack);
        BtlChar_ToggleHeldFlag(fighter, kFlagBendsBack);
        break;
    case 4:
        isBack = true;
        break;
    case 5:
        break;
    // Reached with 6, the last value the caller lets through: the side of the firing node decides.
    default:
        isBack = BtlObj_GetNodeSide(request.node) == kSideRight;
        break;
    }
    Vec3_RotateAxis(direction, direction, &axis, isBack ? -angle : angle);
}

static void fire(const EftKiReq &request)
{
    switch (request.type) {
    case BtlKiBlastRecord::kObject:
        EftKiObj_Create(&request);
        break;
    case BtlKiBlastRecord::kBomb:
        EftKiBomb_Fire(&request);
        break;
    case BtlKiBlastRecord::kDisc:
        EftDisc_Throw(&request);
        break;
    case BtlKiBlastRecord::kNodeDisc:
        EftDisc_SpawnFromNode(&request);
        break;
    // Types without a case of their own are fired as ordinary ki blasts.
    default:
        EftKiBlast_Fire(&request);
    }
}

void BtlFx_FireKiBlast(BtlChar *fighter)
{
    constexpr i32 kScatters = 0, kFirstBend = 2, kLastBend = 6, kHeavySound = 1, kSound = 15;

    if (!BtlAnim_TestAttr(fighter, BtlMotionEvent::kFiresBlast))
        return;
    const i32 aim = BtlKiBlast_GetSpread(fighter);
    // The event's argument is a mask of nodes, of which one is used for the whole volley.
    const i32 node =
        BtlObjAnim_MaskToNode(BtlObjAnim_GetEventArg(BtlChar_GetObj(fighter), BtlMotionEvent::kFiresBlast));
    EftKiReq request = makeRequest(fighter, node);
    // A record with a count of 0 still fires one shot.
    const i32 shots = std::max(BtlKiBlast_GetHits(fighter), 1);
    for (i32 i = 0; i < shots; i++) {
        // Set anew for each shot; otherwise the scatter or bend of one shot would be added to the
        // next.
        request.direction = fighter->aimDir;
        // Bending measures the distance to the opponent, so it is kept for a fighter who is locked
        // on. Without the lock, or with a spread outside 2 to 6 other than 0, the shot flies
        // straight along aimDir.
        if (aim == kScatters)
            scatter(fighter, &request.direction);
        else if (aim >= kFirstBend && aim <= kLastBend && BtlChar_TestFlag(fighter, kFlagLockedOn))
            bend(fighter, request, aim, &request.direction);
        fire(request);
    }
    // One sound for the volley, however many shots it has: 1 for objects and bombs, otherwise 15
    // or 16 depending on the frame.
    const bool isHeavy = request.type == BtlKiBlastRecord::kObject || request.type == BtlKiBlastRecord::kBomb;
    BtlCharSnd_PlayCommon(fighter, isHeavy ? kHeavySound : kSound + BtlChar_FrameMod(2));
    BtlChar_SetSmallVibration(fighter, 0.1_r);
}

void BtlFx_UpdateHeldCharge(BtlChar *fighter)
{
    if (!BtlChar_TestFxBit(fighter, kFxHeldCharge))
        return;
    // From the hand instead of the arm.
    i32 node = fighter->fireNode;
    if (node == 21)
        node = 31;
    else if (node == 35)
        node = 45;
    const EftHeldReq request{fighter->aimDir, fighter->objectId, node, BtlKiBlast_GetVariant(fighter), 1.0_r};
    // Somebody who uses the common tables holds a ball whatever the kind of blast. Types other
    // than the disc and the two balls show nothing in the hand.
    const i32 type = BtlChar_UsesCommonTables(fighter) ? i32{BtlKiBlastRecord::kBall} : BtlKiBlast_GetType(fighter);
    if (type == BtlKiBlastRecord::kDisc)
        EftDisc_SpawnHeld(&request, BtlObj_GetNodeSide(node));
    else if (type == BtlKiBlastRecord::kBall || type == BtlKiBlastRecord::kChargedBall)
        EftBlastCharge_Start(&request);
}
