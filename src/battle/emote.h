// Emotes: poses that players strike while they fight.
#pragma once

#include "core/real.h"
#include "sys/types.h"

// The emote that a fighter plays, 0 for none, and how far it has come.
i32 BtlEmote_Pose(i32 fighter, Real *time);
