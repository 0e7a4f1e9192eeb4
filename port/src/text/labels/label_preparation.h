// The lettering that is made from the player's disc, in the background.
#pragma once

#include "platform/types.h"

#include <atomic>

// Grows when another list of labels comes into use.
extern std::atomic<u32> gCatalogEpoch;

// Has the list of labels made when there is no current one and a font that needs it.
void labels_prepare();
bool labels_are_being_made();
