// Where the game can't start over within the program, a session gets a new copy of it, and so does the way back.
#pragma once

#include "net/match/match.h"

[[noreturn]] void Match_Relaunch(NetMode mode, const char *address, i32 port);
