// Primitives and vector unit strips become draw records.
#pragma once

#include "gs/registers.h"
#include "platform/types.h"

// One point, line, triangle or sprite, drawn with the registers of a context (0 or 1).
void GsGpu_Draw(i32 primClass, i32 context, const GsVertex *vertices);

// How the model program was started.
enum GsModelMode : i32 {
    kModelToon = 1,      // with the toon layer: toon textures and rim light
    kModelAlphaTest = 2, // draws by destination alpha
    kModelStrip = 4,     // vertices carry draw flags
};

// The output strips of the vector unit programs, 48 bytes a vertex (program 6: 64), and the unit's data memory.
void GsGpu_DrawVu0(i32 mode, i32 context, const void *vertices, i32 count, const void *vuData);
void GsGpu_DrawVu4(i32 context, const void *vertices, i32 count, const void *vuData);
void GsGpu_DrawVu6(i32 context, const void *vertices, i32 count, const void *vuData);

// 1 when HUD pieces were drawn within the last 7 frames.
i32 GsDraw_HudShown();
