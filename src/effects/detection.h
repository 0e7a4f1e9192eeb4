// The tests of a frame's hit records: against one another, the stage and the fighters.
#pragma once

#include "platform/types.h"

struct BtlTask;
struct EftHitRec;

void EftDet_Update();

// Whom a record has struck in this frame: the preferred fighter if he is among them, or -1.
i32 EftDet_TagHitTarget(i32 record, i32 preferred);

// Those for whom a record's shot has brought the scene in which they lose their form: a bit for each object.
u32 *EftDet_GetFormsTaken(const EftHitRec *record);

// Tag-team battles count a shot's hits for each target. A reused task must not inherit them from the one before it.
void EftDet_TagImpactForget(BtlTask *task);
void EftDet_TagImpactReset();
