/*
 * Splits a number into digits and gives each digit a clip, which shows a cell of the sheet or is
 * hidden. Num_DrawChild does the work, also for Num_Draw: Num_ToDigits fills a buffer with glyph
 * codes, and the loop hands them to the clips from the highest place down. Code 10 marks a leading
 * place, whose clip is hidden, while kAllBlank shows the blank cell in every place. Signs are
 * dropped, so -5 looks like 5.
 */
#include "menus/numbers.h"

#include "menus/clips.h"

#include <cstdlib>

namespace {

constexpr i32 kBlank = 10;

i32 powerOfTen(i32 exponent)
{
    i32 power = 1;
    while (exponent-- > 0)
        power *= 10;
    return power;
}

void showGlyph(FlashPlayer *player, const FlashClipRef *clip, i32 glyph, i32 width, i32 height)
{
    constexpr i32 kColumns = 4;
    // With cells of 32 by 32, glyph 6 is at x 64, y 32.
    const i32 x = glyph % kColumns * width, y = glyph / kColumns * height;
    const i32 cell[4] = {x, y, x + width, y + height};
    // An earlier, shorter number may have hidden this clip.
    Flash_ClipSetFlags(player, clip, kFlashClipVisible, 1);
    Flash_ClipSetUv(player, clip, cell);
}

// One of the two names has the number.
FlashClipRef findDigit(FlashPlayer *player, const char *name, const char *format, i32 number, bool parentIndexed)
{
    const ClipName indexed = Clip_Number(parentIndexed ? name : format, number);
    return Clip_Find(player, parentIndexed ? indexed.text : name, parentIndexed ? format : indexed.text);
}

} // namespace

void Num_Draw(FlashPlayer *player, const char *format, i32 first, i32 digits, i32 value, i32 cellWidth, i32 cellHeight,
              i32 zeros)
{
    Num_DrawChild(player, nullptr, format, first, digits, value, cellWidth, cellHeight, zeros, 0);
}

void Num_DrawChild(FlashPlayer *player, const char *name, const char *format, i32 first, i32 digits, i32 value,
                   i32 cellWidth, i32 cellHeight, i32 zeros, i32 parentIndexed)
{
    // Ten digits are enough for any i32; `digits` must not ask for more, as the buffer has room
    // only for these and the end mark.
    constexpr i32 kMostDigits = 10;
    u8 glyphs[kMostDigits + 1];
    const i32 count = digits ? digits : Num_CountDigits(value);
    Num_ToDigits(glyphs, value, count, zeros == kZerosShown);
    for (i32 i = 0; i < count; i++) {
        // Clips count up from the units but glyphs start at the highest place: with `first` 1 and
        // three digits, glyph 0 goes to clip 3.
        const FlashClipRef clip = findDigit(player, name, format, first + count - 1 - i, parentIndexed);
        if (zeros == kAllBlank)
            showGlyph(player, &clip, kBlank, cellWidth, cellHeight);
        else if (glyphs[i] == kBlank)
            Flash_ClipSetFlags(player, &clip, kFlashClipVisible, 0);
        else
            showGlyph(player, &clip, glyphs[i], cellWidth, cellHeight);
    }
}

void Num_ToDigits(u8 *buffer, i32 value, i32 width, i32 zeroPad)
{
    constexpr u8 kEnd = 255;
    i32 rest = std::abs(value);
    bool begun = zeroPad;
    for (i32 place = width - 1; place >= 0; place--) {
        const i32 unit = powerOfTen(place);
        // The width must cover the whole number, because the first place takes everything above
        // it.
        const i32 digit = rest / unit;
        rest -= digit * unit;
        // The units always count as begun, so 0 still shows a digit. 42 in width 4 gives 10, 10,
        // 4, 2, 255.
        begun |= digit != 0 || place == 0;
        *buffer++ = static_cast<u8>(begun ? digit : kBlank);
    }
    *buffer = kEnd;
}

i32 Num_CountDigits(i32 value)
{
    i32 digits = 1;
    for (i32 rest = std::abs(value); rest >= 10; rest /= 10)
        digits++;
    return digits;
}
