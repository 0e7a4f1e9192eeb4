// What burns around fighters: the flames and sparks of their auras, and the glow of those at the height of their power.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeAuraLook();
Bytes writeGlowLook();

// Pictures, with a palette for each type of aura.
Bytes writeFlames();
Bytes writeAuraSparks();
