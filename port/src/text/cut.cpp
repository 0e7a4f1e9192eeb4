/*
 * Cuts UTF-8 texts at character boundaries, to a limit in bytes, for a fixed buffer, or piece by
 * piece.
 */
#include "text/cut.h"

#include "text/unicode.h"

#include <algorithm>
#include <cstring>

std::string_view Text_Fit(std::string_view text, std::size_t bytes)
{
    constexpr std::size_t kMostFollowing = 3; // behind a character's first byte, unless the text is damaged
    if (text.size() <= bytes)
        return text;
    for (std::size_t cut = 0; cut <= std::min(bytes, kMostFollowing); cut++) {
        // The byte behind the cut decides: 10xxxxxx continues a character. With "aé" (61 C3 A9)
        // and 2 bytes, A9 moves the cut back to C3, which leaves "a".
        if ((text[bytes - cut] & 0xC0) != 0x80)
            return text.substr(0, bytes - cut);
    }
    return text.substr(0, bytes);
}

void Text_Copy(char *out, std::size_t size, std::string_view text)
{
    std::size_t length = 0;
    while (!text.empty()) {
        const std::string_view before = text;
        const bool isWhole = Utf8_Take(&text) >= 0;
        const std::size_t bytes = before.size() - text.size();
        if (!isWhole)
            continue;
        // Keeps a byte for the zero, so size must be at least 1.
        if (length + bytes >= size)
            break;
        std::memcpy(out + length, before.data(), bytes);
        length += bytes;
    }
    out[length] = 0;
}

std::string_view Text_TakePiece(std::string_view *text, std::size_t bytes)
{
    std::string_view piece = Text_Fit(*text, bytes);
    if (piece.size() < text->size()) {
        std::size_t end = piece.find_last_of(".\n");
        // A sentence that ends in the first half would make a short piece, so the last space is
        // taken instead.
        if (end == piece.npos || end < bytes / 2)
            end = piece.rfind(' ');
        if (end != piece.npos)
            piece = piece.substr(0, end + 1);
    }
    text->remove_prefix(piece.size());
    return piece;
}
