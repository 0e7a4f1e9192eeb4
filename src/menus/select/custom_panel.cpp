/*
 * Runs the animation of the panel: four item plates, and the costume as a name or as a numbered
 * plate. Callers count plates and costumes from 0, while the clips are numbered from 1, so each
 * name is built with one added. Before drawing, the caller sets how many plates and costumes there
 * are and calls the functions that show them.
 */
#include "menus/select/custom_panel.h"

#include "menus/clips.h"
#include "menus/costume_caption.h"
#include "menus/screen.h"
#include "menus/text_box.h"
#include "sys/files/archive.h"

namespace {

constexpr const char *kPlate = "mc_custom_plate_%d";
constexpr const char *kCostume = "mc_color_plate_%d";
constexpr i32 kCostumePlates = 8;

void showPlate(FlashPlayer *player, i32 number, bool open, bool itemsLead)
{
    constexpr i32 kWidth = 256, kHeight = 32;
    constexpr Real kDim = 0.3_r;
    const ClipName name = Clip_Number(kPlate, number + 1);
    // A plate that can't be chosen stays visible, but dimmed.
    Clip_SetColor(player, nullptr, name.text, open ? 1.0_r : kDim);
    // The texts lie below each other in rows of 32, so plate 2 takes its own from y 64.
    Clip_SetText(player, name.text, "mc_custom_text", {0, number * kHeight, kWidth, kHeight});
    // The first plate stands for no items and so never has an arrow.
    Clip_Show(player, name.text, "mc_yajirusi", number > 0 && itemsLead);
}

void hideCostumes(FlashPlayer *player)
{
    for (i32 i = 1; i <= kCostumePlates; i++)
        Clip_Show(player, nullptr, Clip_Number(kCostume, i).text, false);
}

} // namespace

void CustomPanel_Init(CustomPanel *panel, const void *sprites, const ScreenPicture *pictures, i32 animation)
{
    *panel = {};
    // All plates can be chosen at first. The costumes stay at 0, so no name or number appears
    // until the caller sets them.
    panel->plates = kCustomPlates;
    // Bound first, because the player is created with this array.
    Screen_BindPictures(sprites, pictures, kCustomPictures, panel->textures);
    Flash_Create(&panel->player, Archive_GetEntry(sprites, animation), panel->textures);
    Flash_Play(&panel->player, 1);
}

void CustomPanel_Term(CustomPanel *panel)
{
    Flash_Destroy(&panel->player);
}

void CustomPanel_SendPlate(CustomPanel *panel, i32 plate, const char *label)
{
    Clip_Goto(&panel->player, nullptr, Clip_Number(kPlate, plate + 1).text, label);
}

void CustomPanel_SendCostume(CustomPanel *panel, i32 costume, const char *label)
{
    Clip_Goto(&panel->player, nullptr, Clip_Number(kCostume, costume + 1).text, label);
}

void CustomPanel_ShowPlates(CustomPanel *panel, i32 side, bool itemsLead)
{
    FlashPlayer *player = &panel->player;
    // The picture holds two arrows side by side: the first side takes the right one, the other
    // side the left one.
    Clip_SetCell(player, nullptr, "mc_yajirusi", {side == 0 ? 32 : 0, 0, 32, 32});
    for (i32 i = 0; i < kCustomPlates; i++)
        showPlate(player, i, i < panel->plates, itemsLead);
    KlxCostume_FixArrows(player);
}

void CustomPanel_ShowCostumeName(CustomPanel *panel, i32 costume, TextBox *box)
{
    FlashPlayer *player = &panel->player;
    // Name and number exclude each other, so plates left from an earlier call must go.
    hideCostumes(player);
    const FlashClipRef clip = Clip_Find(player, nullptr, "mc_color_name_text");
    // Without a text table, or with a costume out of range, the box gets line -1 in place of a
    // caption.
    if (box->table && 0 <= costume && costume < panel->costumes)
        KlxCostume_AttachCaption(player, &clip, costume + 1, panel->costumes, TextTable_GetLine(box->table, costume),
                                 box);
    else
        TextBox_AttachLine(player, &clip, 0, 0, -1, box);
}

void CustomPanel_ShowCostumeNumber(CustomPanel *panel, i32 costume)
{
    constexpr i32 kWidth = 64, kHeight = 32;
    FlashPlayer *player = &panel->player;
    hideCostumes(player);
    // Comes after the hiding, so a costume the fighter doesn't have leaves no plate on show.
    if (costume >= panel->costumes)
        return;
    const ClipName name = Clip_Number(kCostume, costume + 1);
    const FlashClipRef plate = Clip_Find(player, nullptr, name.text);
    Flash_ClipSetFlags(player, &plate, kFlashClipVisible, 1);
    Flash_ClipSetOffset(player, &plate, 0, 0);
    // The numbers lie in two columns: costume 5 takes the cell at x 64, y 64.
    Clip_SetText(player, name.text, "mc_color_text", {costume % 2 * kWidth, costume / 2 * kHeight, kWidth, kHeight});
}
