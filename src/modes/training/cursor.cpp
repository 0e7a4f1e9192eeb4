// The cursors of the training menu. The lessons are a list of which three rows show; the others roll in.
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/training/parts.h"

#include <algorithm>

namespace {

constexpr const char *kOn = "fl_on_start";
constexpr const char *kOff = "fl_off_start";

void sendRow(i32 number, const char *label)
{
    Clip_Goto(&gTrain->player, nullptr, Clip_Number("mc_menu_plate_2_%d", number).text, label);
}

i32 lastTopRow()
{
    // The highest row that may stand at the top: 8 for 11 rows with three shown, 0 when all of
    // them fit.
    return std::max(gTrain->rowCounts[gTrain->classCursor] - kTrainShownRows, 0);
}

// True when other rows have come into sight.
bool placeCursor(i32 step)
{
    TrainWork *work = gTrain;
    // The cursor first moves within the shown rows, and the list scrolls only when it would leave
    // them. From position 2 a step down gives 3, is held at 2, and topRow rises by one instead.
    const i32 before = work->topRow, cursor = work->rowCursor + step;
    work->rowCursor = std::clamp(cursor, 0, kTrainShownRows - 1);
    if (cursor != work->rowCursor)
        work->topRow = std::clamp(before + step, 0, lastTopRow());
    const i32 rows = work->rowCounts[work->classCursor];
    // A class with fewer rows than are shown keeps the cursor on its last one: with two rows, 2
    // becomes 1.
    work->rowCursor = std::min(work->rowCursor, std::max(rows - 1, 0));
    return work->topRow != before;
}

} // namespace

i32 Train_GetRow()
{
    return gTrain->topRow + gTrain->rowCursor;
}

void Train_CursorGoto(const char *label)
{
    const i32 cursor = gTrain->level == kTrainLevelTop ? gTrain->topCursor : gTrain->classCursor;
    Clip_Goto(&gTrain->player, nullptr, Clip_Number("mc_menu_plate_%d", cursor + 1).text, label);
}

void Train_RowGoto(const char *label)
{
    sendRow(gTrain->rowCursor + 1, label);
}

void Train_MoveCursor(i32 step)
{
    constexpr i32 kEntries = 2;
    if (gTrain->level == kTrainLevelLessons)
        return Train_MoveRow(step);
    const bool top = gTrain->level == kTrainLevelTop;
    i32 *cursor = top ? &gTrain->topCursor : &gTrain->classCursor;
    const i32 count = top ? kEntries : kTrainClasses;
    // Sent before the cursor changes, as Train_CursorGoto finds the plate by it. Adding the count
    // below lets -1 wrap: from 0 of 2 entries, a step up gives 1.
    Train_CursorGoto(kOff);
    *cursor = (*cursor + step + count) % count;
    Train_CursorGoto(kOn);
    Screen_PlaySound(kScreenMove);
    Train_Say(*cursor + (top ? 2 : 1));
}

void Train_MoveRow(i32 step)
{
    const i32 target = Train_GetRow() + step;
    // The lessons do not wrap around. This also stops a class without rows.
    if (target < 0 || target >= gTrain->rowCounts[gTrain->classCursor])
        return;
    Train_RowGoto(kOff);
    if (placeCursor(step)) {
        // The row that has just gone out of sight. From top row 5 up to 4 it is 4 + 3 = 7; from 4
        // down to 5 it is 4.
        gTrain->rollingRow = step < 0 ? gTrain->topRow + kTrainShownRows : gTrain->topRow - 1;
        Flash_GotoLabel(&gTrain->player, step < 0 ? "fl_class_menu_down" : "fl_class_menu_up", 1);
    }
    Train_RowGoto(kOn);
    Screen_PlaySound(kScreenMove);
    Train_SayRow();
}

void Train_NextRow()
{
    Train_RowGoto(kOff);
    // On the last row this changes nothing, so the cursor stays there. No label for rolling is
    // sent here.
    if (placeCursor(1))
        gTrain->rollingRow = gTrain->topRow - 1;
    Train_RowGoto(kOn);
    Screen_PlaySound(kScreenMove);
}

void Train_RestoreScroll()
{
    const i32 rows = gTrain->rowCounts[gTrain->classCursor];
    const i32 saved = std::clamp(gTrain->savedRows[gTrain->classCursor], 0, std::max(rows - 1, 0));
    // The saved row goes to the top where it can. Of 11 rows, row 5 gives top 5 and cursor 0,
    // while row 9 gives top 8 and cursor 1.
    gTrain->topRow = std::min(saved, lastTopRow());
    gTrain->rowCursor = saved - gTrain->topRow;
}

void Train_SayRow()
{
    Train_Say(gTrain->rowLines[gTrain->classCursor][Train_GetRow()]);
}
