// The windows about items that all selection screens bring along.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

Bytes writeItemPanel();
Bytes writeItemHelp();

// Icons of an item plate: kinds (256 x 64), "more about it" in the second cell (128 x 64), and costs (256 x 128).
Canvas drawItemKinds();
Canvas drawItemMore();
Canvas drawItemCosts();

// Plates for items, 256 x 32, in the order in which screens choose among them: lit with an item and without one, one
// that the player has, then from 4 on a full place, an empty one, an unknown item, and a place beyond the level.
Bytes writeListPlates();

// The numbers 0 to 15, four in a row.
Canvas drawItemNumbers(u32 cell);
