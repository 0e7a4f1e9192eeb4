/*
 * Shows how a story battle ended and pays its points. HistResult_Init records a win, builds the
 * rewards and readies a jingle, which startJingle lets go after the fade. While the jingle runs
 * the states stand still; then HistResult_Input starts the count, HistResult_UpdateState carries
 * it through to the payment, and a confirmation leads over the rewards to the closing animation.
 * Its signal makes the screen leave. Input and states take turns through `state` in gHistResult: a
 * press counts only while that is 0.
 */
#include "modes/story/result.h"

#include "battle/result.h"
#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/story/story.h"
#include "modes/story/test.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<HistResultWork> gHistResult;

namespace {

constexpr i32 kMusic = 2156;
constexpr i32 kFirstSheet = 8, kLostSheet = 11;
// 1000 points take 31 frames: 30 steps of 33 make 990, and the last one adds 10.
constexpr i32 kPointsPerFrame = 33;

enum Jingle : i32 {
    kJingleWon = 334,
    kJingleLost = 335,
    kJingleSagaCleared = 336,
};

FlashPlayer *player()
{
    return &gHistResult->player;
}

bool isLost()
{
    return gHistResult->flags & HistResultWork::kLost;
}

// True from the win that completes the saga's chapters until the outro sets kSagaCompleted.
// Chapters won again after that count as plain wins.
bool isSagaDone()
{
    const i32 saga = gProgress->story.saga;
    return Story_IsSagaCleared(saga) && !(gSaveData->sagas[saga].flags & kSagaCompleted);
}

// Needs `sheet` to be loaded already. The empty fifth entry keeps a place for the saga's titles,
// which the second call puts into slot 4 and which must therefore follow the first. The sheet
// fills 9 and 10, behind the nine slots of the list.
void bindPictures()
{
    constexpr ScreenPicture kPictures[] = {{2, 1}, {2, 2}, {3, 1}, {2, 0}, {}, {2, 4}, {3, 0}, {2, 5}, {2, 3}};
    constexpr ScreenPicture kTitles = {2, 1};
    HistResultWork *result = gHistResult;
    Screen_BindPictures(result->sprites, kPictures, 9, result->textures);
    Screen_BindPictures(result->sagaData, &kTitles, 1, result->textures + 4);
    const TexSet *set = TexSet_Open(result->sheet);
    result->textures[9] = TexSet_Get(set, 1);
    result->textures[10] = TexSet_Get(set, 0);
}

// Moves at most one step a call. kJingleBegins takes up a call of its own, so the stream isn't
// asked whether it has stopped until the second call after it was resumed. The music starts when
// the jingle is over, and kJingleNone then lets the states run.
void updateJingle()
{
    i32 &jingle = gHistResult->jingle;
    if (jingle == kJingleBegins) {
        jingle = kJinglePlays;
    } else if (jingle == kJinglePlays && StreamSe_IsStopped(0)) {
        jingle = kJingleIsOver;
    } else if (jingle == kJingleIsOver) {
        Bgm_Play(kMusic);
        jingle = kJingleNone;
    }
}

void update()
{
    constexpr u32 kSignalClosed = 1;
    HistResultWork *result = gHistResult;
    Flash_Advance(player());
    // kClosing is cleared at once, so the signal starts the leaving only once.
    if (result->flags & HistResultWork::kClosing && player()->triggers & kSignalClosed) {
        result->flags &= ~HistResultWork::kClosing;
        Screen_Leave(&result->flags, &result->leaveCountdown);
        // Must follow Screen_Leave, which is handed the same countdown: the closing animation has
        // already played, and 1 replaces whatever wait stands there.
        result->leaveCountdown = 1;
    }
    updateJingle();
    if (result->jingle == kJingleNone)
        HistResult_UpdateState();
}

// The jingle has been waiting since HistResult_Init, where it was queued as paused. The flag keeps
// this call, made after every frame, from starting it twice; HistResult_Input also waits for it.
void startJingle()
{
    if (!ColorFade_IsInDone() || gHistResult->flags & HistResultWork::kJingleStarted)
        return;
    gHistResult->flags |= HistResultWork::kJingleStarted;
    gHistResult->jingle = kJingleBegins;
    StreamSe_Resume(0);
}

// 100 points show as 33, 66, 99 and 100. A confirmation jumps to the full number, and the same
// frame moves on to kResultShowsPoints.
void countPoints()
{
    HistResultWork *result = gHistResult;
    result->pointsShown = std::min(result->pointsShown + kPointsPerFrame, result->points);
    if (Screen_IsConfirmed())
        result->pointsShown = result->points;
    if (result->pointsShown == result->points)
        result->state = kResultShowsPoints;
}

// Moves points from the display to the money, so the two always add up: 100 go as 33, 33, 33 and
// 1. A confirmation pays the whole rest in one go. With no points it pays 0 and is done in the
// first frame.
void payPoints()
{
    HistResultWork *result = gHistResult;
    const i32 paid = Screen_IsConfirmed() ? result->pointsShown : std::min(result->pointsShown, kPointsPerFrame);
    Save_AddMoney(paid);
    result->pointsShown -= paid;
    if (result->pointsShown == 0)
        result->state = kResultHasPaid;
}

// Numbers count from 1 and the cells lie one below the other: number 2 with a height of 128 starts
// at row 128.
void drawText(const char *format, i32 number, i32 height, bool isShown)
{
    const ClipName name = Clip_Number(format, number);
    Clip_Show(player(), nullptr, name.text, isShown);
    Clip_SetCell(player(), nullptr, name.text, {0, (number - 1) * height, 512, height});
}

void drawLines()
{
    constexpr i32 kRect[4] = {0, 0, 512, 256};
    constexpr Real kSpeeds[4] = {-17.066666666_r, -17.066666666_r, -8.533333333_r, -8.533333333_r};
    for (i32 i = 0; i < 4; i++) {
        const FlashClipRef clip = Clip_Find(player(), nullptr, Clip_Number("mc_line_%d", i + 1).text);
        Flash_ClipSetFlags(player(), &clip, kFlashClipAdditive, 1);
        FlashAnim_Scroll(player(), &clip, kRect, &gHistResult->lines[i], nullptr, kSpeeds[i], 0.0_r);
    }
}

} // namespace

