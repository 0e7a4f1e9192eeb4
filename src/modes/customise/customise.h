// Where players dress and train their fighters and buy items: its menu, the equipment and the shop.
//
// This is what the three screens share.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/clip.h"

enum EvoStep : i32 {
    kStepEvoMenu = 48,
    kStepEvoEquipment = 49,
    kStepEvoShop = 50,
};

enum EvoMember : i32 {
    kEvoMenu = 1,
    kEvoShop = 2,
    kEvoEquipment = 3,
};

constexpr i32 kEvoArchiveSlot = 7;

// A guide: what he says, and his face.
struct EvoGuide {
    static constexpr i32 kNoLine = -1;

    Ref<const u8> lipTable;
    i32 voices; // the first line's file
    i32 line;   // said last; the message window shows it
    i32 blink, mouth;
};
void EvoGuide_Init(EvoGuide *guide, const void *lipTable, i32 voices);
void EvoGuide_Say(EvoGuide *guide, i32 line);

// face: which one of the animation's.
void EvoGuide_Animate(EvoGuide *guide, FlashPlayer *player, i32 face, bool isSilent);
