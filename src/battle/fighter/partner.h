// An object that a technique, a transformation or a fusion brings in beside its fighter. It stands where he stands and
// plays motions of its own.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;
struct BtlObj;

void BtlPartner_Attach(BtlChar *fighter, i32 resource, i32 objectId); // unless there is one
void BtlPartner_Release(BtlChar *fighter);
BtlObj *BtlPartner_GetObj(const BtlChar *fighter); // null without one

void BtlPartner_Update(BtlChar *fighter);
void BtlPartner_UpdateEvents(BtlChar *fighter);

void BtlPartner_PlayAnim(BtlChar *fighter, i32 motion);  // from 414 on: the model's own
i32 BtlPartner_StepAnim(BtlChar *fighter);               // 1 at its end, and without a partner
void BtlPartner_LinkToOwner(BtlChar *fighter);           // its mouth follows his voice
void BtlPartner_ShowOtherPart(BtlChar *fighter, i32 on); // a part that some models show
