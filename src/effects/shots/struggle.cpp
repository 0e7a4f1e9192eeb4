/*
 * Runs the struggle of two beams as a task under a manager. EftStruggle_Start turns two hit
 * records into sides and adds the task; its update then moves the meeting point by the battle's
 * balance and pins both beams' heads near it. EftStruggle_End only clears kEftAlive and makes the
 * losers lose, and the next check in update kills the task. The manager keeps a copy of the
 * fighters and powers for the camera distances.
 */
#include "effects/shots/struggle.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "effects/hits.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/shots/clash_spark.h"
#include "effects/shots/events.h"
#include "effects/shots/slot.h"
#include "sys/math/vector.h"

#include <algorithm>

// One of the two beams.
struct StruggleSide {
    Vec4 origin, velocity;
    i32 fighter;
    Real power, size;
    // The position is written in each update that isn't paused, for as long as the struggle is
    // alive.
    Ref<BtlTask> shot; // its head is held at its position
};

// Side 0 is the one with the lower owner, as EftStruggle_Start sorts them.
struct Struggle {
    StruggleSide sides[2];
    Vec4 point; // where they meet
    u32 flags;
    i32 frames;
    Ref<BtlTask> spark;
};

struct StruggleMgr {
    // Outlives the struggle: the values stay until another one overwrites them.
    struct {
        i32 fighter;
        Real power;
    } sides[2];
    Ref<BtlTaskList> struggles;
};

static Ref<StruggleMgr> gEftStruggle; // null outside battles

static Struggle *struggleOf(const BtlTask *task)
{
    return static_cast<Struggle *>(task->work.get());
}

// The battle's balance, from -1 to 1, says how far the point has moved from one fighter to the other.
static void placePoint(Struggle *struggle)
{
    // Maps -1..1 to 0..1, so a balance of 0 gives 0.5, the middle. The clamp keeps the point
    // between the two origins.
    const Real bias = std::clamp((BtlCharApi_GetClashBias() + 1.0_r) * 0.5_r, 0.0_r, 1.0_r);
    Vec3_Lerp(&struggle->point, &struggle->sides[1].origin, &struggle->sides[0].origin, bias);
    struggle->point.w = 1.0_r;
}

static void init(BtlTask *task, void *sides)
{
    Struggle *struggle = EftKind_Begin<Struggle>(task);
    // The array is a local of EftStruggle_Start, so it must be copied here and not kept by
    // pointer.
    std::copy_n(static_cast<const StruggleSide *>(sides), 2, struggle->sides);
    for (i32 i = 0; i < 2; i++)
        gEftStruggle->sides[i] = {struggle->sides[i].fighter, struggle->sides[i].power};
    placePoint(struggle);
    const StruggleSide &first = struggle->sides[0];
    const EftClashSparkReq spark{struggle->point, first.velocity, 1.0_r, first.fighter};
    struggle->spark = EftClashSpark_Create(&spark);
}

static void holdHead(const Struggle *struggle, const StruggleSide &side)
{
    Vec4 way, head;
    Vec3_Sub(&way, &side.origin, &struggle->point);
    Vec3_Normalize(&way, &way);
    // The head stays back from the point, towards its own fighter, by more for a stronger or
    // thicker beam: power 1 and size 2 give 26 units.
    Vec3_ScaleAdd(&head, &way, &struggle->point, side.power * side.size * 13.0_r);
    BtlTask_SetPos(side.shot, &head);
}

static bool bothStruggle(const Struggle *struggle)
{
    return BtlCharApi_IsInBeamClash(struggle->sides[0].fighter) && BtlCharApi_IsInBeamClash(struggle->sides[1].fighter);
}

static void update(BtlTask *task)
{
    constexpr i32 kFirstFrames = 5; // in which the fighters enter their actions

    Struggle *struggle = struggleOf(task);
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    // The first five updates skip the test, since the fighters may not be in the clash yet; the
    // sixth is the first to make it. Paused updates don't count. If either fighter has left, both
    // lose, and the check below ends the task in this same update.
    if (struggle->frames++ >= kFirstFrames && !bothStruggle(struggle))
        EftStruggle_End(-1);
    if (!(struggle->flags & kEftAlive)) {
        BtlTask_SetDead(task);
        return;
    }
    // Comes before placePoint, so the spark gets the point of the previous update.
    EftClashSpark_SetPos(struggle->spark, &struggle->point);
    placePoint(struggle);
    for (const StruggleSide &side : struggle->sides)
        holdHead(struggle, side);
}

