// Shots that fly at a fighter, and the directions in which he sends his own, by his object's id.
#pragma once

#include "core/math/types.h"

struct EftHitRec;

enum BtlIncoming : i32 { kIncomingBlast, kIncomingBlastKind, kIncomingBeam };

// The first one that reaches him soon: its place in the hit list, or for the second kind what it is (0 a ball, 1 another
// blast, 2 one that can't be guarded). -1 for none.
i32 BtlCharApi_FindIncomingBlast(i32 objectId, i32 kind);
void BtlCharApi_MarkIncomingBlast(i32 objectId); // so that it isn't found again
i32 BtlCharApi_IsBlastPassing(i32 objectId);     // any that flies towards him

// At his target; pitches are limited, and the second form takes 45 degrees.
void BtlCharApi_CalcAimDir(i32 objectId, i32 node, const Vec4 *from, Vec4 *out, Real lowest, Real highest);
void BtlCharApi_CalcAimDir45(i32 objectId, const Vec4 *from, Vec4 *out);
void BtlCharApi_GetDeflectDir(i32 objectId, Vec4 *out);
