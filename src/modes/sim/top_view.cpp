// What the Sim's menu shows.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/sim/top.h"
#include "modes/ultimate/foes.h"

#include <initializer_list>

namespace {

constexpr i32 kWordWidth = 512, kWordHeight = 32;
// One slot for each visible row. Slot 21 between them is kept for the row that slides.
constexpr i32 gSimTopFaceTex[SimTopWork::kRows] = {20, 22, 23, 24, 25}; // bitmaps
constexpr i32 kSlidingFaceTex = 21;

FlashPlayer *player()
{
    return &gSimTop->screen.player;
}

void drawPlates()
{
    constexpr i32 kIcon = 64;
    // Flips with each draw, so the icon's cell jumps between x 0 and x 64.
    gSimTop->iconCell ^= 1;
    Clip_SetCell(player(), nullptr, "mc_icon_play1", {gSimTop->iconCell * kIcon, 0, kIcon, kIcon});
    // Plate 2 takes its words at y 32, plate 3 at y 64. The first plate is not touched.
    for (const i32 plate : {2, 3})
        Clip_SetText(player(), Clip_Number("mc_sim_plate%02d", plate).text, "mc_friend_text",
                     {0, (plate - 1) * kWordHeight, kWordWidth, kWordHeight});
}

void drawRecord(i32 row, i32 entry)
{
    constexpr i32 kRank = 64, kDigit = 32, kPoints = 100;
    const RankingEntry &record = gSaveData->ranking[entry];
    const ClipName name = Clip_Number("mc_senreki_plate%02d", row);
    const i32 rank = entry + 1;
    // The ranks lie in a sheet four cells wide, where cell 0 is unused by this formula: rank 7 is
    // column 3, row 1, so x 192, y 64.
    for (const char *digit : {"mc_jyuni_suji", "mc_jyuni_suji_ef"})
        Clip_SetCell(player(), name.text, digit, {rank % 4 * kRank, rank / 4 * kRank, kRank, kRank});
    // The ranking holds the score in hundreds, so 25 is shown as 2500.
    Num_DrawChild(player(), name.text, "mc_pt_suji%02d", 0, 9, record.score * kPoints, kDigit, kDigit, kZerosHidden, 0);
    // Rows 0 to 4 use the table, row 5 the sliding slot. This runs before Flash_Draw, which then
    // shows the new face.
    gSimTop->textures[row < SimTopWork::kRows ? gSimTopFaceTex[row] : kSlidingFaceTex] =
        UbNames_Get(gSimTop->faces, record.value);
    SimTop_ShowStar(name.text, record.flag);
}

void animateStars()
{
    constexpr i32 kFirstCell[] = {0, 0, 32, 32}, kPeriod = 4;
    const FlashClipRef stars = Clip_Find(player(), nullptr, "mc_icon_star");
    FlashAnim_Sheet(player(), &stars, &gSimTop->starTimer, &gSimTop->starFrame, kFirstCell, 2, 2, kPeriod);
}

void drawRecords()
{
    // With top at most 5, the visible rows end at entry 9.
    for (i32 row = 0; row < SimTopWork::kRows; row++)
        drawRecord(row, gSimTop->top + row);
    drawRecord(SimTopWork::kRows, gSimTop->sliding);
    // Called once after the rows and not from drawRecord, because all of them share one timer.
    animateStars();
    Clip_SetCell(player(), nullptr, "mc_menu_yajirusi_up", {0, 32, 32, 32});
    Clip_SetCell(player(), nullptr, "mc_menu_yajirusi_down", {32, 32, 32, 32});
    Clip_Show(player(), nullptr, "mc_menu_yajirusi_up", gSimTop->top > 0);
    Clip_Show(player(), nullptr, "mc_menu_yajirusi_down", gSimTop->top < SimTopWork::kLastTop);
}

void drawHelp()
{
    Clip_SetLine(player(), nullptr, "mc_setumeikari", gSimTop->page, &gSimTop->helpBox);
    Clip_Show(player(), nullptr, "mc_episode_next_2", gSimTop->page < SimTopWork::kLastPage);
    Clip_Show(player(), nullptr, "mc_episode_next", false);
}

} // namespace

void SimTop_Draw()
{
    Port_MenuPage(kPageSimTop);
    Screen_DrawBackground(gSimTop->screen.background);
    UbGuide_Animate(player(), &gSimTop->screen.guide, 0, true);
    // The three parts only prepare clips and textures, so they come before Flash_Draw. The records
    // and the help are prepared in every state.
    drawPlates();
    drawRecords();
    drawHelp();
    Flash_Draw(player());
    IconWin_Draw();
    Port_MenuPage(0);
}
