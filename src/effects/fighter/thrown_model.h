// Models that fighters throw instead of ki blasts: they fall, and turn over as they fly.
#pragma once

#include "effects/ki_request.h"
#include "effects/kind.h"
#include "effects/textures.h"
#include "objects/resources.h"

struct ThrownMgr {
    Ref<u8> model;
    EftTexSet<4> textures; // of its pieces
};

struct ThrownModel {
    // Of flags, besides kEftAlive.
    static constexpr u32 kMoved = 1 << 1;
    static constexpr u32 kShown = 1 << 2, kHits = 1 << 3;
    static constexpr u32 kFirstOwn = 1 << 4; // from here on the kinds have bits of their own

    EftKiReq request;
    Vec4 origin, position, previousPosition, velocity;
    BtlResFiles files;
    u32 flags;
    i32 object; // negative when there are too many: then it dies at once
    Real gravity;
    Real radius;
    Real spin;     // angle
    Real spinRate; // degrees a frame
    i32 age;
};

// Managers; the pack is entry `entry` of the fighter's effects.
ThrownMgr *EftThrownMgr_Init(BtlTask *task, const u8 *pack, u32 size);
ThrownMgr *EftThrownMgr_Get(const BtlTask *manager);

void EftThrown_Setup(BtlTask *task, const EftKiReq *request);

template <class Thrown>
Thrown *EftThrown_Init(BtlTask *task, const EftKiReq *request)
{
    Thrown *thrown = EftKind_Begin<Thrown>(task);
    EftThrown_Setup(task, request);
    return thrown;
}

void EftThrown_Fly(ThrownModel *thrown);
void EftThrown_Spin(ThrownModel *thrown);
void EftThrown_AddHit(BtlTask *task, u32 flags); // EftHitRec
void EftThrown_Show(const ThrownModel *thrown);
void EftThrown_Place(const ThrownModel *thrown, Real scale, Real sinks);
void EftThrown_Term(BtlTask *task);
