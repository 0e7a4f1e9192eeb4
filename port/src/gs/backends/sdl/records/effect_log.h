// What the game's effects cost (KLW_FX_STAT), and the picture without some of them (KLW_FX_SKIP).
#pragma once

struct GsDraw;

namespace sdlgpu {

void EffectLog_Frame();

// Counts a draw; 0 when it has to be left out.
bool EffectLog_Count(const GsDraw &draw);

} // namespace sdlgpu
