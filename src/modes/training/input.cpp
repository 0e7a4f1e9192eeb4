// How the player goes through the training menu, and what its guides say on the way.
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/training/parts.h"
#include "sound/stream.h"
#include "sys/font/tags.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>

namespace {

constexpr const char *kOn = "fl_on_start";
constexpr const char *kOff = "fl_off_start";

constexpr i32 kSoundIdle = 40, kSoundPage = 41;

constexpr i32 kStartPrompt = 40; // in the titles
constexpr i32 kPageLineSpacing = 5;

void gotoLabel(const char *label)
{
    Flash_GotoLabel(&gTrain->player, label, 1);
}

void showMessages(const TextTable *texts, i32 lineSpacing)
{
    MsgWin_SetText(texts);
    MsgWin_SetBoxParam(0, lineSpacing);
}

// The order is that of the progress record: the top cursor, the class cursor, then a row for each
// class from index 2. The rows come from savedRows, so saveRow has to run first if the current one
// is to be kept.
void storeCursors()
{
    i32 *cursors = gProgress->training.cursors;
    cursors[0] = gTrain->topCursor;
    cursors[1] = gTrain->classCursor;
    std::copy_n(gTrain->savedRows, kTrainClasses, cursors + 2);
}

void saveRow()
{
    gTrain->savedRows[gTrain->classCursor] = Train_GetRow();
}

void leave(TrainResult result)
{
    gTrain->result = result;
    // From here on Train_Input returns at once, so no later button can change the result.
    gTrain->flags |= TrainWork::kLeaving;
}

void enterLessons(const char *label)
{
    gTrain->level = kTrainLevelLessons;
    gotoLabel(label);
}

void nextLesson(const char *label)
{
    // The cursor moves before the guide speaks, as Train_SayRow reads the line of the row it
    // stands on.
    enterLessons(label);
    Train_NextRow();
    Train_SayRow();
}

void confirmTop()
{
    Screen_PlaySound(kScreenConfirm);
    if (gTrain->topCursor == 0) {
        leave(kTrainPractice);
        storeCursors();
        gProgress->training.flags |= kTrainPractised;
        return gotoLabel("fl_cancel_1");
    }
    Train_CursorGoto(kOff); // the classes have the same plates
    // The level changes between the two calls, because Train_CursorGoto picks the top cursor or
    // the class cursor by it.
    gTrain->level = kTrainLevelClasses;
    gotoLabel("fl_class_in");
    Train_CursorGoto(kOn);
    MsgWin_SetText(gTrain->lessonMessages);
    Train_Say(0);
}

void cancelTop()
{
    gotoLabel("fl_cancel_1");
    leave(kTrainBack);
    Train_Say(kTrainLineBye);
}

void confirmClass()
{
    // An empty class is not entered, as there would be no row for the cursor.
    if (gTrain->rowCounts[gTrain->classCursor] == 0)
        return Screen_PlaySound(kScreenRefused);
    // Sets the row cursor, which Train_RowGoto needs to find its plate.
    Train_RestoreScroll();
    enterLessons("fl_class_menu_in");
    IconWin_Close();
    Train_RowGoto(kOn);
    Train_Say(kTrainLineLessons);
    Screen_PlaySound(kScreenConfirm);
}

void cancelClass()
{
    Train_CursorGoto(kOff);
    gTrain->level = kTrainLevelTop;
    gotoLabel("fl_class_cancel");
    Train_CursorGoto(kOn);
    MsgWin_SetText(gTrain->topMessages);
    // The entries' lines begin at 2, after the two greetings 0 and 1.
    Train_Say(gTrain->topCursor + 2);
}

void confirmLesson()
{
    Train_RowGoto(kOff);
    gTrain->level = kTrainLevelChosen;
    // Kept apart from the cursor: the pages, the battle and the mark in the save all go by this
    // row.
    gTrain->chosenRow = Train_GetRow();
    gTrain->poses[1] = 1;
    gotoLabel("fl_class_menu_2");
    Screen_PlaySound(kScreenConfirm);
    Train_Say(kTrainLineLuck + static_cast<i32>(Rand_Range(4)));
}

void cancelLesson()
{
    Train_RowGoto(kOff);
    // Train_RestoreScroll brings this row back when the class is entered again.
    saveRow();
    gTrain->level = kTrainLevelClasses;
    gotoLabel("fl_class_menu_out");
    Train_CursorGoto(kOn);
    IconWin_Open();
    Train_Say(gTrain->classCursor + 1);
}

void showPage()
{
    gTrain->line = gTrain->pages[gTrain->classCursor][gTrain->chosenRow][gTrain->page];
    FontIcon_ResetAnim();
}

void openPages()
{
    gTrain->level = kTrainLevelPages;
    gTrain->page = 0;
    gTrain->pageCount = gTrain->rowPageCounts[gTrain->classCursor][gTrain->chosenRow];
    gotoLabel("fl_ss_view_in");
    // The texts are swapped before showPage picks a line that counts in them.
    showMessages(gTrain->pageTexts, kPageLineSpacing);
    FontIcon_SetPadType(0);
    showPage();
    Train_RequestPage(gTrain->line);
}

void turnPage()
{
    showPage();
    Screen_PlayEffect(kSoundPage);
    // A plain page changes the text alone: nothing is requested and the view does not move.
    if (Train_IsPlainPage(gTrain->line))
        return;
    Train_RequestPage(gTrain->line);
    gotoLabel("fl_ss_view");
}

void startBattle()
{
    leave(kTrainBattle);
    // Must precede storeCursors, which copies the saved rows to the progress record.
    saveRow();
    storeCursors();
    // Asked before the battle, while the save still tells whether the lesson had been cleared
    // earlier.
    gProgress->training.flags |= Train_IsRowCleared(gTrain->chosenRow) ? kTrainRepeated : kTrainNewlyCleared;
}

void finishReading()
{
    gTrain->line = -1;
    showMessages(gTrain->lessonMessages, 0);
    // A lesson cleared before goes straight on to the next one, without the celebration.
    if (Train_IsRowCleared(gTrain->chosenRow))
        return nextLesson("fl_ss_view_out");
    gTrain->level = kTrainLevelCleared;
    gotoLabel("fl_clear_in_1");
    Train_Say(kTrainLineCleared);
}

void confirmPage()
{
    // Counts one past the pages for a battle. With three pages, the third confirm gives 3 and
    // shows the prompt, and the fourth gives 4 and starts the fight. A lesson that is only read
    // ends at the third.
    gTrain->page++;
    gTrain->poses[1] = 0;
    if (gTrain->page < gTrain->pageCount)
        return turnPage();

    Screen_PlaySound(kScreenConfirm);
    if (!(Train_FindLesson()->flags & TrainLesson::kBattle))
        return finishReading();
    if (gTrain->page > gTrain->pageCount)
        return startBattle();
    gTrain->line = kStartPrompt;
    MsgWin_SetText(gTrain->titleTexts);
}

void cancelPages()
{
    gTrain->poses[1] = 0;
    enterLessons("fl_ss_view_out");
    // confirmLesson turned this plate off, and the cursor has not moved since.
    Train_RowGoto(kOn);
    showMessages(gTrain->lessonMessages, 0);
    Train_SayRow();
}

// What the guide says after the line that has just ended, or -1.
i32 lineAfterCleared()
{
    // The lines form a chain: the lesson, the class if all its rows are cleared, everything if all
    // classes are, then the last one. It breaks off with -1 at the first that does not hold.
    const i32 line = gTrain->line, number = gTrain->classCursor;
    if (line == kTrainLineCleared && Train_IsClassCleared(number))
        return kTrainLineClassCleared + number;
    if (line == kTrainLineClassCleared + number && Train_IsAllCleared())
        return kTrainLineAllCleared;
    return line == kTrainLineAllCleared ? kTrainLineLast : -1;
}

void celebrate()
{
    // Runs each frame, but marks the lesson only once; row 4 sets bit 0x10. This must come before
    // lineAfterCleared, which reads the save to see whether the class is complete.
    if (!(gTrain->flags & TrainWork::kMarked))
        gSaveData->trainCleared[gTrain->classCursor] |= 1u << gTrain->chosenRow;
    gTrain->flags |= TrainWork::kMarked;
    if (!Screen_IsHeard())
        return;
    const i32 line = lineAfterCleared();
    if (line >= 0)
        return Train_Say(line);
    // Dropped so that the next lesson can be marked in its turn.
    gTrain->flags &= ~TrainWork::kMarked;
    nextLesson("fl_clear_out");
}

// Greetings lead on to what is under the cursor.
void followLine()
{
    const i32 line = gTrain->line;
    if (!Voice_IsStopped(0))
        return;
    if (gTrain->level == kTrainLevelTop && line == 0)
        Train_Say(1);
    else if (gTrain->level == kTrainLevelTop && line == 1)
        Train_Say(gTrain->topCursor + 2);
    else if (gTrain->level == kTrainLevelClasses && line == 0)
        Train_Say(gTrain->classCursor + 1);
    else if (gTrain->level == kTrainLevelLessons && line == kTrainLineLessons)
        Train_SayRow();
}

// The guides get impatient. A sound follows what the first one says, sooner or later.
void idle()
{
    constexpr i32 kPatience = 3600;
    const bool top = gTrain->level == kTrainLevelTop;
    // Counts calls without input; the line comes on call 3601 and the count starts again.
    if (++gTrain->idleFrames > kPatience) {
        gTrain->idleFrames = 0;
        gTrain->flags |= TrainWork::kIdleLine;
        if (top)
            gTrain->poses[0] ^= 1;
        return Train_Say(kTrainLineIdle + static_cast<i32>(Rand_Range(2)));
    }
    if (!top || !(gTrain->flags & TrainWork::kIdleLine) || !Voice_IsStopped(0))
        return;
    // Drawn anew each frame once the voice has ended, with one chance in two while the idle line
    // stands. Clearing the flag keeps the sound to one for each idle line.
    if (static_cast<i32>(Rand_Range(2)) == gTrain->line - kTrainLineIdle) {
        gTrain->flags &= ~TrainWork::kIdleLine;
        Screen_PlayEffect(kSoundIdle);
    }
}

struct Level {
    bool hasCursor;
    void (*confirm)();
    void (*cancel)();
};
// Indexed by the level. The empty entries are the levels that Train_Input deals with before it
// looks here; their null functions must not be reached.
constexpr Level kLevels[] = {
    {true, confirmTop, cancelTop},       {true, confirmClass, cancelClass},
    {true, confirmLesson, cancelLesson}, {},
    {false, confirmPage, cancelPages},   {},
};

} // namespace

