// The members of the archive that the title and the main menu share.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeTitle();
Bytes writeMainMenu();
