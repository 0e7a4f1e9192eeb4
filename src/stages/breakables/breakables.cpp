/*
 * Breaks the objects of a stage and settles what follows: shaking, sound and hidden finds.
 * BtlStage_ResetObjs first copies health, flags and parent from the stage's definitions into
 * gBtlStage->objects, which the other calls share. BtlStage_DamageObj only lowers health and
 * reports when it has run out; breaking the object takes one of the two destroy calls. Both run
 * through destroy, where breakObject follows the parent links, so whatever stands on an object
 * breaks with it.
 */
#include "stages/breakables/breakables.h"

#include "battle/fighter.h"
#include "battle/fighter/vibration.h"
#include "battle/sequence.h"
#include "battle/sound_requests.h"
#include "battle/work.h"
#include "console/console.h"
#include "hud/timer.h"
#include "net/session.h"
#include "sound/stream.h"
#include "stages/file/info.h"
#include "stages/navigation.h"
#include "stages/stage.h"

#include <algorithm>

namespace {

// What broke last of several that stood on one another.
struct Break {
    Vec4 center;
    Real radius;
    i32 count;
};

struct Shake {
    u32 flag;
    Real nearDistance; // from its surface
    Real strength, seconds;
    Real rumble, rumbleSeconds;
};

constexpr u32 kRock = 0x52420000; // marks it among the things that a battle may find
constexpr i32 kRockObjects = 64;

StgObjState *getObject(i32 object)
{
    return gBtlStage && object >= 0 && object < gBtlStage->objectCount ? gBtlStage->objects + object : nullptr;
}

void show(StgPart *part, bool on)
{
    if (part)
        part->flags = static_cast<u8>((part->flags & ~StgPart::kShown) | (on ? StgPart::kShown : 0));
}

void showLook(const StgObjState &object, bool isBroken)
{
    for (const StgObjState::Look &look : object.looks) {
        show(look.whole, !isBroken);
        show(look.broken, isBroken);
    }
}

void shake(const StgObjState &object, const Break &made)
{
    constexpr Real kFar = 1500.0_r, kRumbleFar = 1000.0_r;
    constexpr Shake kShakes[] = {
        {StgObjDef::kLight, 100.0_r, 1.0_r, 0.3_r, 0.5_r, 0.1_r},
        {StgObjDef::kMiddle, 100.0_r, 2.0_r, 0.5_r, 0.8_r, 0.2_r},
        {StgObjDef::kHeavy, 300.0_r, 3.0_r, 0.7_r, 1.0_r, 0.3_r},
    };

    // The first flag that matches decides, so an object with two of them shakes by the lighter
    // row.
    for (const Shake &row : kShakes) {
        if (!(object.flags & row.flag))
            continue;
        // A middle object of radius 50 gets 150 as its near distance and 1550 as its far one.
        const Real near = made.radius + row.nearDistance;
        BtlCharApi_ShakeCamsNear(&made.center, near, made.radius + kFar, row.strength, row.seconds);
        BtlCharApi_RumbleNear(&made.center, near, made.radius + kRumbleFar, row.rumble, row.rumbleSeconds);
        return;
    }
}

// With everything that stands on it.
bool breakObject(i32 number, const Vec4 *motion, Break *made)
{
    StgObjState *object = getObject(number);
    if (!object || object->state & StgObjState::kBroken)
        return false;
    showLook(*object, true);
    object->health = 0;
    // Set before the loop below, so the recursion turns back at this object even if the parent
    // links formed a ring.
    object->state = StgObjState::kBroken | StgObjState::kFalling;
    object->fallTime = 0;
    object->motion = *motion;
    // Each broken part overwrites centre and radius and adds one to the count. An object without a
    // whole part still breaks, but without a shake and uncounted.
    if (const StgPart *part = object->looks[0].whole) {
        *made = {{part->center.x, part->center.y, part->center.z, 1.0_r}, part->radius, made->count + 1};
        shake(*object, *made);
    }
    for (i32 i = 0; i < gBtlStage->objectCount; i++) {
        if (gBtlStage->objects[i].parent == number)
            breakObject(i, motion, made);
    }
    return true;
}

void find(u32 item)
{
    constexpr i32 kFoundSound = 36154;
    gBattleWork.result.foundItem = static_cast<i32>(item);
    StreamSe_PlayDefault(0, kFoundSound);
    HudTimer_ShowMark();
}

// Of the story: whoever plays it finds it by chance.
void lookForItem(i32 fighter, const StgObjState &object)
{
    constexpr i32 kChance = 0x700; // one of eight
    i32 *hidden = &gBattleWork.setup.hiddenBall;
    // The random draw comes last, so it is made only when a find is otherwise possible. It
    // succeeds when all three bits of 0x700 are 0.
    if (fighter < 0 || BtlCharApi_IsInputInjected(fighter) || !*hidden || !(object.flags & StgObjDef::kMayHide) ||
        Port_Rand() & kChance)
        return;
    find(static_cast<u32>(*hidden));
    *hidden = 0;
}

// Both players have the same seed, so the rock lies in the same object.
bool hidesRock(i32 number, u32 seed)
{
    // Counts the objects that may hide something and how many of them come before this one. With
    // seed 6 and 4 such objects, (6 - 1) % 4 = 1 picks the second. It reads the definitions, not
    // the current state, so earlier breakage doesn't move the rock.
    u32 count = 0, before = 0;
    for (i32 i = 0; i < std::min(gBtlStage->objectCount, kRockObjects); i++) {
        const StgObjDef *definition = StgInfo_Get<StgObjDef>(kInfoObjects, i);
        const bool mayHide = definition && definition->flags & StgObjDef::kMayHide;
        count += mayHide;
        before += mayHide && i < number;
    }
    return count && before == (seed - 1) % count;
}

void lookForRock(i32 owner, i32 number, const StgObjState &object)
{
    constexpr i32 kMostStages = 256;
    const u32 seed = Port_RankedRockSeed();
    if (!seed || owner < 0 || number >= kRockObjects || !(object.flags & StgObjDef::kMayHide) || !BtlSeq_IsFighting() ||
        gBattleWork.result.foundItem)
        return;
    const i32 side = owner == BattleSide_GetObjId(0) ? 0 : 1, stage = BtlStage_GetId();
    if (owner != BattleSide_GetObjId(side) || !hidesRock(number, seed) || stage >= kMostStages)
        return;
    // Side 1, object 5 and stage 3 give 1 + 1 + 10 + 384 = 396. The leading 1 keeps side 0, object
    // 0, stage 0 apart from nothing found. With objects below 64 and stages below 256 the sum is
    // at most 32768 and stays clear of the mark in the upper half.
    find(kRock + static_cast<u32>(1 + side + 2 * number + 128 * stage));
}

void destroy(i32 fighter, i32 owner, i32 number, const Vec4 *motion)
{
    constexpr i32 kBreaks = 8;
    constexpr Real kNear = 200.0_r, kFar = 1500.0_r;

    StgNav_UnblockObj(number);
    Break made{};
    if (!breakObject(number, motion, &made))
        return;
    // One sound for all that fell, placed at the part that broke last.
    if (made.count)
        BtlCharSnd_RequestAt(&made.center, kSoundStage, kBreaks, made.radius + kNear, made.radius + kFar);
    // Only the object that was hit is searched, not those that fell with it. It exists, as
    // breakObject has just returned true for it.
    lookForItem(fighter, *getObject(number));
    lookForRock(owner, number, *getObject(number));
}

} // namespace

