// Windows that many menus have: the message window, the legend of the buttons, and the one that says what the player
// has got. There is at most one of each; its screen creates it, draws it in every frame and ends it.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct ItemTblEntry;

struct MsgWin {
    Ref<const void> text; // the table in use or a string of its own; null shows nothing
    FlashPlayer player;
    Ref<TexRecord> textures[2];
    i32 side;
    TextBox box;
};
extern Ref<MsgWin> gMsgWin;

// side: 0 the window comes in from the left, 1 from the right.
void MsgWin_Init(const void *resource, const TextTable *table, i32 side);
void MsgWin_Term();
void MsgWin_Open();
void MsgWin_Close();
void MsgWin_Draw(i32 line); // line -1: no text
void MsgWin_SetText(const TextTable *table);
void MsgWin_SetSide(i32 side);
void MsgWin_SetBoxParam(i32 spacing, i32 lineSpacing);
void MsgWin_PortSameTop();

// With a text that is in no table. After Hd, the caller draws the text itself.
void MsgWin_PortDrawString(const char16_t *text);
void MsgWin_PortDrawStringHd(const char16_t *text);
void MsgWin_PortDrawClip(void *draw, FlashDrawState *clip);

// What is left of a width beside the window's text.
i32 MsgWin_PortLineRoom(i32 width);

struct IconWin {
    FlashPlayer player;
    Ref<const TexSet> icons;
    Ref<TexRecord> textures[5];
};
extern Ref<IconWin> gIconWin;

void IconWin_Init(const void *resource, const TexSet *icons);
void IconWin_Term();
void IconWin_Draw();
void IconWin_Open();
void IconWin_Close();
void IconWin_SetIcon(i32 icon);
void IconWin_PortHideWords();

struct GetWin {
    TextBox boxes[5];
    FlashPlayer player;
    Ref<TexRecord> textures[13];
    Ref<const ItemTblEntry> items;
    i32 kind;
    i32 box1;
    i32 box2;
    i32 line1;
    i32 value; // also the text of line 2
    i32 twoLines;
    i32 sound;
};
extern Ref<GetWin> gGetWin;

enum GetWinKind : i32 {
    kGotCharacter = 0,
    kGotStage = 1,
    kGotItem = 2,
    kGotMoney = 6,
    kGotSaga = 7,
    kGotChapter = 8,
    kGotBall = 9,
};

void GetWin_Init(const void *resource, i32 layout);
void GetWin_Term();
void GetWin_Setup(i32 kind, i32 value);
void GetWin_Open();
void GetWin_Next();
void GetWin_Close();
void GetWin_Draw();

// 1 in the frame in which an opening, a change or a closing is done.
i32 GetWin_IsAnimating();

// What the window shows one after the other.
struct GetWinList {
    struct Thing {
        i32 kind, value;
    };
    Thing things[17];
    i32 count, shown;
};
void GetWinList_Add(GetWinList *list, i32 kind, i32 value);
void GetWinList_ShowNext(GetWinList *list);

// Gives the player a fighter, a stage or an item, and lists it when he hasn't had it.
void GetWinList_Give(GetWinList *list, i32 kind, i32 number);
