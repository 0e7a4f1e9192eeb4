// GIF packets: all that the Graphics Synthesizer is told. They set registers, carry image data and draw.
#pragma once

#include "platform/types.h"

// A frame buffer that was drawn into, known by its first page.
struct GsDrawnFrame {
    i32 page;
    u32 pixels; // written by the software rasteriser in this frame
};

constexpr i32 kGsDrawnFrames = 16;
extern GsDrawnFrame sTargets[kGsDrawnFrames];
extern i32 sTargetCount;

// A packet may end anywhere; the next call goes on with it.
void Gs_Gif(const void *data, u32 quadwords);

// Writes a register; from any thread.
void Gs_RegWrite(u32 reg, u64 value);

// The same on the thread that runs the emulation.
void reg_write(u32 reg, u64 value);

// The game will send a vertex at x, y (sixteenths of a pixel) and depth z / 16. It really lies at exactX, exactY, and
// is drawn there, so that no gap opens where a model's parts meet.
void Port_SeamExact(i32 x, i32 y, i32 z, float exactX, float exactY);
