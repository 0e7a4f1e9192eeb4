// The names of the port's own modes on the main menu, drawn in a font: for data whose lettering can't be taken apart.
#pragma once

#include "gs/texture/pixels.h"

// 512 x 32, with an ordinary alpha. No picture when there is no font.
Pixels ModeName_Draw(const char *name, bool lit);
