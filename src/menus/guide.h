// A guide who talks on a menu: what he says, and his face.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct FlashPlayer;

struct MenuGuide {
    static constexpr i32 kNoLine = -1;

    Ref<const u8> lipTable;
    i32 voices; // the first line's file
    i32 line;   // said last; the message window shows it
    i32 blink, mouth;
};
void MenuGuide_Init(MenuGuide *guide, const void *lipTable, i32 voices);
void MenuGuide_Say(MenuGuide *guide, i32 line);

void MenuGuide_Animate(MenuGuide *guide, FlashPlayer *player, bool isSilent);
