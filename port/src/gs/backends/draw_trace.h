// What developers can ask of the frame's list before it is drawn. Each renderer adds what only it knows.
#pragma once

#include "platform/types.h"

struct GsDraw;

// KLW_GS_VERBOSE: how much there is to draw, every 30 frames.
void DrawTrace_TellCounts(i32 pipelines);

// KLW_GPU_CUT=<frame>:<draws>: leaves the others out, to find the one that spoils a picture. Returns the first of them,
// or null.
const GsDraw *DrawTrace_Cut();

// KLW_GPU_TAIL=<frame>: where the last draws of this frame begin, which are told; the end of the list in others.
u32 DrawTrace_Tail();

// The number in "<frame>:<number>", when it names this frame.
bool DrawTrace_NumberForFrame(const char *value, u32 *number);
