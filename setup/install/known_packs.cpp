#include "setup/install/packs.h"

// Measured when the program is built, by setup/measure/release.cpp.
#include "known_packs.inc"
