// The tasks under which a battle's effects live; the battle scene creates them.
#pragma once

#include "sys/tasks/task.h"

extern const BtlTaskClass gEftLayer3Class;     // impacts, particles, dust
extern const BtlTaskClass gEftShotMgrClass;    // shots of skills and techniques
extern const BtlTaskClass gEftCharRootClass;   // what belongs to a fighter
extern const BtlTaskClass gEftStageClass;      // what belongs to the stage
extern const BtlTaskClass gEftBurstLayerClass; // the burst that changes the stage
