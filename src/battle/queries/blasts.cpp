/*
 * Searches the hit list for shots that close in on a fighter, and works out the directions in
 * which he sends or deflects shots. The search filters records by kind, owner and heading before
 * it weighs distance against speed, and marking a blast reuses that search, so a marked one is
 * skipped next time. Aiming starts from the line to a node of the opponent and then corrects it
 * for techniques that look ahead, for shots that would leave backwards and for pitch. Each
 * direction stays zero when the id has no fighter.
 */
#include "battle/queries/blasts.h"

#include "actions/action.h"
#include "actions/ki_blasts.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/queries/body.h"
#include "battle/queries/state.h"
#include "core/math/library.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "effects/shots/slot.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

// Whose it is, or -1 for a record that is none.
static i32 ownerOf(const EftHitRec &record)
{
    if (record.isTechnique)
        return record.technique ? record.technique->request.actor : -1;
    return record.blast ? record.blast->owner : -1;
}

// The test for a negative owner must stay, as ownerOf gives -1 for a record without blast or
// technique. A fighter's own shots never count against him.
static bool isAgainst(const EftHitRec &record, i32 objectId)
{
    const i32 owner = ownerOf(record);
    return owner >= 0 && owner != objectId && record.noAbsorb != 1;
}

static bool fliesTowards(const EftHitRec &record, const Vec4 &place, Vec4 *movement)
{
    Vec4 way;
    Vec3_Sub(&way, &record.position, &place);
    Vec3_Normalize(&way, &way);
    Vec3_Sub(movement, &record.position, &record.previousPosition);
    Vec4 direction;
    Vec3_Normalize(&direction, movement);
    // `way` leads from the place to the shot, so an approaching shot has a negative product: one
    // at z 10 that moves along -z gives -1. A shot that crosses at a right angle gives 0 and still
    // counts.
    return Vec3_Dot(&way, &direction) <= 0.0_r;
}

static i32 classify(const EftHitRec &record)
{
    // Needs a plain blast whose pointer is set. The search guarantees both, because a beam is
    // ruled out for this kind and isAgainst has already found an owner.
    const i32 kind = record.blast->record;
    if (kind == kKiBlast || kind == kDashKiBlast || kind == kDownKiBlast)
        return 0;
    // The masked bit is added as a number, so the answer 2 relies on kUnguardable being the lowest
    // bit.
    return 1 + (BtlKiBlast_GetFlagsOfHit(&record) & BtlKiBlastRecord::kUnguardable);
}

i32 BtlCharApi_FindIncomingBlast(i32 objectId, i32 kind)
{
    constexpr Real kGap = 10.0_r;

    const EftHitList *list = EftHit_GetList();
    const bool isBeam = kind >= kIncomingBeam;
    const Real frames = isBeam ? 1.9_r : 5.0_r;
    Vec4 place;
    BtlCharApi_GetPos(objectId, &place);
    for (i32 i = 0; list && i < list->count; i++) {
        const EftHitRec &record = list->records[i];
        Vec4 movement;
        // fliesTowards comes last because it also fills the movement that the distance test below
        // needs.
        if ((record.isTechnique != 0) != isBeam || record.incoming || !isAgainst(record, objectId) ||
            !fliesTowards(record, place, &movement))
            continue;
        const Real distance = Vec3_Dist(&place, &record.position) - BtlCharApi_GetRadius(objectId) - kGap;
        // With a radius of 8 and a shot that moves 20 a frame, a blast counts from 118 away (5 *
        // 20 + 8 + 10) and a beam from 56. The first match in list order wins, which need not be
        // the nearest.
        if (distance <= frames * Vec3_Length(&movement))
            return kind == kIncomingBlastKind ? classify(record) : i;
    }
    return -1;
}

void BtlCharApi_MarkIncomingBlast(i32 objectId)
{
    // Must ask for kIncomingBlast, as kIncomingBlastKind would return a class instead of a place
    // in the list.
    const i32 place = BtlCharApi_FindIncomingBlast(objectId, kIncomingBlast);
    if (place >= 0)
        EftHit_GetList()->records[place].incoming = 1;
}

i32 BtlCharApi_IsBlastPassing(i32 objectId)
{
    const EftHitList *list = EftHit_GetList();
    Vec4 place, movement;
    BtlCharApi_GetPos(objectId, &place);
    // Blasts and techniques both count here, at any distance and even when already marked.
    for (i32 i = 0; list && i < list->count; i++)
        if (isAgainst(list->records[i], objectId) && fliesTowards(list->records[i], place, &movement))
            return 1;
    return 0;
}

static Vec4 directionOf(Real yaw)
{
    // Yaw 0 looks along +z and a quarter turn along +x.
    return {Port_sinf(yaw), 0.0_r, Port_cosf(yaw), 0.0_r};
}

