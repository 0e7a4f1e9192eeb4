// Two beams push against each other.
#include "actions/action.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/frame.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/clash.h"
#include "battle/hits/hits.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "battle/sound_requests.h"
#include "cameras/cut_camera.h"
#include "core/math/library.h"
#include "effects/shots/struggle.h"
#include "net/session.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

enum State { kStart = 1, kPress, kDecide, kPushThrough, kResult };

// Balance moves only after both opening orbits, 60 frames in all, so it can reach at most 104
// either way, or 204 in the long version.
constexpr i32 kPressFrames = 164, kLongPressFrames = 264;
constexpr i32 kOrbitFrames = 30;
constexpr i32 kWon = 71; // balance

// Balance and bias are positive when fighters[0] is ahead and negative when fighters[1] is.
struct Struggle {
    BtlClashWork *work;
    BtlChar *fighters[2];
};

// Indexes the node tables in showOrbit and is passed on to EftStruggle_GetCamDist, so the order
// matters.
enum OrbitKind { kClose, kCloser, kFromBehind };

// The result has unit length, which lets callers take the arcsine of its y as the pitch.
static Vec4 findWay(const BtlChar *fighter)
{
    Vec4 way;
    BtlOpp_GetDelta(fighter, &way);
    Vec3_Normalize(&way, &way);
    return way;
}

static void showOrbit(const Struggle &struggle, i32 side, OrbitKind kind)
{
    constexpr i32 kEyeNodes[] = {kNodeBody, kNodeBody, kNodeFace}, kLookNodes[] = {kNodeChest, kNodeChest, kNodeFace};

    BtlChar *fighter = struggle.fighters[side];
    const Real heading = fighter->pose.headingYaw, height = BtlCharApi_GetHeight(fighter->objectId);
    const Real room = EftStruggle_GetCamDist(fighter->actor, kind);
    BtlCamCut cut{};
    cut.eyeNode = cut.eyeEndNode = kEyeNodes[kind];
    cut.lookNode = cut.lookEndNode = kLookNodes[kind];
    // The cut is made for a single frame, so each state that wants the picture asks for it again
    // on every update.
    cut.frames = 1;
    cut.flags = kClashCut;
    if (kind == kFromBehind) {
        cut.yaw = heading - kPi;
        cut.pitch = Port_asinf(findWay(fighter).y) - 0.2_r;
        cut.distance = height * 0.4_r + room;
    } else {
        // Mirrored for the second fighter: kClose looks from heading - 2.4 for the first and from
        // heading + 2.4 for the second.
        const Real aside = kind == kClose ? 2.4_r : 0.5_r;
        cut.yaw = heading - (side ? -aside : aside);
        cut.distance = height + room;
    }
    ChrCam_SetCut(fighter, cut);
}

// From the second fighter's chest to the first one's.
static Vec4 between(const Struggle &struggle, Real share)
{
    Vec4 first, second, place;
    BtlCharApi_GetNodePos(struggle.fighters[0]->objectId, kNodeChest, &first);
    BtlCharApi_GetNodePos(struggle.fighters[1]->objectId, kNodeChest, &second);
    Vec4_Lerp(&place, &second, &first, share);
    return place;
}

static void showMiddle(const Struggle &struggle)
{
    const Real bias = struggle.work->bias;
    const Vec4 way = findWay(struggle.fighters[0]);
    BtlCamCut cut{};
    cut.eye = cut.center = struggle.work->point;
    cut.look = between(struggle, 0.6_r * bias + 0.5_r);
    // At a bias of 0 the camera stands square to the line between the fighters. The bias swings it
    // by up to 0.8 of an eighth turn, which is 36 degrees, to either side.
    cut.yaw = BtlUtil_WrapAngle(bias * kPi / 4.0_r - kHalfPi + Port_atan2f(way.x, way.z));
    cut.pitch = -bias * Port_asinf(way.y);
    cut.distance = EftStruggle_GetMidDist() + 50.0_r;
    cut.eyeNode = cut.eyeEndNode = cut.lookNode = cut.lookEndNode = -1;
    cut.frames = 1;
    cut.flags = kClashCut;
    ChrCam_SetCut(struggle.fighters[0], cut);
}

static i32 press(const Struggle &struggle)
{
    constexpr i32 kVoice = 20;
    constexpr Real kAlmostWon = 0.64_r;

    BtlClashWork *work = struggle.work;
    const i32 frame = work->struggleFrames;
    // The index is 0 on the first frame and 1 on frame 30, so each fighter speaks as its own orbit
    // begins.
    if (frame == 0 || frame == kOrbitFrames)
        BtlChar_PlayVoice(struggle.fighters[frame != 0], kVoice);
    if (frame < 2 * kOrbitFrames) {
        showOrbit(struggle, frame >= kOrbitFrames, kClose);
    } else {
        const i32 first = struggle.fighters[0]->strugglePoints, second = struggle.fighters[1]->strugglePoints;
        // One step per frame for whoever has more points, however large the lead; equal points
        // leave the balance as it is.
        work->balance += (first > second) - (second > first);
        // Shows the fighter who is behind. The limit of 0.64 is passed at a balance of 36, where
        // the bias is 1.8 / 2.8 = 0.643; at 35 it is still 0.636.
        if (work->bias < -kAlmostWon)
            showOrbit(struggle, 0, kCloser);
        else if (work->bias > kAlmostWon)
            showOrbit(struggle, 1, kCloser);
        else
            showMiddle(struggle);
    }
    if (++work->struggleFrames < (Port_NetLongBeamClash() ? kLongPressFrames : kPressFrames))
        return kPress;
    work->struggleFrames = 0;
    return kDecide;
}

