// Until fighters and effects are built.
#include "actions/action.h"
#include "effects/detection.h"

#define PENDING __attribute__((weak))

PENDING i32 BtlAct_GetCurrent(const BtlChar *)
{
    return 0;
}

// Requests are dropped, so the current action stays 0 whatever was asked for.
PENDING void BtlAct_Request(BtlChar *, i32) {}

// The slot goes into the number unchecked: slot 0 gives 260, slot 3 gives 263.
PENDING i32 BtlAct_GetTechniqueAction(const BtlChar *, i32 slot)
{
    return 260 + slot;
}

PENDING i32 BtlParam_GetSlotId(const BtlChar *, i32)
{
    return 255;
}

PENDING i32 BtlAct_CanTransform(BtlChar *, i32, i32, i32)
{
    return 0;
}

PENDING void BtlAct_QueueTransform(BtlChar *, i32) {}

PENDING void EftDet_TagImpactForget(BtlTask *) {}
