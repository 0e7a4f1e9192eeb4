// Writes what texts show controller buttons with: "Press <pad=X>." shows the cross button.
//
// The letters are O, X, T and S for the buttons by their shape, and U, D, L and R for the directions; LR is the pad
// from side to side. The icon of X moves. <seq=...,...,...,...> has a list for each type of controller, <col=AARRGGBB>
// and <col=end> colour the text between them.
#pragma once

#include "tests/disc/bytes.h"

Bytes writePadIcons();

// The boot program's tables of tags and icons.
Bytes writeTagTable();
Bytes writeTagNames();
Bytes writeColourKeyword();
Bytes writeIconEntries();
Bytes writeIconSequences();
Bytes writeIconDefinitions();

// Its tables of the icons that the battle's display asks for.
Bytes writePromptButtons();
Bytes writePromptSigns(); // directions, and a plus
Bytes writeCueIcons();
