/*
 * Puts fighters on the stage and carries their place between the record's pose and the battle
 * object. Requests are flags: the placing functions test theirs, work out a position, a rotation
 * and a zone, and hand them to BtlChar_Place, which sets pose, object and camera together.
 * BtlChar_ObjToPose reads the pose back from the animated object, and BtlChar_PoseToObj does the
 * reverse. The code for holds uses both to bring two fighters together at the holder's hand.
 */
#include "battle/fighter/placement.h"

#include "actions/ids.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/hits/clash.h"
#include "battle/tag.h"
#include "core/math/library.h"
#include "objects/object.h"
#include "stages/path.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"
#include "sys/tasks/script.h"

// Yaw 0 looks along +z and a quarter turn along +x, which matches the atan2f(x, z) of
// BtlOpp_GetYaw. The length is 1 for any yaw.
static Vec4 levelDirection(Real yaw)
{
    return {Port_sinf(yaw), 0.0_r, Port_cosf(yaw), 0.0_r};
}

void BtlChar_Place(BtlChar *fighter, const Vec4 *position, const Vec4 *rotation, i32 zone)
{
    BtlObj *object = BtlChar_GetObj(fighter);
    BtlPose *pose = &fighter->pose;
    pose->position = *position;
    pose->rotation = *rotation;
    // A placement is a jump, not a movement. With the old values, BtlOpp_GetVelocity and
    // BtlOpp_GetClosingTime would still see him moving as he did before it.
    pose->velocity = pose->frameMovement = {};
    pose->headingYaw = rotation->y;
    pose->headingPitch = pose->forwardSpeed = pose->verticalSpeed = 0.0_r;
    pose->direction = levelDirection(rotation->y);
    // The root is set as well because BtlChar_ObjToPose takes the position from there; an old root
    // would bring him back.
    object->placement.position = object->placement.root = *position;
    object->placement.rotation = *rotation;
    object->zone = zone;
    // Y points down, so the eye starts one body height above his position.
    fighter->camera.eye = {position->x, position->y - object->body.height, position->z, 1.0_r};
    fighter->camera.yaw = rotation->y;
    // The target's side learns of the jump through kFlagPlaced, which BtlOpp_MirrorFlags copies.
    BtlChar_SetFlags(fighter, {kFlagCamSnaps, kFlagUnmeasured, kFlagPlaced});
    BtlObjBody_Reset(object);
}

// A room's team begins close together and side by side.
static void lineUpTeam(const BtlChar *fighter, Vec4 *position)
{
    constexpr Real kToMiddle = 0.3_r, kGap = 44.0_r;

    Vec4 starts[2], rotation;
    for (i32 team = 0; team < 2; team++)
        BtlStage_GetStartPlace(team, &starts[team], &rotation, 0);
    // The middle needs the starts of both teams, whichever team the fighter is in. With starts at
    // x = -100 and 100, it is 0, and a start at 100 moves in to 30.
    const Real middleX = (starts[0].x + starts[1].x) * 0.5_r, middleZ = (starts[0].z + starts[1].z) * 0.5_r;
    position->x = middleX + (position->x - middleX) * kToMiddle;
    position->z = middleZ + (position->z - middleZ) * kToMiddle;
    const Real last = Real(TagBattle_TeamCount(TagBattle_Team(fighter->actor)) - 1);
    // Centres the row on the team's place: three members stand at -44, 0 and 44, two at -22 and
    // 22, and one isn't shifted.
    position->x += (Real(TagBattle_TeamIndex(fighter->actor)) - last / 2.0_r) * kGap;
}

void BtlChar_PlaceAtStart(BtlChar *fighter)
{
    // The integer division pairs the actors: 0 and 1 aren't shifted, 2 and 3 move by 90, 4 and 5
    // by 180.
    constexpr i32 kGap = 90;

    Vec4 position, rotation;
    BtlStage_GetStartPlace(TagBattle_Team(fighter->actor), &position, &rotation, 0);
    if (TagBattle_Local())
        lineUpTeam(fighter, &position);
    else
        position.x += Real(fighter->actor / 2 * kGap);
    // Has to follow the shift to the side, as the ground and the zone depend on where he ends up.
    const i32 zone = BtlStage_PutOnGround(&position);
    BtlChar_Place(fighter, &position, &rotation, zone);
}

