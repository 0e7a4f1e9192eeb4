// The burst that carries a battle from one stage to another: a little globe breaks open.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

Bytes writeBurst(const Canvas &ground);
