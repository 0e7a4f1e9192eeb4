// What fighters who were hit do alike, until they stand again.
//
// Most motions exist twice: for one who was hit from the front and flies backwards, and for one who was hit from behind
// and falls on his face. BtlAct_IsAirMotion tells which it is.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

i32 BtlReact_NextVariant(BtlChar *fighter, i32 variants); // in turn, so that hits don't look alike
void BtlReact_SetFlags(BtlChar *fighter);
i32 BtlReact_PickDownAnim(const BtlChar *fighter);
void BtlReact_UpdateMashRate(BtlChar *fighter, Real *rate, bool isWeighted); // mashing shortens the motion

// He is knocked out and another member waits. With a counter only after a second.
i32 BtlReact_TickMemberChange(const BtlChar *fighter, i32 *frames);

void BtlReact_Decide(BtlChar *fighter, u32 allowed); // one of BtlMainDecision, at once
i32 BtlReact_GetFlightDirection(const BtlChar *fighter);
bool BtlReact_MayRecover(const BtlChar *fighter);     // by his input, in the air
bool BtlReact_WantsToRecover(const BtlChar *fighter); // and he holds a direction
i32 BtlReact_FreeOr(const BtlChar *fighter, i32 action, i32 otherwise);
bool BtlReact_CameFromThrow(const BtlChar *fighter);

// With little health he must mash before he may get up.
bool BtlReact_IsWeak(const BtlChar *fighter);
bool BtlReact_MayGetUp(const BtlChar *fighter);
void BtlReact_Mash(BtlChar *fighter);
