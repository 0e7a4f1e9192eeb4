// The game's movies. Each plays to its end, or until START is pressed, before the call returns.
#pragma once

void Movie_Init();
void Movie_Term();
void Movie_PlayOpening();
void Movie_PlayEnding();

void Movie_Open(const char *movie, const char *music);
void Movie_Run();
void Movie_Close();
