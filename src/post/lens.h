// Lens flares. The table is kept, but nothing in the game puts one in.
#pragma once

void GfxLens_Init();
void GfxLens_Clear();
void GfxLens_DrawFull();
