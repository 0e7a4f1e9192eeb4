// Pictures of texture packs, PNG or DDS, with their mipmaps.
#pragma once

#include "gs/texture/packs/packs.h"

// Takes over the file's bytes, which came from malloc. False when the picture can't be used. Packs are files from
// strangers: nothing in them is believed.
bool PackImage_ReadDds(u8 *file, u64 bytes, TexPackImage *image);
bool PackImage_ReadPng(u8 *file, u64 bytes, TexPackImage *image);
