// What a battle loads from the disc while it starts and while it runs. Background jobs do it, a step a frame.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct BtlJob;
struct SList;

void BtlLoad_PushInitialJob();

// Return 0 when something else is being loaded, or when the battle is on that stage already.
i32 BtlLoad_RequestStageChange(i32 stage); // with a transition
i32 BtlLoad_RequestStageReload(i32 stage);
i32 BtlLoad_GetStageFile(i32 stage);
i32 BtlLoad_GetScriptFile(i32 script);

// Each frame: start what fighters have asked for.
void BtlLoad_PollCharaRequest();
void BtlLoad_PollObjectRequest();

void BtlLoad_Reload(); // for a restart
void BtlLoad_FreeAll();

void BtlLoad_BeginStageSwap();
void BtlLoad_EndStageSwap();

// The sound bank with the character's own effects, in the language that the player chose.
i32 TagBattle_VoiceBank(i32 character);
