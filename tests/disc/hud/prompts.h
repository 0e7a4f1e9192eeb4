// What stands around the buttons that the display asks for.
#pragma once

#include "tests/disc/bytes.h"

Bytes writePromptPictures();
