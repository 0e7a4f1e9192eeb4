// What the pictures of the story's screens have in common, and who says what.
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/story.h"

#include <iterator>

// Indexed by the same saga number as kChapterCounts, so the two must stay in step: entry 4, The
// Long Night, is the one with 16 chapters. The sign stands in for a picture where a saga is not
// told.
const SagaLook kSagaLooks[kSagaCount + 1] = {
    {u"The Hat", u"♛", {196, 96, 70}},        {u"The Kite", u"⚑", {70, 140, 210}},
    {u"The Soup", u"♥", {214, 156, 40}},      {u"The Umbrella", u"☂", {60, 160, 160}},
    {u"The Long Night", u"★", {86, 84, 160}}, {u"The Race", u"⚡", {224, 130, 50}},
    {u"The Storm", u"☁", {110, 120, 140}},    {u"The Letter", u"✎", {90, 150, 90}},
    {u"The End", u"☺", {216, 80, 130}},
};

// Needs one entry for each chapter of the told saga, since the chapter's number is used as the
// index unchecked. The first fighter is drawn on the left and is side 0 in the battle, the second
// is the opponent.
const ChapterLook kChapterLooks[3] = {
    {u"A Very Nice Hat", {0, 5}, 1, {150, 204, 238}, {112, 176, 120}},
    {u"The Wind Has It", {0, 10}, 2, {250, 206, 150}, {176, 140, 96}},
    {u"The Captain", {0, 32}, 4, {94, 112, 168}, {62, 92, 104}},
};

// Chapters count from 0 but are shown from 1, so chapter 15 becomes "Chapter 16". Copying the
// number by iterators widens each char to char16_t, which is enough for digits.
std::u16string nameChapter(i32 saga, i32 chapter)
{
    if (saga == kToldSaga)
        return std::u16string(kChapterLooks[chapter].name);
    const std::string number = std::to_string(chapter + 1);
    return u"Chapter " + std::u16string(number.begin(), number.end());
}

// Always gives 50 lines, told or not, to match the saga's lip table. Lines are known by their
// place: 0 to 7 are the talk with the host, 8 to 18 the outro, and the chapter menu starts at 19.
// A line added in between would move all that follow.
Bytes writeSagaTexts(i32 saga)
{
    constexpr std::size_t kLines = 50;
    if (saga != kToldSaga)
        return writeTextTable(std::vector<std::u16string_view>(kLines, u"\uFEFFNobody has told\nthis story yet."));
    constexpr std::u16string_view kTold[] = {
        // With the host, who answers.
        u"\uFEFFThere you are! I have lost\nsomething, and it's serious.",
        u"\uFEFFYour purse?\nYour way? Your nerve?",
        u"\uFEFFMy hat. The white one.\nIt came with the ship.",
        u"\uFEFFI only took it off\nto wave to somebody.",
        u"\uFEFFAnd somebody waved back,\nwith my hat in his hand.",
        u"\uFEFFThen we had better\nask him for it.",
        u"\uFEFFAsk, yes. Politely.\nAnd if that doesn't help...",
        u"\uFEFF...less politely.\nCome along!",
        // The outro.
        u"\uFEFFSo the captain had it\nall the time.",
        u"\uFEFFHe says it looked lonely\non the water.",
        u"\uFEFFDid you thank him?",
        u"\uFEFFI threw him into\nthe harbour.",
        u"\uFEFFAnd after that?",
        u"\uFEFFAfter that I thanked him.",
        u"\uFEFFIt suits you, by the way.",
        u"\uFEFFIt's a bit wet.",
        u"\uFEFFSo is the captain.",
        u"\uFEFFHe has asked for a towel\nand for another fight.",
        u"\uFEFFWell. I have a hat to dry.\nWho wants to hear it all?",
        // The chapter menu.
        u"\uFEFFA hat, a wind\nand a captain. Listen!",
        u"\uFEFFThat's a good one.\nIt begins like this...",
        u"",
        u"\uFEFFI remember how\nit goes on!",
        u"\uFEFFThe cook has\na very nice hat.",
        u"\uFEFFThe wind takes it\nto the fisherwoman.",
        u"\uFEFFGuess who wears it\nin the end.",
    };
    std::vector<std::u16string_view> lines(std::begin(kTold), std::end(kTold));
    // Fills up the 26 told lines with 24 empty ones.
    lines.resize(kLines);
    return writeTextTable(lines);
}

// `size` is in units of the enlarged art, which is how letters of 130 fit a row of 64. Half of
// what the text leaves free goes to its left, and the outline grows with the letters.
Canvas drawStoryTitle(std::u16string_view text, u32 height, float size)
{
    Canvas art = menuArt(512, height);
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(size, text, true)) / 2;
    art.title(left, static_cast<float>(art.height()) / 2 + size * 0.36f, size, text, {255, 250, 226}, {84, 46, 30},
              size / 9);
    return finishArt(art);
}

// Row i starts at i * `height`, so four rows of 64 fill a sheet of 256. Without any texts the
// sheet stays blank, which writeTitles relies on for short sagas.
Canvas drawStoryTitles(const std::vector<std::u16string> &texts, u32 height, float size, u32 sheetHeight)
{
    Canvas sheet(512, sheetHeight);
    i32 y = 0;
    for (const std::u16string &text : texts) {
        sheet.draw(0, y, drawStoryTitle(text, height, size));
        y += static_cast<i32>(height);
    }
    return sheet;
}

// The sheet is square, four cells each way, though ten digits need only three rows. With cells of
// 32, digit 6 goes to column 2 of row 1, at (64, 32).
Canvas drawStoryDigits(i32 cell)
{
    const u32 size = static_cast<u32>(cell);
    Canvas sheet(4 * size, 4 * size);
    for (i32 digit = 0; digit < 10; digit++) {
        Canvas art = menuArt(size, size);
        const char16_t sign = static_cast<char16_t>(u'0' + digit);
        const float height = static_cast<float>(art.height());
        const float left = (static_cast<float>(art.width()) - Canvas::textWidth(height * 0.92f, {&sign, 1}, true)) / 2;
        art.title(left, height * 0.84f, height * 0.92f, {&sign, 1}, {255, 250, 226}, {84, 46, 30}, height / 14);
        sheet.draw(digit % 4 * cell, digit / 4 * cell, finishArt(art));
    }
    return sheet;
}

Canvas drawStoryBackground(Colour top, Colour bottom, Colour hills)
{
    Canvas art = menuArt(512, 448);
    const i32 width = static_cast<i32>(art.width()), height = static_cast<i32>(art.height());
    art.shade(0, 0, width, height, top, bottom);
    // Comes before the hills, so that they would cover it where they meet.
    art.disc(1430, 260, 120, mix(bottom, {255, 255, 255}, 0.6f));
    // From the farthest hill to the nearest, each over the last. Adding the radius to the centre's
    // y fixes the hilltops at 780, 900 and 1020 however wide the discs are. The share of the sky's
    // lower colour falls from 0.5 to 0.25 to 0, so the nearest hill has the full colour.
    for (const float step : {0.0f, 1.0f, 2.0f}) {
        const float radius = 1300 + 200 * step;
        art.disc(300 + 620 * step, 780 + 120 * step + radius, radius, mix(hills, bottom, 0.5f - 0.25f * step));
    }
    return finishArt(art);
}
