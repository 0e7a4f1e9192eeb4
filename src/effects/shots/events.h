// Technique events: the moments of a skill or technique at which its shot has to act. The fighter's motions mark them;
// skills may give frame numbers instead.
#pragma once

#include "platform/types.h"
#include "sys/tasks/task.h"

struct EftShotSlot;

enum EftTechEvent : u32 {
    kEventStart = 0x2,
    kEventFire = 0x4,
    kEventEnd = 0x8,
    kEventCue1 = 0x10,
    kEventCue2 = 0x20,
    kEventCue3 = 0x40,
    kEventCue4 = 0x80,
    kEventCue5 = 0x100,
    kEventCue6 = 0x200,
    kEventCancel = 0x400,
};

extern const BtlTaskClass gEftTechEvtClass; // before all shots

// Watches a shot's fighter. The charge lasts at least `lead` frames from the start event on, the shot `frames` from the
// fire event on. Null when too many shots run.
BtlTask *EftTechEvt_Start(EftShotSlot *slot, i32 lead, i32 frames);

// Those of this frame. A rush technique has them for his opponent, too.
u32 EftTechEvt_GetEvents(i32 actor);
i32 EftTechEvt_IsWatched(i32 actor); // more of them may come

void EftTechEvt_RequestStop(i32 actor);    // time stands still for his shot
void EftTechEvt_RequestRestart(i32 actor); // its time begins again
void EftTechEvt_RequestExpire(i32 actor);  // its time is over
