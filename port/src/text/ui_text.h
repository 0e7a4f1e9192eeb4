// Translation of the texts in the game's own data.
#pragma once

#include "sys/types.h"

// The line to show for a line of a game text table: its translation, or the line itself.
// The translation of a text by its content alone, or the text itself.
const char16_t *UiText_TranslateString(const char16_t *text);
const char16_t *UiText_TranslateLine(const void *table, i32 index, const char16_t *line);
