// The columns in which fighters vanish and appear.
#pragma once

#include "platform/types.h"

void EftShotFx_Start(i32 objectId, i32 type); // 0 to 3; 4 ends it
