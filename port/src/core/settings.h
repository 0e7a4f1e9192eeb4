// The player's options: a small text file of name=value lines, kept in memory. Any thread may use it.
//
// A name is 1 to 23 of a-z, 0-9 and '_'. Each reader gives its own default, so there is no list of known options.
#pragma once

#include "platform/types.h"

i32 Port_Setting(const char *name, i32 fallback);
void Port_SettingSave(const char *name, i32 value);

// Texts are at most 63 characters long; line ends and double quotes in them are replaced when they are saved.
void Port_SettingText(const char *name, const char *fallback, char *buffer, i32 size);
void Port_SettingTextSave(const char *name, const char *text);

// False when the options live in memory only, as those of the setup's self-test do.
bool Port_SettingsAreKept();

// Saving an option changes it in memory only. This writes the file, when something changed since the last time.
void Port_SettingsWrite();
