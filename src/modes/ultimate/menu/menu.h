// The menu of the ultimate modes: Sim, missions, survival, ladder and courses, told by two guides.
#pragma once

#include "core/ref.h"
#include "modes/ultimate/loop.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

struct TextTable;

struct UbMenuWork {
    UbScreen screen;
    UbGuide secondGuide;
    Ref<const TextTable> messages;
    Ref<TexRecord> textures[17];
    i32 cursor;
    i32 iconFrame;
};
extern Ref<UbMenuWork> gUbMenu;
extern i32 gUbMenuSurvivalOpen;

void UbMenu_Init(i32 member);
void UbMenu_Term();
void UbMenu_Update();
void UbMenu_UpdateVoice();
void UbMenu_Draw();
void UbMenu_Input(i32 *result);
