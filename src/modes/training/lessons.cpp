// The lessons: what the disc lists, what the player has cleared, and their battles.
#include "battle/setup.h"
#include "battle/work.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/training/parts.h"
#include "sys/files/archive.h"

#include <algorithm>
#include <iterator>

namespace {

struct Class {
    i32 first; // record in the list
    i32 most;
};
// The classes lie one after another in a single list, so each starts where the one before may end
// at most: 0 + 13 = 13, 13 + 11 = 24. Change one and the later ones must follow.
constexpr Class kClasses[kTrainClasses] = {{0, 13}, {13, 11}, {24, 14}};

constexpr i32 kLessonEntry = 22, kExcludedEntry = 24, kPlainEntry = 26;

const TrainLesson *listLessons(i32 number)
{
    return Archive_GetEntry<const TrainLesson>(gTrain->sprites, kLessonEntry) + kClasses[number].first;
}

bool isListed(i32 entry, i32 page)
{
    return std::ranges::count(Archive_GetList<const i32>(gTrain->sprites, entry), page) > 0;
}

// Returns the number of pages.
i32 listPages(const TrainLesson &lesson, i32 *pages)
{
    i32 count = 0;
    // Stops at kTrainPages, which bounds the row's array; excluded pages take no room in it. Pages
    // 10 to 13 without 12 give 10, 11, 13 and a count of 3.
    for (i32 page = lesson.firstPage; page < lesson.firstPage + lesson.pageCount && count < kTrainPages; page++) {
        if (!isListed(kExcludedEntry, page))
            pages[count++] = page;
    }
    return count;
}

void addRow(i32 number, const TrainLesson &lesson)
{
    // The row is filled at the current count, which rises only at the end. A lesson without pages
    // therefore leaves no gap, and a row's number can differ from its record's; rowLessons keeps
    // the id to find it again.
    const i32 row = gTrain->rowCounts[number];
    const i32 pages = listPages(lesson, gTrain->pages[number][row]);
    if (pages == 0)
        return;
    gTrain->rowLessons[number][row] = lesson.id;
    gTrain->rowLines[number][row] = lesson.line;
    gTrain->rowPageCounts[number][row] = pages;
    gTrain->rowCounts[number]++;
}

struct Special {
    i32 lesson;
    i32 cpuLevel;
    u16 item;
};
constexpr Special kSpecials[] = {{7, -1, 137},  {17, 15, 153}, {21, -1, 137}, {22, -1, 137},
                                 {25, 15, 153}, {26, -1, 137}, {27, 15, 154}, {28, -1, 137}};
constexpr Special kUsual = {0, -999, 0};

void setMember(i32 side, i32 character, const Special &special)
{
    ItemSet items = {};
    // Both sides get the same special, so the item goes to the player as well as to the computer.
    items.items[7] = special.item;
    const i32 control = side == 0 ? BattleSide::kHuman : BattleSide::kCpu;
    BattleSetup_SetSide(side, control, side, 1, 1, 1, 0, nullptr);
    BattleSetup_SetMember(side, 0, character, 0, 0, special.cpuLevel, 100.0_r, &items);
}

void setBattle(const TrainLesson &lesson)
{
    constexpr i32 kAnnouncer = 7;
    const Special *found = std::ranges::find(kSpecials, lesson.id, &Special::lesson);
    // Lesson 17 gets level 15 and item 153 from the table; lesson 1 is not in it and takes the
    // usual values.
    const Special &special = found == std::end(kSpecials) ? kUsual : *found;
    // The old battle is cleared before anything is set, and BattleSetup_Finish comes after the
    // rule and both sides.
    Battle_ClearWork();
    BattleSetup_SetRule(0, kModeLesson, lesson.music, 0, kAnnouncer, lesson.stage, 0);
    setMember(0, lesson.player, special);
    setMember(1, lesson.computer, special);
    BattleSetup_Finish();
}

} // namespace

void Train_BuildLists()
{
    // Rows are added to the present counts, so these must be 0 beforehand or the lessons would be
    // listed twice.
    for (i32 number = 0; number < kTrainClasses; number++) {
        const TrainLesson *lessons = listLessons(number);
        for (i32 i = 0; i < kClasses[number].most; i++) {
            addRow(number, lessons[i]);
            // Checked after adding, so the record that carries the mark is still listed.
            if (lessons[i].flags & TrainLesson::kLast)
                break;
        }
    }
}

const TrainLesson *Train_FindLesson()
{
    const i32 number = gTrain->classCursor;
    const TrainLesson *lessons = listLessons(number), *end = lessons + kClasses[number].most;
    const i32 id = gTrain->rowLessons[number][gTrain->chosenRow];
    const TrainLesson *found = std::find_if(lessons, end, [id](const TrainLesson &l) { return l.id == id; });
    // Never null: an unknown id gives the first lesson of the class.
    return found == end ? lessons : found;
}

bool Train_IsPlainPage(i32 page)
{
    return isListed(kPlainEntry, page);
}

bool Train_IsRowCleared(i32 row)
{
    return gSaveData->trainCleared[gTrain->classCursor] >> row & 1;
}

i32 Train_IsClassCleared(i32 number)
{
    // One bit for each listed row: 11 rows give 0x7FF. A class without rows gives 0 and counts as
    // cleared, so it does not hold up Train_IsAllCleared.
    const u32 all = (1u << gTrain->rowCounts[number]) - 1;
    return (gSaveData->trainCleared[number] & all) == all;
}

i32 Train_IsAllCleared()
{
    for (i32 number = 0; number < kTrainClasses; number++) {
        if (!Train_IsClassCleared(number))
            return 0;
    }
    return 1;
}

void Train_Leave(i32 result)
{
    if (result != kTrainBattle)
        return;
    // Relies on classCursor and chosenRow still being those of the lesson that was confirmed.
    const TrainLesson *lesson = Train_FindLesson();
    setBattle(*lesson);
    gProgress->training.flags |= kTrainHasBattle;
    if (!(lesson->flags & TrainLesson::kGoal))
        return;
    // Counted from the start of the whole list, not of the class: the third lesson of class 1 is
    // 13 + 2 = 15.
    gProgress->lesson = static_cast<i32>(lesson - listLessons(0));
    gProgress->lessonExtra = 0;
    gProgress->training.flags |= kTrainHasGoal;
}
