// Lobbies that play by themselves, for tests.
//
// KLW_LOBBY opens one, "lobby:7000" at a port and "lobby" with a room's code, or joins one, "lobbyjoin:127.0.0.1:7000";
// KLW_LOBBY_AT says at which blank. KLW_LOBBY_DO has steps such as "0.5:ready|2:leave", each with the seconds since the
// one before.
#pragma once

void Automation_Start(); // once a blank
void Automation_Run();
