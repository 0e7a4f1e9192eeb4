// What the stage picker shows on the screen's main animation.
#include "core/files/content.h"
#include "menus/clips.h"
#include "menus/select/stage_picker.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "text/stage_art.h"
#include "ui/name_strips.h"

#include <algorithm>

namespace {

constexpr const char *kChip = "mc_map_chip_%02d";
constexpr i32 kChips = 2 * kStageColumns; // the second half scrolls out

constexpr i32 kChipPictures[kStageColumns] = {8, 11, 12, 13, 14, 15};
// Textures from 41 on hold the row that scrolls out, one for each column.
constexpr i32 kFirstPrevious = 41;

constexpr i32 kFirstAddedStage = 99, kFirstAddedSong = 256;

// The names' clips are hidden for what the player has added: the disc's pictures lack those names.
i32 sPortStageNameHidden, sPortSongNameHidden;

// The icon archive keeps stage n at entry n + 1, so stage 12 is entry 13. The locked and the empty
// stage are tested first and keep their own entries whatever their numbers are. Any other stage
// from 99 on gets entry 1, the one of stage 0.
i32 iconEntry(i32 stage)
{
    if (stage == kLockedStage || stage == kNoStage)
        return stage + 1;
    return stage < kFirstAddedStage ? stage + 1 : 1;
}

TexRecord *iconOf(const StagePicker &picker, i32 stage)
{
    // Art from Port_StageArt goes before the archive, so an added stage falls back to entry 1 only
    // when it has none.
    if (void *added = Port_StageArt(stage, kStageChip))
        return static_cast<TexRecord *>(added);
    return Archive_GetTexture(picker.icons, iconEntry(stage));
}

void printName(const char *name, i32 x, i32 y, i32 height, i32 align)
{
    constexpr u32 kWhite = 0xFFFFFFFF, kShadow = 0xC0000000;
    Font_PushStyle();
    Font_SetAlign(align);
    Font_SetColor(kWhite);
    Font_SetShadowMode(1);
    Font_SetShadowColor(kShadow);
    Font_SetShadowOffset(1, 1);
    // Centres the text in the given height: glyphs of 24 in a height of 64 start 20 below y.
    Font_PrintAsciiAt(x, y + (height - Font_GetGlyphHeight()) / 2, name);
    Font_PopStyle();
}

// Prints the name with the font while gUiNameReady isn't set; otherwise it only leaves a rectangle
// and an index in the gUiName globals. That rectangle is 384 by 48 inside the clip's 512 by 64 and
// has the same middle, x + 256.
void showAddedStage(FlashPlayer *player, const FlashClipRef &clip, i32 index)
{
    constexpr i32 kMiddle = 256, kHeight = 64;
    i32 x = 0, y = 0;
    Flash_ClipGetPos(player, &clip, &x, &y);
    if (clip.index < 0 || index >= gPortExtraStageCount)
        return;
    if (!gUiNameReady)
        return printName(gPortStageNames[index], x + kMiddle, y, kHeight, kFontCentre);
    gUiNameX = x + 64;
    gUiNameY = y + 14;
    gUiNameW = 384;
    gUiNameH = 48;
    gUiNameIdx = index;
}

void showStageName(const StagePicker &picker)
{
    constexpr i32 kWidth = 512, kHeight = 64;
    constexpr const char *kName = "mc_map_name";
    const FlashClipRef clip = Clip_Find(picker.player, nullptr, kName);
    // The lower of the two limits counts: a stage below 99 that has no name on the sheets loses
    // the clip and gets no text instead. From 99 on the name comes from the player's list, where
    // stage 101 has index 2.
    if (picker.stage >= std::min(kFirstAddedStage, picker.stageNames)) {
        Flash_ClipSetFlags(picker.player, &clip, kFlashClipVisible, 0);
        sPortStageNameHidden = 1;
        if (picker.stage >= kFirstAddedStage)
            showAddedStage(picker.player, clip, picker.stage - kFirstAddedStage);
        return;
    }
    // Made visible only after it was hidden here, so that otherwise the animation decides about
    // the clip.
    if (sPortStageNameHidden)
        Flash_ClipSetFlags(picker.player, &clip, kFlashClipVisible, 1);
    sPortStageNameHidden = 0;
    // Stage 10 is row 2 of sheet 2, 128 pixels down.
    Clip_SetCell(picker.player, nullptr, kName, {0, picker.stage % kStageNameRows * kHeight, kWidth, kHeight},
                 picker.stage / kStageNameRows);
}

constexpr const char *kMusic = "mc_bgm_now";
constexpr const char *kMusicNames[2] = {"mc_bgm_now_text_off", "mc_bgm_now_text_on"};

void showAddedSong(const StagePicker &picker, i32 index)
{
    constexpr i32 kWidth = 512, kHeight = 32;
    i32 x = 0, y = 0, textX = 0, textY = 0;
    const FlashClipRef plate = Clip_Find(picker.player, nullptr, kMusic);
    Flash_ClipGetPos(picker.player, &plate, &x, &y);
    FlashClipRef text = Clip_Find(picker.player, kMusic, kMusicNames[0]);
    // The plate holds the unlit or the lit text clip. When the unlit one isn't found, the lit one
    // is tried, and with neither there is no place for the name.
    const i32 lit = text.index < 0;
    if (lit)
        text = Clip_Find(picker.player, kMusic, kMusicNames[1]);
    if (text.index < 0)
        return;
    Flash_ClipGetPos(picker.player, &text, &textX, &textY);
    if (!gUiSongReady) {
        if (index < gPortSongCount)
            printName(gPortSongNames[index], x + textX, y + textY, kHeight, kFontLeft);
        return;
    }
    gUiSongX = x + textX;
    gUiSongY = y + textY;
    gUiSongW = kWidth;
    gUiSongH = kHeight;
    gUiSongLit = lit;
    gUiSongIdx = index;
    constexpr i32 kGridState = 8;
    Port_SongDebug(kGridState + picker.listOpen, index, x, y, textX, textY);
}

void showMusicName(const StagePicker &picker)
{
    constexpr i32 kWidth = 512, kHeight = 32;
    const i32 music = picker.music[picker.musicCursor];
    const bool onSheet = music < std::min(kFirstAddedSong, picker.songNames);
    // Both clips are set, whichever of them is there now. The hidden mark changes only after the
    // loop, so that the second clip is shown again as well as the first.
    for (const char *name : kMusicNames) {
        if (!onSheet || sPortSongNameHidden)
            Clip_Show(picker.player, kMusic, name, onSheet);
        // Song 21 is row 5 of sheet 2, 160 pixels down.
        if (onSheet)
            Clip_SetCell(picker.player, kMusic, name, {0, music % kSongNameRows * kHeight, kWidth, kHeight},
                         music / kSongNameRows);
    }
    sPortSongNameHidden = !onSheet;
    if (music >= kFirstAddedSong)
        showAddedSong(picker, music - kFirstAddedSong);
}

void showChips(const StagePicker &picker)
{
    const FlashClipRef mask = Clip_Find(picker.player, nullptr, "mc_map_mask");
    // The chips are cut off at the mask only during a scroll, when the old and the new row are
    // both in view.
    Flash_ClipSetFlags(picker.player, &mask, kFlashClipMaskSource | kFlashClipVisible, picker.moving);
    for (i32 i = 0; i < kChips; i++) {
        const FlashClipRef chip = Clip_Find(picker.player, nullptr, Clip_Number(kChip, i).text);
        Flash_ClipSetFlags(picker.player, &chip, kFlashClipMasked, picker.moving);
    }
}

} // namespace

void StagePicker_ShowRow(StagePicker *picker)
{
    for (i32 i = 0; i < kStageColumns; i++) {
        // This refers to the slot itself: its old picture has to be copied to the scroll-out
        // textures before the new one replaces it.
        Ref<TexRecord> &picture = picker->textures[kChipPictures[i]];
        picker->textures[kFirstPrevious + i] = picture;
        picker->ids[i] = picker->stages[picker->row * kStageColumns + i];
        picture = iconOf(*picker, picker->ids[i]);
    }
}

void StagePicker_Prepare(StagePicker *picker)
{
    // Cleared before each drawing, so that a name from the last frame doesn't stay; the calls
    // below set an index again when something added is shown.
    gUiSongIdx = gUiNameIdx = -1;
    gUiStageChoice = picker->open || picker->covers;
    showStageName(*picker);
    showChips(*picker);
    // With a single row there is nowhere to scroll, but the open music list still needs the
    // arrows.
    const bool canMove = picker->rows > 1 || picker->listOpen;
    Clip_ShowArrows(picker->player, canMove, canMove);
    showMusicName(*picker);
}
