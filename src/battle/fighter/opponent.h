// What a fighter knows of his target.
#pragma once

#include "core/math/types.h"

struct BtlChar;
struct BtlObj;

BtlChar *BtlOpp_Get(const BtlChar *fighter);  // the target
i32 BtlOpp_GetPlayer(const BtlChar *fighter); // the target's place in the table
i32 BtlOpp_GetObjId(const BtlChar *fighter);
BtlObj *BtlOpp_GetObj(const BtlChar *fighter);

// Where he is, as of the latest snapshot; the second pair takes that of a slot.
void BtlOpp_GetTargetPos(const BtlChar *fighter, Vec4 *out);
void BtlOpp_GetTargetRot(const BtlChar *fighter, Vec4 *out);
void BtlOpp_GetSnapPos(const BtlChar *fighter, Vec4 *out, i32 slot);
void BtlOpp_GetSnapRot(const BtlChar *fighter, Vec4 *out, i32 slot);
Real BtlOpp_GetTargetYaw(const BtlChar *fighter);
void BtlOpp_GetLastMove(const BtlChar *fighter, Vec4 *out);   // his velocity
void BtlOpp_GetVelocity(const BtlChar *fighter, Vec4 *out);   // his movement in this frame
void BtlOpp_GetHeadOffset(const BtlChar *fighter, Vec4 *out); // from his position to his head
void BtlOpp_GetBodyPos(const BtlChar *fighter, Vec4 *out);
void BtlOpp_GetNodePos(const BtlChar *fighter, i32 node, Vec4 *out);

// From the fighter to his target.
void BtlOpp_GetDelta(const BtlChar *fighter, Vec4 *out);
Real BtlOpp_GetDistance(const BtlChar *fighter);
Real BtlOpp_GetDistanceXZ(const BtlChar *fighter);
Real BtlOpp_GetGapXZ(const BtlChar *fighter); // between their bodies
Real BtlOpp_GetYaw(const BtlChar *fighter);
Real BtlOpp_GetYawFromFacing(const BtlChar *fighter);
Real BtlOpp_GetYawFromItsFacing(const BtlChar *fighter);
Real BtlOpp_GetPitch(const BtlChar *fighter);
Real BtlOpp_GetPitchAdjusted(const BtlChar *fighter); // between the middles of their bodies
Real BtlOpp_GetClosingTime(const BtlChar *fighter);   // frames until they meet; 10000000 for never

// His body.
Real BtlOpp_GetRadius(const BtlChar *fighter);
Real BtlOpp_GetHeight(const BtlChar *fighter);
Real BtlOpp_GetCenterHeight(const BtlChar *fighter);
Real BtlOpp_GetSecondHeight(const BtlChar *fighter);
Real BtlOpp_GetHalfHeightDiff(const BtlChar *fighter);

// His character and state.
i32 BtlOpp_GetBodyType(const BtlChar *fighter);
u32 BtlOpp_GetTraits(const BtlChar *fighter);
Real BtlOpp_GetGuardBreakScale(const BtlChar *fighter);
i32 BtlOpp_HasAbility(const BtlChar *fighter, i32 ability);
i32 BtlOpp_GetBlowClashCount(const BtlChar *fighter);
i32 BtlOpp_GetEvadeCount(const BtlChar *fighter);

// The same for both, whoever is updated first.
i32 BtlOpp_GetSeenAction(const BtlChar *fighter);
i32 BtlOpp_GetSeenFrame(const BtlChar *fighter); // frames of the action

// Copies the target's situation into the fighter's flags 172 to 185.
void BtlOpp_MirrorFlags(BtlChar *fighter);
