// The question whether to close the game, in the game's own window. The overlay asks for it and passes on what the
// player presses; when the game can't show it, the overlay asks itself.
//
// Any thread may call what the overlay needs.
#pragma once

#include "platform/types.h"

enum QuitAction : i32 { kQuitNothing, kQuitMove, kQuitConfirm, kQuitCancel, kQuitClick };

void PortQuit_Request();
i32 PortQuit_Active();
i32 PortQuit_Failed(); // it can't be shown: the overlay asks instead
i32 PortQuit_Ready();  // it takes moves
i32 PortQuit_Cursor(); // 0 yes, 1 no
i32 PortQuit_Action(i32 action);
void PortQuit_Click(i32 x, i32 y); // in the 512 x 448 picture
void PortQuit_Fail();              // the game has no frames now in which it could ask
bool PortQuit_IsSeen();            // in the game's last pictures
void PortQuit_Dismiss();           // after a failure

// Makes the text the question's message. 0 when it is damaged or too long.
i32 quit_copy_text(const char *text);

// Before a battle that others compute, too: their heaps have no such window.
void PortQuit_Close();

// At the end of each of the game's frames.
void PortQuit_Draw(i32 blanks);
