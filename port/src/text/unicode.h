// UTF-8, in which catalogues are written, and UTF-16, in which the game keeps its texts.
#pragma once

#include "platform/types.h"

#include <string>
#include <string_view>

inline constexpr char16_t kByteOrderMark = 0xFEFF;

constexpr bool Utf16_IsHigh(u32 unit)
{
    return (unit & 0xFFFFFC00) == 0xD800;
}

constexpr bool Utf16_IsLow(u32 unit)
{
    return (unit & 0xFFFFFC00) == 0xDC00;
}

constexpr u32 Utf16_Join(u32 high, u32 low)
{
    return 0x10000 + ((high & 0x3FF) << 10) + (low & 0x3FF);
}

void Utf8_Append(std::string *text, u32 character);

// Takes the next character off a text that isn't empty. Negative for a damaged one, after which the text goes on with
// the first byte that doesn't belong to it.
i32 Utf8_Take(std::string_view *text);

// The same, and negative also for control codes, which can't be shown.
i32 Utf8_TakeLetter(std::string_view *text);

// Where the first damaged character stands; npos when there is none.
std::size_t Utf8_FindDamage(std::string_view text);
