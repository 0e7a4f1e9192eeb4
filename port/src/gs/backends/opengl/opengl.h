// What others ask of the OpenGL back end besides its GsBackend table.
#pragma once

#include "platform/types.h"

// Waits for the screen from the next frame on. Does nothing while another back end runs.
void GsGl_Vsync(int on);

// A picture of the overlay: R, G, B, A bytes.
u32 GsGl_StripTexture(const void *rgba, int width, int height);
void GsGl_StripTextureFree(u32 name);
