// The picture files of the port's screens.
#pragma once

#include "gs/texture/pixels.h"

#include <string>

constexpr i32 kArtworkFiles = 38;
constexpr i32 kArtworkEmblem = kArtworkFiles; // cut out of the tag-team logo

struct Artwork {
    Pixels pixels; // none when the source can't be read
    std::string source;
};

// Ready for the GS.
Artwork Artwork_Read(i32 number);

// From an ordinary alpha to the GS's, in which 0x80 is opaque.
void Artwork_ToGsAlpha(Pixels *pixels);

// Makes a light background transparent that reaches the border or other transparent parts. Light areas inside darker
// outlines stay.
void qvo_remove_outer_halo(Pixels *pixels);
