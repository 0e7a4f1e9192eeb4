// The window for messages and yes-or-no questions that all menus share.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;

// A text table of the game: a count, then the offset of each line.
struct TextTable;

struct Dialog {
    static constexpr u32 kConfirmed = 0x01;
    static constexpr u32 kClosed = 0x02;
    static constexpr u32 kOpen = 0x04;
    static constexpr u32 kClosing = 0x08;
    static constexpr u32 kPlateLit = 0x10;

    Ref<const TextTable> titles;
    Ref<const TextTable> messages;
    FlashPlayer player;
    Ref<TexRecord> textures[5]; // the first one is shown or not as the caller draws
    u32 flags;
    i32 cursor;
    i32 message;
    i32 savedCursor;
    i32 size;
    i32 layout;
    i32 title;
    i32 choices;
    i32 port;
    Ref<const char16_t> choiceLabels[2]; // in place of the archive's own words on the plates
    u32 unused[6];
};
static_assert(sizeof(Dialog) == 140);

extern Ref<Dialog> gDialog;

enum DialogStart : i32 {
    kDialogOpen = 0,
    kDialogClose = 1,
    kDialogReopen = 2, // without a sound
};

// size: 0 small, 1 large. The dialog takes its window and the titled texts from the menu archive.
Dialog *Dialog_Init(void *archive, const TextTable *messages, i32 size);
void Dialog_Term();

void Dialog_SetChoices(i32 choices);
void Dialog_SetPort(i32 port);
void Dialog_SetLayout(i32 layout); // 0 plain text, 1 title and body
void Dialog_SetMsgTable(const TextTable *table);
void Dialog_SetMsg(i32 message);
void Dialog_SetTitle(i32 title);
void Dialog_SetCursor(i32 choice);
i32 Dialog_FindChoice(i32 x, i32 y); // whose plate lies there, for the mouse; -1 for none

// Null for the archive's own words.
void Dialog_SetChoiceLabels(const char16_t *first, const char16_t *second);

void Dialog_Start(i32 kind);
void Dialog_Draw(i32 useTextures);

// 1 the first choice, -2 the second, -1 cancelled, 0 nothing yet.
i32 Dialog_Input(i32 allowCancel);
i32 Dialog_IsClosed();
i32 Dialog_IsOpen();
void Dialog_PlayCursorPlate(i32, const char *label);
