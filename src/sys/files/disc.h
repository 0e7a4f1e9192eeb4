// The disc drive, as the screens that ask for another disc see it.
#pragma once

#include "platform/types.h"

// 0 to 2: which of the three games lies in the drive; -1 none of them, -2 no disc, -3 a disc of another kind.
i32 Disc_Identify();
i32 Disc_GetDriveState();
