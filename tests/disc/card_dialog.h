// Writes the dialog of a screen that saves or loads, with the words of every page.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeCardDialog();
