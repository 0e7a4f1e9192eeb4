// What shots and blasts can hit in this frame: a record for each of them, made anew in every frame.
//
// Shots register in their update:
//     EftHitRec *hit = EftHit_GetNew();
//     ...                                       // origin to velocity, flags, task, technique or blast
//     ColSphere *now = EftHitArena_AllocSphere(), *before = EftHitArena_AllocSphere();
//     ColSphere_Set(now, &position, radius);
//     ColSphere_Set(before, &previousPosition, radius);
//     EftHit_SetShapeSpheres(hit, now, before);
//     EftHit_Add(hit);
// and read task->result in their post-update. The tests run in between (effects/detection.h).
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/collision/shapes.h"

struct BtlTask;
struct EftKiReq;
struct EftShotSlot;

// Bits of the task's tag. The tests set most of them, the shot itself the last one.
enum EftContact : u32 {
    kContactFighter = 0x1,
    kContactGuard = 0x2,
    kContactStage = 0x4,
    kContactClash = 0x8,    // it lost against another shot
    kContactOutside = 0x10, // it left the arena
    kContactAbsorbed = 0x20,
    kContactDeflected = 0x40,
    kContactReflected = 0x80,
    kContactStruggle = 0x100,
    kContactShown = 0x200, // by an impact
    kContactWater = 0x400,
    kContactRepeats = 0x4000, // it can hit more than once
    kContactStep = 0x8000,    // one of several hits, or the time between them
    kContactGoesOn = 0x10000,
    kContactFades = 0x20000,

    kContactStops = 0x3F, // any of these ends a ki blast
    kContactTurned = kContactDeflected | kContactReflected,
};

// What a shot reads of its task after the tests.
enum EftHitResult : i32 {
    kHitNothing,
    kHitRepeats,
    kHitSkillHeld, // a skill's shot that struggles
    kHitStruggles,
    kHitStopped, // by a fighter or another shot
    kHitEnded,
};
constexpr i32 kHitHolds = 1; // bit of those that hold the shot where it has met something

// What the tests of a frame find out.
struct EftHitDetection {
    static constexpr i32 kSpheres = 0, kCapsules = 1;
    static constexpr u32 kStage = 0x1, kFighter = 0x2, kClash = 0x4;

    i32 shapeType;
    Real scale; // of the radius, against the stage
    Real backDist;
    Ref<void> shapeNow, shapeBefore; // spheres: now and before; capsules: from the origin to the head now, and before
    Vec4 contactPos;                 // of the shape's centre
    Vec4 impactPos;
    ColTri stageTri;
    i32 zone;
    ColBox bounds;
    Vec4 motionVec, dir;
    Real fighterDist, stageDist;
    u32 detFlags;
};

struct EftHitRec : EftHitDetection {
    // Of flags. The shot sets them, except kLast.
    static constexpr u32 kChangesStage = 0x02;
    static constexpr u32 kEndsShot = 0x08;
    static constexpr u32 kLast = 0x10; // this hit is the last one
    static constexpr u32 kAlwaysMeetsStage = 0x20, kNeverMeetsStage = 0x40, kNeverMeetsFighters = 0x80;
    static constexpr u32 kRaisesDust = 0x400; // instead of an impact
    static constexpr u32 kNeverLast = 0x800;

    i32 owner; // object of the fighter
    i32 hitKind;
    i32 strength;
    i32 isTechnique;
    Vec4 origin, position, previousPosition, velocity;
    u32 flags;
    i32 noAbsorb;
    Ref<BtlTask> task;          // without one it takes part in nothing
    Ref<EftShotSlot> technique; // null for a ki blast
    Ref<EftKiReq> blast;        // null for a technique
    i32 incoming;               // its target has seen it
};

struct EftHitList {
    static constexpr i32 kMost = 64;

    EftHitRec records[kMost];
    i32 count;
};

EftHitList *EftHit_GetList(); // null outside battles
void EftHit_Init();
void EftHit_Term();
void EftHit_Clear();

// The place for the next record, cleared. It counts once it is added; until then the next call returns it again.
EftHitRec *EftHit_GetNew();
void EftHit_Add(EftHitRec *record);

// Shapes last for a frame.
ColSphere *EftHitArena_AllocSphere();
ColCapsule *EftHitArena_AllocBox();
void EftHit_SetShapeSpheres(EftHitRec *record, ColSphere *now, ColSphere *before);
// The usual end: spheres at the record's position and the previous one, and EftHit_Add.
void EftHit_AddSpheres(EftHitRec *record, Real radius);
void EftHit_SetShapeBoxes(EftHitRec *record, ColCapsule *now, ColCapsule *before);
Real EftHit_GetRadius(const EftHitRec *record); // where it is now

// What a record's effect is like, and what it has done. 0 for what it lacks.
u32 EftHit_GetTaskFlags(i32 record); // EftContact
void EftHit_SetTaskFlag(i32 record, u32 bits, const Vec4 *point);
i32 EftHit_IsMultiHit(const EftHitRec *record);  // it may hit more than once
i32 EftHit_GetHitCount(const EftHitRec *record); // how often it has
i32 EftHit_GetMaxHits(const EftHitRec *record);  // after the first
i32 EftHit_GoesOn(const EftHitRec *record);
i32 EftHit_ChangesStage(const EftHitRec *record);
i32 EftHit_IsRushHit(const EftHitRec *record);   // of a rush technique
i32 EftRec_GetDefClass(const EftHitRec *record); // of what it does to water

// In a frame's order.
void EftHit_BeginFrame();
void EftHit_ClampToStage();
void EftHit_UpdateResults();
void EftHit_SpawnImpacts();
