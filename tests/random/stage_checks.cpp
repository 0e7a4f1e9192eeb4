#include "actions/ids.h"
#include "battle/fighter.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "tests/random/watch.h"

namespace {

const FightCheck fallen("has fallen through the ground", 2, [](const BtlChar &fighter) {
    if (!BtlStage_IsReady() || BtlCharApi_GetHp(fighter.objectId) <= 0 || BtlChar_IsFrozen(&fighter) ||
        fighter.action == kActionScriptMotion) // a scene knows no ground, and only its end puts him above it
        return false;
    BtlGround ground{};
    BtlStage_ProbeGround(-1, &fighter.pose.position, &ground);
    return ground.normal.y >= 0.0_r; // none is there
});

} // namespace
