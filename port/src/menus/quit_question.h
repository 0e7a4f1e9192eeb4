// The question whether to close the game, drawn by the game itself.
#pragma once

#include "platform/types.h"

enum QuitAction : i32 { kQuitMove = 1, kQuitConfirm, kQuitCancel };

void PortQuit_Request();
i32 PortQuit_Active();
i32 PortQuit_Failed(); // it can't be shown: the overlay asks instead
i32 PortQuit_Ready();  // it takes moves
i32 PortQuit_Cursor(); // 0 exit, 1 cancel
i32 PortQuit_Action(i32 action);
void PortQuit_Dismiss(); // after a failure
