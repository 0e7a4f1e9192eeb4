// The window that says what the player has got.
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/story.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

// Slots of the animation, as the window binds them to the pictures of its archive.
enum Slot : i32 {
    // These numbers tie the clips of writeMovie to its list of picture sizes, so a clip and its
    // picture have to name the same slot.
    kTitles = 0,     // entry 1: two sheets
    kLargeIcons = 5, // entry 2, with the next
    kIcons = 6,
    kDigits = 7, // entry 4
    kLine = 9,   // entry 3, with the last
    kPanel = 11,
};

constexpr u16 kWidth = 448, kHeight = 206;

// Puts each title in a row of its own, from the top down. At 64 a row, the sheet holds four, and a
// fifth would fall below its edge.
Canvas drawTitles(const std::vector<std::u16string_view> &titles)
{
    constexpr u32 kRow = 64;
    Canvas sheet(512, 256);
    i32 y = 0;
    for (const std::u16string_view title : titles) {
        // The art is drawn on a larger scale than the row it fills, which is why the text can
        // stand at 140 in a row of 64; finishArt brings it down to size. The centring therefore
        // goes by art.width() and not by 512.
        Canvas art = menuArt(512, kRow);
        constexpr float kSize = 110;
        const float x = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, title, true)) / 2;
        art.title(x, 140, kSize, title, {255, 232, 140}, {90, 50, 20}, 9);
        sheet.draw(0, y, finishArt(art));
        y += kRow;
    }
    return sheet;
}

// What opens, whom one gets, where to fight, three kinds of things, money, a mode.
Canvas drawIcons()
{
    return drawMenuSigns({{u"☀", {224, 130, 50}},
                          {u"☺", {60, 160, 160}},
                          {u"⚑", {90, 150, 90}},
                          {u"✚", {200, 70, 80}},
                          {u"☂", {70, 140, 210}},
                          {u"☯", {150, 96, 190}},
                          {u"◎", {214, 156, 40}},
                          {u"⚙", {110, 110, 120}}});
}

// 0 to 9 and a blank, four in a row.
Canvas drawDigits()
{
    constexpr i32 kSize = 32;
    Canvas sheet(128, 128);
    for (i32 digit = 0; digit < 10; digit++) {
        Canvas art = menuArt(kSize, kSize);
        // A single character without a terminating zero, so it is passed on with its length of 1.
        const char16_t sign = static_cast<char16_t>(u'0' + digit);
        art.title(20, 84, 88, {&sign, 1}, {255, 255, 255}, {90, 50, 20}, 6);
        // Digit 7 goes to column 3 of row 1, at 96, 32. The cells after the 9 are never painted,
        // and the first of them is the blank.
        sheet.draw(digit % 4 * kSize, digit / 4 * kSize, finishArt(art));
    }
    return sheet;
}