static bool isRequested(const BtlChar *fighter, i32 flag)
{
    // Just looks. The flag stays set, so a placing function that doesn't clear it places him again
    // if it is called again.
    return BtlChar_TestFlag(fighter, flag);
}

void BtlChar_PlaceRestart(BtlChar *fighter)
{
    Vec4 position, rotation;
    if (!isRequested(fighter, kFlagPlaceAtStart))
        return;
    // Unlike at the start of the battle, nothing is shifted here: members of one team ask for the
    // same place.
    const i32 zone = BtlStage_GetStartPlace(TagBattle_Team(fighter->actor), &position, &rotation, 1);
    BtlChar_Place(fighter, &position, &rotation, zone);
}

void BtlChar_PlaceCenter(BtlChar *fighter)
{
    Vec4 position, rotation;
    if (!isRequested(fighter, kFlagPlaceAtCentre))
        return;
    const i32 zone = BtlStage_GetPlace(&position, &rotation);
    BtlChar_Place(fighter, &position, &rotation, zone);
}

void BtlChar_PlaceRelative(BtlChar *fighter)
{
    Vec4 position, rotation;
    if (!isRequested(fighter, kFlagPlaceRelative))
        return;
    const i32 zone = BtlStage_GetPlace(&position, &rotation);
    // The offset is added along the axes of the world; the rotation of the stage's place doesn't
    // turn it.
    Vec3_Add(&position, &position, &fighter->relativePosition);
    Vec3_Add(&rotation, &rotation, &fighter->relativeRotation);
    BtlUtil_WrapAngles(&rotation, &rotation);
    BtlChar_Place(fighter, &position, &rotation, zone);
}

void BtlChar_PlaceCenterHigh(BtlChar *fighter)
{
    Vec4 position, rotation;
    if (!isRequested(fighter, kFlagPlaceHigh))
        return;
    const i32 zone = BtlStage_GetPlace(&position, &rotation);
    // Y points down, so the sum is below the top: a top of -500 and a height of 40 give -480.
    position.y = BtlStage_GetTop() + BtlChar_GetObj(fighter)->body.height * 0.5_r;
    BtlChar_Place(fighter, &position, &rotation, zone);
}

// Two who clash appear on both sides of a point of the path, and face each other.
void BtlChar_PlaceOnPath(BtlChar *fighter)
{
    constexpr Real kAside = 30.0_r;

    if (!isRequested(fighter, kFlagPlaceOnPath))
        return;
    const BtlExchange *exchange = TagClash_GetExchange(fighter->actor);
    const StgPath *path = BtlStage_GetPath(exchange->path);
    // Without a usable point he stays where he is. The test also keeps the remainder below from
    // dividing by 0.
    if (!path || path->firstUsable >= path->pointCount)
        return;
    const i32 usable = path->pointCount - path->firstUsable;
    // The number wraps around the usable points: with 10 points of which the first 4 are left out,
    // 8 becomes 8 % 6 = 2 and picks index 6.
    const Vec4 &point = path->points[path->firstUsable + exchange->point % usable].position;
    const Vec4 &camera = path->points[0].position;
    // The line from the path's first point to this one, turned by a quarter on the ground plane.
    // The two so stand left and right as seen from there, not one behind the other.
    const Real x = point.z - camera.z, z = -(point.x - camera.x);
    const Real length = Port_sqrtf(x * x + z * z);
    // With the first point straight above or below, there is no sideways direction, and the
    // division below would fail.
    if (length < 0.001_r)
        return;

    const BtlObj *object = BtlChar_GetObj(fighter);
    // Divided by the length because x and z aren't normalized. Each body ends 30 units from the
    // point, whatever its radius, which leaves 60 between the two.
    const Real reach = (object->body.radius + kAside) / length;
    const Real side = TagClash_ExchangeSide(fighter->actor) ? reach : -reach;
    const Vec4 position = {point.x + x * side, point.y - BtlCharApi_GetCenterHeight(fighter->objectId),
                           point.z + z * side, 1.0_r};
    // Looks back along his own offset: to the point, and to the other fighter beyond it.
    const Vec4 rotation = {0.0_r, Port_atan2f(-(x * side), -(z * side)), 0.0_r, 0.0_r};
    BtlChar_Place(fighter, &position, &rotation, BtlStage_FindZoneNear(object->zone, &position));
}

