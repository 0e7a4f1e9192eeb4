// Translation of the texts in the game's own data.
//
// Translations lie below 4 GB and live until the process ends, so the game may keep them like its own texts.
#pragma once

#include "platform/types.h"

// Reads the catalogue of a language in folder. Returns 0 when there is none that can be used.
i32 UiText_Load(const char *folder, const char *locale);

// The translation of a text by its content alone, or the text itself.
const char16_t *UiText_TranslateString(const char16_t *text);

// The line to show for a line of a game text table: its translation, or the line itself. The whole table tells which
// one it is, so that the same line can read differently in different places.
const char16_t *UiText_TranslateLine(const void *table, i32 index, const char16_t *line);
