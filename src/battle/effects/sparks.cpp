// Sparks, flashes and sounds of blows.
#include "actions/action.h"
#include "actions/attack_records.h"
#include "actions/super/records.h"
#include "actions/utilities.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/partner.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/sound_requests.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "effects/fighter/body.h"
#include "effects/impacts.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Chooses and spawns the sparks, flashes, shakes and sounds of blows. BtlFx_SpawnHit works from
// effect bits: chooseSpark picks a set of emitters and a sound, findPlace a position, and spawn
// sends the request. BtlFx_HandleImpactEvents, BtlFx_PlaySwingSound and the part effects are
// driven by motion events instead, and mostly take their nodes from the event's argument. kNone
// stands for no set, no sound or no node throughout, so it has to be tested before such a value is
// used.
constexpr i32 kNone = -1;

// Makes a direction of length 1 from two angles in radians. Yaw 0 and pitch 0 give (0, 0, 1), a
// yaw of half pi gives (1, 0, 0), and a positive pitch makes y negative. w is 0, as for any
// direction.
Vec4 BtlFx_Direction(Real yaw, Real pitch)
{
    const Real level = Port_cosf(pitch);
    return {Port_sinf(yaw) * level, -Port_sinf(pitch), Port_cosf(yaw) * level, 0.0_r};
}

static void spawn(const BtlChar *fighter, i32 set, const Vec4 &position, const Vec4 &direction)
{
    EftImpactReq request{position, direction, set, fighter->objectId, 0};
    // Set on the request's own copy, so callers need to fill in only x, y and z.
    request.position.w = 1.0_r;
    EftImpact_SpawnHit(&request);
}

void BtlFx_SpawnImpact(const BtlChar *fighter, i32 set, i32 node, const Vec4 &direction)
{
    Vec4 position;
    BtlCharApi_GetNodePos(fighter->objectId, node, &position);
    spawn(fighter, set, position, direction);
}

static Vec4 facingOf(const BtlChar *fighter)
{
    return BtlFx_Direction(fighter->pose.rotation.y, 0.0_r);
}

// Two or three sounds in turn.
static i32 inTurn(i32 first, i32 count)
{
    // The last sound is first + count - 1: inTurn(6, 3) gives 6, 7 or 8.
    return first + BtlChar_FrameMod(count);
}

static i32 getSwingSound(i32 level)
{
    if (level >= 1 && level <= 4)
        return inTurn(0, 2);
    if (level == 5 || (level >= 9 && level <= 12))
        return inTurn(6, 3);
    // Levels 6, 7 and 8 have the sounds 40, 41 and 42. Level 0 and those above 12 are silent.
    return level >= 6 && level <= 8 ? 40 + level - 6 : kNone;
}

static i32 getHitSound(i32 level)
{
    // Indexed by level, from 0, which is silent, to 14. The table is built on each call because
    // two of its entries change with the frame.
    const i32 sounds[] = {kNone, inTurn(2, 2), 25, 34, 69, inTurn(9, 2), 37, 38, 39, 73, 78, 80, 79, 75, 14};
    return level >= 0 && level < static_cast<i32>(std::size(sounds)) ? sounds[level] : kNone;
}

// Set and sound are independent: a blow may have either one, both or, by default, neither.
struct Spark {
    i32 set = kNone; // of emitters
    i32 sound = kNone;
};

static Spark chooseHit(const BtlChar *fighter, i32 level)
{
    constexpr i8 kSets[] = {kNone, 0, 2, 2, 1, 2, 3, 12, 7, 8, 13};

    const i32 kind = BtlAtk_GetHitFxKind(fighter);
    // A drawn weapon replaces set and sound alike, unless the attack is marked as made with bare
    // hands. Kinds 6 to 10 then use set 10 and the others 9.
    if (BtlCharApi_HasWeaponOut(fighter->objectId) && !(BtlAtk_GetFlags(fighter) & BtlAtkRecord::kBareHands))
        return {kind >= 6 && kind <= 10 ? 10 : 9, level < 5 ? 77 : 54};
    // Kind 7, for instance, gives set 12. Kind 0 and kinds beyond the table have no set but keep
    // the sound of their level.
    return {kind >= 0 && kind < static_cast<i32>(std::size(kSets)) ? i32{kSets[kind]} : kNone, getHitSound(level)};
}