// A unit vector with another pitch.
static void setPitch(Vec4 *direction, Real sine, Real yaw)
{
    constexpr Real kUpright = 0.999_r;

    // What is left for x and z so that the length stays 1: a sine of 0.6 leaves 0.8.
    const Real level = Port_sqrtf(1.0_r - sine * sine);
    // A nearly upright vector has no usable heading and would bring the divisor close to 0, so the
    // yaw supplies the heading.
    if (Port_fabsf(direction->y) < kUpright) {
        const Real scale = level / Port_sqrtf(1.0_r - direction->y * direction->y);
        direction->x *= scale;
        direction->z *= scale;
    } else {
        direction->x = level * Port_sinf(yaw);
        direction->z = level * Port_cosf(yaw);
    }
    direction->y = sine;
}

// Some techniques leave where he looks, whatever his target does.
static bool aimsAhead(const BtlChar *fighter)
{
    return BtlAct_IsTechniqueId(BtlAct_GetCurrent(fighter)) &&
           BtlSuper_GetFlags(fighter, BtlAct_GetCurrentClass(fighter)) & BtlSuperBlock::kCameraAims;
}

void BtlCharApi_CalcAimDir(i32 objectId, i32 node, const Vec4 *from, Vec4 *out, Real lowest, Real highest)
{
    constexpr Real kNothing = 0.0001_r;

    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    *out = {};
    if (!fighter)
        return;
    const Real yaw = fighter->pose.rotation.y;
    Vec4 target;
    BtlOpp_GetNodePos(fighter, node, &target);
    Vec3_Sub(out, &target, from);
    if (aimsAhead(fighter)) {
        // Only the heading is replaced. The level distance and the height difference stay, and
        // with them the pitch.
        const Real level = BtlUtil_LengthXZ(out), heading = fighter->pose.headingYaw;
        out->x = level * Port_sinf(heading);
        out->z = level * Port_cosf(heading);
    }
    // The start lies on the target, so there is nothing to normalize. He shoots level along his
    // yaw.
    if (Vec3_Length(out) < kNothing) {
        *out = directionOf(yaw);
        return;
    }
    Vec3_Normalize(out, out);
    Vec4 way;
    BtlOpp_GetDelta(fighter, &way);
    // When the start point lies beyond the target, the line would lead backwards. Turning x and z
    // round keeps the shot on the opponent's side, with its pitch unchanged.
    if (out->x * way.x + out->z * way.z < 0.0_r) {
        out->x = -out->x;
        out->z = -out->z;
    }
    // The y of a unit vector is the sine of its pitch, so sines can be compared directly as long
    // as the limits stay within a quarter turn.
    const Real low = Port_sinf(lowest), high = Port_sinf(highest);
    if (out->y < low)
        setPitch(out, low, yaw);
    if (high < out->y)
        setPitch(out, high, yaw);
    out->w = 0.0_r;
}

void BtlCharApi_CalcAimDir45(i32 objectId, const Vec4 *from, Vec4 *out)
{
    BtlCharApi_CalcAimDir(objectId, kNodeChest, from, out, -kPi / 4.0_r, kPi / 4.0_r);
}

// From `low` on, over a range.
static Real drawAngle(Real low, Real range)
{
    return range * BtlChar_RandF() + low;
}

void BtlCharApi_GetDeflectDir(i32 objectId, Vec4 *out)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    *out = {};
    if (!fighter)
        return;
    const Real yaw = fighter->pose.rotation.y;
    Vec4 forward = directionOf(yaw), side = {Port_cosf(yaw), 0.0_r, -Port_sinf(yaw), 0.0_r};
    Real up, roll;
    // The motion that plays decides the spread. 249 and 250 draw from the same ranges with
    // opposite roll, so they deflect to opposite sides.
    switch (BtlAnim_GetId(fighter)) {
    case 25:
    case 251:
        // 2.5 to 3 radians, about 143 to 172 degrees, which almost reverses the forward direction.
        up = drawAngle(2.5_r, 0.5_r);
        roll = drawAngle(-0.9_r, 1.8_r);
        break;
    case 249:
        up = drawAngle(0.3_r, 0.3_r);
        roll = -drawAngle(0.5_r, 0.8_r);
        break;
    case 250:
        up = drawAngle(0.3_r, 0.3_r);
        roll = drawAngle(0.5_r, 0.8_r);
        break;
    case 252:
        up = drawAngle(0.3_r, 0.3_r);
        roll = drawAngle(-0.6_r, 1.2_r);
        break;
    default:
        // Other motions start from the line to the opponent instead of the yaw, so the side axis
        // has to be built anew from it.
        BtlOpp_GetDelta(fighter, &forward);
        Vec3_Normalize(&forward, &forward);
        side = {forward.z, 0.0_r, -forward.x, 0.0_r};
        Vec3_Normalize(&side, &side);
        up = drawAngle(-0.3_r, 0.6_r);
        roll = drawAngle(-kPi, kTwoPi);
        break;
    }
    // The tilt must come first: rolling the untilted forward vector about itself would change
    // nothing.
    Vec3_RotateAxis(out, &forward, &side, up);
    Vec3_RotateAxis(out, out, &forward, roll);
}
