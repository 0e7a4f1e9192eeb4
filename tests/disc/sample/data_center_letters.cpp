// The letters of passwords, and the window that shows one.
#include "modes/data_center/keyboard.h"
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/ultimate.h"

#include <cstdio>

namespace {

// A letter's cell on the sheet is 32 by 40, and the small letters start 160 pixels down, which is
// four rows of 40, right after the capitals.
constexpr i32 kWidth = 32, kHeight = 40, kSmallLetters = 160;
constexpr i32 kLineLength = 17;

// The three control codes have no printable letter of their own, so they become symbols. Any other
// code is cast straight to UTF-16, which gives the right letter as long as the code is plain
// ASCII.
char16_t getSign(char key)
{
    if (key == kKeyDelete)
        return u'✖';
    return key == kKeyLeft ? u'◀' : key == kKeyRight ? u'▶' : static_cast<char16_t>(key);
}

void drawLetter(Canvas *sheet, i32 x, i32 y, char16_t sign)
{
    // The view points at the parameter itself, so it must not outlive this call.
    const std::u16string_view letter(&sign, 1);
    constexpr float kSize = 92;
    Canvas art = menuArt(kWidth, kHeight);
    // Centres by the canvas's own width rather than kWidth, since the letter is drawn with the
    // canvas's measures and brought down to the cell's size afterwards.
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, letter, true)) / 2;
    art.title(left, 88, kSize, letter, {255, 255, 255}, {28, 60, 110}, 7);
    sheet->draw(x, y, art.resized(kWidth, kHeight));
}

} // namespace

// Places a letter by its clip and not by its key's row and column. Clips count from one: group 2,
// number 3 lands at x 64, y 40, and its small letter at y 200. drawKeyboard cuts its letters out
// of this sheet by the same sums.
Canvas drawPasswordLetters()
{
    constexpr i32 kLetterRows = 4;
    Canvas sheet(512, 512);
    for (i32 row = 0; row < kLetterRows; row++) {
        for (i32 column = 0; column < kKeyColumns; column++) {
            const DcKeyClip cell = DcKey_GetClip({0, row, column});
            const i32 x = (cell.number - 1) * kWidth, y = (cell.group - 1) * kHeight;
            for (i32 page = 0; page < 2; page++)
                drawLetter(&sheet, x, y + page * kSmallLetters, getSign(DcKey_Get({page, row, column})));
        }
    }
    return sheet;
}

// Makes 34 clips in two lines of 17, from mc_input_pass_1_01 to mc_input_pass_2_17. The step
// equals the width of 26, so neighbours touch without a gap. The positions count from the clip
// that takes these as children.
std::vector<MovieClip> passwordClips(i32 x, i32 y, i32 slot)
{
    constexpr i32 kStep = 26, kLine = 40;
    std::vector<MovieClip> clips;
    for (i32 line = 0; line < 2; line++) {
        for (i32 i = 0; i < kLineLength; i++) {
            char name[32];
            std::snprintf(name, sizeof name, "mc_input_pass_%d_%02d", line + 1, i + 1);
            clips.push_back(
                {.name = name, .x = x + i * kStep, .y = y + line * kLine, .slot = slot, .width = 26, .height = 32});
        }
    }
    return clips;
}

// The letters are children of the window, so the labels need to name just mc_password to move
// everything. While out, it lies 460 pixels lower, at y 610.
Bytes writePasswordWindow()
{
    enum Slot : i32 { kPanel = 0, kLetters = 2 };
    const MovieClip window = {.name = "mc_password",
                              .y = 150,
                              .slot = kPanel,
                              .width = 512,
                              .height = 128,
                              .children = passwordClips(35, 26, kLetters),
                              .outside = {0, 460}};
    const Bytes movie = writeMenuMovie(
        {{kPanel, 512, 128}, {kLetters, 512, 512}}, {window},
        {{.name = "fl_password_in", .in = {"mc_password"}}, {.name = "fl_password_out", .out = {"mc_password"}}});
    return writeArchive(
        {movie, writeRecords(3, {{0, drawTextPanel()}}), writeRecords(1, {{0, drawPasswordLetters()}})});
}
