/*
 * Looks up an object by its id and reads sizes, skeleton nodes, draw flags, motion events and
 * parameters from it. Each call searches anew and keeps no pointer, and small helpers hold the
 * shared fallback, so an id whose object is gone gets a neutral value. Some answers prefer the
 * fighter behind the object and turn to the object's own data only when there is none. The two
 * getters for effect packs differ: they take an actor number and expect that fighter to exist.
 */
#include "battle/queries/body.h"

#include "actions/ki_blasts.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/record.h"
#include "battle/hits/hits.h"
#include "battle/queries/query.h"
#include "core/math/library.h"
#include "objects/look.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

i32 BtlCharApi_GetChara(i32 objectId)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? object->character : 0;
}

// The member pointer chooses which size is read. The neutral value is used only when the object is
// missing, so a stored 0 is returned as it is.
static Real measure(i32 objectId, Real BtlObjBody::*field, Real neutral)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? object->body.*field : neutral;
}

Real BtlCharApi_GetHeight(i32 objectId)
{
    return measure(objectId, &BtlObjBody::height, 10.0_r);
}

Real BtlCharApi_GetSecondHeight(i32 objectId)
{
    return measure(objectId, &BtlObjBody::secondHeight, 10.0_r);
}

Real BtlCharApi_GetCenterHeight(i32 objectId)
{
    // Half of the neutral height, so the two fit together for a missing object.
    return measure(objectId, &BtlObjBody::centerHeight, 5.0_r);
}

Real BtlCharApi_GetWidth(i32 objectId)
{
    return measure(objectId, &BtlObjBody::width, 5.0_r);
}

static const BtlParamBlock *findParameters(i32 objectId)
{
    const BtlObj *object = BtlObj_Get(objectId);
    // Null has two meanings here: no object, or an object without a parameter file. Callers treat
    // both alike.
    return object ? object->files.parameters.get() : nullptr;
}

Real BtlCharApi_GetRadius(i32 objectId)
{
    const BtlParamBlock *parameters = findParameters(objectId);
    // A radius of 0 or less counts as not given, and the width takes its place: a width of 5 gives
    // 9. Without an object the result is 0, not 1.8 times the neutral width of
    // BtlCharApi_GetWidth.
    if (parameters && parameters->radius > 0.0_r)
        return parameters->radius;
    return measure(objectId, &BtlObjBody::width, 0.0_r) * 1.8_r;
}

void BtlCharApi_GetBodyPos(i32 objectId, Vec4 *out)
{
    const BtlObj *object = BtlObj_Get(objectId);
    // An object can lack the sphere. The answer is then the origin, not the object's own position.
    if (object && object->body.sphere)
        *out = object->body.sphere->center;
    else
        Vec4_SetZeroW1(out);
}

// Null without the object or when its model lacks the node.
static const BtlObjNode *findNode(i32 objectId, i32 node)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? BtlObj_GetNode(object, node) : nullptr;
}

// The last resort for node positions: the object's position, or the origin with w 1 when there is
// no object either.
static void getObjectPos(i32 objectId, Vec4 *out)
{
    const BtlObj *object = BtlObj_Get(objectId);
    if (object)
        *out = object->placement.position;
    else
        Vec4_SetZeroW1(out);
}

void BtlCharApi_GetNodePos(i32 objectId, i32 node, Vec4 *out)
{
    const BtlObjNode *found = findNode(objectId, node);
    // The fourth row of the world matrix holds the translation.
    if (found)
        *out = found->world.row[3];
    else
        getObjectPos(objectId, out);
}

void BtlCharApi_GetNodeLocalPos(i32 objectId, i32 node, Vec4 *out)
{
    const BtlObjNode *found = findNode(objectId, node);
    if (found)
        *out = found->position;
    else
        getObjectPos(objectId, out);
}

// Shared by the world and the parent matrix. Without the node it gives the identity, so the result
// lies at the origin, whereas BtlCharApi_GetNodePos falls back to the object's place.
static void getMatrix(i32 objectId, i32 node, Mtx BtlObjNode::*field, Mtx *out)
{
    const BtlObjNode *found = findNode(objectId, node);
    if (found)
        *out = found->*field;
    else
        Mtx_StoreIdentity(out);
}

void BtlCharApi_GetNodeMtx(i32 objectId, i32 node, Mtx *out)
{
    getMatrix(objectId, node, &BtlObjNode::world, out);
}

void BtlCharApi_GetNodeParentMtx(i32 objectId, i32 node, Mtx *out)
{
    getMatrix(objectId, node, &BtlObjNode::parent, out);
}

