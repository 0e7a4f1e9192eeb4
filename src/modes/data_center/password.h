// Passwords: a stored character as a text that another player can type in.
//
// A random salt stands in clear at a text's begin and hides the rest, so the same character never looks the same twice.
// Counts of bits and a mirrored block find texts that were mistyped or made up. Whether the game allows a character is
// for password_check.h to say.
#pragma once

#include "platform/types.h"

struct CharPassRecord {
    i32 character;
    i32 slots[8]; // items, counted from 1; the last slot is for an AI item
    i32 levels;   // gained
    i32 spare;
};

// Of the game before this one.
struct OldPassRecord {
    i32 character;
    i32 items[7];
    i32 figures[4]; // the first one is at most 2 in what the game allows
};

constexpr i32 kPasswordLength = 34, kOldPasswordLength = 32;

extern char gChrPassText[48]; // the last one that was made

i32 ChrPass_Encode(const CharPassRecord *record);
const char *ChrPass_GetText();

// 0 for a text that is no password; the record then stays as it is.
i32 ChrPass_Decode(CharPassRecord *record, const char *text);
i32 OldPass_DecodeChar(OldPassRecord *record, const char *text);
