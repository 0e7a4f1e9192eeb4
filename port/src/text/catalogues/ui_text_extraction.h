// Catalogues of the texts in the game's own data, made from the player's discs: the English one to translate from, and
// the languages of the European disc. folder is that of the translations.
#pragma once

#include "platform/types.h"

// Makes the English catalogue on a thread of its own, once, when it is missing.
void UiText_ExtractOnStartup(const char *folder);

// Returns the number of catalogues made, 0 when nothing was to do, or -1. The message says what happened.
i32 UiText_EuropeanOnStartup(const char *folder, char *message, i32 size);
