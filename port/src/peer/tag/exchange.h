// The inputs that the members of a running battle exchange through their coordinator.
#pragma once

#include "peer/tag/wire.h"

void TagExchange_Receive(const TagInputsRecord &frame);
void TagExchange_Follow(); // the room has changed
i32 TagExchange_Backlog(); // frames that have come and wait to be fought