static i32 decide(const Struggle &struggle)
{
    constexpr i32 kVoice = 21, kFrames = 16;

    BtlClashWork *work = struggle.work;
    if (work->struggleFrames == 0) {
        // A tie must be broken here, because pushThrough moves away from zero and needs a sign to
        // follow.
        if (work->balance == 0)
            work->balance = BtlChar_FrameMod(2) ? 1 : -1;
        BtlChar_PlayVoice(struggle.fighters[work->balance < 0], kVoice);
    }
    showOrbit(struggle, work->balance <= 0, kFromBehind);
    if (++work->struggleFrames < kFrames)
        return kDecide;
    work->struggleFrames = 0;
    return kPushThrough;
}

static i32 pushThrough(const Struggle &struggle)
{
    constexpr i32 kStep = 4;

    BtlClashWork *work = struggle.work;
    // Carries the lead on to kWon. From 10 it takes 16 updates to reach 74; a balance that is
    // already past 71 ends after one.
    work->balance += work->balance > 0 ? kStep : -kStep;
    showMiddle(struggle);
    return work->balance >= kWon || work->balance <= -kWon ? kResult : kPushThrough;
}

static void strike(BtlChar *winner, BtlChar *loser, i32 slot)
{
    constexpr i32 kVoice = 22, kStream = 36145;

    const i32 lost = BtlAct_GetCurrentClass(loser);
    // The loser also pays for its own beam: the winner's damage is taken whole and half of the
    // loser's, rounded down, is added.
    const i32 damage = BtlSuper_GetDamage(winner, slot, 0, 1) + BtlSuper_GetDamage(loser, lost, 0, 1) / 2;
    const u32 kind = BtlColl_IsTechniqueSlot(slot) ? kDamageFirstTechnique << (slot - BtlSuperBlock::kFirstSlot) : 0;
    BtlHit_Damage(winner, loser, damage, kind);
    Klx_MarkBeamClashLoss(loser->actor);
    BtlChar_PlayVoice(loser, kVoice);
    BtlCharSnd_PlayStream(loser, kStream);
    EftStruggle_End(-1);
}

static i32 end(const Struggle &struggle)
{
    BtlClashWork *work = struggle.work;
    const bool firstWins = work->balance ? work->balance > 0 : BtlChar_FrameMod(2) != 0;
    // The index is false for the first fighter, so a win by the first makes fighters[0] the winner
    // and fighters[1] the loser.
    BtlChar *winner = struggle.fighters[!firstWins], *loser = struggle.fighters[firstWins];
    BtlChar_SetHeldFlag(winner, kFlagWonStruggle);
    BtlChar_SetHeldFlag(winner, kFlagLeaveStruggle);
    BtlChar_SetHeldFlag(loser, kFlagLostStruggle);
    const i32 slot = BtlAct_GetCurrentClass(winner);
    // A super that throws deals no damage here; the throw is started instead, and the struggle's
    // effect is ended with the winner's id rather than -1.
    if (BtlSuper_IsThrow(winner, slot)) {
        BtlColl_StartThrow(winner, loser, slot, BtlSuper_GetFlags(winner, slot));
        BtlChar_SetHeldFlag(winner, kFlagStrongerRush);
        EftStruggle_End(winner->objectId);
    } else {
        strike(winner, loser, slot);
    }
    BtlChar_RaiseFirstHit(winner);
    // 0 when the first fighter has won, 1 when the second has.
    work->struggleResult = !firstWins;
    showOrbit(struggle, firstWins, kClose);
    // Cleared only after the result has been read from it. BtlClash_UpdateBeams then computes a
    // bias of 0 from it.
    work->balance = 0;
    return 0;
}

static i32 updateState(const Struggle &struggle, i32 state)
{
    constexpr i32 kStream = 36144;

    switch (state) {
    case kStart:
        struggle.work->struggleFrames = struggle.work->balance = 0;
        BtlCharSnd_PlayStream(struggle.fighters[0], kStream);
        return kPress;
    case kPress:
        return press(struggle);
    case kDecide:
        return decide(struggle);
    case kPushThrough:
        return pushThrough(struggle);
    default:
        return end(struggle);
    }
}

i32 BtlClash_UpdateBeams(i32 state, BtlChar *first, BtlChar *second)
{
    constexpr Real kMostBias = 0.8_r;

    const Struggle struggle{&gBtlChars->clash, {first, second}};
    // The step uses the bias and point of the previous update, as both are computed again only
    // afterwards.
    const i32 next = updateState(struggle, state);
    BtlClashWork *work = struggle.work;
    const Real balance = Real(work->balance) * 0.05_r;
    // Flattens large leads: a balance of 20 gives 1 / 2 = 0.5, and 80 gives 4 / 5 = 0.8, the most
    // allowed.
    work->bias = std::clamp(balance / (Port_fabsf(balance) + 1.0_r), -kMostBias, kMostBias);
    // With the bias held within 0.8, the share stays between 0.1 and 0.9, so the point never
    // reaches either chest.
    work->point = between(struggle, 0.5_r * work->bias + 0.5_r);
    return next;
}
