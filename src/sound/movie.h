// The game's movies.
#pragma once

void Movie_Init();
void Movie_PlayOpening();
