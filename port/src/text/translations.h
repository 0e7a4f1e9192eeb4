// The translations of the port's own texts.
#pragma once

#include "sys/types.h"

// Copies the translation of an English line; 0, and nothing is written, when there is none.
i32 Port_TrLine(const char *line, char *out, i32 size);
