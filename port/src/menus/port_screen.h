// The port's own full-screen modes: the online hub and the tag-team screens.
#pragma once

#include "platform/types.h"

// Which port screen runs.
enum PortScreen : i32 { kNoPortScreen, kOnlineHub, kTagScreens, kAfterLocalBattle, kAfterOnlineBattle };
extern i32 gPortScreen;

// Set by the online hub when it starts a sparring battle.
extern i32 gPortQvoSpar;

// A test's request to take a picture of a tag-team screen.
extern i32 gPortTagUiCaptureRequest;

// 1 when a battle is set up, 0 after writing another progress step.
i32 PortScreen_Main();

// From the duel menu: tag-team battles on this machine, with its plate plus 1. 0 when the player went back; else a
// battle is set up, and its end leads to `origin`, a progress step.
i32 PortTagOffline_Run(i32 mode, i32 origin, i32 isRematch);

i32 PortTag_DedicatedMenu(); // a tag-team battle leads back to its own screens

// The menu of a player who watches an online match. Frame returns 1 while it is there. Its boxes are a battle's: at
// other times the settings window opens instead, where he can stop watching, too.
i32 PortSpecMenu_Frame(i32 blanks);
i32 PortSpecMenu_IsOpen();
void PortSpecMenu_Wait();                    // instead of Frame while no frames come
const char16_t *PortSpecMenu_Text(i32 text); // of its items, and of what online matches add to the pause menu

// At the end of each frame: that menu, or else the spectators' status line. 1 while the menu is there.
i32 PortQvo_SpecDraw(i32 blanks);

// In a battle: the sign of a search for opponents that goes on meanwhile.
void PortQvo_SparSign();

// A note of the lobby, which comes in English, in the player's language.
void Qv_LobbyLine(char *out, i32 size, const char *line);
