/*
 * Shows a character's password in an animated window and finds the picture cell for each of its
 * letters. PassWin_Init has to come first, as opening, closing and drawing go through gPassWin,
 * which PassWin_Term frees. Opening encodes the character, and PassWin_Draw fetches the resulting
 * text anew in each frame. The functions that place letters use only their arguments and the key
 * table, so the password screen can call them with its own player.
 */
#include "modes/data_center/password_window.h"

#include "battle/setup.h"
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/data_center/password.h"
#include "sys/files/archive.h"
#include "sys/heap.h"

#include <algorithm>
#include <cctype>
#include <cstring>

Ref<PassWin> gPassWin;

// A key's place here is also its glyph's place on the sheet, so moving a key changes what is drawn
// for it. Short rows are filled up with zeros.
const char gPassKeys[kPassKeyRows][kPassKeyColumns] = {
    {'A', 'B', 'C', 'D', 'E', 'F', 'G', 'H', 'I', 'J', 'K', 'L', 'M', 'N'},
    {'O', 'P', 'Q', 'R', 'S', 'T', 'U', 'V', 'W', 'X', 'Y', 'Z'},
    {'#', '$', '%', '&', '@', '!', '?', '-', '+', '*', '(', ')'},
    {'0', '1', '2', '3', '4', '5', '6', '7', '8', '9'},
};

void PassWin_Init(const void *resource)
{
    constexpr ScreenPicture kPictures[] = {{2, 0}, {2, 1}, {3, 0}, {2, 2}};
    gPassWin = Heap_New<PassWin>();
    Screen_BindPictures(resource, kPictures, 4, gPassWin->textures);
    Flash_Create(&gPassWin->player, Archive_GetEntry(resource, 1), gPassWin->textures);
    Flash_Play(&gPassWin->player, 1);
}

void PassWin_Term()
{
    Flash_Destroy(&gPassWin->player);
    Heap_Free(gPassWin);
    gPassWin = nullptr;
}

void PassWin_OpenEx(const ItemSet *items, i32 character, i32 levels)
{
    CharPassRecord record{};
    record.character = character;
    std::ranges::copy(items->items, record.slots);
    record.levels = levels;
    ChrPass_Encode(&record);
    Flash_GotoLabel(&gPassWin->player, "fl_password_in", 1);
}

void PassWin_Close()
{
    Flash_GotoLabel(&gPassWin->player, "fl_password_out", 1);
}

void PassWin_Draw()
{
    FlashPlayer *player = &gPassWin->player;
    Port_MenuPage(kPagePasswordWindow);
    Flash_Advance(player);
    PassWin_SetText(player, ChrPass_GetText(), static_cast<i32>(std::strlen(ChrPass_GetText())));
    Flash_Draw(player);
    Port_MenuPage(0);
}

void PassWin_SetText(FlashPlayer *player, const char *text, i32 length)
{
    constexpr i32 kWidth = 32, kHeight = 40, kSmallLetters = 160;
    for (i32 i = 0; i < length; i++) {
        // A letter without a key keeps these values, which lead to the cell at x 448 and y 200, to
        // the right of the last key column.
        i32 column = kPassKeyColumns, row = kPassKeyRows + 1;
        PassWin_FindKey(text[i], &column, &row);
        // The table has capitals only, so the case is added here: 'b' is found at column 1 and row
        // 0, and its cell lies at y 160.
        const i32 top = row * kHeight + (std::islower(text[i]) ? kSmallLetters : 0);
        Clip_SetCell(player, nullptr, PassWin_NameClip(i).text, {column * kWidth, top, kWidth, kHeight});
    }
}

// Places count from 0, clips from 1. Place 16 is the last of the first line, "mc_input_pass_1_17",
// and place 17 starts the second with "mc_input_pass_2_01".
ClipName PassWin_NameClip(i32 place)
{
    constexpr i32 kLineLength = 17;
    if (place < kLineLength)
        return Clip_Number("mc_input_pass_1_%02d", place + 1);
    return Clip_Number("mc_input_pass_2_%02d", place - kLineLength + 1);
}

void PassWin_FindKey(char letter, i32 *column, i32 *row)
{
    // The table is searched as one run of keys: 'P' is at index 15, hence column 1 and row 1.
    const char *keys = gPassKeys[0], *end = keys + kPassKeyRows * kPassKeyColumns;
    const char *key = std::find(keys, end, static_cast<char>(std::toupper(letter)));
    // A zero would match the filling of the short rows, first at index 26, so it is turned away
    // like a letter that isn't found.
    if (!letter || key == end)
        return;
    *column = static_cast<i32>(key - keys) % kPassKeyColumns;
    *row = static_cast<i32>(key - keys) / kPassKeyColumns;
}
