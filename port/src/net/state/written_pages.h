// The large regions of the game's state, kept page by page: each moment costs only what was written since the last.
#pragma once

#include "platform/types.h"
#include "platform/write_watch.h"

#include <vector>

struct SavedPage {
    u32 number;
    u8 bytes[kPageSize];
};

// Begins to watch, at the first call.
void Pages_Watch();

// Notes the regions as they are now. What the written pages held at the note before goes to the list, if one is given.
void Pages_Note(std::vector<SavedPage> *before);

// Puts the regions back as they were at the last note.
void Pages_PutBack();

// Makes that note older: puts pages back that were saved when it was made.
void Pages_PutBack(const std::vector<SavedPage> &before);
