// How the player goes through the ladder, and what follows a choice and a battle.
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/ladder/ladder.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

namespace {

// Each value is the first number of an entry in kLines of ladder.cpp, so the two lists must change
// together: kChallenged is 4 and runs {4, 80, 0}.
enum Line : i32 {
    kWon = 1, // or the next one
    kAlmostFirst = 3,
    kChallenged,
    kFirst,
    kIdle,
};

void sendPlate(const char *label)
{
    Clip_Goto(&gUbRank->screen.player, nullptr, Clip_Number("mc_ranking_plate%02d", gUbRank->cursor).text, label);
}

void playVersus(const char *label)
{
    Flash_GotoLabel(&gUbRank->versus, label, 1);
}

// sendPlate reaches the plate under the cursor, so the old plate is switched off before the step
// and the new one on after it.
void moveCursor(i32 step)
{
    sendPlate("fl_off_start");
    gUbRank->cursor += step;
    sendPlate("fl_on_start");
    Screen_PlaySound(kScreenMove);
}

// As far as the place above the player's.
void goUp()
{
    // Stops once the chosen place is above the player's: with ubRank 10 the cursor gets to place 9
    // but not to 8.
    if (gUbRank->top + gUbRank->cursor < gSaveData->ubRank)
        return;
    // On row 1 the list scrolls instead of the cursor, so a place above stays in view. At the top
    // of the ladder nothing scrolls, and the cursor goes on to row 0.
    if (gUbRank->cursor == 1 && UbRank_ScrollUp())
        return;
    if (gUbRank->cursor > 0)
        moveCursor(-1);
}

void goDown()
{
    UbRankWork *work = gUbRank;
    if (work->cursor < UbRankWork::kRows - 1)
        return moveCursor(1);
    if (work->top == UbRankWork::kLastTop)
        return;
    // Keeps the old top, the place that slides out: from top 8 it is 8, and top becomes 9.
    work->scrollPlace = work->top++;
    Flash_GotoLabel(&work->screen.player, "fl_ranking_up", 1);
    Screen_PlaySound(kScreenMove);
}

void confirm()
{
    UbRankWork *work = gUbRank;
    const i32 place = work->top + work->cursor;
    gProgress->ub.place = place;
    if (place == gSaveData->ubRank)
        return Screen_PlaySound(kScreenRefused);

    u32 &flags = gProgress->ub.flags;
    const bool upwards = place < gSaveData->ubRank;
    flags = upwards ? flags | kLadderUpwards : flags & ~kLadderUpwards;
    if (UbRank_PickFoe(place)) {
        work->phase = kRankChallenger;
        work->screen.talk.step = kChallenged;
        Flash_GotoLabel(&work->screen.player, "fl_intrude_in", 1);
    } else {
        // A battle for a lower place has no versus animation, so kVersusDone is set by hand and
        // the versus phase waits just for the portraits.
        work->phase = kRankVersus;
        if (upwards)
            playVersus("fl_vs_action");
        else
            work->screen.flags |= UbRankWork::kVersusDone;
    }
    UbPortraits_Request(&work->portraits, work->foe->character);
    Screen_PlaySound(kScreenConfirm);
}

void choose(i32 *result)
{
    const PadState &pad = gPad[0];
    UbScreen *screen = &gUbRank->screen;
    if (pad.gameRepeat & kGameUp) {
        goUp();
    } else if (pad.gameRepeat & kGameDown) {
        goDown();
    } else if (pad.gamePressed & kGameCross) {
        confirm();
    } else if (pad.gamePressed & kGameTriangle) {
        UbScreen_Cancel(result);
        Flash_GotoLabel(&screen->player, "fl_ranking_cancel", 1);
    } else {
        if (UbScreen_IsIdle(screen))
            screen->talk.step = kIdle;
        return;
    }
    screen->idleFrames = 0;
}

void waitForStart()
{
    UbRankWork *work = gUbRank;
    const bool confirmed = gPad[0].gamePressed & kGameCross;
    if (--work->startWait > 0 && !confirmed)
        return;
    Bgm_FadeOutStep();
    UbScreen_Leave(&work->screen);
    // Tells the next UbRank_Init that an outcome is to be read; gUbRank is gone by then, gProgress
    // is not.
    gProgress->ub.flags |= kLadderPending;
    if (confirmed)
        Screen_PlaySound(kScreenConfirm);
}

void showOutcome()
{
    UbRankWork *work = gUbRank;
    const i32 place = gSaveData->ubRank;
    work->phase = kRankOutcome;
    playVersus(work->won ? "fl_win_player" : "fl_win_cpu");
    if (!work->won || place == 0)
        return;
    // The save still has the place from before the win: 1 means that the first place is about to
    // be taken, 2 the second.
    if (place == 1)
        work->screen.talk.step = kFirst;
    else if (place == 2)
        work->screen.talk.step = kAlmostFirst;
    else
        work->screen.talk.step = kWon + static_cast<i32>(Rand_Range(2));
}

// The player and the one above change places; for a challenger, that is repeated.
void moveUp()
{
    UbRankWork *work = gUbRank;
    i32 &place = gSaveData->ubRank;
    if (gProgress->ub.flags & kLadderUpwards && work->won && place > 0)
        place--;
    // A win over a challenger brings six places: from 20 the first call takes 19 and leaves four
    // of the five steps; the sixth takes 14, finds no step left and goes back to choosing.
    if (work->stepsUp == 0 || place == 0) {
        work->phase = kRankChoosing;
        return;
    }
    work->stepsUp--;
    UbRank_SetFoe(UbRank_PlaceToRule(place - 1), 0);
    if (UbRank_ScrollUp()) {
        gProgress->ub.place--;
        work->phase = kRankMovingUp;
    } else {
        playVersus("fl_win_player");
    }
}

// Reads a flag and clears it, so that one signal from UbRank_Update moves the phase on once.
bool takeFlag(u32 flag)
{
    u32 &flags = gUbRank->screen.flags;
    const bool set = flags & flag;
    flags &= ~flag;
    return set;
}

} // namespace

void UbRank_Input(i32 *result)
{
    constexpr i32 kStartFrames = 300;
    UbRankWork *work = gUbRank;
    if (!(work->screen.player.flags & FlashPlayer::kPad))
        return;
    if (UbScreen_IsFirstInput(&work->screen)) {
        // At place 50 the cursor starts on row 2, but after a win against 49 the list is centred
        // on 49 and the cursor starts on row 3.
        work->cursor = gSaveData->ubRank - work->top;
        sendPlate("fl_on_start");
        if (work->screen.flags & UbRankWork::kIsBack)
            return showOutcome();
    }
    switch (work->phase) {
    case kRankChoosing:
        choose(result);
        break;
    case kRankChallenger:
        if (takeFlag(UbRankWork::kChallengerEntered)) {
            work->phase = kRankVersus;
            playVersus("fl_vs_action");
        }
        break;
    case kRankVersus:
        // The portraits are asked first: taking the flag while they still load would lose it, and
        // the phase would not end.
        if (work->portraits.ready && takeFlag(UbRankWork::kVersusDone)) {
            work->phase = kRankStart;
            Flash_Play(&work->start, 1);
        }
        break;
    case kRankStart:
        work->phase = kRankStartWait;
        work->startWait = kStartFrames;
        break;
    case kRankStartWait:
        waitForStart();
        break;
    case kRankOutcome:
        if (takeFlag(UbRankWork::kVersusDone))
            moveUp();
        break;
    default:
        break;
    }
}