void BtlChar_PlaceSaved(BtlChar *fighter)
{
    if (!isRequested(fighter, kFlagPlaceAtSaved))
        return;
    const BtlPlacement &saved = fighter->saved;
    BtlChar_Place(fighter, &saved.position, &saved.rotation, saved.zone);
    // The saved state replaces whatever he was doing, in both directions: a flag that was off when
    // saved goes off again.
    BtlChar_HoldFlag(fighter, kFlagGrounded, saved.grounded);
    BtlChar_HoldFlag(fighter, kFlagFlying, saved.flying);
    if (saved.grounded)
        BtlChar_SetFlag(fighter, kFlagPlacedOnGround);
}

void BtlChar_PlaceWarp(BtlChar *fighter)
{
    // Requests are carried out in these actions alone. In others they wait while a hold is forced
    // or the script has tasks, and are dropped once neither is so.
    if (fighter->action == kActionScriptMotion ||
        (fighter->action >= kActionWait && fighter->action <= kActionWait + 3))
        BtlChar_PlaceAsScripted(fighter);
    else if (!fighter->holdForced && !Gsc_GetTaskCount()) // no pose follows that it was meant for
        BtlChar_ClearFlagRange(fighter, kFlagScriptPosition, kFlagScriptRotation);
}

void BtlChar_PlaceAsScripted(BtlChar *fighter)
{
    const bool moves = isRequested(fighter, kFlagScriptPosition), turns = isRequested(fighter, kFlagScriptRotation);
    if (!moves && !turns)
        return;
    // Whichever half wasn't asked for comes from the current pose, so a mere turn leaves him where
    // he is.
    const Vec4 position = moves ? fighter->scriptPosition : fighter->pose.position;
    const Vec4 rotation = turns ? fighter->scriptRotation : fighter->pose.rotation;
    const i32 zone = BtlChar_GetObj(fighter)->zone;
    // Cleared here, so one request places him once.
    BtlChar_ClearFlag(fighter, kFlagScriptPosition);
    BtlChar_ClearFlag(fighter, kFlagScriptRotation);
    // Only a new position needs a search for its zone, which starts from the zone he is in.
    BtlChar_Place(fighter, &position, &rotation, moves ? BtlStage_FindZoneNear(zone, &position) : zone);
}

void BtlChar_RequestPlaceRelative(BtlChar *fighter, i32 slot, i32 entry, i32 own)
{
    // Chooses whose technique supplies the numbers. The result goes to the fighter either way, so
    // both can be placed by the same technique.
    const BtlChar *owner = own ? fighter : BtlOpp_Get(fighter);
    BtlSuper_GetStagePlacement(owner, slot, entry, &fighter->relativePosition, &fighter->relativeRotation);
    BtlChar_SetFlag(fighter, kFlagPlaceRelative);
}

void BtlChar_RequestPlaceOnPath(BtlChar *fighter)
{
    BtlChar_SetFlag(fighter, kFlagPlaceOnPath);
}

void BtlChar_ResetWarp(BtlChar *fighter)
{
    // The centre of his body as it is now, so the stored target asks for no jump. kFlagWarps is
    // left as it is.
    fighter->warp = BtlChar_GetObj(fighter)->body.sphere->center;
}

void BtlChar_SetWarp(BtlChar *fighter, const Vec4 *warp)
{
    fighter->warp = *warp;
    BtlChar_SetFlag(fighter, kFlagWarps);
}

