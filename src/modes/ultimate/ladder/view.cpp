// What the ladder draws.
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/ladder/ladder.h"
#include "sys/flash/draw.h"

namespace {

// The bitmaps that show the names of the rows, and of the one that scrolls in.
constexpr i32 sUbRankChipTex[UbRankWork::kRows + 1] = {13, 15, 16, 17, 18, 19};

FlashPlayer *player()
{
    return &gUbRank->screen.player;
}

bool isUpwards()
{
    return gProgress->ub.flags & kLadderUpwards;
}

// While the two change places, the versus animation shows them.
bool isVersus()
{
    // The bounds rely on the order of UbRankPhase: versus, start, start wait and outcome lie
    // inside; choosing, challenger and moving up lie outside.
    return isUpwards() && kRankVersus <= gUbRank->phase && gUbRank->phase <= kRankOutcome;
}

Ref<TexRecord> nameOf(i32 place)
{
    if (place == gSaveData->ubRank)
        return gUbRank->playerName;
    return UbNames_Get(gUbRank->names, UbRank_GetCharacter(place));
}

void drawRow(i32 row, i32 place)
{
    constexpr i32 kDigit = 64;
    const ClipName plate = Clip_Number("mc_ranking_plate%02d", row);
    // Places count from 0 but are shown from 1: place 0 as 1, place 99 as 100.
    Num_DrawChild(player(), plate.text, "mc_jyuni_suji%d", 0, 3, place + 1, kDigit, kDigit, kZerosHidden, 0);
    gUbRank->textures[sUbRankChipTex[row]] = nameOf(place);
    Clip_SetLine(player(), plate.text, "mc_charaname_kari", UbRank_GetCharacter(place), &gUbRank->rows[row]);
    // The two rows that change places are hidden in the list, or their names would be seen twice.
    const bool changes = isVersus() && (place == gSaveData->ubRank || place == gProgress->ub.place);
    Clip_Show(player(), plate.text, Clip_Number("mc_senreki_chara%d", row).text, !changes);
}

void placeVersus(Ref<TexRecord> upper, Ref<TexRecord> lower, i32 y)
{
    constexpr i32 kX = 197, kRowHeight = 52;
    gUbRank->versusTextures[3] = upper;
    gUbRank->versusTextures[0] = lower;
    // The offset follows the row of the chosen place: place 49 with top 47 gives y = 2 * 52 + 184
    // = 288. kChallengerY is less than kVersusY by one row height, so a challenger's entry sits a
    // row higher.
    Flash_SetOffset(&gUbRank->versus, kX, (gProgress->ub.place - gUbRank->top) * kRowHeight + y);
}

void prepareVersus()
{
    constexpr i32 kVersusY = 184, kChallengerY = 132;
    const UbRankWork *work = gUbRank;
    const bool enters = work->phase == kRankChallenger && work->screen.flags & UbRankWork::kChallengerEnters;
    Flash_SetFlag(&gUbRank->versus, FlashPlayer::kHidden, !isVersus() && !enters);
    // Must stay ahead of the lines below: work->foe is set by UbRank_SetFoe, so before the first
    // choice there may be none to read.
    if (!isVersus() && !enters)
        return;
    const Ref<TexRecord> foe = UbNames_Get(work->names, work->foe->character);
    if (enters)
        placeVersus(nameOf(gProgress->ub.place), foe, kChallengerY);
    else if (gProgress->ub.place < gSaveData->ubRank)
        placeVersus(foe, work->playerName, kVersusY);
    else
        placeVersus(work->playerName, foe, kVersusY);
}

void drawAnimations()
{
    UbRankWork *work = gUbRank;
    // During the last wait the start animation is drawn alone.
    const bool ladder = work->phase != kRankStartWait;
    // The faces are handed over for these draws and taken back before the icon window.
    Flash_PortPortraits(work->startTextures[11], work->startTextures[10]);
    if (ladder) {
        Flash_Draw(player());
        Flash_Draw(&work->versus);
    }
    Flash_Draw(&work->start);
    Flash_PortPortraits(nullptr, nullptr);
    if (ladder)
        IconWin_Draw();
}

} // namespace

void UbRank_Draw()
{
    const i32 top = gUbRank->top;
    Port_MenuPage(kPageLadder);
    Screen_DrawBackground(gUbRank->screen.background);
    UbGuide_Animate(player(), &gUbRank->screen.guide, 0, true);
    for (i32 row = 0; row < UbRankWork::kRows; row++)
        drawRow(row, top + row);
    // The sixth row belongs to the scroll and shows the place that slides out.
    drawRow(UbRankWork::kRows, gUbRank->scrollPlace);
    Clip_ShowArrows(player(), top > 0, top < UbRankWork::kLastTop);
    prepareVersus();
    drawAnimations();
    Port_MenuPage(0);
}
