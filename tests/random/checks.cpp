// Themes add theirs in files of their own.
#include "actions/ids.h"
#include "ai/data.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "tests/random/watch.h"

#include <cmath>

namespace {

// Beaten fighters are exempt from most checks, since they may lie, stay hidden or be unable to
// act.
bool isAlive(const BtlChar &fighter)
{
    return BtlCharApi_GetHp(fighter.objectId) > 0;
}

// As in the other checks, true means that something is wrong. Zero and the maximum itself are both
// possible values.
const FightCheck gauges("has an impossible gauge", 0, [](const BtlChar &fighter) {
    const BtlGauge *gauge = BtlMember_GetActiveGauge(&fighter);
    const auto isPossible = [](i32 value, i32 most) { return value >= 0 && value <= most; };
    return !isPossible(gauge->health, gauge->maxHealth) || !isPossible(gauge->ki, gauge->maxKi) ||
           !isPossible(gauge->blast, gauge->maxBlast) || !isPossible(gauge->maxPower, BtlGauge::kMaxPower) ||
           !isPossible(fighter.switchGauge, BtlChar::kFullSwitchGauge) ||
           !isPossible(fighter.chargeMomentum, BtlChar::kFullMomentum);
});

const FightCheck place("is outside of the arena", 2, [](const BtlChar &fighter) {
    const Vec4 &place = fighter.pose.position;
    // The distance is measured on the ground, without the height. Heights grow downwards, so the
    // top is the smaller number.
    const float distance = std::hypot(float(place.x), float(place.z)), height = float(place.y);
    constexpr float kMargin = 50;
    // Somebody beaten may fall below the ground without a limit. For the living it is the bottom
    // plus 50: with a bottom of 0, a height of 49 passes and 50 doesn't.
    const bool isInPit = !isAlive(fighter) && height > 0;
    return !(distance < float(BtlStage_GetRadius()) && height > float(BtlStage_GetTop()) - kMargin &&
             (isInPit || height < float(BtlStage_GetBottom()) + kMargin)); // also when they aren't numbers
});

const FightCheck hidden("stays hidden", 60, [](const BtlChar &fighter) {
    return isAlive(fighter) && !(BtlChar_GetObj(&fighter)->flags & BtlObj::kShown);
});

// In an action that never ends. He may stand, move, charge and guard for as long as he likes.
const FightCheck stuck("is stuck in an action", 0, [](const BtlChar &fighter) {
    constexpr i32 kLongest = 1800; // frames
    // Relies on the order of the action numbers: everything up to kActionFreeDash may last, and so
    // may the range from kActionSearch to kActionGuard. Others are reported from their frame 1801
    // on.
    const bool mayLast = fighter.action <= kActionFreeDash || isBetween(fighter.action, kActionSearch, kActionGuard);
    return isAlive(fighter) && !mayLast && fighter.actionFrame > kLongest;
});

const FightCheck helpless("is hit for ever, or can't act for another reason", 60, [](const BtlChar &fighter) {
    // Also a range of numbers, so an action added between these two counts as being hit.
    const bool isHit = isBetween(fighter.action, kActionStagger, kActionExhausted);
    return isAlive(fighter) && (isHit || !BtlChar_IsFree(&fighter));
});

const FightCheck untouchable("can't be hit", 60, [](const BtlChar &fighter) {
    return isAlive(fighter) && BtlChar_TestFlag(&fighter, kFlagIgnoresStrikes);
});

// In battles of many, while there is still an enemy.
const FightCheck aimless("faces nobody whom he can fight", 10, [](const BtlChar &fighter) {
    // Somebody absent through a fusion can't be fought, even if he has health left.
    const auto isEnemy = [&](i32 actor) {
        return !TagBattle_Allied(fighter.actor, actor) && BtlCharApi_GetHp(actor) > 0 && !TagFusion_Absent(actor);
    };
    const auto isAnyLeft = [&] {
        for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
            if (isEnemy(actor))
                return true;
        }
        return false;
    };
    // Outside of such battles the first condition ends the question before a target is asked for.
    // The search through all the fighters comes last, when the target is no enemy. With every
    // enemy beaten or absent, facing nobody is fine.
    return TagBattle_Active() && isAlive(fighter) && !isEnemy(TagBattle_Target(fighter.actor)) && isAnyLeft();
});

// Who has merged into an ally waits until they part.
const FightCheck frozen("is frozen", 60, [](const BtlChar &fighter) {
    return BtlChar_IsFrozen(&fighter) && !TagFusion_Absent(fighter.actor);
});

} // namespace
