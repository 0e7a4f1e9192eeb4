// The start of a session: finds the other player, agrees with him, and returns when the match can run. It blocks the
// game. Whatever fails ends the session, or the program when it was started for nothing else.
#pragma once

#include "net/match/match.h"

// A host's place is his port, for others it is the host's address and port.
void net_start(NetMode mode, const char *place);