void Train_Input()
{
    if (!(gTrain->player.flags & FlashPlayer::kPad) || gTrain->flags & TrainWork::kLeaving)
        return;
    if (gTrain->level == kTrainLevelCleared)
        return celebrate();
    if (gTrain->level == kTrainLevelChosen) {
        if (Screen_IsHeard())
            openPages();
        return;
    }

    followLine();
    const Level &level = kLevels[gTrain->level];
    const PadState &pad = gPad[0];
    // Moving goes before confirming, and confirming before cancelling, except in the list of
    // lessons.
    const bool moves = level.hasCursor && pad.gameRepeat & (kGameUp | kGameDown);
    const bool confirms = !moves && pad.gamePressed & kGameCross;
    const bool isFree = !moves && !confirms;
    // The list of lessons is left with other buttons held, too.
    const bool cancels = pad.gamePressed & kGameTriangle && (isFree || gTrain->level == kTrainLevelLessons);
    if (isFree && !cancels) {
        if (level.hasCursor)
            idle();
        return;
    }
    // Any accepted button starts the guides' patience anew.
    gTrain->idleFrames = 0;
    if (moves)
        Train_MoveCursor(pad.gameRepeat & kGameUp ? -1 : 1);
    if (confirms)
        level.confirm();
    // In the list of lessons this can follow a move or a confirm in the same call. The table entry
    // was taken before those, so cancelLesson still runs and has the last word on the level.
    if (cancels) {
        level.cancel();
        Screen_PlaySound(kScreenCancel);
    }
}
