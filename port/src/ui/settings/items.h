// Items of the settings window. Labels, entries and explanations are the overlay's English texts.
#pragma once

#include "platform/types.h"

#include <span>

using Names = std::span<const char *const>;

// Translated; the item stays the same when the language changes. Good until the next call.
const char *item_label(const char *english);

void item_help(const char *english); // a format
void item_text(const char *english); // wrapped

// These return true when the player has changed the value.
bool item_switch(const char *label, i32 *value);
bool item_slider(const char *label, i32 *value, i32 least, i32 most, const char *format = "%d%%");

// A value outside shows the first entry. Returns true for the shown entry, too: whoever chooses it wants to keep it,
// though it may only have been the default.
bool item_choice(const char *label, i32 *value, Names entries);

// As a check box and a choice, for a setting that is saved at once.
void setting_save(const char *name, i32 value);
bool setting_switch(const char *label, const char *name, i32 fallback);
bool setting_choice(const char *label, const char *name, i32 fallback, Names entries);
