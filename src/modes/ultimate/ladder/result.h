// The result of a battle on the ladder or of a course.
#pragma once

#include "modes/ultimate/results/screen.h"

struct UbResultWork {
    ResultScreen result;
    i32 isCourse;
};
extern Ref<UbResultWork> gUbResult;

void UbResult_Init(i32 member);
void UbResult_Term();
void UbResult_Update();
void UbResult_UpdateTalk();
void UbResult_Draw();
void UbResult_Input();

// 1 when now, for the first time, all courses are cleared.
i32 UbResult_MarkCourseCleared(i32 course);
