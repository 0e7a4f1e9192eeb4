// The stream players.
#pragma once

#include "sys/types.h"

struct AdxPlayer;

void ADXT_Init();
AdxPlayer *ADXT_Create(i32 maxChannels, void *work, i32 workSize);
void ADXT_SetReloadSct(AdxPlayer *player, i32 sectors);
void ADXT_SetSvrFreq(AdxPlayer *player, i32 frequency);
void ADXT_StartAfs(AdxPlayer *player, i32 partition, i32 index);

// Counts down the pending starts of online play, once a vertical blank.
void Port_AdxTick();

// Reapplies the volume settings to every playing stream.
void Port_AudioRefresh();
