// The common resources: files that stay loaded from the boot to the end.
#pragma once

#include "sys/ref.h"
#include "sys/types.h"

struct CommonRes {
    Ref<u8> bootFile; // fonts, pad icons, and the texts that must show before any menu is loaded
    Ref<u8> file2;    // battle pack
    Ref<u8> file3;    // effect pack
    Ref<u8> file4;    // tables of fighters and items
    Ref<u8> unused;
    i32 file2Size;
    i32 file3Size;
    i32 file4Size;
    u32 battle[20]; // what the battle loader keeps here
};
static_assert(sizeof(CommonRes) == 112);

extern Ref<CommonRes> gCommonRes;

void Common_Init();

// Loads the boot file and makes room for the other three.
void Common_LoadBoot();

// Reads the three files and the common sound bank again.
void Common_Reload();
