// Texts of the port in the game's own windows.
#pragma once

#include "platform/types.h"

#include <string>

// In the player's language, and marked as the game's own texts are.
std::u16string PortText_Translate(const char *english);

// The same with line breaks, for the message window. It stays until the next call.
const char16_t *PortText_Wrap(const char *english);
