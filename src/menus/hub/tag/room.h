// The teams of a tag-team room, as its host arranges them.
#pragma once

#include "platform/types.h"

void TagRoom_Enter();    // shows the one that was just opened or joined
bool TagRoom_IsOnline(); // others can join it
bool TagRoom_HasSelectedCpu();
void TagRoom_Start(); // or says what is missing
void TagRoom_UpdateSeats();
