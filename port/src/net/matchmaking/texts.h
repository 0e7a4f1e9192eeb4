// Texts for the service.
#pragma once

#include <string>

[[gnu::format(printf, 1, 2)]] std::string match_text(const char *format, ...);
