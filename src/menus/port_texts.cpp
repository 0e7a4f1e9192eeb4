/*
 * Turns the port's UTF-8 texts into marked UTF-16 strings, and for the message window also cuts,
 * wraps and keeps them in a static buffer.
 */
#include "menus/port_texts.h"

#include "menus/screen_texts.h"
#include "text/unicode.h"

#include <string_view>

namespace {

void wrapLines(char16_t *text)
{
    constexpr i32 kLineLength = 32;
    char16_t *space = nullptr;
    i32 length = 0;
    for (; *text; text++) {
        length++;
        if (*text == u'\n') {
            length = 0;
            space = nullptr;
        } else if (*text == u' ') {
            space = text;
        }
        // The last space becomes the break when a line reaches 32 letters; a longer word stays
        // whole.
        if (length >= kLineLength && space) {
            *space = u'\n';
            length = static_cast<i32>(text - space);
            space = nullptr;
        }
    }
}

} // namespace

std::u16string PortText_Translate(const char *english)
{
    std::string_view text = PortText_Line(english);
    std::u16string out(1, kByteOrderMark);
    while (!text.empty()) {
        const i32 letter = Utf8_Take(&text);
        // Control characters other than line breaks, negative results and letters beyond 16 bits
        // are left out.
        if (letter == '\n' || (letter >= ' ' && letter < 0x10000))
            out += static_cast<char16_t>(letter);
    }
    return out;
}

const char16_t *PortText_Wrap(const char *english)
{
    constexpr i32 kLongest = 253;
    static char16_t sText[kLongest + 2];

    // The mark and 253 letters make 254 units, which leaves one for the closing zero.
    std::u16string text = PortText_Translate(english).substr(0, kLongest + 1);
    wrapLines(text.data() + 1);
    sText[text.copy(sText, text.size())] = 0;
    return sText;
}
