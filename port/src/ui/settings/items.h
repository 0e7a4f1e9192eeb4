// Items of the settings window. Labels, entries and explanations are the overlay's English texts.
#pragma once

#include "platform/types.h"

#include <span>

using Names = std::span<const char *const>;

// Translated; the item stays the same when the language changes. Good until the next call.
const char *Item_Label(const char *english);

// Of a text in a window that grows with it: a small display shows all of it.
float Item_WidestText();

void item_help(const char *english, ...); // a format
void Item_Text(const char *english);      // wrapped

// These return true when the player has changed the value.
bool Item_Switch(const char *label, i32 *value);
bool Item_Slider(const char *label, i32 *value, i32 least, i32 most, const char *format = "%d%%");

// A value outside shows the first entry. Returns true for the shown entry, too: whoever chooses it wants to keep it,
// though it may only have been the default.
bool Item_Choice(const char *label, i32 *value, Names entries);

// An entry of an open list, which begins at the current one: a second press changes nothing. True when it is chosen.
bool Item_Entry(const char *name, bool isCurrent, i32 flags = 0);

// After a slider or a text field: saves what the player has changed when he lets go of it, or closes its window before.
void Item_SaveWhenLetGo(void (*save)());
void Items_LetGo();

// As a check box and a choice, for a setting that is saved at once.
void Setting_Save(const char *name, i32 value);
bool Setting_Switch(const char *label, const char *name, i32 fallback);
bool Setting_Choice(const char *label, const char *name, i32 fallback, Names entries);