// Gives the node's velocity, whatever the name suggests. The orientation comes from
// BtlCharApi_GetNodeQuat.
void BtlCharApi_GetNodeRot(i32 objectId, i32 node, Vec4 *out)
{
    const BtlObj *object = BtlObj_Get(objectId);
    *out = {};
    if (object)
        BtlObj_GetNodeVelocity(object, node, out);
}

void BtlCharApi_GetNodeQuat(i32 objectId, i32 node, Quat *out)
{
    const BtlObjNode *found = findNode(objectId, node);
    if (found)
        *out = found->rotation;
    else
        Quat_SetIdentity(out);
}

Real BtlCharApi_GetPartScale(i32 objectId, i32 node)
{
    const BtlObj *object = BtlObj_Get(objectId);
    const ModelPart *part = object ? BtlObj_FindBound(object, node) : nullptr;
    // 1 leaves a size unchanged when multiplied, so callers needn't ask whether a part is bound to
    // the node.
    return part ? part->scale : 1.0_r;
}

Real BtlCharApi_ObjExistsF(i32 objectId)
{
    return BtlObj_Get(objectId) ? 1.0_r : 0.0_r;
}

static bool hasDrawFlags(i32 objectId, u32 flags)
{
    const BtlObj *object = BtlObj_Get(objectId);
    // All the given bits must be set. That lets callers ask for a part and for the whole object's
    // visibility at once.
    return object && (object->flags & flags) == flags;
}

i32 BtlCharApi_IsHidden(i32 objectId)
{
    // A missing object counts as not hidden, so 0 doesn't prove that something is on screen.
    return BtlObj_Get(objectId) && !hasDrawFlags(objectId, BtlObj::kShown);
}

i32 BtlCharApi_ObjShowsPart2(i32 objectId)
{
    // The part's own bit may stay set while the whole object is hidden, hence both are asked for.
    return hasDrawFlags(objectId, BtlObj::kShown | BtlObj::partFlag(2));
}

i32 BtlCharApi_ObjShowsPart3(i32 objectId)
{
    return hasDrawFlags(objectId, BtlObj::kShown | BtlObj::partFlag(3));
}

i32 BtlCharApi_ObjShowsPart5(i32 objectId)
{
    return hasDrawFlags(objectId, BtlObj::kShown | BtlObj::partFlag(5));
}

i32 BtlCharApi_ObjIsSeenThrough(i32 objectId)
{
    return hasDrawFlags(objectId, BtlObj::kSeenThrough);
}

void BtlCharApi_ObjSetPart5(i32 objectId, i32 on)
{
    BtlObj *object = BtlObj_Get(objectId);
    if (!object)
        return;
    const u32 flag = BtlObj::partFlag(5);
    // Touches only this part's bit. If the object as a whole is hidden, the part still doesn't
    // show.
    object->flags = on ? object->flags | flag : object->flags & ~flag;
}

static void setColour(i32 objectId, i32 on)
{
    constexpr i32 kMode = 3;

    // Setting and clearing go through the same mode, so that one undoes the other.
    if (BtlObj *object = BtlObj_Get(objectId))
        BtlObj_SetColorMode(object, kMode, on);
}

void BtlCharApi_ObjClearBlack(i32 objectId)
{
    setColour(objectId, 0);
}

void BtlCharApi_ObjSetBlack(i32 objectId)
{
    setColour(objectId, 1);
}

i32 BtlCharApi_HasWeaponOut(i32 objectId)
{
    const u32 flags = BtlCharApi_ObjGetParamFlags(objectId);
    // A shown part is no proof by itself: the parameters must also say that this part holds a
    // weapon. Either of the two parts is enough.
    return (flags & BtlParamBlock::kWeaponInPart2 && BtlCharApi_ObjShowsPart2(objectId)) ||
           (flags & BtlParamBlock::kWeaponInPart3 && BtlCharApi_ObjShowsPart3(objectId));
}

void BtlCharApi_ObjPushYaw(i32 objectId, Real yaw, Real speed, Real limit)
{
    // A level push: yaw 0 goes along +z, and a quarter turn with speed 2 gives x 2.
    const Vec4 push = {speed * Port_sinf(yaw), 0.0_r, speed * Port_cosf(yaw), 0.0_r};
    if (BtlObj *object = BtlObj_Get(objectId))
        BtlObj_AddPush(object, &push, limit);
}

