// The lobby's work on the game thread. During sessions it goes on with Lobby_Tick (net/lobby_match.h).
#pragma once

void Lobby_Pump(); // once a vertical blank while no session runs
