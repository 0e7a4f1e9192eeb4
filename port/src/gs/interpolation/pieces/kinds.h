// Kinds of pieces: those that are drawn with the same state and texture.
#pragma once

#include "gs/interpolation/capture.h"

#include <span>

struct InterpKind {
    u32 kind;
    u32 pieces;
    u32 sampled;
    u32 tested; // corners
    u32 landed; // of them: where the camera's change says
    u8 flat;
    u8 standing; // in the world: only the camera moves them
};

// An animated texture makes a new kind. Its pieces in the previous tick get that kind as well.
void Interp_FollowTextures();

void Interp_FindStandingKinds();

// Null when there are too many kinds to know all.
const InterpKind *Interp_Kind(u32 kind);

// The numbers of the previous tick's pieces of a kind.
std::span<const u32> Interp_PreviousOf(u32 kind);
