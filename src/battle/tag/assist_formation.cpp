// Where the partner of a joint attack stands, and how the computer walks there.
#include "ai/tag.h"
#include "battle/fighter.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/checks.h"
#include "core/math/library.h"

#include <algorithm>

// The ground's axes as the initiator sees his target: forward along u.
struct Sight {
    Vec4 origin;
    Real x, z; // u
    bool isValid;

    // Dot product with u: positive towards the target, negative behind the initiator. With u = (0,
    // 1) and p 5 further in z than the origin it gives 5.
    Real along(const Vec4 &p) const { return x * (p.x - origin.x) + z * (p.z - origin.z); }
    Real across(const Vec4 &p) const { return z * (p.x - origin.x) - x * (p.z - origin.z); }

    // The inverse of along() and across(): the point it returns has along() == -distance and
    // across() == side, so a value from across() can be passed straight back in as side.
    Vec4 behind(Real distance, Real side, Real height) const
    {
        return {origin.x - x * distance + z * side, height, origin.z - z * distance - x * side, 1.0_r};
    }
};

static Sight sightOf(i32 actor)
{
    Sight sight;
    Vec4 target;
    BtlCharApi_GetBasePos(actor, &sight.origin);
    BtlCharApi_GetBasePos(TagBattle_Target(actor), &target);
    const Real x = target.x - sight.origin.x, z = target.z - sight.origin.z;
    const Real length = Port_sqrtf(x * x + z * z);
    // Under one unit apart the direction would be meaningless, and at zero the division would
    // fail. u is then zero, and callers have to look at isValid before they rely on it.
    sight.isValid = length >= 1.0_r;
    sight.x = sight.isValid ? x / length : 0.0_r;
    sight.z = sight.isValid ? z / length : 0.0_r;
    return sight;
}

// The place is beside the initiator and a little behind him, out of his line of fire; side 1 puts
// it at positive across(). Taller fighters stand further apart: with a height of 40 and radii of 5
// each, apart is 16, lateral 40 and back 16, and 256 + 1600 stays below the limit of 10000. Since
// it is worked out afresh from current positions, the place moves along with the initiator and his
// target.
i32 TagAssist_Formation(i32 actor, i32 partner, i32 side, Vec4 *point)
{
    constexpr Real kFarthestSq = 10000.0_r;

    const Sight sight = sightOf(actor);
    if (!sight.isValid)
        return 0;
    const Real height = std::max(BtlCharApi_GetHeight(actor), BtlCharApi_GetHeight(partner));
    const Real radii = BtlCharApi_GetRadius(actor) + BtlCharApi_GetRadius(partner);
    const Real apart = radii + 6.0_r;
    const Real lateral = std::max(std::max(height, 20.0_r), apart);
    const Real back = std::max(height * 0.4_r, 8.0_r);
    if (back * back + lateral * lateral > kFarthestSq)
        return 0;

    const Real sign = Real(side);
    point->x = sight.z * lateral * sign + (sight.origin.x - sight.x * back);
    point->y = sight.origin.y;
    point->z = sight.origin.z - sight.z * back - sight.x * lateral * sign;
    point->w = 1.0_r;
    // With the initiator's back to the border the place lies beyond it. The partner then stands as near as he can.
    BtlUtil_DrawIn(point, BtlMove_GetReach(BtlChar_Get(partner)));
    // Drawing the point in may have pushed it into the initiator, so the distance is measured
    // again, on the ground only. With apart at 16, a place 12 units away is refused.
    const Real x = point->x - sight.origin.x, z = point->z - sight.origin.z;
    if (x * x + z * z < apart * apart) // the border is beside the initiator, not behind him
        return 0;

    Vec4 from;
    BtlCharApi_GetBasePos(partner, &from);
    // The path is tested at half the taller fighter's height, not along the ground. A blocked path
    // means no formation at all, even if there were a way around.
    return TagCheck_IsClear(&from, height * 0.5_r, point, height * 0.5_r);
}

