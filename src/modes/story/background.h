// What moves behind the chapter menu and the outro: each saga has its own.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

struct ModeBgWork {
    Ref<const TexSet> picture;
    FlashPlayer player;
    Ref<TexRecord> textures[13];
    Real across[2], down[2];
    i32 saga;
};
extern Ref<ModeBgWork> gModeBg;

void ModeBg_Init(const u8 *sagaData);
void ModeBg_Term();
void ModeBg_Draw();
