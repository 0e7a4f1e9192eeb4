// The disc files that belong to a character: loaded when they are first asked for, and kept for the battle.
#pragma once

#include "platform/types.h"

struct BtlParamPack;

constexpr i32 kCharacters = 250;

// Files on the disc, one for each of them.
constexpr i32 kFirstMotionFile = 5150, kFirstExtraFile = 5400;

enum CharaFile : i32 { kCharaPack, kCharaSkillList, kCharaLips, kCharaMotions, kCharaExtra };

// Null for an empty or missing file.
u8 *CharaFile_Get(i32 character, CharaFile file);
void CharaFile_FreeAll();

// Null when his pack has none.
BtlParamPack *CharaFile_GetParameters(i32 character);
