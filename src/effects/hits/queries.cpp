/*
 * Answers the questions about a hit record that the passes and the results share. The answers come
 * from the record's shapes, its task and the parameters of its technique. A ki blast has no
 * parameters and a record may lack a task, so these functions fall back to 0 instead of requiring
 * either.
 */
#include "effects/hits.h"

#include "effects/hits/passes.h"
#include "sys/tasks/task.h"

i32 EftHit_IsTested(const EftHitRec *record)
{
    return record->shapeNow && record->shapeBefore;
}

Real EftHit_GetRadius(const EftHitRec *record)
{
    if (!record->shapeNow)
        return 0.0_r;
    return record->shapeType == EftHitRec::kSpheres ? static_cast<ColSphere *>(record->shapeNow.get())->radius
                                                    : static_cast<ColCapsule *>(record->shapeNow.get())->radius;
}

u32 EftHit_GetTaskFlags(i32 record)
{
    const EftHitList *list = EftHit_GetList();
    // Only the upper end is checked, so the index must not be negative.
    return record < list->count && list->records[record].task ? list->records[record].task->tag : 0;
}

// Moves the task to the contact point too; showBlast and showTechnique later take the place of the
// impact from there.
void EftHit_SetTaskFlag(i32 record, u32 bits, const Vec4 *point)
{
    const EftHitList *list = EftHit_GetList();
    if (record >= list->count || !list->records[record].task)
        return;
    BtlTask_SetTagBits(list->records[record].task, bits);
    BtlTask_SetPos(list->records[record].task, point);
}

i32 EftHit_IsMultiHit(const EftHitRec *record)
{
    return record->task && record->task->tag & kContactRepeats;
}

i32 EftHit_GetHitCount(const EftHitRec *record)
{
    return record->task ? record->task->hits : 0;
}

// The first hit isn't included: a value of 3 allows four hits.
i32 EftHit_GetMaxHits(const EftHitRec *record)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    return parameters ? parameters->extraHits : 0;
}

static i32 hasFlag(const EftHitRec *record, u32 flag)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    return parameters && parameters->flags & flag;
}

i32 EftHit_GoesOn(const EftHitRec *record)
{
    return hasFlag(record, EftShotParam::kGoesOn);
}

i32 EftHit_ChangesStage(const EftHitRec *record)
{
    return hasFlag(record, EftShotParam::kChangesStage);
}

// The kind of the parameters decides which attack kind counts as a rush, so the two must be read
// together.
i32 EftHit_IsRushHit(const EftHitRec *record)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    if (!parameters)
        return 0;
    return parameters->attackKind ==
           (parameters->kind == EftShotParam::kSkill ? EftShotParam::kRushSkill : EftShotParam::kRush);
}

i32 EftRec_GetDefClass(const EftHitRec *record)
{
    const EftShotParam *parameters = EftHit_GetParameters(record);
    if (!parameters)
        return 0;
    // The technique is looked up before the attack kind and overrides it: 345 gives 3 even with
    // attack kind 4, which would otherwise give 2.
    switch (parameters->technique) {
    case 367:
        return 4;
    case 345:
    case 456:
    case 624:
        return 3;
    }
    switch (parameters->attackKind) {
    case 3:
        return 3;
    case 4:
        return 2;
    default:
        return 0;
    }
}
