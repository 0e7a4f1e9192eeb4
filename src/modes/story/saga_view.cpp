// What the saga select draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/windows.h"
#include "modes/story/saga_select.h"
#include "sys/flash/timeline.h"

#include <cstring>

namespace {

constexpr i32 kRow = 32, kRowWidth = 512;

FlashPlayer *player()
{
    return &gHistSel->player;
}

// The guides of sagas are numbered; the host's clips bear his name, which only the disc knows.
FlashClipRef findHost(const char *part)
{
    // Goes through the matching clips until one has no digit in its name. If there is none, the
    // search runs out and the clip with a negative index is returned.
    for (i32 i = 0;; i++) {
        const FlashClipRef clip = Clip_FindFace(player(), part, i);
        if (clip.index < 0 || !std::strpbrk(player()->clips->clips[clip.index].name, "0123456789"))
            return clip;
    }
}

void drawHost()
{
    // The last argument lets the host's face talk only while no guide is speaking.
    FlashAnim_Face(player(), findHost("_eye"), findHost("_mouth"), &gHistSel->blink, &gHistSel->talk,
                   !gHistSel->guideSpeaks);
    for (i32 guide = 0; guide < kSagas; guide++)
        HistGuide_OriginalPortrait(player(), guide);
}

// It dries up once a guide has stepped out of it.
void drawWaterfall()
{
    constexpr Real kFade = 0.075_r;
    Real &alpha = gHistSel->waterfall;
    // From 1.0 the alpha reaches 0 in 14 frames: 13 steps leave 0.025, and the comparison turns
    // the last one into 0 instead of a negative value.
    if (gHistSel->flags & HistSelWork::kGuideCame)
        alpha = alpha > kFade ? alpha - kFade : 0.0_r;
    const FlashClipRef clip = Clip_Find(player(), nullptr, "mc_taki");
    Flash_ClipSetAlpha(player(), &clip, alpha);
}

void drawHaze()
{
    constexpr i32 kCloth[4] = {0, 0, 64, 64};
    constexpr Real kSpeeds[3] = {0.355555555_r, 0.355555555_r, 0.533333333_r};
    for (i32 i = 0; i < 3; i++) {
        const FlashClipRef clip = Clip_Find(player(), nullptr, Clip_Number("mc_yuragi_%d", i + 1).text);
        // Each cloth keeps its own offset in haze between frames; the third moves 1.5 times as
        // fast as the others.
        FlashAnim_Scroll(player(), &clip, kCloth, nullptr, &gHistSel->haze[i], 0.0_r, kSpeeds[i]);
    }
}

void drawPlates(const char *plates, const char *text, i32 count)
{
    for (i32 i = 0; i < count; i++)
        Clip_SetText(player(), Clip_Number(plates, i + 1).text, text, {0, i * kRow, kRowWidth, kRow});
}

void drawArrow(const char *name, i32 cell, i32 neighbour)
{
    // Hidden on the same condition that makes turnCarousel refuse the step, so an arrow shows just
    // where a turn is possible.
    Clip_Show(player(), nullptr, name, HistSel_GetEntry(neighbour) != HistSelWork::kFiller);
    Clip_SetCell(player(), nullptr, name, {cell * kRow, 0, kRow, kRow});
}

void drawPicture(i32 number, i32 entry)
{
    Clip_SetTex(player(), nullptr, Clip_Number("mc_scenario_%d", number).text, entry);
}

void drawTitle(i32 number, i32 entry)
{
    constexpr i32 kRows = 8;
    const ClipName name = Clip_Number("mc_scenario_text_%d", number);
    // Eight titles fit in a picture: entry 5 is at y = 160 of picture 0, entry 8 at y = 0 of
    // picture 1.
    Clip_SetCell(player(), nullptr, name.text, {0, entry % kRows * kRow, kRowWidth, kRow}, entry / kRows);
    Clip_Show(player(), nullptr, name.text, entry != HistSelWork::kFiller);
}

void drawCarousel()
{
    const HistSelWork *menu = gHistSel;
    for (i32 i = 0; i < 3; i++)
        drawPicture(i + 1, HistSel_GetEntry(i - 1));
    // The fourth picture is the one moving out during a turn. In a list of three it is the same
    // entry that comes in on the other side, so it needs a clip of its own.
    drawPicture(4, menu->list[menu->outgoing]);
    drawTitle(1, HistSel_GetEntry(0));
    drawTitle(2, menu->list[menu->previous]);
    const i32 entry = HistSel_GetEntry(0);
    // The filler test must come first, as 9 is a mark and no index into the saved sagas.
    const bool isNew = entry != HistSelWork::kFiller && gSaveData->sagas[entry].flags & kSagaIsNew;
    Clip_Show(player(), nullptr, "mc_icon_new", isNew);
    drawArrow("mc_yajirusi_icon_left", 0, -1);
    drawArrow("mc_yajirusi_icon_right", 1, 1);
}

} // namespace

void HistSel_Draw()
{
    HistSelWork *menu = gHistSel;
    Port_MenuPage(kPageStorySagas);
    Screen_DrawBackground(menu->background);
    drawHost();
    drawWaterfall();
    Num_Draw(player(), "mc_tassei_num_%d", 0, 3, menu->completion, kRow, kRow, kZerosHidden);
    drawPlates("mc_menu_plate_%d", "mc_menu_text", 2);
    drawPlates("mc_level_plate_%d", "mc_level_text", 3);
    drawCarousel();
    drawHaze();

    // The clips above are only set up until here; this draws them, and the windows follow so that
    // they lie on top.
    Flash_Draw(player());
    IconWin_Draw();
    // Set each frame because the speaker changes between host and guides, and line counts within
    // the speaker's own texts.
    MsgWin_SetText(menu->texts[menu->voiceSet]);
    MsgWin_Draw(menu->line);
    Port_MenuPage(0);
}
