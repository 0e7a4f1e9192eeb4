// Self-tests that go through the story on their own, chosen by environment variables.
#pragma once

#include "platform/types.h"

// Sets up the battle of a chapter at the first call; returns 1 then.
i32 Story_PlayScenario();

// Goes through all chapters, their pictures and voices, and ends the program.
void Story_Audit();

// Opens everything for the talk of one saga's guide, whose first line then stays. Returns 1 while it runs.
void SagaSelect_PrepareTest();
i32 SagaSelect_PlayTest(i32 *result);

void ChapterMenu_PrepareTest();
void ChapterMenu_PlayTest();
void StoryResult_ReportTest();
