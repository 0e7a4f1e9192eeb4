/*
 * Turns places on the password keyboard into letters and clips, and edits the typed text. Large
 * keys repeat their code in the table, so that moving and drawing can treat their places as one
 * key. The text is a row of places filled with blanks and ended by a zero, which lets it be
 * searched as a string once DcPassText_Clear has run.
 */
#include "modes/data_center/keyboard.h"

#include <algorithm>
#include <cctype>
#include <cstring>

const char gDcPassKeys[kKeyRows][kKeyColumns] = {
    {'A', 'B', 'C', 'D', 'E', 'F', 'G', 'H', 'I', 'J', 'K', 'L', 'M', 'N'},
    {'O', 'P', 'Q', 'R', 'S', 'T', 'U', 'V', 'W', 'X', 'Y', 'Z', kKeyLeft, kKeyRight},
    {'#', '$', '%', '&', '@', '!', '?', '-', '+', '*', '(', ')', kKeyLeft, kKeyRight},
    {kKeyZero, kKeyZero, '0', '1', '2', '3', '4', '5', '6', '7', '8', '9', kKeyDelete, kKeyDelete},
    {kKeyEnd, kKeyEnd, kKeyEnd, kKeyEnd, kKeyCase, kKeyCase, kKeyCase, kKeyCase, kKeyCase, kKeyCase, kKeyOk, kKeyOk,
     kKeyOk, kKeyOk},
};

char DcKey_Get(const DcKeyCursor &cursor)
{
    const char key = gDcPassKeys[cursor.row][cursor.column];
    if (key == kKeyZero)
        return '0';
    return cursor.page ? static_cast<char>(std::tolower(key)) : key;
}

// Steps on while the key stays the same, but stops at once after wrapping around. From column 0 of
// the digits, a step right passes columns 1 and 2, which also read as 0, and stops at 1 in column
// 3. Rows and columns must not both be 0, or the loop would not end.
void DcKey_Move(DcKeyCursor *cursor, i32 rows, i32 columns)
{
    const char key = DcKey_Get(*cursor);
    do {
        const i32 row = cursor->row + rows, column = cursor->column + columns;
        cursor->row = (row + kKeyRows) % kKeyRows;
        cursor->column = (column + kKeyColumns) % kKeyColumns;
        if (row != cursor->row || column != cursor->column)
            return;
    } while (DcKey_Get(*cursor) == key);
}

DcKeyClip DcKey_GetClip(const DcKeyCursor &cursor)
{
    constexpr i32 kFirstTall = 12, kDelete = 11;
    const i32 row = cursor.row, column = cursor.column;
    // Left and right span rows 1 and 2 and have their clips in the group of row 2, so both places
    // of left give {3, 13}.
    if (row == 1 && column >= kFirstTall)
        return {row + 2, column + 1};
    // Columns 0 to 2 all give clip 1, the key 0. Column 3 gives 2, and both places of delete give
    // 11.
    if (row == 3)
        return {row + 1, std::clamp(column - 1, 1, kDelete)};
    if (row == 4)
        return {row + 1, DcKey_Get(cursor) + 1};
    return {row + 1, column + 1};
}

void DcPassText_Clear(DcPassText *text)
{
    std::fill_n(text->letters, kPasswordLength, DcPassText::kEmpty);
    text->letters[kPasswordLength] = 0;
    text->cursor = 0;
}

i32 DcPassText_Put(DcPassText *text, char letter)
{
    text->letters[text->cursor] = letter;
    // The cursor stays on the last place, so a further letter overwrites the one there.
    if (text->cursor == kPasswordLength - 1)
        return !std::strchr(text->letters, DcPassText::kEmpty);
    text->cursor++;
    return 0;
}

i32 DcPassText_Delete(DcPassText *text)
{
    // On an empty place the letter before it goes: after A and B the cursor is at 2, so place 1 is
    // cleared and the cursor moves to 1. On a filled place that letter goes instead.
    const bool isEmpty = text->letters[text->cursor] == DcPassText::kEmpty;
    if (isEmpty && text->cursor == 0)
        return 0;
    text->letters[text->cursor - isEmpty] = DcPassText::kEmpty;
    text->cursor = std::max(text->cursor - 1, 0);
    return 1;
}

i32 DcPassText_Pack(const DcPassText *text, char password[kPasswordLength + 1])
{
    std::copy_n(text->letters, kPasswordLength + 1, password);
    const i32 length = static_cast<i32>(std::strcspn(password, " "));
    // A shorter password counts only if the place after its first blank is blank too. On failure
    // the copy keeps its blanks.
    const bool isOld = length == kOldPasswordLength && password[length + 1] == DcPassText::kEmpty;
    if (isOld)
        password[length] = 0;
    return isOld || length == kPasswordLength;
}
