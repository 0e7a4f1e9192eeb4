// Small operations that all who write draw records share.
#pragma once

#include "platform/types.h"

struct GsDraw;

// 1 when a new draw can join the previous record. For vector unit draws the blocks have to be equal as well.
i32 same_state(const GsDraw &previous, const GsDraw &next);

// KLW_DEPTH_FRAC: depths are passed on as they come out of the division.
bool depthsAreExactFractions();

// Whether a target of the glow chain is drawn at the console's resolution. Only the chain's own draws ask.
i32 lowres_now(i32 target);

// Has the target's alpha kept before draws that test it.
void date_snapshot(i32 target, float dateMode);

// A new record with its kind and target, everything else 0; null when the list is full.
GsDraw *addPass(i32 kind, i32 target);

// Hash of the target's picture, 0 when it cannot be read.
u32 tag_present_hash(i32 target);
