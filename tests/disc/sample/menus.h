// Members of menu archives that are written apart.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeTitle();
Bytes writeMainMenu();

// Members of the duel's and the training's archives, which also share the fighter select.
Bytes writeDuelMenu();
Bytes writeTrainingMenu();
Bytes writeFighterSelect();