// The result starts as 1 and is replaced when the player confirms. Input is read after the frame
// has been drawn, so a new state takes effect in the next update.
i32 HistResult_Run(i32 member)
{
    i32 result = 1;
    HistResult_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        update();
        HistResult_Draw();
        Screen_EndFrame();
        StoryResult_ReportTest();
        startJingle();
        turn = Screen_GetTurn(gHistResult->flags, &gHistResult->leaveCountdown);
        if (turn == kTurnPlayer)
            HistResult_Input(&result);
    }
    // Drawing must be finished before HistResult_Term frees the textures.
    sceGsSyncPath(0, 0);
    HistResult_Term();
    Dma_ResetBuffers();
    return result;
}

void HistResult_Init(i32 member)
{
    gHistResult = Heap_New<HistResultWork>();
    HistResultWork *result = gHistResult;
    const i32 saga = gProgress->story.saga;
    result->sprites = Screen_Unpack(kSlotStory, member);
    result->sagaData = Story_LoadSaga(saga);
    // Anything but a win of side 0 is treated as lost.
    const bool isWon = BattleResult_GetFlags() & BattleResult::kSide0Won;
    // Sets the chapter's bit, 4 for chapter 2. It must be set before isSagaDone is asked below, or
    // the last missing chapter would get the jingle of a plain win.
    if (isWon)
        gSaveData->sagas[saga].episodes[kCleared] |= 1u << gProgress->story.chapter;
    else
        result->flags |= HistResultWork::kLost;

    result->sheet = Sprite_LoadFile(isWon ? kFirstSheet + kStorySagas[saga].resultSheet : kLostSheet);
    result->background = Archive_BindTextures(result->sprites, 1);
    bindPictures();
    Flash_Create(player(), Archive_GetEntry(result->sprites, 4), result->textures);
    Flash_Play(player(), 1);
    GetWin_Init(Archive_GetEntry(result->sprites, 5), 0);
    if (isWon)
        HistResult_BuildRewards();
    StreamSe_PlayPausedDefault(0, !isWon ? kJingleLost : isSagaDone() ? kJingleSagaCleared : kJingleWon);
}

