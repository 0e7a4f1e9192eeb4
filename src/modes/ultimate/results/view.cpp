// What all result screens draw.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/results/screen.h"

#include <algorithm>

namespace {

constexpr i32 kDigit = 32;
constexpr i32 kPointsShown = 100; // for each

// Draws into the child clip `plate`, or straight into the animation when `plate` is null. Leading
// zeros stay hidden.
void showNumber(FlashPlayer *player, const char *plate, const char *digits, i32 count, i32 value)
{
    Num_DrawChild(player, plate, digits, 0, count, value, kDigit, kDigit, kZerosHidden, 0);
}

struct Word {
    const char *clip;
    ClipCell cell;
};
// Texts and arrows whose part of the bitmap is the same for every result; Prepare sets them all
// before the drawing.
constexpr Word kWords[] = {
    {"mc_win_text02", {0, 64, 512, 64}},         {"mc_win_text03", {0, 64, 512, 64}},
    {"mc_win_text04", {0, 128, 512, 64}},        {"mc_yajirusi_icon_up", {0, 32, 32, 32}},
    {"mc_yajirusi_icon_down", {32, 32, 32, 32}}, {"mc_bonus_title", {0, 128, 256, 32}},
    {"mc_time_text02", {0, 32, 256, 32}},        {"mc_time_text03", {0, 64, 256, 32}},
    {"mc_newrecord_text", {0, 64, 256, 64}},
};

void drawFixedLines(FlashPlayer *player, const UbScoreSheet &sheet)
{
    for (i32 i = 0; i < sheet.fixedCount; i++) {
        const ClipName plate = Clip_Number("mc_point_plate%02d", i + 1);
        showNumber(player, plate.text, "mc_percent_suji%02d", 5, sheet.fixed[i].key);
        // Uses `points`, which keeps the full price, and not `rest`, which counting runs down: 15
        // points appear as 1500.
        showNumber(player, plate.text, "mc_pt_suji%02d", 6, sheet.fixed[i].points * kPointsShown);
    }
    for (i32 i = 1; i < UbScoreSheet::kFixedLines; i++) {
        const ClipName plate = Clip_Number("mc_point_plate%02d", i + 1);
        Clip_SetCell(player, plate.text, "mc_bonus_text", {0, 32 * i, 256, 32});
        Clip_Show(player, plate.text, "mc_pt_percent", false);
    }
}

void drawBonuses(ResultScreen *result)
{
    constexpr i32 kBonusNames = 32;
    FlashPlayer *player = &result->screen.player;
    const UbScoreSheet &sheet = result->sheet;
    // Where the bonuses leave with the animation, page 0 is drawn as page 1, so that the plates
    // stay filled on their way out. On other screens `shown` is false for page 0 and they vanish
    // at once.
    const i32 page = result->layout->bonusesLeave ? std::max(result->page, 1) : result->page;
    const i32 first = (page - 1) * UbScoreSheet::kPageLines;
    for (i32 i = 0; i < UbScoreSheet::kPageLines; i++) {
        const ClipName plate = Clip_Number("mc_bonus_plate%02d", i + 1);
        const bool shown = page > 0 && first + i < sheet.bonusCount;
        Clip_Show(player, nullptr, plate.text, shown);
        if (!shown)
            continue;
        // Goes through `pageLines`, which changes only with UbScore_SetPage, so the old lines stay
        // until the animation signals the new page, although `page` has already moved.
        const UbScoreLine &bonus = sheet.bonuses[sheet.pageLines[i]];
        Clip_SetLine(player, plate.text, "mc_bonus_karisize", kBonusNames + bonus.key, &result->bonusBoxes[i]);
        showNumber(player, plate.text, "mc_point_suji%02d", 5, bonus.points * kPointsShown);
    }
}

void drawNumbers(FlashPlayer *player, const UbScoreSheet &sheet)
{
    // The lowest unit comes first: seconds take digits 0 and 1, minutes 2 and 3, hours 4 and 5.
    const i32 time[] = {sheet.clock.seconds, sheet.clock.minutes, sheet.clock.hours};
    for (i32 unit = 0; unit < 3; unit++)
        Num_Draw(player, "mc_time_suji%02d", 2 * unit, 2, time[unit], kDigit, kDigit, kZerosShown);
    showNumber(player, nullptr, "mc_henkan_suji%02d", 6, sheet.converted);
    showNumber(player, nullptr, "mc_zpoint_suji%02d", 9, gSaveData->money);
    // Only the score is shown a hundredfold; the converted points and the money above appear as
    // they are stored.
    showNumber(player, nullptr, "mc_score_suji%02d", 9, sheet.total * kPointsShown);
}

} // namespace

void ResultScreen_Prepare(ResultScreen *result)
{
    constexpr i32 kRankSize = 64;
    FlashPlayer *player = &result->screen.player;
    const UbScoreSheet &sheet = result->sheet;
    // Stays set until ResultScreen_Draw puts it back to 0, so the two calls belong together, with
    // the screen's own additions between them.
    Port_MenuPage(result->layout->menuPage);
    Screen_DrawBackground(result->screen.background);
    UbGuide_Animate(player, &result->screen.guide, 0, true);
    for (const Word &word : kWords)
        Clip_SetCell(player, nullptr, word.clip, word.cell);
    Clip_Show(player, nullptr, "mc_yajirusi_icon_up", result->page > 0);
    Clip_Show(player, nullptr, "mc_yajirusi_icon_down", result->page < result->pages);
    Clip_Show(player, nullptr, "mc_newrecord_text", result->newRecord);
    // The ranks lie side by side in the bitmap: rank 3 starts at x = 192, and rank 0 takes the
    // first cell.
    Clip_SetCell(player, nullptr, "mc_rankmoji_anime", {kRankSize * sheet.rank, 0, kRankSize, kRankSize});
    drawFixedLines(player, sheet);
    drawBonuses(result);
    drawNumbers(player, sheet);
    if (result->reward != ResultScreen::kNoReward)
        Clip_SetLine(player, "mc_item_plate00", "mc_item_text_kari", result->reward, &result->itemBox);
}

void ResultScreen_SetTitle(ResultScreen *result, i32 line)
{
    Clip_SetLine(&result->screen.player, "mc_window_plate01", "mc_window_text1_0", line, &result->titleBox);
}

void ResultScreen_Draw(ResultScreen *result)
{
    Flash_Draw(&result->screen.player);
    IconWin_Draw();
    Port_MenuPage(0);
}
