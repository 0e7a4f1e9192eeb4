// Numbers in a TrueType font.
#pragma once

#include "platform/types.h"

inline u16 big16(const u8 *bytes)
{
    return static_cast<u16>(bytes[0] << 8 | bytes[1]);
}

inline u32 big32(const u8 *bytes)
{
    return u32{big16(bytes)} << 16 | big16(bytes + 2);
}
