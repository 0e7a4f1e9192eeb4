// The list of the loaded mods. The game's thread makes it; others hold the lock while they use it.
#pragma once

#include "platform/types.h"

constexpr i32 kMaxMods = 32, kMaxModSettings = 24, kMaxModChoices = 8;

enum ModSettingType : i32 { kModToggle, kModSlider, kModChoice };

struct ModSetting {
    char id[32];
    char label[64];
    char tip[160];
    ModSettingType type;
    double min, max, step;
    double initial;
    i32 choiceCount;
    char choices[kMaxModChoices][32];
    double value; // always from min to max; a choice's counts from 0

    double limit(double wish) const { return wish >= min ? wish < max ? wish : max : min; } // no number: min
};

struct ModInfo {
    enum Use : i32 { kFrame = 1, kHud = 2, kCamera = 4 };

    char id[64]; // its folder's name
    char name[64];
    char version[24];
    char author[64];
    char description[256];
    char status[256]; // why it stopped
    i32 enabled;
    bool isBarred; // loading it took too long: it isn't tried again before the player switches it on
    i32 uses;
    i32 settingCount;
    ModSetting settings[kMaxModSettings];
};

void Mods_Lock();
void Mods_Unlock();
i32 Mods_Count();
ModInfo *Mods_Info(i32 index); // null for one that isn't there

void Mods_SettingChanged(); // the next tick writes the file
void Mods_ReloadAsk();      // the next tick loads everything anew
const char *Mods_Folder();