static Spark chooseSpark(const BtlChar *fighter)
{
    const auto asks = [=](i32 bit) { return BtlChar_TestFxBit(fighter, bit) != 0; };
    const i32 level = BtlAtk_GetHitSoundLevel(fighter);
    Spark spark;
    // These are separate tests, not a chain of else, so the last bit that is set wins: clash over
    // reversal, repelled, guard and plain hit. Changing their order changes which spark is seen.
    if (asks(kFxHit))
        spark = chooseHit(fighter, level);
    if (asks(kFxGuard))
        spark = {6, inTurn(level > 4 ? 12 : 4, 2)};
    if (asks(kFxRepelled))
        spark = {6, 36};
    if (asks(kFxReversal))
        spark = {6, 66};
    if (asks(kFxClash))
        spark = BtlAtk_GetHitFxKind(fighter) > 3 ? Spark{5, 36} : Spark{4, inTurn(12, 2)};
    return spark;
}

// Where the blow lands: kNone without a place.
static i32 findNode(const BtlChar *fighter)
{
    // Single bits by priority. If several nodes strike, the first in this list is taken, not the
    // lowest bit: 0x21 holds 0x20 and 0x1, and 0x20 wins. Bits above 0x40000 are not looked for.
    constexpr u32 kOrder[] = {0x40000, 0x800, 0x100, 0x400,  0x80,   0x20,   0x8,    0x10,    0x4,    0x1,
                              0x2,     0x40,  0x200, 0x1000, 0x2000, 0x4000, 0x8000, 0x10000, 0x20000};

    const BtlObj *object = BtlChar_GetObj(fighter);
    // The nodes of the running hit come first; only if there are none is the argument of the
    // motion's hit event used.
    u32 nodes = object->animation.hitNodes;
    if (!nodes)
        nodes = static_cast<u32>(BtlObjAnim_QueryEvent(object, BtlMotionEvent::kOpensHit, 0, kEventFirstArgument));
    for (const u32 bit : kOrder)
        if (nodes & bit)
            return BtlObjAnim_MaskToNode(bit);
    return kNone;
}

// In front of the fighter, where it can be seen.
static void moveForward(const BtlChar *fighter, Vec4 *position)
{
    constexpr Real kGap = 5.0_r;

    const Vec4 facing = facingOf(fighter);
    Vec4 way;
    Vec3_Sub(&way, position, &fighter->pose.position);
    // The dot product tells how far in front of the fighter the place lies. At 2 it is moved 3
    // further, to 5; at 8 it stays. The facing is level, so the height does not change.
    const Real behind = kGap - Vec3_Dot(&way, &facing);
    if (behind > 0.0_r)
        Vec3_ScaleAdd(position, &facing, position, behind);
}

static bool findPlace(const BtlChar *fighter, Vec4 *position)
{
    constexpr i32 kHeights = 3;

    for (i32 i = 0; i < kHeights; i++) {
        // The three bits from kFxHitAtTarget on stand for heights, and the first that is set wins.
        if (!BtlChar_TestFxBit(fighter, kFxHitAtTarget + i))
            continue;
        BtlOpp_GetTargetPos(fighter, position);
        // Steps back from the target's middle by its radius, against the fighter's heading, so the
        // spark sits on the near side of the body.
        const Real yaw = fighter->pose.headingYaw, radius = BtlOpp_GetRadius(fighter);
        position->x -= Port_sinf(yaw) * radius;
        position->z -= Port_cosf(yaw) * radius;
        // The height comes from the fighter, not the target: y less 0, 0.5 or 1 times his own body
        // height.
        position->y = fighter->pose.position.y - Real(i) * 0.5_r * BtlCharApi_GetHeight(fighter->objectId);
        return true;
    }
    const i32 node = findNode(fighter);
    // Without a node the position is left unwritten, so callers must look at the result first.
    if (node == kNone)
        return false;
    BtlCharApi_GetNodePos(fighter->objectId, node, position);
    moveForward(fighter, position);
    return true;
}

// The first blow of an attack whose later ones show nothing.
static void askForFirstSpark(BtlChar *fighter)
{
    // The id is tested before the flags, as a negative one means no attack. The count of passed
    // events is 1 only at the first opening, so later blows of the same motion do not set the bit.
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kOpensHit) && BtlAtk_GetId(fighter) >= 0 &&
        BtlAtk_GetFlags(fighter) & BtlAtkRecord::kEffectOnce &&
        BtlObjAnim_QueryEvent(BtlChar_GetObj(fighter), BtlMotionEvent::kOpensHit, 0, kEventsPassed) == 1)
        BtlChar_SetFxBit(fighter, kFxHit);
}

