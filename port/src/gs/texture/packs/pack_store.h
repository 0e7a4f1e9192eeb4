// The pictures of texture packs that are in memory. A thread of its own reads them while the game goes on.
#pragma once

#include "platform/types.h"

#include <vector>

struct TexPackFile;

// Before the first TexPack_Get. The files stay where they are.
void PackStore_Init(const std::vector<TexPackFile> &files);
