// The tasks that manage a kind of stage effects each. The layer creates those that the stage has something for.
#pragma once

#include "sys/tasks/task.h"

extern const BtlTaskClass gEftStageScrollClass;
extern const BtlTaskClass gEftSurfClass;
extern const BtlTaskClass gEftWeatherMgrClass;
extern const BtlTaskClass gEftStormClass;
extern const BtlTaskClass gEftSmokeMgrClass;
extern const BtlTaskClass gEftSteamMgrClass;
extern const BtlTaskClass gEftGeyserMgrClass;
extern const BtlTaskClass gEftWaterClass;
extern const BtlTaskClass gEftBubbleClass;
extern const BtlTaskClass gEftBoundMgrClass;
