// Looking into the emulation: dumps of one frame, probe pixels, limits to what is drawn, pictures of the software
// rasteriser. Each is off unless its environment variable is set.
#pragma once

#include "gs/chain.h"
#include "platform/types.h"

struct GsPixelCounts {
    u32 outsideScissor;
    u32 failedAlpha;
    u32 failedDepth;
    u32 written;
};
extern GsPixelCounts sPix; // of this frame

extern i32 sDumpFrame; // KLW_GS_DUMP, or -1

// Reads the environment variables.
void GsProbe_Start();

// This frame's commands are printed.
inline bool GsProbe_Dumps()
{
    return gGsFrame == static_cast<u32>(sDumpFrame);
}

// A primitive is complete. Returns false when it must not be drawn.
bool GsProbe_Primitive(i32 context);
void GsProbe_Sprite(i32 context);
void GsProbe_Fragment(i32 context, i32 x, i32 y, u32 z, u32 rgba);

// At the frame's end: what the dump ends with, and the software rasteriser's picture when one is due.
void GsProbe_FrameEnd();
void GsProbe_Screenshot();
