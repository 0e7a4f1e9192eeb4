// What the files of the hub's run loop share.
#pragma once

#include "platform/types.h"

void Hub_ReadSettings();
i32 Hub_FindFighter(i32 number, i32 direction); // from there on, the first that the data has
void Hub_WatchNickname(bool isOpen);            // and asks for the ranked season
void Hub_Narrate();
void Hub_DrawCommunityButton(bool isOpen); // and the prompts beside it

// The environment variables that show one screen, or walk through some.
void HubTest_Prepare();
void HubTest_Play();
bool HubTest_IsPreview(); // it takes no input
