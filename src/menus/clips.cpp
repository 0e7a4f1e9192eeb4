#include "menus/clips.h"

#include "sys/flash/timeline.h"

#include <cstdio>
#include <string_view>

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

void Clip_SetWords(FlashPlayer *player, const char *row, const ClipCell &cell, i32 texture)
{
    const i32 uv[4] = {cell.x, cell.y, cell.x + cell.width, cell.y + cell.height};
    const FlashClip *holder = FlashClipList_FindByName(player->clips, row);
    for (u16 i = 0; holder && i < holder->timeline.depthCount; i++) {
        const FlashClip *clip = holder->timeline.slots[i].clip;
        const std::string_view name = clip ? clip->name : "";
        const FlashClipRef word = {clip ? clip->index : -1, 0};
        if (!name.ends_with("_off") && !name.ends_with("_on"))
            continue;
        Flash_ClipSetUv(player, &word, uv);
        Flash_ClipSetTex(player, &word, texture);
    }
}

FlashClipRef Clip_FindFace(FlashPlayer *player, const char *part, i32 number)
{
    const FlashClipList *list = player->clips;
    for (i32 i = 0; i < list->count; i++) {
        const std::string_view name = list->clips[i].name;
        if (name.starts_with("mc_guide_") && name.ends_with(part) && number-- == 0)
            return {i, 0};
    }
    return {-1, 0};
}
