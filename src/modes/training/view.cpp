// What the training menu draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/training/parts.h"
#include "sound/stream.h"
#include "sys/flash/timeline.h"

#include <cstdio>
#include <string_view>

namespace {

constexpr i32 kGuides = 2;
constexpr i32 kRowHeight = 32;

FlashPlayer *player()
{
    return &gTrain->player;
}

// Pages roll in behind the edges of their frame.
void clipPages()
{
    static constexpr ClipWindow kFrame = {0, 512, 79, 303};
    for (const char *name : {"mc_ss_speace", "mc_ss_dammy"}) {
        const FlashClipRef page = Clip_Find(player(), nullptr, name);
        Clip_SetWindow(player(), &page, gTrain->flags & TrainWork::kLeaving ? nullptr : &kFrame);
    }
}

void drawPage()
{
    const FlashClipRef page = Clip_Find(player(), nullptr, "mc_ss_speace");
    Flash_ClipSetAlpha(player(), &page, gTrain->pageAlpha);
    Clip_Show(player(), nullptr, "mc_ss_next", false);
    // With three pages, pages 0 and 1 show the mark for more and page 2 doesn't.
    Clip_Show(player(), nullptr, "mc_ss_next_2", gTrain->page + 1 < gTrain->pageCount);
    clipPages();
}

// The same plates show the entries of the top and the classes.
void drawPlates()
{
    constexpr i32 kPlates = 6, kWidth = 512, kClassWords = 2;
    const i32 words = gTrain->level == kTrainLevelClasses ? kClassWords : 0;
    for (i32 plate = 0; plate < kPlates; plate++) {
        const ClipName name = Clip_Number("mc_menu_plate_%d", plate + 1);
        // Entry 2 goes on plate 3 and takes the strip that starts at 64. The last argument tells
        // the words of the classes from those of the top.
        Clip_SetText(player(), name.text, "mc_menu_text", {0, plate * kRowHeight, kWidth, kRowHeight}, words);
        Clip_Show(player(), name.text, "mc_icon_wii_style", false);
    }
}

void drawArrows()
{
    const bool isAbove = gTrain->topRow > 0;
    // With five rows the last topRow is 2: 2 + 3 is not below 5, so the lower arrow goes.
    const bool isBelow = gTrain->topRow + kTrainShownRows < gTrain->rowCounts[gTrain->classCursor];
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_up", {0, 32, 32, 32});
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_down", {32, 32, 32, 32});
    Clip_SetCell(player(), nullptr, "mc_yajirusi_icon_right", {32, 0, 32, 32});
    Clip_Show(player(), nullptr, "mc_yajirusi_icon_up", isAbove);
    Clip_Show(player(), nullptr, "mc_yajirusi_icon_down", isBelow);
}

// The title number picks both the text box and the plate, which counts from 1. A row outside the
// class is allowed, as a short list has such rows among the three visible ones; it gets line -1
// and no mark.
void drawRow(i32 title, i32 row, bool showsCleared)
{
    const ClipName plate = Clip_Number("mc_menu_plate_2_%d", title + 1);
    const bool exists = 0 <= row && row < gTrain->rowCounts[gTrain->classCursor];
    Clip_SetLine(player(), plate.text, "mc_dammy_text", exists ? gTrain->rowLessons[gTrain->classCursor][row] : -1,
                 &gTrain->titles[title]);
    Clip_Show(player(), plate.text, "mc_icon_training_clear", exists && showsCleared && Train_IsRowCleared(row));
}

void drawList()
{
    const i32 level = gTrain->level;
    for (i32 i = 0; i < kTrainShownRows; i++)
        drawRow(i, gTrain->topRow + i, true);
    drawRow(TrainWork::kRolling, gTrain->rollingRow, true);
    // Title 4 is plate 5, the one that enter sends to its start. Its steady mark waits for the
    // chosen and page levels; on the lessons and cleared levels the clip below shows instead.
    drawRow(TrainWork::kChosen, gTrain->chosenRow, level == kTrainLevelChosen || level == kTrainLevelPages);
    Clip_Show(player(), nullptr, "mc_icon_training_clear_in",
              level == kTrainLevelLessons || level == kTrainLevelCleared);
}

// Faces start with the same words as the guides themselves, so findGuide has to leave them out.
bool isFace(std::string_view name)
{
    return name.ends_with("_eye") || name.ends_with("_mouth");
}

// "mc_guide_" and his name, which only the disc knows.
const char *findGuide(i32 number)
{
    const FlashClipList *list = player()->clips;
    for (i32 i = 0; i < list->count; i++) {
        const std::string_view name = list->clips[i].name;
        // The number goes down only at a guide's own clip, because the tests before it stop the
        // others. So 1 passes the first guide and returns the second, and their order in the
        // animation decides who is who.
        if (name.starts_with("mc_guide_") && !isFace(name) && number-- == 0)
            return list->clips[i].name;
    }
    return nullptr;
}

// Eyes and mouth of a pose: "mc_guide_a_", his name and "_eye".
FlashClipRef findFace(const char *guide, i32 pose, const char *part)
{
    constexpr std::string_view kStart = "mc_guide_";
    char name[64];
    // The guide's name must begin with the nine characters of kStart, which findGuide sees to. For
    // "mc_guide_x", pose 1 and "_eye" this gives "mc_guide_b_x_eye".
    std::snprintf(name, sizeof(name), "mc_guide_%c_%s%s", 'a' + pose, guide + kStart.size(), part);
    return Clip_Find(player(), nullptr, name);
}

void drawGuide(i32 number)
{
    const char *guide = findGuide(number);
    if (!guide)
        return;
    const i32 pose = gTrain->poses[number];
    Clip_SetTex(player(), nullptr, guide, pose);
    for (const char *part : {"_eye", "_mouth"}) {
        // Each pose has its own face clips. The xor turns 0 into 1 and back, so a pose has to be 0
        // or 1.
        const FlashClipRef other = findFace(guide, pose ^ 1, part);
        Flash_ClipSetFlags(player(), &other, kFlashClipVisible, 0);
    }

    constexpr i32 kPlaying = 3;
    const FlashClipRef eyes = findFace(guide, pose, "_eye"), mouth = findFace(guide, pose, "_mouth");
    // The same choice of guide as in Train_Say: 0 on the top level, 1 elsewhere.
    const bool speaks = number == (gTrain->level != kTrainLevelTop);
    if (speaks)
        FlashAnim_Blink(player(), &eyes, &gTrain->blinks[number], 0);
    else
        Flash_ClipSetFlags(player(), &eyes, kFlashClipVisible, 0);
    if (speaks && Voice_GetStat(0) == kPlaying)
        FlashAnim_Talk(player(), &mouth, &gTrain->talks[number], 0);
    else
        FlashAnim_CloseMouth(player(), &mouth, 0);
}

void drawClouds()
{
    constexpr i32 kSky[4] = {0, 0, 512, 128};
    const FlashClipRef clouds = Clip_Find(player(), nullptr, "mc_bg_cloud");
    FlashAnim_Scroll(player(), &clouds, kSky, &gTrain->clouds, nullptr, 0.047407407_r, 0.0_r);
}

} // namespace

void Train_Draw()
{
    constexpr i32 kTitleHeight = 64, kClassIcons = 2;
    Port_MenuPage(kPageTraining);
    drawPage();
    drawPlates();
    drawArrows();
    drawList();
    for (i32 guide = 0; guide < kGuides; guide++)
        drawGuide(guide);
    drawClouds();

    Screen_DrawBackground(gTrain->background);
    Clip_SetCell(player(), nullptr, "mc_title_class", {0, gTrain->classCursor * kTitleHeight, 256, kTitleHeight});
    // The clips must be set up by now to count in this frame. The background is drawn before them
    // and the windows after, so that each covers what is behind it.
    Flash_Draw(player());
    IconWin_SetIcon(gTrain->level == kTrainLevelClasses ? kClassIcons : 0);
    IconWin_Draw();
    MsgWin_Draw(gTrain->line);
    Port_MenuPage(0);
}
