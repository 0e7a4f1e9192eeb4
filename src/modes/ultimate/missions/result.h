// What a mission brought: its score, its record, and rewards for 30, 50 and 100 cleared missions.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/results/screen.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

enum MissionMilestone : i32 {
    kNoMilestone = 0,
    kThirtyCleared = 1,
    kFiftyCleared = 2,
    kAllCleared = 3,
};

struct MisResultWork {
    static constexpr i32 kClearAnimation = kResultOwn; // the phase after the last mission

    ResultScreen result;
    TextBox milestoneText, survivalText;
    i32 mission;
    i32 clearedCount;
    i32 milestone; // that this battle has reached
};
extern Ref<MisResultWork> gMisResult;

void MisResult_Init(i32 member);
void MisResult_Term();
void MisResult_Update();
void MisResult_UpdateVoice();
void MisResult_Draw();
void MisResult_Input(i32 *result);

// 1 when it wasn't cleared before. `count` gets the number of cleared missions.
i32 MisResult_MarkCleared(i32 mission, i32 *count);
