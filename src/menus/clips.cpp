/*
 * Lets menus change a clip by the names of its parent and itself: most helpers look the clip up on
 * each call, then pass one setting on to the flash player. Others work on groups of clips, picking
 * them by how their names end. Clip windows work through callbacks that run around the drawing of
 * a clip.
 */
#include "menus/clips.h"

#include "menus/text_box.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/sprite.h"

#include <cstdio>
#include <string_view>

namespace {

void beginWindow(void *argument)
{
    const auto *window = static_cast<const ClipWindow *>(argument);
    Sprite_SetScissor(window->left, window->right, window->top, window->bottom);
}

void endWindow(void *)
{
    // Goes back to the whole 512 by 448 screen, not to the scissor that was set before, so windows
    // do not nest.
    Sprite_SetScissor(0, 511, 0, 447);
}

// Icons and the plate itself have two looks, too.
bool isWord(std::string_view name)
{
    // A name such as mc_name_on passes, while mc_icon_name_on and mc_name_plate_on do not.
    const bool hasLooks = name.ends_with("_off") || name.ends_with("_on");
    return hasLooks && !name.starts_with("mc_icon_") && !name.ends_with("_plate_off") && !name.ends_with("_plate_on");
}

} // namespace

ClipName Clip_Number(const char *format, i32 number)
{
    ClipName name;
    // A name too long for the buffer is cut, and the format must take exactly one i32.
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

void Clip_SetTex(FlashPlayer *player, const char *parent, const char *name, i32 texture)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    Flash_ClipSetTex(player, &clip, texture);
}

void Clip_SetColor(FlashPlayer *player, const char *parent, const char *name, Real brightness)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    Flash_ClipSetColor(player, &clip, brightness);
}

void Clip_SetLine(FlashPlayer *player, const char *parent, const char *name, i32 line, TextBox *box, i32 dy)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    TextBox_AttachLine(player, &clip, 0, dy, line, box);
}

void Clip_SetCell(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture)
{
    const FlashClipRef clip = Clip_Find(player, parent, name);
    // A cell holds a corner and a size, but the player wants two corners: {32, 32, 32, 32} becomes
    // 32, 32, 64, 64.
    const i32 uv[4] = {cell.x, cell.y, cell.x + cell.width, cell.y + cell.height};
    Flash_ClipSetUv(player, &clip, uv);
    Flash_ClipSetTex(player, &clip, texture);
}

void Clip_SetText(FlashPlayer *player, const char *parent, const char *name, const ClipCell &cell, i32 texture)
{
    // Both looks get the same cell, so the text stays right when the row is switched between them.
    // The name is given without its ending.
    for (const char *look : {"_off", "_on"}) {
        ClipName clip;
        std::snprintf(clip.text, sizeof(clip.text), "%s%s", name, look);
        Clip_SetCell(player, parent, clip.text, cell, texture);
    }
}

void Clip_SetWords(FlashPlayer *player, const char *row, const ClipCell &cell, i32 texture)
{
    const i32 uv[4] = {cell.x, cell.y, cell.x + cell.width, cell.y + cell.height};
    const FlashClip *holder = FlashClipList_FindByName(player->clips, row);
    // A row that is not found leaves holder null, and the loop ends before it is read. Slots may
    // be empty as well.
    for (u16 i = 0; holder && i < holder->timeline.depthCount; i++) {
        const FlashClip *clip = holder->timeline.slots[i].clip;
        if (!clip || !isWord(clip->name))
            continue;
        const FlashClipRef word = {clip->index, 0};
        Flash_ClipSetUv(player, &word, uv);
        Flash_ClipSetTex(player, &word, texture);
    }
}

FlashClipRef Clip_FindFace(FlashPlayer *player, const char *part, i32 number)
{
    const FlashClipList *list = player->clips;
    for (i32 i = 0; i < list->count; i++) {
        const char *name = list->clips[i].name;
        if (!std::string_view(name).ends_with(part))
            continue;
        // One name may stand on several clips, which then change together.
        const FlashClipRef clips = Clip_Find(player, nullptr, name);
        // Each name counts once, at the index that Clip_Find gives for it. With a_eye, b_eye,
        // a_eye and 0 found for a_eye, number 0 gives a_eye, 1 gives b_eye, and 2 finds nothing
        // and returns index -1.
        if (clips.index == i && number-- == 0)
            return clips;
    }
    return {-1, 0};
}

void Clip_SetWindow(FlashPlayer *player, const FlashClipRef *clip, const ClipWindow *window)
{
    // Only the pointer is handed over, so the window must live as long as the clip is drawn with
    // it; changes to it show without another call. A null window removes both callbacks.
    Flash_ClipSetPreDraw(player, clip, window ? beginWindow : nullptr, const_cast<ClipWindow *>(window));
    Flash_ClipSetPostDraw(player, clip, window ? endWindow : nullptr, nullptr);
}

void Clip_ShowArrows(FlashPlayer *player, bool up, bool down)
{
    constexpr i32 kSize = 32;
    Clip_Show(player, "mc_yajirusi_up", "mc_yajirusi_icon_up", up);
    Clip_Show(player, "mc_yajirusi_down", "mc_yajirusi_icon_down", down);
    // The two arrows lie side by side in the second row of 32 texel cells, up on the left. The
    // cells are set even for an arrow that is hidden.
    Clip_SetCell(player, "mc_yajirusi_up", "mc_yajirusi_icon_up", {0, kSize, kSize, kSize});
    Clip_SetCell(player, "mc_yajirusi_down", "mc_yajirusi_icon_down", {kSize, kSize, kSize, kSize});
}
