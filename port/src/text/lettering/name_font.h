// Names in the game's own lettering, learned from the pictures of names that the selection screens bring along.
//
// Styles: 0 stage names, 1 song names, 2 highlighted song names.
#pragma once

#include "platform/types.h"

struct TexRecord;

// What the selection screens show. The first complete set counts.
void Port_NameFontSheets(const TexRecord *stages, const TexRecord *songs, const TexRecord *litSongs);

// The first call after that learns the letters, which takes a while.
i32 NameFont_Ready();
i32 NameFont_Has(i32 style, i32 character);

// A new RGBA picture, the caller's to free, or null when a letter is missing.
u8 *NameFont_Compose(i32 style, const char *text, i32 *width, i32 *height);
