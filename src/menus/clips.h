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
