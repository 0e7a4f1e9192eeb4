// The columns in which fighters vanish and appear.
#pragma once

#include "platform/types.h"

// 0 vanishes, 1 appears; 2 and 3 are the same with more lines around the body and no column. Lost while two others run.
void EftShotFx_Start(i32 objectId, i32 type);
