// The moving background of a tournament, behind the entry select and the bracket.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

struct TourBackground {
    Ref<u8> sprites;
    FlashPlayer player;
    Ref<const TexSet> picture;
    Ref<TexRecord> textures[11];
    i32 tournament;
    Real cloud;
};
extern Ref<TourBackground> gTourBg;

constexpr i32 kTourBgExtras = 3;

// The bracket adds pictures of its own; others pass null.
void TourBg_Init(i32 tournament, const Ref<TexRecord> *extras);
void TourBg_Term();
void TourBg_Draw();
