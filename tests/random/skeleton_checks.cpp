/*
 * Registers checks of how a fighter's body looks, which FightCheck::lookAtAll asks about every
 * fighter. They only read his state and keep nothing between frames: how long a fault has lasted
 * is counted by FightCheck.
 */
#include "actions/ids.h"
#include "ai/data.h"
#include "battle/fighter.h"
#include "objects/face.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "tests/random/watch.h"

#include <cmath>

namespace {

// Where a node turns wrongly, its mesh becomes long or flat.
bool isWhole(const BtlObjNode &node, const BtlObjNode &root)
{
    constexpr float kFarthest = 500, kTolerance = 0.1f;

    const Vec4 &at = node.world.row[3], &from = root.world.row[3];
    // Written as "not less" so that a place that is no number fails too; "greater or equal" would
    // let it pass.
    if (!(std::hypot(float(at.x - from.x), float(at.y - from.y), float(at.z - from.z)) < kFarthest))
        return false;
    for (i32 axis = 0; axis < 3; axis++) {
        const Vec4 &row = node.world.row[axis];
        // A turned axis keeps length 1: 0.95 passes, 1.2 is a stretched mesh.
        if (!(std::abs(std::hypot(float(row.x), float(row.y), float(row.z)) - 1) < kTolerance))
            return false;
    }
    return true;
}

const FightCheck limbs("has lost his shape", 0, [](const BtlChar &fighter) {
    const BtlObj *object = BtlChar_GetObj(&fighter);
    const auto *root = static_cast<const BtlObjNode *>(object->nodeList.head.get());
    // The root is looked at as well, for its axes, and an empty list has no fault.
    for (const SListNode *node = root; node; node = node->next) {
        if (!isWhole(*static_cast<const BtlObjNode *>(node), *root))
            return true;
    }
    return false;
});

// As a motion would make him that isn't fitted to his body.
const FightCheck stance("stands above the ground or in it", 0, [](const BtlChar &fighter) {
    constexpr i32 kStands = 0;
    constexpr float kFarthest = 4;

    const ModelPart *centre = BtlObj_FindBound(BtlChar_GetObj(&fighter), kNodeCenter);
    if (!centre || fighter.animation != kStands || !BtlChar_TestFlag(&fighter, kFlagGrounded) ||
        BtlChar_TestFlag(&fighter, kFlagCrossFades) || BtlChar_IsFrozen(&fighter)) // his nodes wait, too
        return false;
    Vec4 place;
    BtlCharApi_GetNodePos(fighter.objectId, kNodeCenter, &place);
    // What is left is how far the centre is from where it rests: at -25, with him at -10 and a
    // rest of -9, it is 6 away and fails.
    return std::abs(float(place.y - fighter.pose.position.y - centre->rest.y)) > kFarthest;
});

const FightCheck clothes("is no longer torn", 1, [](const BtlChar &fighter) {
    const BtlObj *object = BtlChar_GetObj(&fighter);
    // Only fighters who have torn textures are judged, and only while their gauge says they look
    // hurt; torn clothes without that are no fault.
    return object->files.dangerTextures && object->textures != object->files.dangerTextures &&
           BtlMember_GetActiveGauge(&fighter)->danger & BtlGauge::kLooksHurt;
});

// Shouts and taunts end by themselves, but may follow one another.
const FightCheck mouth("never stops talking", 20, [](const BtlChar &fighter) {
    const i32 mode = BtlObj_GetMouthMode(BtlChar_GetObj(&fighter));
    const bool isShort = mode == kMouthTalkOnce || fighter.action == kActionStealGauge;
    // Held shapes and single shouts don't count, and each frame with one of them starts the 20
    // seconds again.
    return mode > kMouthFree && !isShort && !isBetween(mode, kMouthShape1, kMouthLastHeld);
});

} // namespace
