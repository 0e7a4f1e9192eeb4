// Debugging aids for the calls of vector unit programs: KLW_VU_CALLS counts them, KLW_VU_DUMP shows their data.
#pragma once

#include "platform/types.h"

void Vu1_ReportCall(i32 entry);
