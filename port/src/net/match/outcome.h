// Reports a battle's outcome to the online service, and shows what a ranked match was worth.
#pragma once

#include "platform/types.h"

void Outcome_Report(u32 blank, u32 confirmed, bool runsAgain);
void Outcome_ShowEarlier(); // of matches that were settled after the session