void BtlFx_SpawnHit(BtlChar *fighter)
{
    // Has to run before chooseSpark, which reads the bit that may be set here.
    askForFirstSpark(fighter);
    const Spark spark = chooseSpark(fighter);
    Vec4 position;
    // The sound below does not depend on this: a blow without a set or a place is still heard.
    if (spark.set != kNone && findPlace(fighter, &position)) {
        // The spark flies the way the attack launches its target, relative to the fighter's
        // heading.
        const Real yaw = BtlUtil_WrapAngle(fighter->pose.headingYaw + BtlAtk_GetLaunchYaw(fighter));
        spawn(fighter, spark.set, position, BtlFx_Direction(yaw, BtlAtk_GetLaunchPitch(fighter)));
    }
    if (spark.sound != kNone)
        BtlCharSnd_PlayCommon(fighter, spark.sound);
}

// Puts two flashes halfway between the two bodies. If both bits are set, kFxBlowClash decides:
// twice the scale, and a shake for the cameras nearby.
void BtlFx_SpawnClashFlash(BtlChar *fighter)
{
    const bool isGreat = BtlChar_TestFxBit(fighter, kFxBlowClash);
    if (!isGreat && !BtlChar_TestFxBit(fighter, kFxVanishClash))
        return;
    Vec4 own, its;
    BtlCharApi_GetNodePos(fighter->objectId, kNodeBody, &own);
    BtlOpp_GetNodePos(fighter, kNodeBody, &its);
    EftImpactReq request{{}, fighter->pose.direction, 0, fighter->objectId, 0};
    Vec4_Lerp(&request.position, &own, &its, 0.5_r);
    for (const i32 set : {6, 13}) {
        request.set = set;
        EftImpact_SpawnHitScaled(&request, isGreat ? 6.0_r : 3.0_r);
    }
    if (isGreat)
        BtlCharApi_ShakeCamsNear(&request.position, 200.0_r, 1500.0_r, 6.0_r, 0.2_r);
}

// One row per motion event. weaponSet goes before the two other sets, and techniqueSet is used
// instead of set during a technique.
struct Impact {
    u64 event;
    i32 sound;
    i32 set, techniqueSet;
    i32 weaponSet, weaponSound;
    Real shake, time;
};

// Of two who strike each other in a filmed sequence.
static void cry(BtlChar *fighter)
{
    constexpr i32 kVoice = 1;

    BtlChar *target = BtlOpp_Get(fighter);
    // The fighter's own motion tells the roles: if it is a stagger he is the one struck, otherwise
    // his target is. The voice belongs to the one struck, but the flag that silences it is read
    // from the other.
    const bool isStruck = BtlAnim_GetFlags(BtlAnim_GetId(fighter)) & kMotionStagger;
    BtlChar *struck = isStruck ? fighter : target, *other = isStruck ? target : fighter;
    if (!BtlChar_TestFlag(other, kFlagQuietQueuedDamage) && !BtlChar_IsFrozen(struck))
        BtlChar_PlayVoice(struck, kVoice);
}

void BtlFx_HandleImpactEvents(BtlChar *fighter)
{
    // The order of the rows matters: if both events fall on one frame, the first row is used and
    // the lighter blow is dropped.
    const Impact impacts[] = {
        {BtlMotionEvent::kStrikes, 73, 3, 16, 10, 54, 10.0_r, 0.2_r},
        {BtlMotionEvent::kStrikesLightly, inTurn(2, 2), 0, 15, 9, 77, 5.0_r, 0.1_r},
    };
    const Impact *impact = std::ranges::find_if(
        impacts, [=](const Impact &candidate) { return BtlAnim_TestAttr(fighter, candidate.event) != 0; });
    if (impact == std::end(impacts))
        return;
    const i32 actor = fighter->objectId;
    // In a rush sequence a drawn weapon is ignored, for the spark as well as for the sound.
    const bool byWeapon = !BtlCharApi_IsInRushSequence(actor) && BtlCharApi_HasWeaponOut(actor);
    const i32 plainSet =
        BtlAct_GetCurrentClass(fighter) >= BtlSuperBlock::kFirstSlot ? impact->techniqueSet : impact->set;
    // A hidden fighter makes neither spark nor shake, yet the sound and the cry still follow.
    // kNoSpark takes away the spark alone.
    if (!BtlCharApi_IsHidden(actor)) {
        if (!BtlAnim_TestAttr(fighter, BtlMotionEvent::kNoSpark))
            BtlFx_SpawnImpact(fighter, byWeapon ? impact->weaponSet : plainSet,
                              BtlCharApi_ObjGetAttrKind(actor, impact->event), facingOf(fighter));
        ChrCam_AddShake(fighter, impact->shake, impact->time);
    }
    BtlCharSnd_PlayCommon(fighter, byWeapon ? impact->weaponSound : impact->sound);
    cry(fighter);
}

