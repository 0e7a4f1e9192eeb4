// The shared windows of the menus, as their screens bring them along.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeMessageWindow();

// The legend of the buttons, and the words in it.
Bytes writeIconWindow();
Bytes writeIconWords();
