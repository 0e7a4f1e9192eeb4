// Matches that arrange themselves, for tests. KLW_LOBBY says how:
//
//     direct:7000, direct:127.0.0.1:7000      host at a port, and join there
//     host, join:ABC234                       the same with a room's code
//     quick:S                                 in a queue; KLW_QUICK_AREA names the region
//     ranked                                  in the queue for ranked play
//     spectate:127.0.0.1:7000, spectate:ABC234
//
// KLW_LOBBY_AT says at which blank. What begins with "lobby" is the lobby's.
#pragma once

void FrontAutomation_Run(); // once a blank
