// Whom the matchmaking service has sent here. Who doesn't arrive may need a relay.
#pragma once

#include "net/lobby/record.h"

void Expected_Begin();
void Expected_Tick();
bool Expected_HasCome(const LobbyMember &member); // one of them
