// The shot manager: a layer of the battle scene with a task for each fighter. Under that lie a group for each of his
// slots and, under the groups, the shots that fly.
#pragma once

#include "effects/shots/slot.h"
#include "platform/types.h"

struct BtlTask;
struct BtlTaskList;

struct EftShotChar {
    EftShotSlot slots[EftShotSlot::kSlots];
    EftShotParam parameters[EftShotSlot::kSlots];
    Ref<BtlTaskList> groups;
    Ref<BtlTask> task; // null while his character is exchanged
    i32 currentSlot;   // of the last shot; -1 once he is in no skill or technique
};

struct EftShotMgr {
    Ref<BtlTaskList> tasks;
    Ref<EftShotChar> fighters;
    i32 fighterCount;
};

extern Ref<EftShotMgr> gEftShot; // null outside battles

EftShotSlot *EftShot_GetSlot(i32 fighter, i32 slot); // null for numbers that there aren't
i32 EftShot_GetCurSlot(i32 fighter);

// The fighter's arena, for all that his shots allocate.
void EftShot_SetCharPool(i32 fighter);

// For the effects of one fighter: resets of the battle scene find them by it.
void EftShot_TagTask(BtlTask *task, i32 actor);

// Seconds to whole frames.
i32 EftShot_GetFrames(Real seconds);

void EftShot_BuildParam(i32 fighter, i32 slot, EftShotParam *out, i32 isEmpty);

void EftShot_PlayFireSound(const EftShotSlot *slot); // of skills: call it in every frame

// KLX_VFX_TRACE: tells of each shot's start, events and end.
bool EftShot_IsTraced();
