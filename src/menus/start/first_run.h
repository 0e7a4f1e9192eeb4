// What runs once after a start: controller, memory card, language, logos and the opening movie.
#pragma once

#include "platform/types.h"

void FirstRun_Main();

// For as long as it takes, since nothing can be answered without a controller.
void FirstRun_WaitPad();
void FirstRun_WaitPartition(i32 partition);

// Hold and fade in frames. Fades not from or to black are from and to white.
void Logo_Show(const void *list, i32 entry, i32 hold, i32 fade, i32 skippable, i32 inFromBlack, i32 outToBlack);
void Logo_ShowAll(const void *list);
