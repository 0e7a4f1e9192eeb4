// From the GS registers of a drawing context to the state of a draw record.
#pragma once

#include "platform/types.h"

struct GsDraw;

// Not one of the console's pixel formats: the texture is a picture or a text line of the port's screens, numbered by
// the palette field.
constexpr u32 kPortPicture = 5;

// Set when a draw reads the frame's depth as a picture.
extern i32 sWholeFrame;

// The depth buffer's top byte holds fog, not a copy of the alpha.
extern i32 gsDepthByteIsFog;

// The draw being built samples an enlarged render target block by block; part of its pipeline key.
extern i32 sBlockSample;

// Fills the record for a primitive; 0 when there is nothing to draw. The scales belong to the texture coordinates:
// they are 1 unless the texture is a render target, which is larger than what the game drew into it.
i32 draw_state(i32 context, i32 primClass, i32 sprite, i32 vuClass, GsDraw *record, float *outScaleU, float *outScaleV);

// GS memory was replaced as a whole.
void DrawState_MemoryReplaced();

// The largest depth of a context's depth format, plus 1 for 32 bits.
float depthMaximum(i32 context);

// The scissor in output pixels: x, y, width, height.
void scissorRect(i32 context, float scale, i32 out[4]);
