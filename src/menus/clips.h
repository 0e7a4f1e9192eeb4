// Clips by their names, as menus use them: looked up in every frame, since animations place and remove them.
//
// The parent may be null; a name may be one of a numbered group. Nothing happens when there is no such clip.
#pragma once

#include "core/real.h"
#include "platform/types.h"
#include "sys/flash/clip.h"

struct TextBox;

struct ClipName {
    char text[64];
};
ClipName Clip_Number(const char *format, i32 number);

FlashClipRef Clip_Find(FlashPlayer *player, const char *parent, const char *name);
void Clip_Show(FlashPlayer *player, const char *parent, const char *name, bool on);
void Clip_Goto(FlashPlayer *player, const char *parent, const char *name, const char *label);
void Clip_SetTex(FlashPlayer *player, const char *parent, const char *name, i32 texture);
void Clip_SetColor(FlashPlayer *player, const char *parent, const char *name, Real brightness);

// Writes a line of the box's texts in the clip's place; a negative one takes the text away.
void Clip_SetLine(FlashPlayer *player, const char *parent, const char *name, i32 line, TextBox *box, i32 dy = 0);

// A cell of the clip's texture, given by its left top corner and its size.
struct ClipCell {
    i32 x, y, width, height;
};
void Clip_SetCell(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture = 0);

// On both looks of a text, the plain and the lit one: the clips "name_off" and "name_on".
void Clip_SetText(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture = 0);

// The words of a row whose clips have names that only the disc knows: those for the plain and the lit look.
void Clip_SetWords(FlashPlayer *player, const char *row, const ClipCell &cell, i32 texture = 0);

// The arrows above and below a list, where it goes on.
void Clip_ShowArrows(FlashPlayer *player, bool up, bool down);

// The clip is drawn only inside the window, which must stay where it is; everywhere without one.
struct ClipWindow {
    i32 left, right, top, bottom;
};
void Clip_SetWindow(FlashPlayer *player, const FlashClipRef *clip, const ClipWindow *window);

// The eyes ("_eye") or the mouth ("_mouth") of the movie's guides, by their order. How their names begin, only the
// disc knows.
FlashClipRef Clip_FindFace(FlashPlayer *player, const char *part, i32 number = 0);
