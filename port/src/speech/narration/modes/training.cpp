/*
 * Speaks the training menu on its three levels: the two plates at the top, the classes, and the
 * lessons of the chosen class. Level and cursor together decide whether there is something new, so
 * a change of level speaks even when the cursor's number stays the same.
 */
#include "modes/training/training.h"

#include "modes/save/save_data.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <bit>
#include <utility>

static void sayClass(i32 number)
{
    std::string text = phrase("Class %d", number + 1);
    const i32 lessons = gTrain->rowCounts[number];
    if (gSaveData && lessons > 0 && lessons <= kTrainRows) {
        // Bits past the class's last lesson don't count: with 5 lessons the mask is 31, and set
        // bits 0, 2 and 6 give 2 of 5.
        const u32 cleared = gSaveData->trainCleared[number] & ((1u << lessons) - 1);
        text += phrase(", %d of %d lessons cleared", std::popcount(cleared), lessons);
    }
    say_item(text, number, kTrainClasses);
}

static void sayLesson(i32 row)
{
    const i32 number = gTrain->classCursor, lessons = gTrain->rowCounts[number];
    if (row >= lessons || row >= kTrainRows)
        return;
    std::string text = text_line(gTrain->titleTexts, gTrain->rowLessons[number][row]);
    if (text.empty())
        text = phrase("Lesson %d", row + 1);
    if (gSaveData && gSaveData->trainCleared[number] & 1u << row)
        text += phrase(", cleared");
    say_item(text, row, lessons);
}

void narrateTraining()
{
    constexpr const char *kPlates[] = {"Free practice, choose a character", "Lessons"};
    constexpr std::pair<i32, i32> kNone = {-1, -1};
    static std::pair<i32, i32> said = kNone; // level and cursor
    const TrainWork *menu = gTrain;
    // This has to come before the lookup in cursors, which has no entry for a level beyond the
    // lessons.
    if (!menu || menu->flags & TrainWork::kLeaving || menu->level > kTrainLevelLessons) {
        said = kNone;
        return;
    }
    // A lesson is counted from the top of the list, not of the window: topRow 3 with rowCursor 2
    // is row 5, read as the sixth.
    const i32 cursors[] = {menu->topCursor, menu->classCursor, menu->topRow + menu->rowCursor};
    const std::pair now = {menu->level, cursors[menu->level]};
    if (!hasTurn(menu->player) || std::exchange(said, now) == now)
        return;
    if (now.first == kTrainLevelTop)
        say_item(word(kPlates, now.second), now.second, 2);
    else if (now.first == kTrainLevelClasses)
        sayClass(now.second);
    else
        sayLesson(now.second);
}
