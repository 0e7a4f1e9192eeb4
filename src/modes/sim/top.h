// The Sim's menu: a new run, the best ones so far, and how it is played.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/loop.h"
#include "platform/types.h"

enum SimTopState : i32 {
    kSimTopPlates,
    kSimTopRecords,
    kSimTopHelp,
};

struct SimTopWork {
    static constexpr i32 kTextures = 26;
    static constexpr i32 kRows = 5, kLastTop = 5;
    static constexpr i32 kLastPage = 10;

    UbScreen screen;
    Ref<TexRecord> textures[kTextures];
    Ref<const u8> faces;
    Ref<const TextTable> help;
    TextBox helpBox;
    i32 cursor;
    i32 state;
    i32 top;     // the first record shown
    i32 sliding; // the record that comes into sight or leaves it
    i32 page;    // of the help
    i32 iconCell;
    i32 starTimer, starFrame;
};
extern Ref<SimTopWork> gSimTop;

// Begins a new run, too.
void SimTop_Init(i32 member);
void SimTop_Term();
void SimTop_Update();
void SimTop_UpdateVoice();
void SimTop_Input(i32 *result); // writes 0 when the player backs out
void SimTop_Draw();
void SimTop_ClipGoto(FlashPlayer *player, i32 state, const char *label);
void SimTop_ShowStar(const char *row, i32 visible);
