// The tasks that manage a kind of effects each, in the order in which the effect layer creates and updates them.
#pragma once

#include "sys/tasks/task.h"

// Names the manager classes so that the effect layer can list them without knowing their kinds.
// The order here is that of kManagers in layers.cpp, which creates them. A new kind needs its
// place there and an entry in gEftLayer3Classes, whose sizes are compared when compiling.
extern const BtlTaskClass gEftGndDustMgrClass;
extern const BtlTaskClass gEftAuraMgrClass;
extern const BtlTaskClass gEftBoltMgrClass;
extern const BtlTaskClass gEftGlowMgrClass;
extern const BtlTaskClass gEftSpdLineMgrClass;
extern const BtlTaskClass gEftShotFxClass;
extern const BtlTaskClass gEftBladeMgrClass;
extern const BtlTaskClass gEftStruggleMgrClass;
extern const BtlTaskClass gEftDiscMgrClass;
extern const BtlTaskClass gEftOrbTailMgrClass;
extern const BtlTaskClass gEftStreakMgrClass;
extern const BtlTaskClass gEftCharSlotMgrClass;
extern const BtlTaskClass gEftTransformMgrClass;
// Index 13 in kManagers, counted from 0. If its entry isn't marked as created, gEftImpact stays
// null and the functions that spawn impacts do nothing.
extern const BtlTaskClass gEftImpactMgrClass;
extern const BtlTaskClass gEftBodyFxMgrClass;
extern const BtlTaskClass gEftBlastObjMgrClass;
extern const BtlTaskClass gEftClashSparkMgrClass;
extern const BtlTaskClass gEftRaysMgrClass;
extern const BtlTaskClass gEftAnimPartMgrClass;
extern const BtlTaskClass gEftRibbonMgrClass;
extern const BtlTaskClass gEftPtclMgrClass;
extern const BtlTaskClass gEftChainMgrClass;
extern const BtlTaskClass gEftQuadMgrClass;
extern const BtlTaskClass gEftRingMgrClass;
extern const BtlTaskClass gEftLinkMgrClass;
extern const BtlTaskClass gEftBillMgrClass;
extern const BtlTaskClass gEftZapMgrClass;
extern const BtlTaskClass gEftRayMgrClass;
extern const BtlTaskClass gEftBlindClass;
extern const BtlTaskClass gEftFlashMgrClass;
extern const BtlTaskClass gEftDelaySeMgrClass;
