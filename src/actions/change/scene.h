// The steps that scenes of a change of form share: transformations and fusions.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlChar;

constexpr i32 kChangeStream = 36150; // a sound

void BtlFormScene_BeginChange(BtlChar *fighter);
void BtlFormScene_RequestChange(BtlChar *fighter);
void BtlFormScene_RequestPartner(BtlChar *fighter, i32 form); // the model beside him
void BtlFormScene_AwaitChange(BtlChar *fighter, i32 next);    // that motion follows when the model is there

// The last motion, without the partner.
void BtlFormScene_ShowAlone(BtlChar *fighter, i32 stream);
void BtlFormScene_EndChange(BtlChar *fighter);

void BtlFormScene_EndFrame(BtlChar *fighter);
void BtlFormScene_DecideEnd(BtlChar *fighter);

// The seconds stop the stage's timer. Scenes in the stage's middle bring him back.
void BtlFormScene_Leave(BtlChar *fighter, Real seconds);
void BtlFormScene_LeaveStage(BtlChar *fighter, Real seconds);
void BtlFormScene_LeavePartner(BtlChar *fighter, Real seconds);
