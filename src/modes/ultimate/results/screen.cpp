/*
 * Runs the shared part of a result screen as a state machine over `phase`. Init scores the battle,
 * then each frame Update turns the animation's signals into state and Input acts on that state and
 * the pad. Counting goes line by line and page by page, browsing lets the player turn pages, and
 * conversion moves the score into the saved money. Input reports events, so that the owning screen
 * can add its own sounds, comments and phases.
 */
#include "modes/ultimate/results/screen.h"

#include "menus/clips.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>

// An entry's position is its index in `textures`, so the empty ones must stay to keep the later
// ones in place.
const ScreenPicture kResultPictures[kResultTextures] = {
    {4, 0},  {4, 3},  {4, 28}, {4, 27}, {4, 31}, {4, 32}, {4, 36}, {4, 38}, {4, 37}, {4, 10}, {4, 9},  {4, 33},
    {},      {},      {4, 35}, {4, 34}, {4, 25}, {4, 19}, {4, 8},  {4, 29}, {4, 22}, {4, 7},  {},      {4, 18},
    {4, 26}, {4, 39}, {4, 20}, {4, 21}, {4, 30}, {4, 23}, {4, 6},  {4, 43}, {4, 16}, {4, 15}, {4, 17}, {4, 13},
    {4, 14}, {},      {4, 12}, {7, 0},  {7, 1},  {7, 3},  {4, 45}, {4, 46}, {4, 47}, {4, 44}, {},
};

// The first three steps name kSayEnd as their successor; the others have 0 there.
const UbTalkStep kResultTalk[] = {
    {kSayWon, 56, kSayEnd},
    {kSayNotWon, 57, kSayEnd},
    {kSayWonAllMissions, 62, kSayEnd},
    {kSayEnd, -1, 0},
    {kSayBestRank, 58, 0},
    {kSayRank, 59, 0},
    {kSayRankToo, 60, 0},
    {kSayConverted, 61, 0},
    {kSayReward, 81, 0},
    {kSayAllBeaten, 63, 0},
    {},
};

namespace {

constexpr i32 kCountStep = 15; // points a frame
// As a step this is meant to exceed any amount, so that one call finishes what otherwise takes
// many frames.
constexpr i32 kAllPoints = 9999999;
constexpr i32 kMostMoney = 9999999;

enum Conversion : i32 {
    kWaitForPlate,
    kConvert, // the total runs down, a tenth of it up
    kWaitForTransfer,
    kTransfer, // into the player's money
    kConversionDone,
};

FlashPlayer *playerOf(ResultScreen *result)
{
    return &result->screen.player;
}

void jump(ResultScreen *result, const char *label)
{
    Flash_GotoLabel(playerOf(result), label, 1);
}

// Consumes the `opened` mark that Update sets on the animation's signal. An aborted battle has an
// empty sheet and leaves at once instead of being counted.
void open(ResultScreen *result)
{
    if (!result->opened)
        return;
    result->opened = 0;
    if (result->outcome == kUbAborted)
        return ResultScreen_Leave(result);
    jump(result, "fl_hyouka_menu_in");
    result->phase = kResultCounting;
}

// True when the page is done.
bool countLine(ResultScreen *result)
{
    UbScoreSheet *sheet = &result->sheet;
    const bool bonuses = result->page > 0;
    const i32 first = bonuses ? sheet->fixedCount : 0;
    if (!UbScore_CountLine(sheet, bonuses, result->line - first, kCountStep))
        return false;
    result->line++;
    const i32 onPage = bonuses ? UbScoreSheet::kPageLines : sheet->fixedCount;
    // A page ends when its last line is done or when no lines remain. With three fixed lines, page
    // 0 ends as `line` reaches 3, because 3 % 3 is 0; a last page that is only partly filled ends
    // through the first condition.
    if (result->line < sheet->lineCount() && (result->line - first) % onPage)
        return false;
    // Counting rests until the animation signals that the next page is shown.
    result->counting = 0;
    return true;
}

// Lines already counted have no rest left, so going through all of them again adds nothing twice.
// Setting `page` to the last one makes showNext go straight to the rank.
void countAll(ResultScreen *result)
{
    UbScoreSheet *sheet = &result->sheet;
    for (i32 i = 0; i < sheet->fixedCount; i++)
        UbScore_CountLine(sheet, 0, i, kAllPoints);
    for (i32 i = 0; i < sheet->bonusCount; i++)
        UbScore_CountLine(sheet, 1, i, kAllPoints);
    result->page = result->pages;
    result->line = sheet->lineCount();
    result->counting = 0;
    UbScore_SetPage(sheet, result->page);
}

ResultEvent showNext(ResultScreen *result)
{
    if (result->page < result->pages) {
        jump(result, result->page ? "fl_battlebonus_out_in" : "fl_battlebonus_in");
        // Raised before the new page appears: when the animation signals kResultPageShown, Update
        // fills the lines of this page.
        result->page++;
        return kResultNothing;
    }
    // `page` is still 0 here only if the battle brought no bonuses; the rank then follows the
    // fixed lines directly.
    jump(result, result->page ? "fl_rank_in" : "fl_hyouka_rank_in");
    return kResultRankShown;
}

ResultEvent count(ResultScreen *result)
{
    bool pageDone = result->counting && countLine(result);
    if (gPad[0].gamePressed & kGameCross) {
        countAll(result);
        // The skip counts as a finished page, so that showNext brings up the rank in the same
        // frame.
        pageDone = true;
    }
    if (result->line == result->sheet.lineCount())
        result->phase = kResultBrowsing;
    return pageDone ? showNext(result) : kResultNothing;
}

// The lines of the new page are set later, in Update, when the animation signals that the page is
// shown. Counting doesn't restart, since the phase is no longer kResultCounting.
void turnPage(ResultScreen *result, i32 step)
{
    result->page += step;
    jump(result, result->page ? "fl_battle_cansel_in" : "fl_battlebonus_cancel");
    Screen_PlaySound(kScreenMove);
}

ResultEvent browse(ResultScreen *result)
{
    constexpr i32 kPlateFrames = 60;
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp && result->page > 0) {
        turnPage(result, -1);
    } else if (pad.gameRepeat & kGameDown && result->page < result->pages) {
        turnPage(result, 1);
    } else if (pad.gamePressed & kGameCross) {
        result->phase = kResultConversion;
        result->conversion = kWaitForPlate;
        // The first conversion step waits for this countdown, which gives the plate time to come
        // in.
        result->screen.countdown = kPlateFrames;
        jump(result, result->page ? "fl_zpoint_trig" : "fl_hyoukakarazpoint_trig");
        Screen_PlaySound(kScreenConfirm);
        return kResultBrowsed;
    }
    return kResultNothing;
}

