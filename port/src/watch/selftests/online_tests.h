// Tests of tag-team battles that several machines play together. The lockstep calls them, and without their variables
// they change nothing. What changes a battle must run on all machines of the room.
#pragma once

#include "platform/types.h"

struct TagInputRecord;

void OnlineTests_Send(u32 frame, TagInputRecord *record); // what this seat is about to send
bool OnlineTests_MustWait();                              // although the next frame may be there
void OnlineTests_Deliver(u32 frame, TagInputRecord *records);
