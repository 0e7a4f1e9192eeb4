// The computer's players. They play with the same buttons as people do.
#pragma once

#include "ai/record.h"

struct BtlAiData;

struct BtlAiMgrBlock {
    static constexpr u32 kSightBlocked = 1, kSightBlockedByObject = 2;

    Ref<BtlAiData> data; // null: nobody plays
    // Between the fighter whose turn it is and his target.
    Real sightDistance;
    Real radiusSum;
    u32 sightFlags;
    BtlAiSide sides[2];
    i32 frame;
};

extern Ref<BtlAiMgrBlock> gBtlAi; // null outside battles

void BtlAiMgr_Init();
void BtlAiMgr_Reset();
void BtlAiMgr_Restart(); // with the battle
void BtlAiMgr_Term();
void BtlAiMgr_Update();

i32 BtlAiMgr_GetLevel(i32 actor);
void BtlAiMgr_SetType(i32 actor, i32 type);
void BtlAiMgr_SetLevel(i32 actor, i32 level);
void BtlAiMgr_ResetSide(i32 actor); // he has become somebody else
void BtlAiMgr_BuildRates(BtlAiSide *side);

i32 BtlAiMgr_GetFrame();
i32 BtlAiMgr_IsIdleState(); // the battle's course leaves it nothing to do

BtlAiSide *BtlAi_ActorWork(i32 actor);
void AiThink_ResetSide(i32 actor, i32 clear); // clear: he has no computer player
void AiThink_ReadKit(BtlAiSide *side);

// Pieces of a frame.
void BtlAi_RunSeq(BtlAiSide *side);
void BtlAi_RunInstant(BtlAiSide *side);
void BtlAi_SendInput(const BtlAiSide *side);
