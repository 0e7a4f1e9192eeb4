// Lightning about fighters.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeBoltPlaces();
Bytes writeBoltLight();
Bytes writeBoltFlashes();