void BtlFx_PlaySwingSound(BtlChar *fighter)
{
    // Waits until the hit window closes, when it is known whether the blow landed. A window that
    // hit stays silent, unless the attack is also marked as missed.
    if (!BtlAnim_TestAttr(fighter, BtlMotionEvent::kClosesHit) || BtlChar_TestFlag(fighter, kFlagNoSwingSound) ||
        (BtlChar_TestFlag(fighter, kFlagWindowHit) && !BtlChar_TestFlag(fighter, kFlagAttackMissed)))
        return;
    const i32 sound = getSwingSound(BtlAtk_GetHitSoundLevel(fighter));
    if (sound != kNone)
        BtlCharSnd_PlayCommon(fighter, sound);
}

void BtlFx_SpawnPartStreaks(BtlChar *fighter)
{
    constexpr i32 kCodes = 19;

    if (!BtlAnim_TestAttr(fighter, BtlMotionEvent::kStreaks))
        return;
    const BtlObj *object = BtlChar_GetObj(fighter);
    const u32 nodes = BtlObjAnim_GetEventArg(object, BtlMotionEvent::kStreaks);
    for (i32 i = 0; i < kCodes; i++) {
        if (!(nodes >> i & 1))
            continue;
        const i32 node = BtlObjAnim_MaskToNode(1u << i);
        Vec4 velocity;
        BtlObj_GetNodeVelocity(object, node, &velocity);
        // With w at 0 the matrix only turns the velocity into world space; its translation would
        // otherwise be added.
        velocity.w = 0.0_r;
        Mtx_MulVec4(&velocity, &object->placement.world, &velocity);
        EftSpdLine_SpawnPartStreaks(fighter->objectId, &velocity, node);
    }
}

void BtlFx_SpawnPartFlashes(BtlChar *fighter)
{
    constexpr i32 kSet = 12, kSound = 75;

    // Without the event the mask is 0, so neither flashes nor sound follow. With it there is a
    // flash for each bit but a single sound.
    const u32 nodes = BtlAnim_TestAttr(fighter, BtlMotionEvent::kFlashes)
                          ? BtlObjAnim_GetEventArg(BtlChar_GetObj(fighter), BtlMotionEvent::kFlashes)
                          : 0;
    for (i32 i = 0; i < 32; i++)
        if (nodes >> i & 1)
            BtlFx_SpawnImpact(fighter, kSet, BtlObjAnim_MaskToNode(1u << i), facingOf(fighter));
    if (nodes)
        BtlCharSnd_PlayCommon(fighter, kSound);
}

// The shot of a technique throws him back.
void BtlFx_PushBack(BtlChar *fighter)
{
    constexpr Real kLimit = 5.0_r;

    const i32 slot = BtlAct_GetCurrentClass(fighter);
    // Only techniques in a rush sequence push back. The slot is compared first, so that
    // BtlSuper_GetMoreFlags is asked about techniques only.
    if (slot < BtlSuperBlock::kFirstSlot || !BtlCharApi_IsInRushSequence(fighter->objectId) ||
        BtlSuper_GetMoreFlags(fighter, slot) & BtlSuperBlock::kNoRecoil)
        return;
    // The event comes on one frame, but the flag keeps the push going on later passes. Nothing
    // here clears it.
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kFires))
        BtlChar_SetHeldFlag(fighter, kFlagRecoils);
    if (!BtlChar_TestFlag(fighter, kFlagRecoils))
        return;
    // Half a turn from the way he faces: with a rotation of 0 the push points along negative z.
    const Real yaw = fighter->pose.rotation.y + kPi;
    const Vec4 push = BtlFx_Direction(yaw, 0.0_r);
    BtlAct_PushAngle(fighter, yaw, 1.0_r, kLimit);
    // The partner, if there is one, gets the same push, so that the two stay together.
    if (BtlObj *partner = BtlPartner_GetObj(fighter))
        BtlObj_AddPush(partner, &push, kLimit);
}
