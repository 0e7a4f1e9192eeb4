// The loading screens: three small animations that the cross button plays with.
#pragma once

// Runs the job queue to its end behind a loading screen.
void Load_RunBlocking();

// For screens that wait in a loop of their own.
void Load_InitScreen();
void Load_UpdateScreen();
void Load_DrawScreen();
void Load_ReadInput();
void Load_BuildSprites();
