// What the player does on the board.
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "modes/sim/events/event.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/dialog.h"

namespace {

// The first text of each group; the cursor is added, so the third action has text 82.
constexpr i32 kTextActions = 80, kTextTrainings = 84, kTextQuit = 14;
constexpr i32 kRecoveryDays = 30;

// Makes no sound, so startRound and useMenu play their own.
bool isConfirmed()
{
    return gPad[0].gamePressed & kGameCross;
}

// Leaves out what can't be chosen. Returns whether the cursor moved.
template <class IsOpen>
bool moveSilently(i32 player, i32 count, IsOpen isOpen)
{
    const u32 pressed = gPad[0].gameRepeat & (kGameUp | kGameDown);
    if (!pressed)
        return false;
    const i32 state = gSimDay->state;
    // The old entry is switched off before the cursor changes, and the new one on after it.
    SimDay_ClipGoto(player, state, "fl_off_start");
    i32 &cursor = gSimDay->cursors[state];
    // Goes round the list until it meets an open entry: up from 0 in a list of three gives 2. At
    // least one entry must be open, or the loop wouldn't end. If the present one is the only one,
    // the cursor comes back to it and still counts as moved.
    do
        cursor = (cursor + (pressed & kGameUp ? count - 1 : 1)) % count;
    while (!isOpen(cursor));
    SimDay_ClipGoto(player, state, "fl_on_start");
    return true;
}

template <class IsOpen>
bool moveCursor(i32 player, i32 count, IsOpen isOpen)
{
    const bool moved = moveSilently(player, count, isOpen);
    if (moved)
        Screen_PlaySound(kScreenMove);
    return moved;
}

constexpr auto kAllOpen = [](i32) { return true; };

// Leaves the choice to SimDay_PickEvent; from the next turn on, runEvent carries the event out.
void startEvent(i32 command)
{
    SimDay_PickEvent();
    SimDay_Cmd(command);
    gSimDay->state = kSimEvent;
}

void recover()
{
    gProgress->sim.simRecoverWait = kRecoveryDays;
    // Runs while the cursor still stands on the recovery; only then is it moved to the trainings.
    startEvent(kSimActionsOut);
    // The state is kSimEvent by now, so the action list has to be named here.
    SimDay_ClipGoto(kSimBoard, kSimAction, "fl_off_start");
    gSimDay->cursors[kSimAction] = kSimTrain;
    // The trainings can be off as well; the cursor then stands there without being lit.
    if (!SimDay_IsButtonOff(kSimTrain))
        SimDay_ClipGoto(kSimBoard, kSimAction, "fl_on_start");
}

void chooseAction()
{
    SimDayWork *work = gSimDay;
    i32 &cursor = work->cursors[kSimAction];
    if (gPad[0].gamePressed & kGameStart)
        return SimDay_Cmd(kSimOpenMenu);
    if (moveCursor(kSimBoard, kSimActions, [](i32 button) { return !SimDay_IsButtonOff(button); }))
        work->message = kTextActions + cursor;
    if (!Screen_IsConfirmed())
        return;
    if (cursor == kSimRecover)
        return recover();
    // Training opens a second list and takes no event yet; the other actions start theirs at once.
    if (cursor != kSimTrain)
        return startEvent(kSimActionsOut);
    work->state = kSimTraining;
    SimDay_Cmd(kSimTrainingsIn);
    work->message = kTextTrainings + work->cursors[kSimTraining];
}

void chooseTraining()
{
    constexpr i32 kTrainings = 3;
    SimDayWork *work = gSimDay;
    // Unlike the actions, all three trainings can be chosen at any time, so no entry is skipped.
    if (moveCursor(kSimBoard, kTrainings, kAllOpen))
        work->message = kTextTrainings + work->cursors[kSimTraining];
    if (Screen_IsConfirmed()) {
        startEvent(kSimTrainingsOut);
    } else if (gPad[0].gamePressed & kGameTriangle) {
        SimDay_Cmd(kSimTrainingsCancelled);
        // The text goes back to the action that led here.
        work->message = kTextActions + work->cursors[kSimAction];
        Screen_PlaySound(kScreenCancel);
    }
}

void answer()
{
    moveSilently(kSimBoard, 2, kAllOpen);
    if (!Screen_IsConfirmed())
        return;
    // The first of the two entries is yes.
    gSimDay->answer = gSimDay->cursors[kSimQuestion] == 0;
    SimDay_Cmd(kSimQuestionOut);
}

void endEvent()
{
    // On a day of battle the preparation takes over the state; otherwise the player gets his
    // actions back.
    if (SimDay_IsBattleDay())
        SimDay_PrepareBattle();
    else
        gSimDay->state = kSimAction;
    SimDay_ListItems();
    SimDay_Cmd(kSimMonitorOff);
}

void runEvent()
{
    SimDayWork *work = gSimDay;
    // While a text waits, the script stands still. Confirming clears the flag, and the script goes
    // on in the next frame.
    if (!(work->screen.flags & SimDayWork::kTextWaits)) {
        if (SimEvent_Run(work, work->event, 0))
            endEvent();
        return;
    }
    if (Screen_IsConfirmed())
        work->screen.flags &= ~SimDayWork::kTextWaits;
}

i32 pickBattleLine()
{
    constexpr i32 kLastBattle = 5, kSpecialFighter = 4, kSpecialCharacter = 102;
    if (gProgress->sim.simDay == kSimLastDay)
        return kLastBattle;
    if (gProgress->teams[0][0].fighter == kSpecialCharacter)
        return kSpecialFighter;
    return 1 + static_cast<i32>(Rand_Range(3));
}

void startRound()
{
    constexpr i32 kSoundRound = 20;
    SimDayWork *work = gSimDay;
    // A press before the portraits are ready is lost, and the player has to press again.
    if (!isConfirmed() || !work->portraits.ready)
        return;
    Flash_Play(SimDay_GetPlayer(kSimRound), 1);
    Screen_PlayEffect(kSoundRound);
    Screen_PlaySound(kScreenConfirm);
    work->state = kSimRoundStarts;
    work->screen.talk.step = pickBattleLine();
}

void showRound()
{
    constexpr i32 kFrames = 300;
    // Runs for one frame, to set the time that endRound counts down.
    gSimDay->state = kSimRoundShown;
    gSimDay->roundFrames = kFrames;
}

void endRound()
{
    const bool skips = Screen_IsConfirmed();
    // The count goes down even in a frame with a press. Without one, the screen is left at the
    // 300th call.
    if (--gSimDay->roundFrames > 0 && !skips)
        return;
    Bgm_FadeOutStep();
    Voice_StopWithLip();
    UbScreen_Leave(&gSimDay->screen);
}

void useMenu()
{
    enum Item : i32 { kClose, kCarried, kQuit, kItems };
    SimDayWork *work = gSimDay;
    i32 &cursor = work->cursors[kSimMenu];
    // The carried items are skipped while there are none.
    moveCursor(kSimWindow, kItems, [](i32 item) { return item != kCarried || SimDay_CountItems() > 0; });
    // Start closes the menu from any entry and puts the cursor back on the first. The entry is
    // switched off before that, while the cursor still points to it.
    if (gPad[0].gamePressed & kGameStart) {
        SimDay_ClipGoto(kSimWindow, kSimMenu, "fl_off_start");
        cursor = kClose;
        return SimDay_Cmd(kSimCloseMenu);
    }
    if (!isConfirmed())
        return;
    // Moving skips this entry when it is empty, but the cursor may still stand on it from before.
    if (cursor == kCarried && SimDay_CountItems() == 0)
        return Screen_PlaySound(kScreenRefused);
    Screen_PlaySound(kScreenConfirm);
    // Closing and quitting send the same command here; the cursor, left where it is, tells them
    // apart.
    if (cursor != kCarried)
        return SimDay_Cmd(kSimCloseMenu);
    SimDay_Cmd(kSimWidenMenu);
    work->state = kSimItems;
    work->itemView = 1;
}

void closeItems()
{
    if (!isConfirmed())
        return;
    // The view has to be switched off here, as useMenu switched it on together with the state.
    gSimDay->itemView = 0;
    SimDay_Cmd(kSimNarrowMenu);
    gSimDay->state = kSimMenu;
}

void askToQuit()
{
    constexpr i32 kYes = 1;
    Dialog_SetMsg(kTextQuit);
    const i32 choice = Dialog_Input(1);
    // 0 means that nothing has been chosen yet, and the question stays up.
    if (!choice)
        return;
    gSimDay->state = choice == kYes ? kSimQuits : kSimQuitDeclined;
    Dialog_SetChoices(0);
    Dialog_Start(kDialogClose);
}

void reopenMenu()
{
    // Waits for the dialog to be gone before the menu comes back.
    if (Dialog_IsClosed())
        SimDay_Cmd(kSimOpenMenu);
}

bool canPlay()
{
    const SimDayWork *work = gSimDay;
    const bool menu = work->state == kSimMenu || work->state == kSimItems;
    // The menu and the item list are in the window's animation, the rest on the board. Input
    // counts only while the one in use lets the pad through and the monitor isn't switched off.
    const FlashPlayer *player = SimDay_GetPlayer(menu ? kSimWindow : kSimBoard);
    return player->flags & FlashPlayer::kPad && !(work->screen.flags & SimDayWork::kMonitorOff);
}

void quit(i32 *result)
{
    Screen_FadeOut();
    *result = 0;
}

} // namespace

void SimDay_Input(i32 *result)
{
    // Indexed by the state, so the order must follow the state's values; the empty entry is a
    // state in which the pad does nothing.
    static constexpr void (*kTurns[])() = {
        chooseAction, chooseTraining, answer,    runEvent,   [] {},     startRound,
        useMenu,      closeItems,     askToQuit, reopenMenu, showRound, endRound,
    };
    if (!canPlay())
        return;
    if (UbScreen_IsFirstInput(&gSimDay->screen))
        SimDay_RefreshBoard();
    // Kept out of the table, because only quit needs the result.
    if (gSimDay->state == kSimQuits)
        quit(result);
    else
        kTurns[gSimDay->state]();
}
