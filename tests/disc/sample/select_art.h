// What the sample's selection screens have in common: the reel of fighters and the panel with item sets and costume,
// one of each for the left half of the screen (side 0) and for the right one.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <string_view>
#include <vector>

// The sets in the order in which screens bind them to the reel's animation: 17, 18, 19, 21 and 23 of the duel's
// archive, 6 to 10 of others. The last one names who picks.
std::vector<Bytes> writeReelPictures(const std::vector<std::u16string_view> &owners = {u"1P", u"2P", u"CPU"});
Bytes writeReelMovie(i32 side);

// 26 to 30 of the duel's archive, 12 to 16 of others. The arrows are in the reel's last set.
std::vector<Bytes> writePanelPictures();
Bytes writePanelMovie(i32 side);

// 64 x 64, in four cells: left and right, below them up and down.
Canvas drawArrows();
