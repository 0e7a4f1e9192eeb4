// The lettering that is made from the player's disc, in the background.
#pragma once

#include "platform/types.h"

#include <atomic>

// Grows when another list of labels comes into use.
extern std::atomic<u32> gCatalogEpoch;

// Has the list of labels made when there is no current one and a font that needs it.
void Labels_Prepare();
bool Labels_AreBeingMade();