void BtlStage_ResetObjs()
{
    // getObject gives null behind the last object, and at once when there is no stage.
    for (i32 i = 0; StgObjState *object = getObject(i); i++) {
        showLook(*object, false);
        object->state = 0;
        object->fallTime = 0;
        if (const StgObjDef *definition = StgInfo_Get<StgObjDef>(kInfoObjects, i)) {
            object->health = definition->health;
            object->flags = definition->flags;
            object->parent = definition->parent;
        }
    }
}

i32 BtlStage_IsObjBroken(i32 object)
{
    const StgObjState *found = getObject(object);
    return found && found->state & StgObjState::kBroken;
}

u32 BtlStage_GetObjType(i32 object)
{
    const StgObjState *found = getObject(object);
    return found && !(found->state & StgObjState::kBroken) ? found->flags : 0;
}

i32 BtlStage_DamageObj(i32 object, i32 damage)
{
    StgObjState *found = getObject(object);
    if (!found || found->state & StgObjState::kBroken)
        return 0;
    found->health -= damage;
    // Health 50 and damage 50 give 1. Further hits give 1 as well until the object is destroyed.
    return found->health <= 0;
}

i32 BtlStage_DestroyObj(i32 fighter, i32 object, const Vec4 *motion)
{
    destroy(fighter, fighter, object, motion);
    return 1;
}

i32 BtlStage_DestroyObjByAttack(i32 owner, i32 object, const Vec4 *motion)
{
    constexpr i32 kNobody = -1;
    // With nobody as the fighter lookForItem gives up at once, while the rock can still be found
    // through the owner.
    destroy(kNobody, owner, object, motion);
    return 1;
}

i32 Port_RankedRockEvent()
{
    const auto found = static_cast<u32>(gBattleWork.result.foundItem);
    const bool isRock = (found & 0xFFFF0000) == kRock;
    // foundItem may also hold a story item, so the upper half is compared with the mark before the
    // lower half is returned.
    return Port_RankedRockSeed() && BtlSeq_GetState() >= BtlSeqWork::kFighting && isRock ? found & 0xFFFF : 0;
}
