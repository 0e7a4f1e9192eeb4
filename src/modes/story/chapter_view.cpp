// What the chapter menu draws.
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/windows.h"
#include "modes/story/background.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/saga_select.h"
#include "modes/story/story.h"
#include "sys/font/font.h"

#include <algorithm>

namespace {

FlashPlayer *player()
{
    return &gModeMenu->player;
}

// `episodes[mask]` holds one bit for each chapter, so chapter 2 is marked when bit 2 is set. An
// empty plate carries `chapters` as its number; the bound turns it down before the shift, and it
// shows no mark.
bool isMarked(SagaMask mask, i32 chapter)
{
    const u32 chapters = gSaveData->sagas[gProgress->story.saga].episodes[mask];
    return chapter < gModeMenu->chapters && chapters >> chapter & 1;
}

void setAlpha(const char *name, Real alpha)
{
    const FlashClipRef clip = Clip_Find(player(), nullptr, name);
    Flash_ClipSetAlpha(player(), &clip, alpha);
}

void setFlag(const char *name, u32 flag)
{
    const FlashClipRef clip = Clip_Find(player(), nullptr, name);
    Flash_ClipSetFlags(player(), &clip, flag, 1);
}

// Fades in with its title once it is loaded.
void drawPicture()
{
    constexpr Real kFade = 0.075_r;
    ModeMenuWork *menu = gModeMenu;
    const i32 chapter = menu->list[menu->cursor];
    const bool isReady = menu->flags & ModeMenuWork::kPictureReady;
    // The alpha drops to 0 at once while a picture isn't ready, then gains 0.075 a frame up to the
    // cap of 1, which the fourteenth frame reaches.
    menu->pictureAlpha = isReady ? std::min(menu->pictureAlpha + kFade, 1.0_r) : 0.0_r;

    setFlag("mc_image_l_1", kFlashClipMasked);
    setFlag("mc_battle_mask", kFlashClipMaskSource);
    Story_SetTitle(player(), "mc_battle_text_1", chapter);
    Clip_Show(player(), nullptr, "mc_clear", isMarked(kCleared, chapter));
    for (const char *name : {"mc_battle_mask", "mc_battle_text_1", "mc_clear"})
        setAlpha(name, menu->pictureAlpha);
}

void drawArrow(const char *name, i32 cell, bool isShown)
{
    Clip_Show(player(), nullptr, name, isShown);
    Clip_SetCell(player(), nullptr, name, {32 * cell, 32, 32, 32});
}

void drawPlate(i32 plate, i32 place)
{
    const ClipName name = Clip_Number("mc_menu_plate_%d", plate);
    const i32 chapter = gModeMenu->list[place];
    Clip_SetTex(player(), name.text, "mc_image_s", chapter);
    Clip_Show(player(), name.text, "mc_icon_new", isMarked(kNew, chapter));
}

} // namespace

void ModeMenu_Draw()
{
    ModeMenuWork *menu = gModeMenu;
    ModeBg_Draw();
    Port_MenuPage(kPageStoryChapters);
    HistGuide_OriginalPortrait(player(), gProgress->story.saga);
    drawPicture();
    drawArrow("mc_yajirusi_icon_left", 0, menu->first > 0);
    // With 5 chapters the right arrow shows while `first` is 0 or 1, as 1 + 3 < 5, and goes at 2,
    // when the last plate holds the last chapter.
    drawArrow("mc_yajirusi_icon_right", 1, menu->first + ModeMenuWork::kPlates < menu->count);
    // `count` isn't tested here, so the list must hold valid numbers up to `first` + 2; places
    // behind a short list need the number of an empty plate.
    for (i32 plate = 0; plate < ModeMenuWork::kPlates; plate++)
        drawPlate(plate + 1, menu->first + plate);
    // Plates 4 and 5 both take the chapter at `outgoing`, which is a place in the list and not a
    // chapter's number.
    drawPlate(4, menu->outgoing);
    drawPlate(5, menu->outgoing);
    Narration_Draw(&menu->narration, player());
    const bool isRead = menu->level == 1 && menu->narration.scroll >= menu->narration.scrollEnd;
    Clip_Show(player(), nullptr, "mc_episode_next", isRead);

    Flash_Draw(player());
    Font_FlushAll();
    MsgWin_Draw(menu->line);
    Port_MenuPage(0);
}
