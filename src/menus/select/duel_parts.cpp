/*
 * Holds the picture lists of the duel's selection screens, sets up and draws their shared windows,
 * and readies one side for drawing. All entry numbers refer to the one archive that is passed in
 * as sprites. DuelWindows_Init must come before DuelWindows_Draw, and DuelWindows_Term ends the
 * windows. For each side, DuelSide_Prepare sets the face, then the names, then the reel and the
 * panel.
 */
#include "menus/select/duel_parts.h"

#include "menus/clips.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/select/stage_picker.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "text/lettering/name_font.h"
#include "ui/accessibility.h"

// In the picture lists the position is the number of the animation's bitmap, and the pair gives
// entry and record: bitmap 3 of the reel takes record 0 of entry 21. Empty pairs have entry 0,
// which means no picture, and must stay to keep the later ones in place.
const PickerParts kDuelPickerParts = {
    .reelPictures = {{17, 0},
                     {18, 1},
                     {17, 1},
                     {21, 0},
                     {18, 2},
                     {18, 4},
                     {18, 3},
                     {19, 0},
                     {},
                     {},
                     {23, 0},
                     {},
                     {},
                     {},
                     {},
                     {},
                     {},
                     {23, 1}},
    .panelPictures =
        {{26, 1}, {30, 1}, {28, 0}, {27, 1}, {23, 1}, {28, 1}, {29, 0}, {27, 0}, {29, 1}, {26, 0}, {30, 0}},
    .reel = {24, 25},
    .panel = {32, 33},
    .grid = 42,
    .icons = 45,
    .names = 43,
    .forms = 44,
    .costumeNames = 57,
};

namespace {

constexpr i32 kLitSongNameSheets = 3;
constexpr i32 kHelp = 51, kItems = 53, kLegend = 54, kLegendWords = 55;

const TexRecord *sheetOf(const void *sprites, i32 entry)
{
    // Only the first record of the entry's texture set is used, so each sheet needs an entry of
    // its own.
    return Archive_BindTextures(sprites, entry)->records;
}

struct FaceClips {
    const char *picture, *mask;
};
// Indexed by the picker's side: left, then right.
constexpr FaceClips kFaceClips[2] = {{"mc_single_chara_l", "mc_face_mask_l"}, {"mc_single_chara_r", "mc_face_mask_r"}};

void showFace(FighterPicker *picker, FlashPlayer *player, const StagePicker &stage)
{
    const FaceClips &clips = kFaceClips[picker->side];
    const FlashClipRef mask = Clip_Find(player, nullptr, clips.mask);
    // The mask and the masking of the face are switched by the same value, so the face is only cut
    // while the stage picker covers it and is whole otherwise.
    Flash_ClipSetFlags(player, &mask, kFlashClipMaskSource | kFlashClipVisible, stage.covers);
    const FlashClipRef picture = Clip_Find(player, nullptr, clips.picture);
    // While the stage picker is open the face is hidden altogether, whether masked or not.
    Flash_ClipSetFlags(player, &picture, kFlashClipVisible, !stage.open);
    Flash_ClipSetFlags(player, &picture, kFlashClipMasked, stage.covers);
    FacePicture_Show(&picker->loaders->faces[picker->side], player, clips.picture);
}

// Gives the number of the player who controls a side, or 2 for the computer. Against another
// player the sides give 0 and 1, with computers only 2 and 2, and in other duels 0 and 2. The
// choice between human and computer must agree with the one made when the battle is set up.
i32 ownerOf(i32 side, i32 opponent)
{
    constexpr i32 kComputer = 2;
    const bool human = side == 0 ? opponent != kDuelComputers : opponent == kDuelAgainstPlayer;
    return human ? side : kComputer;
}

} // namespace

// The position is again the number of the bitmap. Places 22 and 23 are empty because the faces go
// there, as kFaceSlot says. Only the first 25 of the kDuelPictures places are written out; the
// rest are zero and so have no picture.
const ScreenPicture kDuelPicture[kDuelPictures] = {{kStageNameSheets, 0},
                                                   {kSongNameSheets, 0},
                                                   {kLitSongNameSheets, 0},
                                                   {1, 0},
                                                   {2, 0},
                                                   {},
                                                   {},
                                                   {},
                                                   {},
                                                   {5, 0},
                                                   {7, 0},
                                                   {},
                                                   {},
                                                   {},
                                                   {},
                                                   {},
                                                   {8, 0},
                                                   {9, 0},
                                                   {10, 0},
                                                   {11, 0},
                                                   {12, 0},
                                                   {47, 0},
                                                   {},
                                                   {},
                                                   {21, 0}};

void DuelWindows_Init(const void *sprites)
{
    // The order counts: names of stages, names of songs, then the lit names of songs.
    Port_NameFontSheets(sheetOf(sprites, kStageNameSheets), sheetOf(sprites, kSongNameSheets),
                        sheetOf(sprites, kLitSongNameSheets));
    // Uses the same entries as the pickers, so that both take the names from the same tables.
    Port_CacheFighterNames(Archive_GetEntry<const TextTable>(sprites, kDuelPickerParts.names),
                           Archive_GetEntry<const TextTable>(sprites, kDuelPickerParts.forms));
    // Both sides build their panel from the same entry, and the second argument is the side.
    ItemPanel_Init(Archive_GetEntry(sprites, kItems), 0);
    ItemPanel_Init(Archive_GetEntry(sprites, kItems), 1);
    ItemHelp_Init(Archive_GetEntry(sprites, kHelp));
    IconWin_Init(Archive_GetEntry(sprites, kLegend), Archive_BindTextures(sprites, kLegendWords));
}

void DuelWindows_Term()
{
    // Ends the windows in the reverse order of their start.
    IconWin_Term();
    ItemHelp_Term();
    ItemPanel_Term(1);
    ItemPanel_Term(0);
}

void DuelWindows_Draw(i32 helpItem)
{
    // Draws the waiting texts first, so that the windows lie over them and not under.
    Font_FlushAll();
    IconWin_Draw();
    ItemPanel_Draw(0);
    ItemPanel_Draw(1);
    // Comes last, so the help lies over the item panels.
    ItemHelp_Draw(helpItem);
}

void DuelSide_Prepare(FighterPicker *picker, i32 opponent, bool hasTurn, FlashPlayer *player, const StagePicker *stage)
{
    showFace(picker, player, *stage);
    Picker_ShowNames(picker, player);
    // Here the picker learns who controls the side, which can be the computer, and not just which
    // side it is.
    Picker_Prepare(picker, ownerOf(picker->side, opponent), hasTurn);
}
