/*
 * Writes and reads UTF-8 one character at a time. Utf8_Take does all the decoding; the search for
 * damage and the letter variant build on it, so they agree on what is valid.
 */
#include "text/unicode.h"

// 0x20AC becomes E2 82 AC. The character isn't checked here.
void Utf8_Append(std::string *text, u32 character)
{
    const auto continuation = [=](u32 shift) { return static_cast<char>(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80) {
        *text += static_cast<char>(character);
    } else if (character < 0x800) {
        *text += {static_cast<char>(0xC0 | character >> 6), continuation(0)};
    } else if (character < 0x10000) {
        *text += {static_cast<char>(0xE0 | character >> 12), continuation(6), continuation(0)};
    } else {
        *text += {static_cast<char>(0xF0 | character >> 18), continuation(12), continuation(6), continuation(0)};
    }
}

i32 Utf8_Take(std::string_view *text)
{
    const auto take = [=] {
        const u8 byte = static_cast<u8>(text->front());
        text->remove_prefix(1);
        return u32{byte};
    };
    const u32 lead = take();
    if (lead < 0x80)
        return static_cast<i32>(lead);
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only write one below 0x80 the
    // long way, and from 0xF5 on it would exceed 0x10FFFF.
    if (lead < 0xC2 || lead > 0xF4)
        return -1;
    const u32 more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
    // The shift binds first: the masks are 0x1F, 0x0F and 0x07.
    u32 character = lead & 0x3F >> more;
    for (u32 i = 0; i < more; i++) {
        if (text->empty() || (text->front() & 0xC0) != 0x80)
            return -1;
        character = character << 6 | (take() & 0x3F);
    }
    static constexpr u32 kLeast[] = {0, 0x80, 0x800, 0x10000}; // less is a longer way to write it
    if (character < kLeast[more] || Utf16_IsHigh(character) || Utf16_IsLow(character) || character > 0x10FFFF)
        return -1;
    return static_cast<i32>(character);
}

std::size_t Utf8_FindDamage(std::string_view text)
{
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t place = text.size() - rest.size();
        if (Utf8_Take(&rest) < 0)
            return place;
    }
    return text.npos;
}

i32 Utf8_TakeLetter(std::string_view *text)
{
    // The -1 of a damaged character is also below a space.
    const i32 character = Utf8_Take(text);
    return character < ' ' || (character >= 127 && character < 160) ? -1 : character;
}
