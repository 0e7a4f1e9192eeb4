// Names of stages and songs that players have added: the disc's pictures lack them, so the overlay draws them where a
// selection screen says, in page pixels. The screens set the index anew in every frame; -1 draws nothing.
#pragma once

#include "platform/types.h"

extern i32 gUiNameReady; // whether the overlay draws them at all
extern i32 gUiNameIdx, gUiNameX, gUiNameY, gUiNameW, gUiNameH;

extern i32 gUiStageChoice; // the menu shows stages, with its buttons in the upper right corner

extern i32 gUiSongReady;
extern i32 gUiSongIdx, gUiSongX, gUiSongY, gUiSongW, gUiSongH, gUiSongLit;

// Tells where a song's name is drawn, for whoever places it.
void Port_SongDebug(i32 state, i32 song, i32 x, i32 y, i32 textX, i32 textY);
