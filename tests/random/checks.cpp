// Themes add theirs in files of their own.
#include "battle/fighter.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "tests/random/watch.h"

#include <cmath>

namespace {

bool isAlive(const BtlChar &fighter)
{
    return BtlCharApi_GetHp(fighter.objectId) > 0;
}

const FightCheck health("has an impossible health", 0, [](const BtlChar &fighter) {
    const i32 health = BtlCharApi_GetHp(fighter.objectId);
    return health < 0 || health > BtlCharApi_GetHpMax(fighter.objectId);
});

const FightCheck place("is outside of the arena", 10, [](const BtlChar &fighter) {
    const Vec4 &place = fighter.pose.position;
    const float distance = std::hypot(float(place.x), float(place.y), float(place.z));
    return !(distance < float(BtlStage_GetRadius())); // also when it isn't a number
});

const FightCheck hidden("stays hidden", 60, [](const BtlChar &fighter) {
    return isAlive(fighter) && !(BtlChar_GetObj(&fighter)->flags & BtlObj::kShown);
});

// In the middle of an action that doesn't end. Standing there is none.
const FightCheck stuck("is stuck in an action", 60, [](const BtlChar &fighter) {
    return isAlive(fighter) && !BtlChar_IsFree(&fighter) && fighter.action == fighter.prevAction;
});

const FightCheck frozen("is frozen", 60, [](const BtlChar &fighter) { return BtlChar_IsFrozen(&fighter) != 0; });

} // namespace
