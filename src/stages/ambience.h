// What is heard of a stage all the time: wind, water, birds.
#pragma once

void StgAmb_Start(); // of the stage there is; also for menus that show one
void StgAmb_Stop();
void StgAmb_Update();
