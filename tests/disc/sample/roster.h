// Whom and what the sample's menus offer: fighters, stages and items, with the tables and pictures that every selection
// screen brings along in its own archive.
#pragma once

#include "tests/disc/bytes.h"

#include <vector>

// Lines by character, up to 250: names, and what stands below them.
Bytes writeFighterNames(i32 count = 250);
Bytes writeFighterForms(i32 count = 250);

// Icons of 64 x 64, a texture set each: entry c + 1 is character c's. 161 is the random cell, 162 a locked one, 163
// that of stored characters, 164 an empty one. At least 165.
Bytes writeFighterChips(i32 count = 250);
Bytes writeStageChips(); // 99, by stage; 37 locked, 38 none

// Text tables of the costumes' names, one for each character.
Bytes writeCostumeNames();

// A count, and from byte 16 on cells of 36 bytes: all fighters of the sample, the stored and the random one. The first
// fighter has two forms.
Bytes writeFighterGrid();

// A count, and from byte 16 on the numbers.
Bytes writeNumberList(const std::vector<i32> &numbers);
std::vector<i32> listStages(); // 66 places
std::vector<i32> listSongs();
Bytes writeSongNames(bool lit); // eight in a picture

Bytes writeItemNames(); // 350 lines
Bytes writeItemTexts();
Bytes writeItemTable(); // as in disc file 4

// Movements of a speaking mouth for so many voice lines.
Bytes writeLipTable(i32 lines);

// Records that show nothing, for places that the sample leaves empty.
Bytes writeEmptyPictures(i32 count);
