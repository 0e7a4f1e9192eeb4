// The team select of duels: a team for each side, perhaps within a limit of cost, then stage and music. The tag-team
// draft runs this screen, too, with a loop of its own.
#pragma once

#include "core/ref.h"
#include "menus/select/duel_screen.h"
#include "menus/select/team/side.h"
#include "platform/types.h"

struct TeamSelWork : DuelScreen {
    static constexpr u32 kMapOpen = 0x08;
    static constexpr u32 kStageChosen = 0x10;

    i32 limited; // the teams' cost
    i32 limitLevel;
    TeamSide sides[2];
};
extern Ref<TeamSelWork> gTeamSel;

// 1 when the player has confirmed and the battle setup is filled, 0 when he has backed out. The number is the screen's
// member in the duel's archive.
i32 TeamSel_Run(i32 member);
void TeamSel_Init(i32 member);
void TeamSel_Term();
void TeamSel_Update();
void TeamSel_Input(i32 *result);
void TeamSel_Draw();
void TeamSel_OpenMap();

// For tests that go through the stages on their own.
void TeamSel_PlayTest();
