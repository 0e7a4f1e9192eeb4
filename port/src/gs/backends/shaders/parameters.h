// What the fragment programs are told about a draw: the contents of their blocks "Params".
#pragma once

#include "platform/types.h"

struct GsDraw;

// gs.frag
struct DrawParams {
    i32 mode[4];
    float misc[4];
    float rect[4];
    float orig[4];
    float extra[4];
};
static_assert(sizeof(DrawParams) == 80);

// The key is that of the draw's pipeline.
DrawParams draw_params(const GsDraw *draw, u32 key);

// outline.frag
struct OutlineParams {
    float step[4];
};

OutlineParams Outline_Params();

// dclut.frag
struct DepthClutParams {
    float p[4];
};

DepthClutParams DepthClut_Params(const GsDraw *draw);

// grade.frag
struct LookParams {
    float g[4];
    float h[4];
    float o[4];
    float q[4];
    float lights[32][4];
};
static_assert(sizeof(LookParams) == 576);

LookParams Look_Params(const GsDraw *draw);