Bytes writeMovie()
{
    // The parts are placed relative to the window, so the middle is half its width, 224, and not
    // half the picture's.
    constexpr i32 kMiddle = kWidth / 2, kDigitWidth = 26;
    const auto line = [](const char *name, i32 y) {
        return MovieClip{.name = name, .x = 24, .y = y, .slot = kLine, .width = kWidth - 48, .height = 30};
    };
    // The titles are 512 wide, more than the window's 448, and so start at -32. With the window
    // itself at 32, they span the picture from 0 to 512.
    std::vector<MovieClip> parts = {
        {.name = "title_get", .x = kMiddle - 256, .y = 2, .slot = kTitles, .width = 512, .height = 64},
        {.name = "mc_icon_get_1_loop", .x = kMiddle - 32, .y = 62, .slot = kIcons, .width = 64, .height = 64},
        {.name = "mc_icon_get_2_loop", .x = kMiddle - 32, .y = 62, .slot = kLargeIcons, .width = 64, .height = 64},
        line("mc_text_base_1", 126),
        line("mc_text_base_2", 156),
        {.name = "mc_dammy_text_1", .x = kMiddle - 256, .y = 130},
        {.name = "mc_dammy_text_2", .x = kMiddle - 256, .y = 160},
    };
    // Digit 0 is the rightmost, at 286, and each further one stands 26 to the left, down to 130
    // for digit 6. The cells are 32 wide and overlap a little, and the whole row, from 130 to 318,
    // is centred on 224.
    for (i32 digit = 0; digit < 7; digit++)
        parts.push_back({.name = "mc_pay_num_" + std::to_string(digit),
                         .x = kMiddle + 3 * kDigitWidth - 16 - digit * kDigitWidth,
                         .y = 155,
                         .slot = kDigits,
                         .width = 32,
                         .height = 32});
    // The shift of 320 upwards takes the window from 96 to -224. It is 206 high, so its foot is
    // then at -18, above the top of the picture.
    const MovieClip window = {.name = "mc_get_window",
                              .x = (512 - kWidth) / 2,
                              .y = 96,
                              .slot = kPanel,
                              .width = kWidth,
                              .height = kHeight,
                              .children = parts,
                              .outside = {0, -320}};
    // The sizes are those of the canvases that writeGetWindow puts into the archive, and the two
    // must be changed together. The labels refer to the window by its name, taken from the clip so
    // that it can't differ.
    return writeMenuMovie({{kTitles, 512, 256},
                           {kLargeIcons, 128, 128},
                           {kIcons, 256, 128},
                           {kDigits, 128, 128},
                           {kLine, 512, 64},
                           {kPanel, 512, 256}},
                          {window},
                          {{.name = "fl_get_in", .signals = {{"trig", "0"}}, .in = {window.name}},
                           {.name = "fl_next_get", .signals = {{"trig", "0"}}, .in = {window.name}},
                           {.name = "fl_get_out", .signals = {{"trig", "0"}}, .out = {window.name}}});
}

// What is neither a fighter nor an item: sagas and their chapters, stages, modes.
Bytes writeOtherNames()
{
    constexpr i32 kStages = 35, kModes = 10;
    std::vector<std::u16string> lines;
    // Counts from 1, so the stages run from "Stage 1" to "Stage 35". The digits are plain ASCII
    // and can be widened one by one.
    const auto number = [&lines](const char16_t *kind, i32 count) {
        for (i32 i = 1; i <= count; i++) {
            const std::string digits = std::to_string(i);
            lines.push_back(kind + std::u16string(digits.begin(), digits.end()));
        }
    };
    // All the sagas come before the first chapter, hence two loops over them. The table is one
    // flat run of lines, so an addition to an early group moves everything behind it.
    for (i32 saga = 0; saga < kSagaCount; saga++)
        lines.emplace_back(kSagaLooks[saga].name);
    for (i32 saga = 0; saga < kSagaCount; saga++) {
        for (i32 chapter = 0; chapter < kChapterCounts[saga]; chapter++)
            lines.push_back(nameChapter(saga, chapter));
    }
    number(u"Stage ", kStages);
    number(u"Ball ", kModes);
    return writeTextTable({lines.begin(), lines.end()});
}

} // namespace

Bytes writeGetWindow()
{
    // The animation is made once and put into the archive twice.
    const Bytes movie = writeMovie(), others = writeOtherNames();
    // Takes the top left sign, 64 x 64, and doubles it to the size that writeMovie states for
    // kLargeIcons.
    const Canvas large = drawIcons().stretched(0, 0, 64, 64, 128, 128);
    // The order is fixed: the notes at Slot count these entries from 1. There are seven titles and
    // a sheet holds four, so they are split over two. An empty texture keeps a place in its set
    // without a picture.
    return writeArchive({
        TextureSet()
            .addPalette(drawTitles({u"A New Fighter!", u"A New Stage!", u"A New Item!", u"Money!"}))
            .addPalette(drawTitles({u"A New Story!", u"A New Chapter!", u"A Zephra Ball!"}))
            .addEmpty()
            .addEmpty()
            .write(),
        TextureSet().addPalette(drawIcons()).addPalette(large).addEmpty().write(),
        TextureSet().addPalette(drawWindow(512, 256)).addPalette(drawPlate(512, 64, kPlatePlain)).addEmpty().write(),
        TextureSet().addPalette(drawDigits()).write(),
        movie,
        movie,
        writeFighterForms(),
        writeFighterNames(),
        writeItemNames(),
        writeItemTable(),
        others,
    });
}