void BtlCharApi_ObjPushDir(i32 objectId, const Vec4 *direction, Real speed, Real limit)
{
    constexpr Real kNothing = 0.0001_r;

    BtlObj *object = BtlObj_Get(objectId);
    const Real length = Vec3_Length(direction);
    // Guards the division below, as a direction without length can't be scaled.
    if (!object || length < kNothing)
        return;
    Vec4 push;
    // The direction may have any length: (0, 0, 4) with speed 2 is scaled by 0.5 and gives (0, 0,
    // 2).
    Vec4_Scale(&push, direction, speed / length);
    BtlObj_AddPush(object, &push, limit);
}

i32 BtlCharApi_ObjTestAttr(i32 objectId, u64 mask)
{
    // Fighters have their own test for events, so they must be tried first. Other objects are
    // asked through their animation.
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        return BtlAnim_TestAttr(fighter, mask);
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? BtlObjAnim_TestEvent(object, mask) : 0;
}

u32 BtlCharApi_ObjGetAttrValue(i32 objectId, u64 mask)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? BtlObjAnim_GetEventArg(object, mask) : 0;
}

i32 BtlCharApi_ObjGetAttrKind(i32 objectId, u64 mask)
{
    // The event's value is read as a mask of nodes here. An empty mask gives 0 without a
    // conversion.
    const u32 nodes = BtlCharApi_ObjGetAttrValue(objectId, mask);
    return nodes ? BtlObjAnim_MaskToNode(nodes) : 0;
}

i32 BtlCharApi_ObjQueryEvent(i32 objectId, u64 mask, i32 query)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? BtlObjAnim_QueryEvent(object, mask, 0, query) : 0;
}

Real BtlCharApi_ObjGetFrame(i32 objectId)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? object->animation.frame : 0.0_r;
}

Real BtlCharApi_ObjGetStep(i32 objectId)
{
    const BtlObj *object = BtlObj_Get(objectId);
    return object ? object->animation.step : 0.0_r;
}

u32 BtlCharApi_ObjGetTraits(i32 objectId)
{
    const BtlParamBlock *parameters = findParameters(objectId);
    return parameters ? parameters->traitBits : 0;
}

u32 BtlCharApi_ObjGetParamFlags(i32 objectId)
{
    const BtlParamBlock *parameters = findParameters(objectId);
    return parameters ? parameters->flags : 0;
}

static bool hasKiBlast(i32 objectId, i32 type)
{
    const BtlObj *object = BtlObj_Get(objectId);
    const BtlKiBlastRecord *records = object ? object->files.kiBlasts.get() : nullptr;
    // One record of the wanted type among all of the object's blast records is enough. Without the
    // file the answer is no.
    return records && std::any_of(records, records + BtlKiBlastRecord::kCount,
                                  [=](const BtlKiBlastRecord &record) { return record.type == type; });
}

i32 BtlCharApi_ThrowsObjects(i32 objectId)
{
    return hasKiBlast(objectId, BtlKiBlastRecord::kObject);
}

i32 BtlCharApi_ThrowsBombs(i32 objectId)
{
    return hasKiBlast(objectId, BtlKiBlastRecord::kBomb);
}

i32 BtlCharApi_GetAuraType(i32 objectId)
{
    constexpr i32 kWhileFading = 3;

    // The order matters: fading overrides the aura of a fighter as well as that of a plain object.
    // The object's parameters are read only when no fighter belongs to the id.
    if (hasDrawFlags(objectId, BtlObj::kFades))
        return kWhileFading;
    if (const BtlChar *fighter = BtlChar_FindByObjId(objectId))
        return BtlParam_GetAuraKind(fighter);
    const BtlParamBlock *parameters = findParameters(objectId);
    return parameters ? parameters->auraKind : 0;
}

u8 *BtlCharApi_GetPlayerEffectPack(i32 actor)
{
    // Neither the fighter nor his object is tested here, so the actor number must be a valid one.
    return BtlChar_GetObj(BtlChar_Get(actor))->files.effectPack;
}

u8 *BtlCharApi_GetPlayerShotPack(i32 actor, i32 slot)
{
    // The limit is taken from the array itself, so it follows when the number of packs changes. A
    // slot outside gives null before the fighter is looked up.
    if (slot < 0 || slot >= static_cast<i32>(std::size(BtlObjFiles{}.shotPacks)))
        return nullptr;
    return BtlChar_GetObj(BtlChar_Get(actor))->files.shotPacks[slot];
}

i32 BtlCharApi_HasNoBlowLeft(i32 objectId)
{
    return BtlQuery_Object(objectId, BtlHit_HasNoWindow);
}

i32 BtlCharApi_HasBlowLeft(i32 objectId)
{
    const BtlChar *fighter = BtlChar_FindByObjId(objectId);
    // The fighter is tested first, so that an id without one doesn't seem to have a blow left.
    return fighter && !BtlHit_HasNoWindow(fighter);
}
