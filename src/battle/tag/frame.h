// What a tag-team battle does in each frame before its fighters read their input.
#pragma once

#include "platform/types.h"

struct PadState;

void TagFrame_Update();

// -1, 0 or 1: to which neighbour the pad sends the view.
i32 TagFrame_SpectatorDirection(const PadState *pad);
