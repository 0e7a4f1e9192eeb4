// The kinds of shots. Each has a class for the group of a slot, which holds what its shots share, and one for the
// shots.
#pragma once

#include "core/ref.h"
#include "sys/tasks/task.h"

extern const BtlTaskClass gEftShotNullGroupClass, gEftShotNullClass;
extern const BtlTaskClass gEftBlastMgrClass, gEftBlastClass;
extern const BtlTaskClass gEftVolleyGroupClass, gEftVolleyClass;
extern const BtlTaskClass gEftShotTechMgrClass, gEftShotTechClass;
extern const BtlTaskClass gEftSweepGroupClass, gEftSweepClass;
extern const BtlTaskClass gEftRingShotMgrClass, gEftRingShotClass;
extern const BtlTaskClass gEftMultiMgrClass, gEftMultiClass;
extern const BtlTaskClass gEftPropShotMgrClass, gEftPropShotClass;
extern const BtlTaskClass gEftFollowGroupClass, gEftFollowClass;
extern const BtlTaskClass gEftObjTechMgrClass, gEftObjTechClass;
extern const BtlTaskClass gEftRushShotMgrClass, gEftRushShotClass;

struct EftShotClasses {
    Ref<const BtlTaskClass> group, shot;
};

// By EftShotParam::shotKind. Kinds that there aren't are the empty one, whose shots end at once.
const EftShotClasses &EftShot_GetClasses(i32 shotKind);
