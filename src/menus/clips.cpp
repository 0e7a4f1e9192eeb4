#include "menus/clips.h"

#include <cstdio>

ClipName Clip_Number(const char *format, i32 number)
{
    ClipName name;
    std::snprintf(name.text, sizeof(name.text), format, number);
    return name;
}

FlashClipRef Clip_Find(FlashPlayer *player, const char *parent, const char *name)
{
    FlashClipRef clip;
    Flash_FindLabel(player, parent, name, &clip);
    return clip;
}

void Clip_Show(FlashPlayer *player, const char *parent, const char *name, bool on)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    Flash_ClipSetFlags(player, &clip, kFlashClipVisible, on);
}

void Clip_Goto(FlashPlayer *player, const char *parent, const char *name, const char *label)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    Flash_ClipGotoLabel(player, &clip, label);
}

void Clip_SetCell(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    const i32 uv[4] = {cell.x, cell.y, cell.x + cell.width, cell.y + cell.height};
    Flash_ClipSetUv(player, &clip, uv);
    Flash_ClipSetTex(player, &clip, texture);
}
