// The selects of missions, survival runs and courses: a list of plates, and behind each what awaits the player there.
// They differ in their labels, texts and records.
//
//     UbScreen_Init(&work->menu.screen, member); // or its file
//     PlateMenu_Init(&work->menu, &kStyle, work->textures);
//     const i32 result = UbScreen_Run(&work->menu.screen, {...});
//     PlateMenu_Term(&work->menu);
#pragma once

#include "core/ref.h"
#include "modes/ultimate/loop.h"
#include "platform/types.h"

struct TexRecord;
struct TextBox;

enum PlateView : i32 {
    kPlateList = 0,
    kPlateDetail = 1,
};

enum PlateChoice : i32 {
    kPlateNothing,
    kPlateOpened,
    kPlateConfirmed,
    kPlateCancelled,
};

struct PlateStyle {
    i32 menuPage;
    i32 plates;
    i32 greeting; // voice line, -1 for none

    // Entries of the screen's sprites.
    u8 animation, background, icons, iconWindow;
    u8 lipTable; // 0 for none

    const char *open, *close; // labels with a plate's number
    i32 firstNumber;
    const char *cancel;
};

struct PlateMenu {
    UbScreen screen;
    Ref<const PlateStyle> style;
    i32 cursor;
    i32 view;
};

void PlateMenu_Init(PlateMenu *menu, const PlateStyle *style, FlashTextures textures);
void PlateMenu_Term(PlateMenu *menu);
void PlateMenu_UpdateTalk(PlateMenu *menu);

// False while the animation takes no input. The first time, the guide greets the player.
bool PlateMenu_BeginInput(PlateMenu *menu);
PlateChoice PlateMenu_Input(PlateMenu *menu, i32 *result);
void PlateMenu_PlayMove(PlateMenu *menu);
void PlateMenu_OpenDetail(PlateMenu *menu);

// The screen draws its plates and its details between these two.
void PlateMenu_BeginDraw(PlateMenu *menu);
void PlateMenu_EndDraw(PlateMenu *menu);

void PlateMenu_DrawPlate(PlateMenu *menu, i32 plate, i32 titleLine, TextBox *title, i32 rank);

// The best result as the save keeps it: rank, hours, minutes and seconds.
void PlateMenu_DrawBest(PlateMenu *menu, const u8 best[4], i32 score);
