// Songs and stages that the player has added. Both lists are built once, at the start, and never change.
//
// Each item stands for a numbered disc file that no disc has, so the game reaches it like its own.
#pragma once

#include "platform/types.h"

constexpr i32 kMaxSongs = 40;
constexpr i32 kMaxStages = 26;

void PortSongs_Init();
const char *PortSongs_Dir(); // empty when there is none
i32 PortSongs_Count();
const char *PortSongs_Name(i32 index);
i32 PortSongs_Offset(i32 index); // what stands for the song in the game's music lists
i32 PortSongs_IsFile(const char *path);
void PortSongs_Refresh();

extern i32 gPortSongCount;
extern char gPortSongNames[kMaxSongs][64];
extern i32 gPortSongOffsets[kMaxSongs];

void PortStages_Init();
const char *PortStages_Dir();
i32 PortStages_Count();
const char *PortStages_Name(i32 index);
i32 PortStages_ImagePath(i32 index, char *path, i32 size);

extern i32 gPortExtraStageCount;
extern char gPortStageNames[kMaxStages][64];
extern i32 gPortExtraStages[kMaxStages]; // their stage ids

// The added file that a disc file's key stands for. Returns 0 when it stands for none.
i32 PortSongs_Alias(const char *key, char *path, i32 size);
i32 PortStages_Alias(const char *key, char *path, i32 size);

// The room that the game has for a stage file, and whether a disc file of this length fits if it is one.
i32 Port_StageBufSize();
i32 Port_StageFits(const char *key, i32 length);

// The stage, screen and music that a test run asks for, or -1.
i32 Port_TestStage();
i32 Port_TestScreen();
i32 Port_TestBgm();
