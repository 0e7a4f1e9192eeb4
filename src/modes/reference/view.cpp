// What the character reference draws while it shows no model.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/reference/parts.h"
#include "sys/flash/draw.h"
#include "sys/font/font.h"
#include "sys/tasks/job.h"

#include <algorithm>

namespace {

constexpr i32 kCell = 32;

FlashPlayer *player()
{
    return &gCharRef->player;
}

bool showsList()
{
    // Leaving counts as the list because only runList can leave.
    return gCharRef->state <= kRefList || gCharRef->state == kRefLeaving;
}

// He has another face while he comments on a fighter.
void drawGuide()
{
    const i32 face = gCharRef->commentMessage != 0;
    // The movie draws the guide from one slot, so his face changes by putting another texture
    // there on each frame.
    gCharRef->textures[CharRefWork::kGuide] = gCharRef->textures[CharRefWork::kGuideFace + face];
    for (const char *part : {"_eye", "_mouth"}) {
        // Both faces have clips of their own, and face ^ 1 picks the other one: its eyes and mouth
        // are hidden so that only one set shows.
        const FlashClipRef other = Clip_FindFace(player(), part, face ^ 1);
        Flash_ClipSetFlags(player(), &other, kFlashClipVisible, 0);
    }
    FlashAnim_Face(player(), Clip_FindFace(player(), "_eye", face), Clip_FindFace(player(), "_mouth", face),
                   &gCharRef->blink, &gCharRef->talk, true);
}

void drawTexts()
{
    const i32 character = CharRef_GetCharacter();
    Clip_SetLine(player(), nullptr, "mc_name_text_1", character, &gCharRef->nameBox);
    Clip_SetLine(player(), nullptr, "mc_form_text_1", character, &gCharRef->formBox);
    Clip_SetLine(player(), nullptr, "mc_voice_text_1", 2 * character, &gCharRef->captionBox);
    // The scroll goes in negated, so a growing value moves the text up.
    Clip_SetLine(player(), nullptr, "mc_dammy_text", 2 * character + 1, &gCharRef->profileBox, -gCharRef->scroll);
}

// The first and the last rows roll in behind the edges of the list.
void clipRows()
{
    // Static, so that the address handed on stays valid after the return.
    static constexpr ClipWindow kList = {0, 512, 73, 309};
    for (const i32 row : {1, 4, 5}) {
        const FlashClipRef plate = Clip_Find(player(), nullptr, Clip_Number("mc_menu_plate2_%d", row).text);
        // Outside kRefList the window is taken off again, and the plates move freely in the other
        // animations.
        Clip_SetWindow(player(), &plate, gCharRef->state == kRefList ? &kList : nullptr);
    }
}

void drawRows()
{
    // The entry on the first row. It may be negative, as with cursor 0 on row 2, and
    // CharRef_GetEntry then goes round to the end of the list.
    const i32 top = gCharRef->cursor - gCharRef->row;
    for (i32 row = 0; row < CharRefWork::kRows; row++) {
        // After a roll up, the fifth row shows the entry that has just left at the top. From
        // cursor 5 on row 3, a step down gives cursor 6 and top 3, so it shows entry 2. Otherwise
        // it is the one below the fourth row.
        const bool isAbove = row == CharRefWork::kRows - 1 && gCharRef->rolledUp;
        const i32 character = gCharRef->count ? CharRef_GetEntry(isAbove ? top - 1 : top + row).character : -1;
        const ClipName plate = Clip_Number("mc_menu_plate2_%d", row + 1);
        Clip_SetLine(player(), plate.text, "mc_name_text", character, &gCharRef->rowNames[row]);
        Clip_SetLine(player(), plate.text, "mc_form_text", character, &gCharRef->rowForms[row]);
    }
}

void drawScrollBar()
{
    constexpr i32 kLength = 224, kLowest = 218, kPlaces = 28;
    const i32 count = std::max(gCharRef->count, 1);
    const FlashClipRef knob = Clip_Find(player(), nullptr, "mc_scroll_bar_point");
    Flash_ClipSetScale(player(), &knob, 1.0_r, Real(kPlaces) / Real(count));
    // The knob shrinks with the list and moves by the top entry: with 56 fighters it has half its
    // size, and top 28 puts it at 28 * 224 / 56 = 112. A top that went round below 0 is clamped to
    // 0.
    Flash_ClipSetOffset(player(), &knob, 0,
                        std::clamp((gCharRef->cursor - gCharRef->row) * kLength / count, 0, kLowest));
}

void drawPlates()
{
    constexpr i32 kWidth = 256;
    // One more than kRefPlates, for the costume plate, whose text lies in the fifth strip of the
    // same texture.
    for (i32 plate = 0; plate < kRefPlates + 1; plate++) {
        const ClipName name = Clip_Number("mc_menu_plate_%d", plate + 1);
        Clip_SetText(player(), name.text, "mc_menu_text", {0, plate * kCell, kWidth, kCell});
    }
    const i32 number = gCharRef->costume + 1;
    // Costume 0 shows as number 1, at x 32, and number 3 is at x 96. The next cell is the first of
    // the second row.
    const ClipCell digit = number <= 3 ? ClipCell{number * kCell, 0, kCell, kCell} : ClipCell{0, kCell, kCell, kCell};
    Clip_SetCell(player(), "mc_menu_plate_5", "mc_num", digit);
}

void drawArrows()
{
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_right", {kCell, 0, kCell, kCell});
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_down", {kCell, kCell, kCell, kCell});
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_up", {0, kCell, kCell, kCell});
    // Elsewhere the movie itself decides whether the arrows show.
    if (gCharRef->state != kRefProfile)
        return;
    Clip_Show(player(), nullptr, "mc_yajirusi_icon_up", gCharRef->scroll > 0);
    // A profile 200 high has its limit at 200 - 110, so the arrow goes at scroll 90.
    Clip_Show(player(), nullptr, "mc_yajirusi_icon_down", gCharRef->scroll < gCharRef->profileHeight - kRefShownHeight);
}

// The page's colour goes with the kind of fighter. Two more pages show the one that was turned away.
void drawPageColours()
{
    // Without entries CharRef_GetEntry would divide by 0.
    if (!gCharRef->count)
        return;
    // After a turn back the fighter left behind is the next one, otherwise the one before. Either
    // may lie past the end, which CharRef_GetEntry allows.
    const i32 neighbour = gCharRef->cursor + (gCharRef->turnedBack ? 1 : -1);
    for (i32 page = 1; page <= 3; page++) {
        const i32 character = CharRef_GetEntry(page == 1 ? gCharRef->cursor : neighbour).character;
        // An odd kind takes texture 0, an even one texture 1.
        Clip_SetTex(player(), nullptr, Clip_Number("mc_ch_base_%d", page).text, 1 - (ChrTbl_Get(character)->kind & 1));
    }
}

i32 getLine()
{
    const bool fromList = gCharRef->state == kRefDetails && gCharRef->previousState == kRefList;
    // For comments line is 0, so 39 + page 2 gives 41, the same line that sayComment speaks.
    return showsList() || fromList ? gCharRef->line : gCharRef->line + gCharRef->commentLine + gCharRef->page;
}

} // namespace

void CharRef_Draw()
{
    Job_Run(); // loads models
    Port_MenuPage(showsList() ? kPageReferenceList : kPageReferenceDetails);
    Screen_DrawBackground(gCharRef->background);
    // Comes first, so that the changes below apply to the clips of the frame about to be drawn.
    Flash_Advance(player());

    drawGuide();
    drawTexts();
    clipRows();
    drawRows();
    drawPlates();
    FacePicture_Show(&gCharRef->loaders.faces[0], player(), "mc_single_chara_l");
    drawArrows();
    drawScrollBar();
    drawPageColours();

    // The portrait is set for this one draw and cleared right after it.
    Flash_PortPortraits(gCharRef->textures[CharRefWork::kBigPicture], nullptr);
    Flash_Draw(player());
    Flash_PortPortraits(nullptr, nullptr);
    // The text boxes are deferred, so their texts appear only here: above the movie but under the
    // two windows.
    Font_FlushAll();
    IconWin_Draw();
    MsgWin_Draw(getLine());
    Port_MenuPage(0);
}
