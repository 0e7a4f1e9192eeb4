// The port's own texts that are built into the program, in the three languages of the game's data. The build takes them
// from translations/*.tsv.
#pragma once

#include "platform/types.h"

enum PortTextTable { kOverlayTexts, kScreenTexts };

// The text in the language (core/files/profile.h), or `english` itself when there is no translation. It lives until the
// process ends. Any thread may ask.
const char *Texts_Find(PortTextTable table, const char *english, i32 language);
