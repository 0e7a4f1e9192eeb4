// Clips by their names, as menus use them: looked up in every frame, since animations place and remove them.
//
// The parent may be null; a name may be one of a numbered group. Nothing happens when there is no such clip.
#pragma once

#include "platform/types.h"
#include "sys/flash/clip.h"

struct ClipName {
    char text[64];
};
ClipName Clip_Number(const char *format, i32 number);

FlashClipRef Clip_Find(FlashPlayer *player, const char *parent, const char *name);
void Clip_Show(FlashPlayer *player, const char *parent, const char *name, bool on);
void Clip_Goto(FlashPlayer *player, const char *parent, const char *name, const char *label);

// A cell of the clip's texture, given by its left top corner and its size.
struct ClipCell {
    i32 x, y, width, height;
};
void Clip_SetCell(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture = 0);

// The words of a row: its clips for the plain and the lit look, whose names end in "_off" and "_on".
void Clip_SetWords(FlashPlayer *player, const char *row, const ClipCell &cell, i32 texture = 0);

// The eyes ("_eye") or the mouth ("_mouth") of the movie's guides, by their order. Their clips bear the guides' names,
// which only the disc knows.
FlashClipRef Clip_FindFace(FlashPlayer *player, const char *part, i32 number = 0);
