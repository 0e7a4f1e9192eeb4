// The teams of a tag-team room, as its host arranges them.
#pragma once

#include "platform/types.h"

void TagRoom_Enter();    // shows the one that was just opened or joined
bool TagRoom_IsOnline(); // others can join it
bool TagRoom_HasSelectedCpu();
void TagRoom_Start(); // or says what is missing
void TagRoom_UpdateSeats();
void TagRoom_SayCursor(char *out, i32 size); // where the host is, for players who don't see it
