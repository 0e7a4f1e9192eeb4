// The end of a session. Whoever leaves says why, and a session from the menus leads back there.
#pragma once

#include "platform/udp_socket.h"

inline constexpr i32 kExitNoMatch = 2;
inline constexpr char kNoticeLost[] = "The connection to the other player was lost.";
inline constexpr char kNoticeApart[] = "The two games no longer agree (desync): the match has ended.";

[[noreturn]] void Match_Ended(const char *notice);
[[noreturn]] void Match_Gone();                          // the other side or the lobby has ended it
[[noreturn]] void Match_StartFailed(const char *notice); // its log line is written already

void Match_TakeBye(const Datagram &datagram);
void Bye_Begin(); // with each session: its end will have to be told
