// Ki blasts and beams that fly now, and what a fighter cries while he moves.
#include "actions/parameters.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/voices.h"
#include "battle/sound_requests.h"
#include "effects/hits.h"
#include "effects/ki_request.h"
#include "effects/shots/slot.h"
#include "objects/animation.h"
#include "sys/math/vector.h"

// Gives 0 for records 0, 4 and 8 and 1 for the others, so that the result can be compared with a
// kind: record 4 is of kind 0, record 5 of kind 1.
static i32 classOf(const EftHitRec &hit)
{
    const i32 record = hit.blast->record;
    return record != 0 && record != 4 && record != 8;
}

// Those of techniques that stay in place don't fly.
template <class Use>
static void forHits(Use use)
{
    const EftHitList *list = EftHit_GetList();
    // The list is tested before its count, so without a list no hit is visited.
    for (i32 i = 0; list && i < list->count; i++)
        if (!list->records[i].noAbsorb)
            use(list->records[i]);
}

i32 BtlMove_CanFireBlast(const BtlChar *fighter, i32 kind, i32 *count)
{
    i32 flying = 0;
    forHits([&](const EftHitRec &hit) {
        // isTechnique has to be tested first: the blast is read only for hits that aren't
        // techniques.
        flying += !hit.isTechnique && hit.blast->fighter == fighter->objectId && classOf(hit) == kind;
    });
    // The count is written before the kind is checked. Another kind than 0 or 1 matches no blast,
    // so it gives a count of 0 and the answer 0.
    if (count)
        *count = flying;
    if (kind != 0 && kind != 1)
        return 0;
    return flying < (kind == 0 ? BtlParam_GetMaxKiBlasts(fighter) : BtlParam_GetMaxChargedKiBlasts(fighter));
}

// Takes the way of the last step as speed per frame: a shot 30 units off that moved 2 arrives in
// 15 frames. The dot product drops shots that move away, and the least speed keeps a resting one
// from dividing by zero. The direction is tested no closer than that, so a shot that will pass
// beside him counts too.
static bool arrivesWithin(const BtlChar *fighter, const EftHitRec &hit, Real frames)
{
    Vec4 movement, way;
    Vec3_Sub(&movement, &hit.position, &hit.previousPosition);
    Vec3_Sub(&way, &fighter->pose.position, &hit.position);
    const Real speed = Vec3_Length(&movement);
    return Vec3_Dot(&way, &movement) >= 0.0_r && speed >= 0.001_r && Vec3_Length(&way) / speed <= frames;
}

// The shots of skills are none: nobody can take them in.
static bool isBeam(const EftHitRec &hit)
{
    return hit.technique->request.slot >= BtlSuperBlock::kFirstSlot;
}

i32 BtlMove_IsBlastIncoming(const BtlChar *fighter, i32 plain, i32 charged, i32 beams, Real frames)
{
    bool isIncoming = false;
    forHits([&](const EftHitRec &hit) {
        // Each hit is asked for by one of the three switches: beams for techniques, else charged
        // or plain by its class.
        const bool counts = hit.isTechnique ? beams && isBeam(hit) : classOf(hit) ? charged : plain;
        isIncoming |= counts && arrivesWithin(fighter, hit, frames);
    });
    return isIncoming;
}

i32 BtlMove_CountOwnBeams(const BtlChar *fighter)
{
    i32 count = 0;
    forHits([&](const EftHitRec &hit) { count += hit.isTechnique && hit.owner == fighter->objectId; });
    return count;
}

void BtlMove_UpdateAnimVoice(BtlChar *fighter)
{
    // The last that fits is heard.
    struct AnimSound {
        i32 flag;
        u64 event;
        i32 voice;  // -1 for none
        i32 stream; // 0 for none
    };
    using enum BtlMotionEvent::Kind;
    // Order matters, as a later voice replaces an earlier one: if both 52 and 53 fit, 53 is heard.
    constexpr AnimSound kSoundsOfEvents[] = {
        {kFlagVoiceOnEvent, kSpeaks, 14, 0},
        {kFlagFusionEvents, kSpeaks, 52, 0},
        {kFlagFusionEvents, kSpeaksAgain, 53, 0},
        {kFlagFusionEvents, kSounds << 1, 54, 0},
        {kFlagFusionEvents, kSounds << 2, -1, 36149},
        {kFlagFusionEvents + 1, kSpeaks | kSpeaksAgain, 55, 0},
        {kFlagFusionEvents + 1, kSounds << 2, -1, 36151},
        {kFlagStreamOnEvent, kSounds, -1, 36162},
        {kFlagStreamOnEvent + 1, kSounds, -1, 36161},
    };

    i32 voice = -1;
    for (const AnimSound &sound : kSoundsOfEvents) {
        if (!BtlChar_TestFlag(fighter, sound.flag) || !BtlAnim_TestAttr(fighter, sound.event))
            continue;
        // Streams start at once, so several may start in one call, while the voice waits for the
        // end of the loop.
        if (sound.stream)
            BtlCharSnd_PlayStream(fighter, sound.stream);
        else
            voice = sound.voice;
    }
    if (voice >= 0)
        BtlChar_PlayVoice(fighter, voice);
}
