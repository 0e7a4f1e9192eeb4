// A view of the battle: its projection, matrices and scissor.
#pragma once

#include "sys/ref.h"
#include "sys/types.h"

struct View {
    u8 unnamed0[512];
    i32 scissorMinX, scissorMaxX, scissorMinY, scissorMaxY;
};

// The view that is being drawn.
extern Ref<View> gBtlCamView;
