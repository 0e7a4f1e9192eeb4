// Emotes: poses that players strike while they fight.
#pragma once

#include "core/real.h"
#include "platform/types.h"

void BtlEmote_Reset();

// Once a frame. Returns 1 while the buttons for an emote are held; they then mean nothing else.
i32 BtlEmote_Input(i32 objectId, u32 buttons, i32 idle, i32 emote);

// The emote that a fighter plays, 0 for none, and how far it has come.
i32 BtlEmote_Pose(i32 objectId, Real *time);