void endConverting(ResultScreen *result)
{
    UbScore_PlateGoto(playerOf(result), 0, 0);
    result->sheet.converted = result->sheet.totalAtStart;
    result->conversion = kWaitForTransfer;
}

// Works on a copy of the money and writes it back capped at each step. With 9999990 saved and 15
// points moved, the player ends at 9999999 and the surplus is lost.
bool transfer(ResultScreen *result, i32 points)
{
    i32 money = gSaveData->money;
    const bool done = UbScore_Transfer(&result->sheet.converted, &money, points, 1.0_r);
    gSaveData->money = std::min(money, kMostMoney);
    if (done) {
        UbScore_PlateGoto(playerOf(result), 1, 0);
        result->conversion = kConversionDone;
    }
    return done;
}

// Finishes from whichever middle step is running. The total has to be emptied first, because
// endConverting sets the amount that the transfer then moves.
void convertAll(ResultScreen *result)
{
    if (result->conversion == kConvert) {
        UbScore_ConvertStep(&result->sheet, kAllPoints);
        endConverting(result);
    }
    transfer(result, kAllPoints);
}

ResultEvent convert(ResultScreen *result, i32 points)
{
    const bool waits = result->screen.countdown > 0, confirmed = gPad[0].gamePressed & kGameCross;
    // A press in the middle steps only skips ahead and returns, so the same press can't also
    // confirm the finished conversion. While the plate is awaited, a press has no effect.
    if (result->conversion != kWaitForPlate && result->conversion != kConversionDone && confirmed) {
        convertAll(result);
        return kResultNothing;
    }
    switch (result->conversion) {
    case kWaitForPlate:
        if (waits)
            return kResultNothing;
        result->conversion = kConvert;
        // Kept before the total runs down to 0, because endConverting still needs the starting
        // figure.
        result->sheet.totalAtStart = result->sheet.total;
        UbScore_PlateGoto(playerOf(result), 0, 1);
        return kResultConversionBegins;
    case kConvert:
        if (UbScore_ConvertStep(&result->sheet, points)) {
            endConverting(result);
            // A pause before the transfer; skipping with the button doesn't go through it.
            result->screen.countdown = kLeaveFrames;
        }
        return kResultNothing;
    case kWaitForTransfer:
        if (!waits) {
            result->conversion = kTransfer;
            UbScore_PlateGoto(playerOf(result), 1, 1);
        }
        return kResultNothing;
    case kTransfer:
        transfer(result, points);
        return kResultNothing;
    default:
        break;
    }
    if (!confirmed)
        return kResultNothing;
    jump(result, "fl_zpoint_out");
    return kResultConverted;
}

void closeReward(ResultScreen *result)
{
    if (!Screen_IsConfirmed())
        return;
    jump(result, "fl_itemget_out");
    ResultScreen_Leave(result);
}

} // namespace

