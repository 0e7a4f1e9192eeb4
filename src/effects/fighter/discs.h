// Discs of energy. They grow at a hand, are thrown, fly after the opponent and cut what they meet. Ki blasts can be
// discs (ki_blasts.h), and so can the pieces of a technique.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "effects/shots/emitters/set.h"

struct EftShotSlot;

struct DiscReq {
    enum Type : u8 { kHeld, kThrown, kPieceHeld, kFromNode, kPieceFlying };

    Ref<EftShotSlot> slot;       // of a technique's piece, else null
    Ref<const EftEmitBind> bind; // the same
    Vec4 direction;
    Vec4 position; // unless it starts at the hand
    Real size;
    Real speed;                // each frame
    Real flightTime, growTime; // seconds
    Real fadesFrom;            // fraction of the flight
    Real turnRate;             // radians a frame
    Real pitchDamping;         // turns up and down are smaller
    Real spinPhase;            // turns
    Real spinUpTime;           // seconds; negative for none
    u8 image, palette;         // textures
    u8 owner;
    Type type;
    i32 isLast;     // of its technique
    i32 isLeftHand; // that holds it
};

BtlTask *EftDisc_Create(const DiscReq *request); // null when too many fly

// All of these leave a disc alone that has ended.
i32 EftDisc_IsAlive(const BtlTask *disc);
void EftDisc_Release(BtlTask *disc, const Vec4 *direction);
void EftDisc_Kill(BtlTask *disc);
void EftDisc_Cut(BtlTask *disc); // its emitters stop at once
void EftDisc_SetSpin(BtlTask *disc, Real speed);
void EftDisc_SetScale(BtlTask *disc, Real size);
void EftDisc_SetModelTex(BtlTask *disc, EftTexSet<32> *textures, i32 image, i32 palette);
void EftDisc_SetLastHit(BtlTask *disc, i32 isLast);
