// What the files of the training menu share among themselves.
#pragma once

#include "modes/training/training.h"

// The disc's lists: which lesson is which row, and which pages it has.
void Train_BuildLists();
const TrainLesson *Train_FindLesson(); // of the chosen row
bool Train_IsPlainPage(i32 page);      // it comes without the animation of a new picture

bool Train_IsRowCleared(i32 row);
i32 Train_GetRow(); // under the cursor

// Lines of both guides; the second one speaks in the lessons.
enum TrainLine : i32 {
    kTrainLineIdle = 4,
    kTrainLineBye = 6,
    kTrainLineLessons = 9,
    kTrainLineLuck = 53, // one of four
    kTrainLineCleared = 57,
    kTrainLineClassCleared = 58, // for each class
    kTrainLineAllCleared = 61,
    kTrainLineLast = 62,
};
void Train_Say(i32 line);
void Train_SayRow();

// Cursors and the rolling list.
void Train_CursorGoto(const char *label);
void Train_RowGoto(const char *label);
void Train_MoveCursor(i32 step);
void Train_MoveRow(i32 step);
void Train_NextRow();
void Train_RestoreScroll();

void Train_RequestPage(i32 line);
void Train_UpdateImage();
