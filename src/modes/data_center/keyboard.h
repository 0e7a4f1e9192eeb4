// The keyboard on which players type passwords, and what they have typed.
#pragma once

#include "modes/data_center/password.h"
#include "platform/types.h"

constexpr i32 kKeyRows = 5, kKeyColumns = 14;

// The other keys stand for their letter. Large keys fill several places.
enum DcKey : char {
    kKeyEnd = 0,
    kKeyCase = 1,
    kKeyOk = 2,
    kKeyDelete = 3,
    kKeyZero = 4, // the left part of 0
    kKeyLeft = 5,
    kKeyRight = 6,
};
extern const char gDcPassKeys[kKeyRows][kKeyColumns];

struct DcKeyCursor {
    i32 page; // 0 capital, 1 small letters
    i32 row, column;
};
char DcKey_Get(const DcKeyCursor &cursor);

// To the next key, and from the last one to the first.
void DcKey_Move(DcKeyCursor *cursor, i32 rows, i32 columns);

// The key's clip: its number in one of five groups.
struct DcKeyClip {
    i32 group, number;
};
DcKeyClip DcKey_GetClip(const DcKeyCursor &cursor);

struct DcPassText {
    static constexpr char kEmpty = ' ';

    char letters[kPasswordLength + 1];
    i32 cursor;
};
void DcPassText_Clear(DcPassText *text);

// Returns 1 when the last place was written and none is empty.
i32 DcPassText_Put(DcPassText *text, char letter);

// Returns 0 when there was nothing to delete.
i32 DcPassText_Delete(DcPassText *text);

// The text as a password, without the empty places of a shorter one. Returns 0 when it has the length of none.
i32 DcPassText_Pack(const DcPassText *text, char password[kPasswordLength + 1]);
