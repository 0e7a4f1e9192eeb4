// After a battle of the Sim: the run goes on with the points added, or it ends and they turn into money and a record.
#pragma once

#include "modes/ultimate/results/screen.h"

enum SimResultPhase : i32 {
    kSimGameOver = kResultOwn,
    kSimContinue, // the question
    kSimStopped,
    kSimCompleted,
};

struct SimResultWork {
    ResultScreen result;
    TextBox dayBox, modeBox;
    i32 cursor; // 1 for no
    i32 completed;
};
extern Ref<SimResultWork> gSimResult;

void SimResult_Init(i32 member);
void SimResult_Term();
void SimResult_Update();
void SimResult_UpdateTalk();
void SimResult_Input(i32 *result); // writes 0 when the run goes on
void SimResult_Draw();
void SimResult_YesNoGoto(const char *label);
