// The menu of the customising mode: equipment, shop, and a guide who explains both.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/guide.h"
#include "modes/customise/customise.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum EvoTopExit : i32 {
    kEvoToMainMenu = 0,
    kEvoToEquipment = 1,
    kEvoToShop = 2,
};

struct EvoTopWork {
    static constexpr u32 kLeaving = 0x01;
    static constexpr u32 kFading = 0x02;
    static constexpr u32 kStarted = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr u32 kExplaining = 0x20;

    Ref<u8> sprites;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[13];
    MenuGuide guide;
    i32 plate; // 0 equipment, 1 shop, 2 explanation; -1 until the guide has greeted the player
    i32 exitCode;
    i32 idleFrames;
    i32 leaveCountdown;
    u32 flags;
    Real clouds;
};
extern Ref<const EvoTopWork> gEvoTop; // while the menu runs

// Returns an EvoTopExit.
i32 EvoTop_Run(i32 member);
void EvoTop_Init(EvoTopWork *top, i32 member);
void EvoTop_Term(EvoTopWork *top);
void EvoTop_Update(EvoTopWork *top);
void EvoTop_Draw(EvoTopWork *top);
void EvoTop_Input(EvoTopWork *top);
i32 EvoTop_Leave(EvoTopWork *top);