static bool isNear(const Vec4 &a, const Vec4 &b)
{
    constexpr Real kNearSq = 36.0_r;

    const Real x = a.x - b.x, y = a.y - b.y, z = a.z - b.z;
    // Ground distance and height are tested apart: up to 6 units in each, so 5 across and 5 up is
    // still near.
    return x * x + z * z <= kNearSq && y * y <= kNearSq;
}

enum Approach { kGoBehind, kLineUp, kGoToPlace };

// Around the initiator, never through his beam: first behind him, then to the place's side, then to the place. Returns
// the next point to walk to.
static Vec4 nextPoint(TagAssistRecord *record, const Sight &sight, const Vec4 &partner, const Vec4 &place,
                      Real clearance)
{
    constexpr Real kLinedUpSq = 16.0_r;

    // Chosen once for each approach, while the field is still -1. A partner who already stands at
    // his place skips the detour; from here on the stages only move forward.
    if (record->approach < 0)
        record->approach = isNear(partner, place) ? kGoToPlace : kGoBehind;
    if (!sight.isValid)
        return place;
    if (record->approach == kGoBehind) {
        // He walks straight back, keeping his own sideways offset. With a clearance of 20 the
        // point lies at -20 along, but -16 is enough, so that he needn't hit it exactly to go on.
        if (sight.along(partner) > 4.0_r - clearance)
            return sight.behind(clearance, sight.across(partner), place.y);
        record->approach = kLineUp;
    }
    // A plain if and not an else, so a partner who has just got behind can pass through this stage
    // in the same tick. Up to 4 units off the place's side counts as lined up.
    if (record->approach == kLineUp) {
        const Real side = sight.across(place), off = side - sight.across(partner);
        if (off * off > kLinedUpSq)
            return sight.behind(clearance, side, place.y);
        record->approach = kGoToPlace;
    }
    return place;
}

static void steer(i32 actor)
{
    TagAssistRecord *record = &sTagAssist[actor];
    const i32 partner = record->partner;
    Vec4 place, position;
    // Checked in every tick of the wait: as soon as either of them gets busy or the place is lost,
    // the whole request is dropped. The order matters, as place is only filled in when the
    // formation succeeds.
    if (!TagAssist_Idle(actor) || !TagAssist_Idle(partner) ||
        !TagAssist_Formation(actor, partner, record->side, &place)) {
        TagAssist_Cancel(actor);
        return;
    }
    BtlCharApi_GetBasePos(partner, &position);
    const Real clearance = BtlCharApi_GetRadius(actor) + BtlCharApi_GetRadius(partner) + 10.0_r;
    Vec4 next = nextPoint(record, sightOf(actor), position, place, clearance);
    const Real reach = BtlMove_GetReach(BtlChar_Get(partner));
    // next may be a detour point that nobody has drawn in yet. Setting the stage as well keeps him
    // from turning back to the detour in the next tick.
    if (BtlUtil_LengthXZ(&next) > reach) { // at the border nobody gets behind the initiator
        record->approach = kGoToPlace;
        next = place;
    }
    const bool hasArrived = record->approach == kGoToPlace && isNear(position, place);
    // Counts ticks in a row; a single tick away from the place starts it again at 0. Passing near
    // the place during an earlier stage doesn't count.
    record->inPosition = hasArrived ? record->inPosition + 1 : 0;
    BtlAi_TagAssistInput(partner, hasArrived ? nullptr : &next);
}

void TagAssist_PrepareInput()
{
    if (!sTagAssistEnabled || !TagCheck_IsTeamFight())
        return;
    // Only the one who asked has a positive wait, while his partner's is negative, so each pair is
    // steered once and from the initiator's record.
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (sTagAssist[actor].wait > 0 && BattleSide_IsCpu(sTagAssist[actor].partner))
            steer(actor);
}
