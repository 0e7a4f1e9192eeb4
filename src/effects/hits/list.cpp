/*
 * Holds the hit records of a frame and the memory for their shapes. A shot fills a record, gives
 * it shapes from the arena and passes it to EftHit_Add, which completes it from its technique or
 * blast and copies it into the list. List and arena are emptied together, because the records
 * point into the arena. EftHit_Init must run before anything else here touches them.
 */
#include "effects/hits.h"

#include "battle/scene.h"
#include "effects/detection.h"
#include "effects/hits/passes.h"
#include "effects/ki_request.h"
#include "effects/kind.h"

#include <new>

// The shapes of a frame's records.
struct EftHitArena {
    static constexpr u32 kSize = 6144;
    // Both sizes are multiples of 16, so each shape starts on the alignment of the bytes.
    static constexpr u32 kSphere = 32, kCapsule = 48;

    u32 used;
    alignas(16) u8 bytes[kSize];
};

static Ref<EftHitList> gEftHitList;
static Ref<EftHitArena> gEftHitArena;

EftHitList *EftHit_GetList()
{
    return gEftHitList;
}

void EftHit_Init()
{
    EftDet_TagImpactReset();
    gEftHitList = EftKind_New<EftHitList>();
    gEftHitArena = EftKind_New<EftHitArena>();
}

void EftHit_Term()
{
    EftDet_TagImpactReset();
    gEftHitList = nullptr;
    gEftHitArena = nullptr;
}

static void empty()
{
    gEftHitList->count = 0;
    gEftHitArena->used = 0;
}

void EftHit_Clear()
{
    EftDet_TagImpactReset();
    empty();
}

// While time stands still, everybody may still read the records of the last frame.
void EftHit_BeginFrame()
{
    if (!BtlScene_IsTimeStopped())
        empty();
}

// Shots that fly on while the stage is exchanged take shapes in frames that don't empty the arena.
template <class Shape>
static Shape *allocShape(u32 size)
{
    EftHitArena *arena = gEftHitArena;
    // A full arena starts over at its first byte and reuses the place of the oldest shapes. It
    // holds 192 spheres, enough for 96 sphere records with two each.
    if (arena->used + size > EftHitArena::kSize)
        arena->used = 0;
    u8 *place = arena->bytes + arena->used;
    arena->used += size;
    return new (place) Shape;
}

ColSphere *EftHitArena_AllocSphere()
{
    return allocShape<ColSphere>(EftHitArena::kSphere);
}

ColCapsule *EftHitArena_AllocBox()
{
    return allocShape<ColCapsule>(EftHitArena::kCapsule);
}

static EftHitRec *nextPlace()
{
    // A full list starts over as well: the count returns to 0 and the passes no longer visit the
    // earlier records.
    if (gEftHitList->count >= EftHitList::kMost)
        gEftHitList->count = 0;
    return &gEftHitList->records[gEftHitList->count];
}

// Hands out the next place without counting it. Until EftHit_Add counts the record, another call
// returns and resets the same place.
EftHitRec *EftHit_GetNew()
{
    EftHitRec *record = nextPlace();
    *record = {};
    record->scale = 1.0_r;
    return record;
}

static void setShapes(EftHitRec *record, i32 type, void *now, void *before)
{
    record->shapeType = type;
    record->shapeNow = now;
    record->shapeBefore = before;
}

void EftHit_SetShapeSpheres(EftHitRec *record, ColSphere *now, ColSphere *before)
{
    setShapes(record, EftHitRec::kSpheres, now, before);
}

void EftHit_SetShapeBoxes(EftHitRec *record, ColCapsule *now, ColCapsule *before)
{
    setShapes(record, EftHitRec::kCapsules, now, before);
}

static constexpr Real kBlastScale = 0.1_r;

static void fillFromTechnique(EftHitRec *record)
{
    const EftShotReq &request = record->technique->request;
    const EftShotParam &parameters = *record->technique->parameters;
    record->owner = request.actor;
    record->zone = request.zone;
    record->backDist = parameters.speed;
    record->hitKind = parameters.hitKind;
    record->strength = parameters.power;
    record->isTechnique = 1;
    record->noAbsorb = (parameters.flags & EftShotParam::kNoAbsorb) != 0;
    // The scale thins the shot for the stage test only in getWay of the stage pass; a record with
    // both a technique and a blast takes the blast's scale.
    record->scale = record->blast ? kBlastScale : parameters.hitScale;
    if (parameters.attackKind == EftShotParam::kRush)
        record->flags |= EftHitRec::kEndsShot;
    // Runs again whenever the shot adds its record, so a fighter contact from an earlier frame is
    // dropped and the result follows from the new tests. kContactRepeats is what EftHit_IsMultiHit
    // looks for.
    if (parameters.extraHits > 0 && record->task)
        record->task->tag = (record->task->tag & ~u32{kContactFighter}) | kContactRepeats;
}

static void fillFromBlast(EftHitRec *record)
{
    const EftKiReq &blast = *record->blast;
    record->owner = blast.owner;
    record->zone = blast.zone;
    record->backDist = blast.speed;
    record->hitKind = blast.hitKind;
    record->strength = blast.strength;
    record->isTechnique = 0;
    record->noAbsorb = 0;
    record->scale = kBlastScale;
}

void EftHit_Add(EftHitRec *record)
{
    // The list still holds the last frame's records while time is stopped, so adding would enter
    // the same shots twice.
    if (BtlScene_IsTimeStopped())
        return;
    // The technique wins when a record has both.
    if (record->technique)
        fillFromTechnique(record);
    else if (record->blast)
        fillFromBlast(record);
    record->incoming = 0;
    *nextPlace() = *record;
    gEftHitList->count++;
}

void EftHit_AddSpheres(EftHitRec *record, Real radius)
{
    ColSphere *now = EftHitArena_AllocSphere(), *before = EftHitArena_AllocSphere();
    ColSphere_Set(now, &record->position, radius);
    ColSphere_Set(before, &record->previousPosition, radius);
    EftHit_SetShapeSpheres(record, now, before);
    EftHit_Add(record);
}
