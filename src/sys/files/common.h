// The common resources: files that stay loaded from the boot to the end.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct SndBankImage;

struct CommonRes {
    Ref<u8> bootFile; // fonts, pad icons, and the texts that must show before any menu is loaded
    Ref<u8> commonBattle;
    Ref<u8> commonEffects;
    Ref<u8> commonRoster; // tables of fighters and items
    Ref<u8> unused;
    i32 commonBattleSize;
    i32 commonEffectsSize;
    i32 commonRosterSize;

    // Of the running battle.
    Ref<u8> stage;
    i32 stageSize;
    Ref<u8> stageTransition; // while the battle moves to another stage
    Ref<u8> battleMenu;      // pictures and texts of the HUD and the pause menu
    Ref<u8> voiceBank;       // room for the bank of a fighter who changes
    i32 voiceBankSize;
    Ref<u8> storyScript;
    Ref<SndBankImage> soundBanks[4]; // on their way into the sound memory
};

extern Ref<CommonRes> gCommonRes;

void Common_Init();

// Loads the boot file and makes room for the other three.
void Common_LoadBoot();

// Reads the three files and the common sound bank again.
void Common_Reload();
