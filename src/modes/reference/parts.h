// What the files of the character reference share among themselves.
#pragma once

#include "modes/reference/reference.h"

// An empty list has no entries: ask for its count first.
const CharRefEntry &CharRef_GetEntry(i32 place); // any number: the list goes round
i32 CharRef_GetCharacter();                      // under the cursor, -1 for nobody

void CharRef_RunState();

constexpr i32 kRefShownHeight = 110; // of the profile

// Shows a model for a test, chosen by environment variables.
void CharRef_PlayTest();