void ResultScreen_Init(ResultScreen *result, i32 member, const ResultLayout *layout)
{
    constexpr i32 kItemLineOffset = 12;
    *result = {};
    result->layout = layout;
    UbScreen_Init(&result->screen, member);
    const u8 *sprites = result->screen.sprites;
    // The textures are bound before UbScreen_Play receives them for the animation.
    Screen_BindPictures(sprites, layout->pictures, layout->pictureCount, result->textures);
    UbScreen_Play(&result->screen, layout->animation, layout->background, result->textures);
    result->screen.lipTable = Archive_GetEntry(sprites, 11);
    result->screen.countdown = kLeaveFrames;
    IconWin_Init(Archive_GetEntry(sprites, 9), Archive_BindTextures(sprites, 8));
    IconWin_Open();
    IconWin_SetIcon(layout->icon);

    result->texts = Archive_GetEntry<const TextTable>(sprites, 12);
    result->itemNames = Archive_GetEntry<const TextTable>(sprites, 14);
    for (TextBox &box : result->bonusBoxes)
        TextBox_Init(&box, result->texts, 0);
    TextBox_Init(&result->titleBox, result->texts, 0);
    TextBox_Init(&result->itemBox, result->itemNames, 0);
    TextBox_SetLineOffsets(&result->itemBox, kItemLineOffset, 0, 0, 0, 0);

    // Zero is a valid item, so the cleared record must be marked explicitly as having no reward.
    result->reward = ResultScreen::kNoReward;
    // The order matters: Fill finds the keys, CalcPoints prices them, and CalcRank adds up the
    // prices. All this comes before any counting, which uses up the rests that CalcRank sums.
    result->outcome = UbScore_Fill(layout->kind, &result->sheet, &result->pages);
    UbScore_CalcPoints(Archive_GetEntry<const UbPointsRow>(sprites, 13), &result->sheet);
    result->sum = UbScore_CalcRank(layout->kind, &result->sheet);
}

void ResultScreen_Term(ResultScreen *result)
{
    IconWin_Term();
    UbScreen_Term(&result->screen);
}

void ResultScreen_AddReward(ResultScreen *result, i32 reward)
{
    // Turns the reward's number into an item of the save data; the item kept here also tells GoOn
    // that there is something to show.
    result->reward = UbScore_GetRewardItem(reward);
    Save_AddItem(static_cast<u32>(result->reward));
}

bool ResultScreen_Update(ResultScreen *result)
{
    UbScreen_Update(&result->screen);
    const u32 triggers = playerOf(result)->triggers;
    if (triggers & kResultOpened && result->phase == kResultOpening)
        result->opened = 1;
    if (triggers & kResultPageShown) {
        // Or-ed, so that the signal can start the counting but never stop it, and turning pages
        // while browsing doesn't start it.
        result->counting |= result->phase == kResultCounting;
        UbScore_SetPage(&result->sheet, result->page);
    }
    // This signal serves three phases: it brings in the conversion or the reward, and in the
    // opening it starts the win or lose text, which alone returns true.
    if (!(triggers & kResultPartShown))
        return false;
    if (result->phase == kResultConversion)
        jump(result, "fl_zpoint_in");
    else if (result->phase == kResultReward)
        jump(result, "fl_itemget_in");
    if (result->phase != kResultOpening)
        return false;
    const bool won = result->outcome == kUbWon;
    Clip_Goto(playerOf(result), nullptr, won ? "mc_win_text" : "mc_lose_text", "fl_start");
    return true;
}

ResultEvent ResultScreen_Input(ResultScreen *result, i32 convertStep)
{
    // Handled ahead of the pad check, so that opening and leaving after an aborted battle don't
    // wait for the animation to accept input.
    if (result->phase == kResultOpening)
        open(result);
    if (!(playerOf(result)->flags & FlashPlayer::kPad))
        return kResultNothing;
    result->screen.flags |= UbScreen::kInputBegun;
    switch (result->phase) {
    case kResultCounting:
        return count(result);
    case kResultBrowsing:
        return browse(result);
    case kResultConversion:
        return convert(result, convertStep);
    case kResultReward:
        closeReward(result);
        return kResultNothing;
    case kResultOpening:
    case kResultLeaving:
        return kResultNothing;
    // Phases from kResultOwn on are handed back to the screen that defines them.
    default:
        return kResultOwnTurn;
    }
}

void ResultScreen_Leave(ResultScreen *result)
{
    UbScreen_Leave(&result->screen);
    result->phase = kResultLeaving;
}

// Only sets the phase: the item's animation starts when Update next sees kResultPartShown in it.
bool ResultScreen_GoOn(ResultScreen *result)
{
    const bool isRewarded = result->reward != ResultScreen::kNoReward;
    if (isRewarded)
        result->phase = kResultReward;
    else
        ResultScreen_Leave(result);
    return isRewarded;
}

i32 ResultScreen_PickComment(const ResultScreen *result)
{
    constexpr i32 kBestRank = 4;
    // The other ranks get one of two remarks at random, which relies on kSayRank and kSayRankToo
    // being neighbours, 12 and 13.
    return result->sheet.rank == kBestRank ? kSayBestRank : kSayRank + static_cast<i32>(Rand_Range(2));
}
