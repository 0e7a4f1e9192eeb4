// The texts of a battle's menu: those of the disc, and those that the port adds.
#pragma once

#include "platform/types.h"

// Numbers of the port's own lines; from kTextSpectator on, the menus of online matches count theirs.
enum BtlMenuText : i32 {
    kTextExitOnline = 0x6FF9,
    kTextCongratulations = 0x6FFA,
    kTextWinnerName = 0x6FFB,
    kTextToTournament = 0x6FFC,
    kTextKeepSearching = 0x6FFD,
    kTextToLobby = 0x6FFE,
    kTextOnlineTitle = 0x6FFF,
    kTextSpectator = 0x7000,
    kTextHud = 0x7100,
    kTextTagResult = 0x7110, // the winner, then the choices
    kTextTraining = 0x7200,  // 16 for each level of the page
    kTextTrainingPage = 0x7250,
};

const char16_t *BtlMenu_GetItemText(i32 text);
const char16_t *BtlMenu_GetControlsText(i32 padType, i32 lesson);

// From UTF-8, of which bytes that are none stand for themselves. Fills at most `size` units, the last with 0.
void BtlMenu_Widen(char16_t *out, i32 size, const char *text);
