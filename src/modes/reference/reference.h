// The character reference: all fighters that the player has met, with their story, their voice, what the guide thinks
// of them, and their model.
#pragma once

#include "core/ref.h"
#include "menus/select/loaders.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum CharRefState : i32 {
    kRefIntro = 0,
    kRefList = 1,
    kRefDetails = 2,
    kRefProfile = 3,
    kRefVoice = 4,
    kRefComment = 5,
    kRefCostume = 6,
    kRefView = 7,
    kRefViewWait = 8,
    kRefLeaving = 9,
};

constexpr i32 kRefPlates = 4; // profile, voice, comment, costume

struct CharRefEntry {
    i32 character;
    i32 firstComment;
    i32 comments;
};

struct CharRefWork {
    static constexpr i32 kEntries = 161;
    static constexpr i32 kRows = 5;
    static constexpr i32 kBigPicture = 2, kGuide = 32, kGuideFace = 42; // slots; the guide has two faces

    Ref<u8> sprites;
    Ref<const TextTable> messages;
    Ref<const u8> lipTable;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[44];
    SelectLoaders loaders;
    CharRefEntry entries[kEntries];
    i32 count;
    i32 cursor;
    TextBox nameBox, formBox, captionBox, profileBox;
    TextBox rowNames[kRows], rowForms[kRows];
    i32 costume;
    i32 blink, talk;
    i32 line; // the guide's; -1 for none
    i32 plate;
    i32 row; // of the list, under the cursor
    i32 idleFrames;
    i32 lastIdleLine;
    i32 page; // of the comment
    i32 scroll, profileHeight;
    bool turnedBack; // the last page turn led to the previous fighter
    bool rolledUp;   // so did the list: its fifth row stands above the others
    i32 commentLine;
    i32 commentMessage; // 0 while he doesn't comment
    i32 state, previousState;
};
extern Ref<CharRefWork> gCharRef;

i32 CharRef_Run(i32 member);
void CharRef_Init(i32 member);
void CharRef_Term();
void CharRef_BuildList();
void CharRef_Draw();
