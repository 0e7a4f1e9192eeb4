// Texts with values filled in, however long they become.
#pragma once

#include <string>

[[gnu::format(printf, 1, 2)]] std::string Text_Format(const char *format, ...);
