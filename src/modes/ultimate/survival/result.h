// What a survival run brought: its score, its record, and a reward for the first ten beaten foes.
#pragma once

#include "core/ref.h"
#include "modes/ultimate/results/screen.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

struct SurvResultWork {
    ResultScreen result;
};
extern Ref<SurvResultWork> gSurvResult;

void SurvResult_Init(i32 member);
void SurvResult_Term();
void SurvResult_Update();
void SurvResult_UpdateVoice();
void SurvResult_Draw();
void SurvResult_Input(i32 *result);
