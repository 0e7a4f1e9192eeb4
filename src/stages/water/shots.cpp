// Shots and beams that meet the surface.
#include "battle/sound_requests.h"
#include "battle/work.h"
#include "core/math/library.h"
#include "effects/hits/passes.h"
#include "effects/random.h"
#include "effects/water_view.h"
#include "stages/stage.h"
#include "stages/water/reactions.h"
#include "stages/water/water.h"
#include "sys/math/vector.h"

#include <algorithm>

// Two ends of the path to test against the surface: where the shot is and where it came from.
struct Way {
    Vec4 now, before;
};

// Of a shot that hit a fighter, what lies before the contact; that counts once.
static Way getWay(const EftHitRec *record)
{
    BtlTask *task = record->task;
    if (!(task->tag & kContactFighter))
        return {record->position, record->previousPosition};
    // EftWater_UpdateBlast() turns away tasks with this flag, so later frames of the shot are
    // skipped, whether or not this way meets the water.
    task->tag |= kContactWater;
    Way way = {task->position, {}};
    Vec4 back;
    // Points back along the flight, so `before` lies `backDist` behind the contact.
    Vec3_Sub(&back, &record->previousPosition, &record->position);
    Vec3_Normalize(&back, &back);
    Vec3_ScaleAdd(&way.before, &back, &way.now, record->backDist);
    return way;
}

// These beams sweep through the water, and would splash in every frame.
static bool isPausing(const EftHitRec *record)
{
    // Reads the parameters without a null test; cross() makes that test first.
    const u8 kind = EftHit_GetParameters(record)->attackKind;
    if (kind != 3 && kind != 4)
        return false;
    i32 *pause = &gEftDust->beamPauses[record->owner != 0];
    // Falls once for each crossing that is asked about, not once a frame by itself. A value of 4
    // swallows the next four crossings, unless the task's update clears it when the technique is
    // over.
    if (*pause > 0) {
        --*pause;
        return true;
    }
    *pause = EftRec_GetDefClass(record);
    return false;
}

static void cross(const EftHitRec *record, const Way &way, Real depth, Real strength, bool dives)
{
    constexpr i32 kDives = 60, kEmerges = 61;

    Vec4 place;
    EftUtil_ClipSegToWater(&place, &way.now, &way.before);
    if (!record->isTechnique) {
        EftWater_AddSplashFor(record->owner, &place, kSplashOfShot, strength);
        BtlCharSnd_RequestAt(&place, kSoundCommon, dives ? kDives : kEmerges, 200.0_r, 1500.0_r);
    } else if (EftHit_GetParameters(record) && !isPausing(record)) {
        EftWater_AddSplashFor(record->owner, &place, kSplashOfBeam, depth);
    }
}

// With the level at 0, heights between -6 and 12 count, as y grows downwards. On the one stage the
// upper limit is the surface itself.
static bool isSkimming(Real height, Real level)
{
    constexpr i32 kStageWithoutSprayAbove = 10;
    constexpr Real kAbove = 6.0_r, kBelow = 12.0_r;

    const Real top = BtlStage_GetId() == kStageWithoutSprayAbove ? level : level - kAbove;
    return height > top && height < level + kBelow;
}

void EftWater_UpdateBlast(const EftHitRec *record)
{
    constexpr i32 kStageWithLowWater = 12;
    constexpr Real kLower = 5.0_r, kDeepest = 20.0_r;

    if (!gEftDust || gBattleWork.flags & BattleWork::kPaused || record->flags & EftHitRec::kEndsShot || !record->task ||
        record->task->tag & (kContactStage | kContactWater))
        return;
    const Real level = EftWater_GetLevel() + (BtlStage_GetId() == kStageWithLowWater ? kLower : 0.0_r);
    const Way way = getWay(record);
    const Real now = way.now.y, before = way.before.y;
    const Real depth = std::min(Port_fabsf(now - before), kDeepest);
    // Only vertical movement counts, up to 20. A radius of 5 at full depth with a fraction of 0.5
    // gives 16.
    const Real strength = EftHit_GetRadius(record) / 5.0_r * (0.8_r * depth + (EftRand_Fraction() * 3.0_r - 1.5_r));
    // Larger y is deeper. Both tests include the level itself, and a way that lies exactly on it
    // counts as a dive.
    const bool dives = now >= level && before <= level;
    if (dives || (now <= level && before >= level))
        cross(record, way, depth, strength, dives);
    else if (record->isTechnique && isSkimming(now, level))
        EftWater_AddBlastTrail(record->owner, record);
}
