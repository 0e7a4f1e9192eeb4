// Where the console's development build measured its frames. The calls stay in the game as landmarks.
#pragma once

#include "platform/types.h"

inline void Dbg_Init() {}
inline void Dbg_BeginFrame() {}
inline void Dbg_EndFrame() {}
inline void Dbg_AfterStoreImage() {}
inline void Dbg_ProfMark(const char *) {}
inline i32 Dbg_ProfColor(const char *, u32)
{
    return 0;
}
