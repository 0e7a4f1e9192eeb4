// The fighter select for missions of one, survival, ladder, courses and the Sim.
#pragma once

#include "core/ref.h"
#include "main/progress.h"
#include "menus/select/picker.h"
#include "modes/ultimate/screens.h"
#include "modes/ultimate/select/screen.h"
#include "platform/types.h"

struct SoloSelWork {
    UltimateSelect select;
    FighterPicker picker;
    TeamPick pick;
};
extern Ref<SoloSelWork> gSoloSel;

void SoloSel_Init(i32 member);
void SoloSel_Term();
void SoloSel_Update();
void SoloSel_Draw();
void SoloSel_Input(i32 *result);