void BtlChar_SavePlacement(BtlChar *fighter)
{
    fighter->saved = {fighter->pose.position, fighter->pose.rotation, BtlChar_GetObj(fighter)->zone,
                      BtlChar_TestFlag(fighter, kFlagGrounded), BtlChar_TestFlag(fighter, kFlagFlying)};
    BtlChar_ResetWarp(fighter);
}

// Only stores. Nothing moves until kFlagPlaceAtSaved is set and BtlChar_PlaceSaved runs; the warp
// doesn't raise kFlagWarps either.
void BtlChar_SetSavedPlacement(BtlChar *fighter, const Vec4 *position, const Vec4 *rotation, const Vec4 *warp,
                               i32 grounded, i32 flying)
{
    const i32 zone = BtlStage_FindZoneNear(BtlChar_GetObj(fighter)->zone, position);
    fighter->saved = {*position, *rotation, zone, grounded, flying};
    fighter->warp = *warp;
}

// Larger while he is near, so that he doesn't lose his target at the limit.
Real BtlChar_GetSpacing(const BtlChar *fighter, i32 type)
{
    const Real bodies = BtlChar_GetObj(fighter)->body.height + BtlOpp_GetHeight(fighter);
    // For two heights of 40, type 0 gives 110 while the target is far and 120 once he counts as
    // close. In between, the state stays as it is.
    if (type == 0 && BtlChar_TestFlag(fighter, kFlagTargetClose))
        return bodies + 40.0_r;
    return type >= 0 && type <= 2 ? bodies + 30.0_r : bodies;
}

// He is where the root of his body is: motions that move it carry him.
void BtlChar_ObjToPose(BtlChar *fighter)
{
    const BtlObj *object = BtlChar_GetObj(fighter);
    BtlPose *pose = &fighter->pose;
    // Takes off what BtlChar_PoseToObj adds, or the hover bob would pile up in the position frame
    // by frame.
    Vec3_Sub(&pose->position, &object->placement.root, &pose->offset);
    pose->rotation = object->placement.rotation;
    // Zeroed first, so that a model without a root node doesn't keep the values of an earlier
    // pose.
    pose->rootOffset = pose->rootRotation = {};
    if (const BtlObjNode *root = BtlObj_GetNode(object, 0)) {
        pose->rootOffset = root->position;
        Quat_ToEuler(&pose->rootRotation, &root->rotation);
    }
}

// How far the motion's root has moved, in the world.
static void rootMovement(const BtlPose &pose, Real rate, Vec4 *out)
{
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateZ(&turn, &turn, pose.rotation.z);
    Mtx_RotateX(&turn, &turn, pose.rotation.x);
    // The half turn reverses x and z: with no other rotation, a root offset of (0, 0, 5) becomes
    // (0, 0, -5). Rotations don't commute, so the order of these calls matters.
    Mtx_RotateY(&turn, &turn, kPi);
    Mtx_RotateY(&turn, &turn, pose.rotation.y);
    Mtx_MulVec3(out, &turn, &pose.rootOffset);
    Vec3_Scale(out, out, rate);
}

void BtlChar_PoseToObj(BtlChar *fighter, i32 mayBegin)
{
    constexpr Real kStill = 0.001_r;

    BtlObj *object = BtlChar_GetObj(fighter);
    const BtlPose &pose = fighter->pose;
    Vec4 position;
    Vec3_Add(&position, &pose.position, &pose.offset);
    object->placement.rotation = pose.rotation;
    object->rootMotionRate = fighter->playbackRate;
    // When a motion has just started, rootOffset still comes from the one before, and subtracting
    // it would shift him. Otherwise the object is set back by the root's movement, so that the
    // root lands on the pose's position.
    if (!(mayBegin && BtlChar_TestFlag(fighter, kFlagAnimationStarted))) {
        Vec4 root;
        rootMovement(pose, object->rootMotionRate, &root);
        Vec3_Sub(&position, &position, &root);
    }
    // Drops the rounding errors of the way to the pose and back, which would make a standing
    // fighter creep.
    if (Vec3_Dist(&position, &object->placement.position) >= kStill)
        object->placement.position = position;
    BtlObjXf_Update(object);
}

