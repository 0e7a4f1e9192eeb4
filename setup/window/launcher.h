// Starts the installed game.
#pragma once

// The window closes then. If the game doesn't start, it says so.
void play_game();