// The player goes before the files its textures come from, and the work goes last, as the files'
// addresses are read from it.
void HistResult_Term()
{
    GetWin_Term();
    Flash_Destroy(player());
    for (u8 *file : {gHistResult->sheet.get(), gHistResult->sagaData.get(), gHistResult->sprites.get()})
        Heap_Free(file);
    Heap_Free(gHistResult);
    gHistResult = nullptr;
}

// Runs once a frame as soon as the jingle is over. Resting does nothing here and leaves the word
// to HistResult_Input, which takes presses in state 0 only, so kResultRests has to be 0.
void HistResult_UpdateState()
{
    HistResultWork *result = gHistResult;
    switch (result->state) {
    case kResultBegins:
        result->state = kResultCountsPoints;
        break;
    case kResultCountsPoints:
        return countPoints();
    case kResultShowsPoints:
        if (Screen_IsConfirmed())
            result->state = kResultPays;
        break;
    case kResultPays:
        return payPoints();
    case kResultHasPaid:
        result->state = kResultRests;
        break;
    case kResultLeaves:
        // Without rewards the closing follows directly, and no window is opened.
        result->rewards.shown = 0;
        result->state = result->rewards.count ? kResultShowsReward : kResultEnds;
        break;
    case kResultShowsReward:
        GetWinList_ShowNext(&result->rewards);
        result->state = kResultRewardComes;
        break;
    case kResultRewardComes:
    case kResultRewardsGo:
        if (GetWin_IsAnimating())
            result->state++;
        break;
    case kResultRewardStays:
        // With 2 rewards, a confirmation at `shown` 1 goes back for the next one, and at 2 it
        // closes the window.
        if (Screen_IsConfirmed())
            result->state = result->rewards.shown < result->rewards.count ? kResultShowsReward : kResultClosesRewards;
        break;
    case kResultClosesRewards:
        GetWin_Close();
        result->state = kResultRewardsGo;
        break;
    case kResultEnds:
        // The state rests, but kClosing keeps HistResult_Input out until the animation's signal
        // reaches update().
        result->state = kResultRests;
        result->flags |= HistResultWork::kClosing;
        Flash_GotoLabel(player(), "fl_out", 1);
        break;
    default:
        break;
    }
}

void HistResult_Input(i32 *choice)
{
    HistResultWork *result = gHistResult;
    const bool hasCome = result->flags & HistResultWork::kJingleStarted && player()->flags & FlashPlayer::kPad;
    if (!hasCome || result->jingle || result->state || result->flags & HistResultWork::kClosing)
        return;
    // The first frame with control needs no press: a win starts counting its points and returns. A
    // loss has no points to count and goes straight on to wait for a confirmation.
    if (!(result->flags & HistResultWork::kInputBegun)) {
        result->flags |= HistResultWork::kInputBegun;
        if (!isLost()) {
            result->state = kResultBegins;
            return;
        }
    }
    // After a win this is reached again only when the points are paid. The choice is then settled
    // as 0 for a loss, 2 for a saga just completed and 1 for any other win, before the rewards are
    // shown.
    if (!Screen_IsConfirmed())
        return;
    *choice = isLost() ? 0 : isSagaDone() ? 2 : 1;
    result->state = kResultLeaves;
}

void HistResult_Draw()
{
    Port_MenuPage(kPageStoryResult);
    Screen_DrawBackground(gHistResult->background);
    drawText("mc_result_text_%d", 1, 128, !isLost());
    drawText("mc_result_text_%d", 2, 128, isLost());
    drawText("mc_point_text_%d", 1, 32, true);
    drawText("mc_point_text_%d", 2, 32, true);
    Num_Draw(player(), "mc_get_point_%d", 0, 4, gHistResult->pointsShown, 64, 64, kZerosHidden);
    // Reads the saved money itself, so the total climbs while payPoints empties the number above.
    Num_Draw(player(), "mc_total_point_%d", 0, 7, gSaveData->money, 64, 64, kZerosHidden);
    drawLines();
    Story_SetTitle(player(), "mc_battle_text", gProgress->story.chapter);
    Flash_Draw(player());
    Port_MenuPage(0);
    // The reward window gets a page of its own and is drawn last, after the result's animation.
    Port_MenuPage(kPageStoryReward);
    GetWin_Draw();
    Port_MenuPage(0);
}
