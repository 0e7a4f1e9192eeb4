// Numbers and words about a combo.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeComboPictures();
