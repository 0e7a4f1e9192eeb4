// The setup's window.
#pragma once

#include "platform/types.h"

// With the program's arguments. Returns its exit code.
i32 Window_Run(i32 argc, char **argv);
