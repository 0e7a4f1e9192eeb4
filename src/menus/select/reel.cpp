/*
 * Shows seven fighters as chips and scrolls from one set of seven to the next. Each fill moves the
 * present ids and textures to a second set of chips before the new ones go in, so the old row can
 * be seen leaving. Reel_Scroll starts the motion and sets moving, which Reel_Update clears on the
 * animation's trigger. Reel_Prepare turns moving into clip flags and so has to run before drawing.
 */
#include "menus/select/reel.h"

#include "menus/clips.h"
#include "menus/screen.h"
#include "sys/files/archive.h"

namespace {

constexpr const char *kChip = "mc_chara_chip_%03d";
constexpr i32 kChips = 2 * kReelPlaces; // the second half scrolls out

// The bitmaps of the seven chips; those of the ones that scroll out follow one another.
constexpr i32 kChipPictures[kReelPlaces] = {8, 11, 12, 13, 14, 15, 16};
constexpr i32 kFirstPrevious = 18;

void showIds(FighterReel *reel, const i32 ids[kReelPlaces])
{
    for (i32 i = 0; i < kReelPlaces; i++) {
        // A reference to the texture slot, so it must be copied to the outgoing chip before the
        // new icon overwrites it. The outgoing ones take slots 18 to 24, the last of the 25.
        Ref<TexRecord> &picture = reel->textures[kChipPictures[i]];
        reel->previous[i] = reel->ids[i];
        reel->textures[kFirstPrevious + i] = picture;
        reel->ids[i] = ids[i];
        picture = Reel_GetIcon(reel->icons, ids[i]);
    }
}

void showArrow(FighterReel *reel, const char *arrow, const char *icon, const ClipCell &cell, bool on)
{
    Clip_Show(&reel->player, nullptr, arrow, on);
    Clip_SetCell(&reel->player, arrow, icon, cell);
}

} // namespace

void Reel_Init(FighterReel *reel, const void *sprites, const ScreenPicture *pictures, i32 animation, const void *icons)
{
    *reel = {};
    reel->icons = static_cast<const u8 *>(icons);
    Screen_BindPictures(sprites, pictures, kReelPictures, reel->textures);
    Flash_Create(&reel->player, Archive_GetEntry(sprites, animation), reel->textures);
    Flash_Play(&reel->player, 1);
}

void Reel_Term(FighterReel *reel)
{
    Flash_Destroy(&reel->player);
}

void Reel_Update(FighterReel *reel)
{
    constexpr u32 kScrolled = 1;
    Flash_Advance(&reel->player);
    if (reel->player.triggers & kScrolled)
        reel->moving = 0;
}

void Reel_ShowRow(FighterReel *reel, const GridCell *cells, i32 row)
{
    i32 ids[kReelPlaces];
    for (i32 i = 0; i < kReelPlaces; i++)
        ids[i] = cells[row * kReelPlaces + i].id;
    showIds(reel, ids);
}

void Reel_ShowForms(FighterReel *reel, const GridCell &cell)
{
    i32 ids[kReelPlaces];
    // Places behind the last form are filled with kEmpty: three forms leave four empty chips.
    for (i32 i = 0; i < kReelPlaces; i++)
        ids[i] = i < cell.formCount ? cell.forms[i] : GridCell::kEmpty;
    showIds(reel, ids);
}

void Reel_Scroll(FighterReel *reel, const char *label)
{
    Flash_GotoLabel(&reel->player, label, 1);
    reel->moving = 1;
}

void Reel_SendChip(FighterReel *reel, i32 place, const char *label)
{
    Clip_Goto(&reel->player, nullptr, Clip_Number(kChip, place).text, label);
}

void Reel_Prepare(FighterReel *reel, i32 owner, bool arrows)
{
    constexpr i32 kWidth = 64, kHeight = 32;
    FlashPlayer *player = &reel->player;
    // The name plates lie two to a row: owner 3 gives the cell at x = 64, y = 32.
    Clip_SetCell(player, nullptr, "mc_plate_text", {owner % 2 * kWidth, owner / 2 * kHeight, kWidth, kHeight});
    showArrow(reel, "mc_yajirusi_up", "mc_yajirusi_icon_up", {0, 32, 32, 32}, arrows);
    showArrow(reel, "mc_yajirusi_down", "mc_yajirusi_icon_down", {32, 32, 32, 32}, arrows);

    const FlashClipRef mask = Clip_Find(player, nullptr, "mc_chara_mask");
    // The mask is needed only while two rows are on the move; at rest the chips are drawn
    // unmasked.
    Flash_ClipSetFlags(player, &mask, kFlashClipMaskSource | kFlashClipVisible, reel->moving);
    for (i32 i = 0; i < kChips; i++) {
        const FlashClipRef chip = Clip_Find(player, nullptr, Clip_Number(kChip, i).text);
        Flash_ClipSetFlags(player, &chip, kFlashClipMasked, reel->moving);
    }
}

TexRecord *Reel_GetIcon(const void *icons, i32 fighter)
{
    return Archive_GetTexture(icons, fighter + 1);
}
