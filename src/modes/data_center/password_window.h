// The window that shows a character's password, in two lines. There is at most one.
#pragma once

#include "core/ref.h"
#include "menus/clips.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct ItemSet;
struct TexRecord;

struct PassWin {
    FlashPlayer player;
    Ref<TexRecord> textures[4];
};
extern Ref<PassWin> gPassWin;

// The keys as the glyphs' sheet has them; 0 for none. Small letters stand below.
constexpr i32 kPassKeyRows = 4, kPassKeyColumns = 14;
extern const char gPassKeys[kPassKeyRows][kPassKeyColumns];

void PassWin_Init(const void *resource);
void PassWin_Term();
void PassWin_OpenEx(const ItemSet *items, i32 character, i32 levels);
void PassWin_Close();
void PassWin_Draw();

// Where a letter stands among the keys. Nothing is written for one that has no key.
void PassWin_FindKey(char letter, i32 *column, i32 *row);

// A text in the two lines of clips that the window and the password screen have. Empty places show an empty cell.
void PassWin_SetText(FlashPlayer *player, const char *text, i32 length);

// Where a line's place has its clip.
ClipName PassWin_NameClip(i32 place);
