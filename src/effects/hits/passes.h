// The passes of EftDet_Update and what they share.
#pragma once

#include "effects/hits.h"
#include "effects/shots/slot.h"

struct BtlObj;

void EftDet_ClashPass();
void EftDet_StagePass();
void EftDet_FighterPass();

// In tag-team battles with the extended rules, instead of the latter.
void EftDet_TagFighterPass();

// Null for ki blasts.
inline const EftShotParam *EftHit_GetParameters(const EftHitRec *record)
{
    return record->technique ? record->technique->parameters.get() : nullptr;
}

i32 EftHit_IsTested(const EftHitRec *record); // it has a shape

// What moves by motionVec in this frame.
ColSphere EftHit_GetMover(const EftHitRec *record);

// Contacts count after the first instant and within the frame.
i32 EftDet_Sweep(const ColSphere *a, const ColSphere *b, const Vec4 *motionA, const Vec4 *motionB, Real *time);
void EftDet_SetContact(EftHitRec *record, const ColSphere &mover, Real time);

i32 EftHit_MeetsFighters(const EftHitRec *record);
i32 EftHit_IsStoppedByHit(const EftHitRec *record);

// Against the parts of a body that can be hit.
i32 EftDet_TestFighter(const BtlObj *object, EftHitRec *record);
i32 EftDet_IsBeforeStage(const EftHitRec *record); // the contact with a fighter

// What the fighter does about the hit, and what it does to him. Targets are objects.
enum EftHitAnswer : i32 { kAnswerDodged, kAnswerTurned, kAnswerTaken };
EftHitAnswer EftDet_StrikeFighter(EftHitRec *record, i32 target, i32 index);

// The fighters that each record has struck in this frame.
void EftDet_ClearTargets();