static void term(BtlTask *task)
{
    EftClashSpark_Stop(struggleOf(task)->spark);
}

static const BtlTaskClass gEftStruggleClass = {update, init, term, nullptr, BtlTask_SetDead, nullptr};

static void initManager(BtlTask *task, void *)
{
    gEftStruggle = EftKind_New<StruggleMgr>();
    // Until a first struggle both powers are 1, which gives the cameras usable distances.
    gEftStruggle->sides[0] = {0, 1.0_r};
    gEftStruggle->sides[1] = {1, 1.0_r};
    gEftStruggle->struggles = BtlTask_CreateChildList(task, 1, sizeof(Struggle));
}

static void termManager(BtlTask *)
{
    gEftStruggle = nullptr;
}

const BtlTaskClass gEftStruggleMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static StruggleSide makeSide(const EftHitRec *beam)
{
    const EftShotParam &parameters = *beam->technique->parameters;
    StruggleSide side{beam->origin, beam->velocity, beam->owner, parameters.lastScale, parameters.size, beam->task};
    side.origin.w = 1.0_r;
    return side;
}

// How far along the way between the fighters the beams have met.
static Real getMeeting(const EftHitRec *first, const EftHitRec *second)
{
    const Real way = Vec3_Dist(&first->origin, &second->origin);
    // Measured from the first beam's origin: with 100 units between the fighters and a head 30
    // along, the result is 0.3. Origins that nearly coincide count as met halfway, which avoids a
    // division by zero.
    return way > 0.001_r ? Vec3_Dist(&first->position, &first->origin) / way : 0.5_r;
}

Real EftStruggle_Start(const EftHitRec *first, const EftHitRec *second)
{
    if (!gEftStruggle)
        return 0.0_r;
    // A fixed order gives the balance the same direction whichever record the caller names first.
    // The returned fraction therefore also counts from the lower owner.
    if (second->owner < first->owner)
        std::swap(first, second);
    StruggleSide sides[] = {makeSide(first), makeSide(second)};
    BtlTaskList_AddTail(gEftStruggle->struggles, &gEftStruggleClass, sides);
    return getMeeting(first, second);
}

i32 EftStruggle_IsActive()
{
    // Stays 1 after EftStruggle_End until the dead task has left the list.
    return gEftStruggle && gEftStruggle->struggles->head;
}

static void lose(i32 fighter)
{
    EftTechEvt_RequestExpire(fighter);
    BtlScene_ResetFighter(fighter);
}

void EftStruggle_End(i32 winner)
{
    if (!EftStruggle_IsActive())
        return;
    Struggle *struggle = struggleOf(gEftStruggle->struggles->head);
    if (!(struggle->flags & kEftAlive))
        return;
    // Cleared before anyone loses, so a second call, even one from within lose, stops at the test
    // above. A winner of -1 matches no side, so both lose.
    struggle->flags &= ~kEftAlive;
    for (const StruggleSide &side : struggle->sides)
        if (side.fighter != winner)
            lose(side.fighter);
}

Real EftStruggle_GetCamDist(i32 fighter, i32 isNear)
{
    if (!gEftStruggle || isNear)
        return 0.0_r;
    // Used for a fighter who is on neither side.
    Real power = 1.0_r;
    for (const auto &side : gEftStruggle->sides)
        if (side.fighter == fighter)
            power = side.power;
    // Power counts from 0.5 up: at scale 1, a power of 2 gives 30 units and one of 0.2 gives 22.5.
    return BtlScene_GetCharScale(fighter) * (5.0_r * std::max(power, 0.5_r) + 20.0_r);
}

Real EftStruggle_GetMidDist()
{
    if (!gEftStruggle)
        return 0.0_r;
    // The stronger beam decides: powers 1 and 1.5 give 70.
    return 40.0_r + std::max(gEftStruggle->sides[0].power, gEftStruggle->sides[1].power) * 20.0_r;
}
