// The controller watch: darkens the screen and asks for a controller that the game needs and misses.
#pragma once

#include "platform/types.h"

void PadWatch_Init();
void PadWatch_Term();
void PadWatch_SetEnabled(i32 on);
i32 PadWatch_IsConnected(i32 port);
void PadWatch_Update();
void PadWatch_Draw();
void PadWatch_DrawMessage();

// 1 while a controller is missed; `port` then says which, where that matters for the number of players.
i32 PadWatch_GetMissing(i32 *port);
i32 PadWatch_IsPortMissing(i32 port);

bool PadWatch_NeedsTwo(); // two players are at it, each with a controller of his own
