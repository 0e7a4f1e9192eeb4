// Colours the objects that are seen through because they stand before the camera.
#pragma once

void GfxAlphaKey_Init();
void GfxAlphaKey_Term();
void GfxAlphaKey_Draw();
