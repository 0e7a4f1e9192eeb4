// Clashes: contests between two fighters that the one wins who presses more or answers better. Beams struggle, dashes
// end in blows, and fighters who vanish into each other strike along the stage's paths.
//
// In a tag-team battle one pair may struggle with beams, and any number may exchange blows.
#pragma once

#include "battle/fighter/record.h"

// Of the cuts that show them.
constexpr u32 kClashCut = BtlCamCut::kSnapsAtStart | BtlCamCut::kSnapsAtEnd | BtlCamCut::kPriority;

constexpr i32 kBlowCut = 6, kBlowVoice = 24; // of each who strikes

// States of BtlClashWork in which beams struggle.
constexpr i32 kClashBeams = 1, kClashLastBeams = 5;

void BtlClash_Update();

void TagClash_Reset();
BtlExchange *TagClash_GetExchange(i32 actor);
i32 TagClash_ExchangeSide(i32 actor); // 1: the other of the two

// Return 0 when the two may not clash now.
i32 TagClash_BeginBeam(i32 objectId, i32 otherObjectId);
i32 TagClash_BeginVanish(i32 a, i32 b);

// Pieces of the above. States are those of BtlClashWork; 0 is the end.
i32 BtlClash_UpdateBeams(i32 state, BtlChar *first, BtlChar *second);
i32 BtlClash_UpdateExchange(i32 state, BtlExchange *exchange, BtlChar *first, BtlChar *second);
void BtlClash_EndBlows(BtlChar *winner, BtlChar *loser);
void BtlClash_LeaveBlows(BtlChar *fighter); // when the other has gone
void BtlClash_LeaveStruggle(BtlChar *fighter);
void TagClash_Update();
void TagClash_UpdateExchanges();

bool BtlClash_IsVanishing(const BtlChar *fighter); // on the way into an exchange, or in one
bool BtlClash_Struggles(const BtlChar *fighter);
bool BtlClash_ExchangesBlows(const BtlChar *fighter);
bool BtlClash_SecondWinsBlows(const BtlChar *first, const BtlChar *second);
