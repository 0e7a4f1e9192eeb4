// One battle from its first to its last frame.
#pragma once

#include "platform/types.h"

i32 Battle_Init();
i32 Battle_Term();
i32 Battle_Restart(); // back to the first frame, with everything still loaded

void Battle_Loop();
i32 Battle_RunFrame(); // two vertical blanks; 1 when the battle is over

// 1 when two views may be drawn, 0 when one camera takes the whole screen.
i32 Battle_Update();

i32 Battle_Draw();
i32 Battle_DrawSplit();
