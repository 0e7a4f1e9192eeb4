/*
 * Maps the number of a shot kind to its pair of task classes, and supplies the empty pair for
 * numbers outside the table.
 */
#include "effects/shots/kinds.h"

#include <iterator>

// Stands in both the update and the reset place of the empty shot class, so the shot is marked
// dead by whichever runs first.
static void endAtOnce(BtlTask *task)
{
    BtlTask_SetDead(task);
}

static void initEmptyGroup(BtlTask *task, void *)
{
    BtlTask_CreateChildList(task, 2, 8);
}

const BtlTaskClass gEftShotNullGroupClass = {nullptr, initEmptyGroup, nullptr, nullptr, nullptr, nullptr};
const BtlTaskClass gEftShotNullClass = {endAtOnce, nullptr, nullptr, nullptr, endAtOnce, nullptr};

const EftShotClasses &EftShot_GetClasses(i32 shotKind)
{
    static const EftShotClasses kEmpty = {&gEftShotNullGroupClass, &gEftShotNullClass};
    // The position in the table is the kind's number, so rows must keep their order: 0 is the
    // blast pair, 9 the rush pair. A new kind goes at the end.
    static const EftShotClasses kKinds[] = {
        {&gEftBlastMgrClass, &gEftBlastClass},       {&gEftVolleyGroupClass, &gEftVolleyClass},
        {&gEftShotTechMgrClass, &gEftShotTechClass}, {&gEftSweepGroupClass, &gEftSweepClass},
        {&gEftRingShotMgrClass, &gEftRingShotClass}, {&gEftMultiMgrClass, &gEftMultiClass},
        {&gEftPropShotMgrClass, &gEftPropShotClass}, {&gEftFollowGroupClass, &gEftFollowClass},
        {&gEftObjTechMgrClass, &gEftObjTechClass},   {&gEftRushShotMgrClass, &gEftRushShotClass},
    };

    return shotKind >= 0 && shotKind < static_cast<i32>(std::size(kKinds)) ? kKinds[shotKind] : kEmpty;
}
