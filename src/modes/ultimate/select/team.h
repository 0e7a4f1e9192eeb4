// The select for missions of two to five fighters, who may have to keep within a limit of their cost.
#pragma once

#include "core/ref.h"
#include "menus/select/team/side.h"
#include "modes/ultimate/screens.h"
#include "modes/ultimate/select/screen.h"
#include "platform/types.h"

struct UbTeamSelWork {
    UltimateSelect select;
    TeamSide side;
};
extern Ref<UbTeamSelWork> gUbTeamSel;

void UbTeamSel_Init(i32 member);
void UbTeamSel_Term();
void UbTeamSel_Update();
void UbTeamSel_Draw();
void UbTeamSel_Input(i32 *result);
