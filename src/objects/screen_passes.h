// What the screen shows of battle objects besides their models: outlines, glow, and colour where they are seen through.
#pragma once

void BtlObj_InitDraw();
void BtlObj_TermDraw();

// After the models, whose numbers are still in the picture's alpha.
void BtlObj_BeginDraw();
