// The fighter select of duels and of the training: a fighter for each side, then stage and music.
#pragma once

#include "core/ref.h"
#include "main/progress.h"
#include "menus/select/duel_screen.h"
#include "platform/types.h"

struct CharSelWork : DuelScreen {
    i32 holdFrames[2]; // a random fighter is shown for so long before the stages open
    TeamPick picks[2];
    FighterPicker sides[2];
};
extern Ref<CharSelWork> gCharSel;

// 1 when the player has confirmed and the battle setup is filled, 0 when he has backed out. The number is the screen's
// member in the mode's archive.
i32 CharSel_Run(i32 member);
void CharSel_Init(i32 member);
void CharSel_Term();
void CharSel_Update();
void CharSel_Draw();
void CharSel_Input(i32 *result);

// Tests that choose on their own.
void CharSel_PlayTest();
void CharSel_ReportStages();
void CharSel_ReportPicture();

// 1 for the pad of a lobby's guest: only its owner can leave the screen.
i32 CharSel_PortLobbyHold(i32 pad);
