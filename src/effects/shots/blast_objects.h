// The single balls of volleys, cages and techniques. Each looks like some records of its shot's emitter set.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"

struct BtlTask;
struct EftEmitBind;
struct EftEmitNodes;
struct EftShotSlot;

struct BlastObjReq {
    EftShotSlot *slot;
    EftEmitBind *bind;
    const EftEmitNodes *nodes;
    Vec4 position, direction;
    i32 phase; // EftEmitPhase of the records that it takes
    i32 node;  // EftEmitRec::node of the same; those that ride on the shot belong to every ball
    Real life; // seconds; 0 or less for no limit
    Real size;
    Real speed; // each frame
    u8 *model;  // out of the shot's pack; null for none
};

// The moments at which shots fire balls, and which records these take.
struct BlastMoment {
    u32 event;
    i32 phase, node;
};
const BlastMoment *EftBlastObj_FindMoment(i32 actor); // of this frame; null for none

BtlTask *EftBlastObj_Create(const BlastObjReq *request); // null when too many fly

// All of these leave a ball alone that has ended.
i32 EftBlastObj_IsAlive(const BtlTask *ball);
void EftBlastObj_Stop(BtlTask *ball);
void EftBlastObj_SetSel(BtlTask *ball, i32 index, i32 phase, i32 node);  // more records
void EftBlastObj_SetTarget(BtlTask *ball, i32 on, const Vec4 *position); // it is put there in each frame
void EftBlastObj_SetPrevPos(BtlTask *ball, const Vec4 *position);
void EftBlastObj_SetDir(BtlTask *ball, const Vec4 *direction);
void EftBlastObj_SetFrozen(BtlTask *ball, i32 on);
void EftBlastObj_SetNoHit(BtlTask *ball, i32 on);
void EftBlastObj_SetHeld(BtlTask *ball, i32 on); // it hits no fighters
void EftBlastObj_SetModelAnim(BtlTask *ball, i32 on);
void EftBlastObj_MarkLast(BtlTask *ball); // of its volley
void EftBlastObj_SetDelay(BtlTask *ball, Real frames);

// Shots keep their balls as `task` in records of their own. Forgets those that have ended; whether any is left.
template <class Balls>
bool EftBlastObj_ForgetEnded(Balls &balls)
{
    bool isAnyLeft = false;
    for (auto &ball : balls) {
        if (!EftBlastObj_IsAlive(ball.task))
            ball.task = nullptr;
        isAnyLeft |= ball.task != nullptr;
    }
    return isAnyLeft;
}
