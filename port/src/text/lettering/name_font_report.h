// KLW_NAMEFONT_TEST: says what the name font has learned, and writes pictures of it.
#pragma once

#include "text/lettering/name_lettering.h"

#include <array>

// The sheets must still be there, and the names that they show.
void NameFont_Report(const NameLettering &font, const std::array<const char *const *, kLetteringStyles> &names);
