// The phases that all firing techniques go through: start, charge, fire, hold, recovery. Some fire twice.
#pragma once

#include "actions/super/framework.h"

void BtlBeam_Begin(BtlChar *fighter, i32 slot);
void BtlBeam_DecideEnd(BtlChar *fighter, i32 slot);

// Motions. "To" plays this one out first.
void BtlBeam_PlayTo(BtlChar *fighter, i32 slot, i32 next);
void BtlBeam_GoTo(BtlChar *fighter, i32 slot, i32 next);

// The phases. Start and charge turn him to the target.
i32 BtlBeam_TurnsAlways(const BtlChar *fighter, i32 slot);
i32 BtlBeam_Start(BtlChar *fighter, i32 slot);
i32 BtlBeam_Charge(BtlChar *fighter, i32 slot); // 1: it is over
void BtlBeam_Fire(BtlChar *fighter, i32 slot, i32 next);
void BtlBeam_Hold(BtlChar *fighter, i32 slot);
void BtlBeam_HoldThen(BtlChar *fighter, i32 slot, i32 next);
i32 BtlBeam_PlayRest(BtlChar *fighter, i32 slot); // what follows the shots, alike for all
void BtlBeam_Protect(BtlChar *fighter); // only him

// At each frame's end. Who warps only aims.
void BtlBeam_Aim(BtlChar *fighter, i32 slot, i32 turns);
void BtlBeam_AimPitch(BtlChar *fighter, i32 slot, i32 turns);
void BtlBeam_Stand(BtlChar *fighter, i32 turns);