void BtlChar_ApplyRootYaw(BtlChar *fighter)
{
    if (!BtlChar_TestFlag(fighter, kFlagTakesRootYaw) || BtlChar_TestFlag(fighter, kFlagLaunchHeading))
        return;
    BtlPose *pose = &fighter->pose;
    const Real yaw = pose->rootRotation.y;
    // Adds the motion's turn to the rotation for good, while rootRotation stays as it is. A second
    // call before BtlChar_ObjToPose has read the root again would turn him twice.
    pose->rotation.y = BtlUtil_WrapAngle(pose->rotation.y + yaw);
    pose->headingYaw = pose->rotation.y;
    // Keeps the slope right for the new heading: half a turn changes its sign, so 0.5 becomes
    // -0.5, and a quarter turn makes it level.
    pose->headingPitch *= Port_cosf(yaw);
}

void BtlChar_UpdateLean(BtlChar *fighter)
{
    // Goes to the object's animation and not into pose.rotation, so headings don't see the lean.
    const Vec4 lean = {-fighter->pose.leanX, 0.0_r, fighter->pose.leanZ, 0.0_r};
    Quat_FromEuler(&BtlChar_GetObj(fighter)->animation.turn, &lean);
}

static void bringTogether(BtlChar *holder, BtlChar *held)
{
    constexpr i32 kHand = 52;

    BtlObj *holderObject = BtlChar_GetObj(holder), *heldObject = BtlChar_GetObj(held);
    Vec4 hand, body, move;
    BtlCharApi_GetNodePos(holder->objectId, kHand, &hand);
    BtlCharApi_GetNodePos(held->objectId, heldObject->animation.eventNode, &body);
    const bool holderMoves = BtlChar_TestFlag(holder, kFlagTookFacing);
    BtlChar *moved = holderMoves ? holder : held;
    // Goes from the moved fighter's own point to the other's: hand to body if the holder moves,
    // body to hand if the held one does.
    Vec3_Sub(&move, holderMoves ? &body : &hand, holderMoves ? &hand : &body);
    // Closes just a part of the distance during a cross-fade: at a fade of 0.25, three quarters of
    // it.
    if (BtlChar_TestFlag(held, kFlagCrossFades))
        Vec3_Scale(&move, &move, 1.0_r - heldObject->animation.fade);
    if (!holderMoves)
        BtlChar_SetFlag(held, kFlagWasMoved);
    Vec3_Add(&moved->pose.position, &moved->pose.position, &move);
    // The order counts: the object takes the new pose, its matrices follow, and then the pose is
    // read back from the root.
    BtlChar_PoseToObj(moved, 0);
    BtlObjPose_CalcMatrices(holderMoves ? holderObject : heldObject);
    BtlChar_ObjToPose(moved);
}

static void holdInTagBattle()
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        BtlChar *holder = BtlChar_Get(actor), *held = BtlChar_Get(TagBattle_Target(actor));
        // Several pairs can hold at once here, so each holder is checked against his own target.
        // Whoever is his own target or frozen is left out, as is a pair with just one of the two
        // flags.
        if (holder != held && !BtlChar_IsFrozen(holder) && !BtlChar_IsFrozen(held) &&
            BtlChar_TestFlag(holder, kFlagHolds) && BtlChar_TestFlag(held, kFlagHeldByGrab))
            bringTogether(holder, held);
    }
}

void BtlChars_UpdateHold()
{
    if (TagBattle_Active()) {
        holdInTagBattle();
        return;
    }
    BtlChar *holder = nullptr, *held = nullptr;
    for (i32 actor = 0; actor < gBtlChars->count; actor++) {
        BtlChar *fighter = BtlChar_Get(actor);
        if (BtlChar_TestFlag(fighter, kFlagHolds))
            holder = fighter;
        if (BtlChar_TestFlag(fighter, kFlagHeldByGrab))
            held = fighter;
    }
    // Nobody moves while only one side has its flag.
    if (holder && held)
        bringTogether(holder, held);
}
