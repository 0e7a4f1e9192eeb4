/*
 * Draws the pictures of the menus and their screens. Most functions take a large canvas from
 * menuArt, draw on it and shrink it through finishArt. The enlargement is 3.5 across and 3 down,
 * so a 512 x 448 screen becomes 1792 x 1344, a shape of 4 to 3 in which circles can be drawn as
 * circles. Coordinates and text sizes are therefore in these larger units, except where a sheet is
 * put together from finished pictures.
 */
#include "tests/disc/menu_art.h"

#include <cmath>

const std::u16string_view kMenuName[kMenuNames] = {
    u"Zephra History",      u"Vedovaza Ridora", u"Zephra World Tour", u"Duel",
    u"Zephra Net Battle",   u"Riruzuzav A",     u"Ultimate Training", u"Data Center",
    u"Character Reference", u"Options",         u"Qorinth",           u"Mirovane Talvesh Online",
};

namespace {

constexpr Colour kInk = {30, 52, 92};
constexpr Colour kWhite = {255, 255, 255};
constexpr Colour kGold = {255, 196, 64};

// Of a screen's art.
constexpr i32 kWidth = 1792, kHeight = 1344;

void centred(Canvas *art, float y, float size, std::u16string_view text, Colour colour, bool bold)
{
    art->text((static_cast<float>(art->width()) - Canvas::textWidth(size, text, bold)) / 2, y, size, text, colour,
              bold);
}

void drawSun(Canvas *art, float x, float y, float radius)
{
    // From the largest down, so the faint discs overlap and the glow grows towards the sun. The
    // outermost has 1 + 6 * 0.22 = 2.32 times the radius.
    for (i32 ring = 6; ring > 0; ring--)
        art->disc(x, y, radius * (1 + 0.22f * static_cast<float>(ring)), {255, 244, 214, 22});
    art->disc(x, y, radius, {255, 246, 220});
}

struct Hill {
    float x, top, radius;
    Colour colour;
};

void drawHills(Canvas *art, std::initializer_list<Hill> hills)
{
    // The top is the crest, so the centre lies a radius below it. Later hills cover earlier ones,
    // so the far ones must be listed first.
    for (const Hill &hill : hills)
        art->disc(hill.x, hill.top + hill.radius, hill.radius, hill.colour);
}

} // namespace

Canvas menuArt(u32 width, u32 height)
{
    // The width must be even to survive the way back: 6 gives 21 and then 6 again, while 5 gives
    // 17 and then 4.
    return Canvas(width * 7 / 2, height * 3);
}

Canvas finishArt(const Canvas &art)
{
    return art.resized(art.width() * 2 / 7, art.height() / 3);
}

Canvas drawLogo(i32 number)
{
    struct Logo {
        std::u16string_view sign, name, line;
        Colour colour;
    };
    static const Logo kLogos[kLogoPictures] = {
        {u"K", u"Klexane", u"a fighting game", {226, 88, 60}},
        {u"♜", u"Sample data", u"everything you see here is our own", {66, 132, 206}},
        {u"✎", u"Pictures", u"drawn when the program is built", {238, 160, 40}},
        {u"♫", u"Sound", u"a few plain tones", {96, 170, 90}},
        {u"☺", u"Players", u"one, two or many", {150, 100, 190}},
        {u"★", u"Have fun", u"", {220, 76, 120}},
    };
    // The number indexes the table unchecked and must lie from 0 to kLogoPictures - 1.
    const Logo &logo = kLogos[number];
    Canvas art = menuArt(512, 448);
    art.fill(0, 0, kWidth, kHeight, kWhite);
    art.disc(kWidth / 2, 500, 230, logo.colour);
    centred(&art, 605, 300, logo.sign, kWhite, true);
    centred(&art, 930, 150, logo.name, kInk, true);
    centred(&art, 1030, 60, logo.line, {110, 124, 150}, false);
    return finishArt(art);
}

Canvas drawLegalNotice()
{
    Canvas art = menuArt(512, 448);
    art.fill(0, 0, kWidth, kHeight, {16, 24, 44});
    art.box(200, 130, kWidth - 200, 1210, 60, {34, 52, 92}, {26, 40, 72});
    centred(&art, 260, 84, u"On the keyboard", kGold, true);
    constexpr std::u16string_view kKeys[][2] = {
        {u"Arrows", u"choose in menus"},
        {u"W A S D", u"move"},
        {u"O, 9", u"rise, sink"},
        {u"J", u"hit"},
        {u"I", u"shoot; in menus: back"},
        {u"K", u"dash; in menus: yes"},
        {u"L", u"guard"},
        {u"7", u"gather energy"},
        {u"Return", u"START: pause, skill list"},
        {u"F1", u"settings, other keys"},
        {u"R3", u"another form: F1 gives it a key"},
    };
    // Keys end at 560 and their uses start at 620. Eleven rows, 64 apart, reach from 340 to 980,
    // clear of the lines at 1060 and 1130.
    for (float line = 340; const auto &[key, use] : kKeys) {
        art.text(560 - Canvas::textWidth(56, key, true), line, 56, key, kGold, true);
        art.text(620, line, 56, use, kWhite);
        line += 64;
    }
    centred(&art, 1060, 44, u"These pictures, sounds and texts are sample data.", kWhite, false);
    centred(&art, 1130, 44, u"They stand in for those of the disc that you own.", kWhite, false);
    return finishArt(art);
}

Canvas drawTitleBackground()
{
    Canvas art = menuArt(512, 448);
    art.shade(0, 0, kWidth, 700, {34, 60, 138}, {120, 170, 222});
    // Both shades have the same colour at 700, so no edge shows between them.
    art.shade(0, 700, kWidth, kHeight, {120, 170, 222}, {252, 216, 168});
    // The sun must come before the hills, which hide its lower edge: it reaches down to 1030, and
    // the second hill's crest is at 1000.
    drawSun(&art, 1330, 900, 130);
    drawHills(&art, {{300, 960, 1100, {86, 122, 168}},
                     {1500, 1000, 900, {72, 108, 156}},
                     {900, 1090, 1500, {48, 86, 128}},
                     {200, 1180, 1200, {34, 66, 104}},
                     {1700, 1200, 1000, {30, 58, 94}}});
    return finishArt(art);
}

Canvas drawMenuBackground()
{
    Canvas art = menuArt(512, 448);
    art.shade(0, 0, kWidth, kHeight, {86, 152, 214}, {214, 238, 246});
    drawSun(&art, 1500, 210, 90);
    drawHills(&art, {{1400, 800, 900, {150, 200, 176}},
                     {300, 850, 1000, {126, 186, 160}},
                     {1000, 960, 1600, {98, 164, 138}},
                     {1700, 1080, 1100, {76, 144, 120}}});
    return finishArt(art);
}

Canvas drawClouds(u32 seed)
{
    constexpr u32 kSkyWidth = 1792, kSkyHeight = 768;
    Canvas art = menuArt(512, 256);
    // The seed is the function's own copy, so an equal seed gives equal clouds. The upper bits are
    // used because the low ones of such a generator repeat quickly. Each call moves the sequence
    // on, so adding or reordering calls changes the picture.
    const auto next = [&seed](u32 limit) {
        seed = seed * 1103515245 + 12345;
        return static_cast<float>((seed >> 16) % limit);
    };
    for (i32 cloud = 0; cloud < 6; cloud++) {
        const float x = next(kSkyWidth), y = 120 + next(kSkyHeight - 320);
        for (i32 puff = 0; puff < 9; puff++) {
            // The middle puff is the largest, 74, and the outer ones shrink to 74 - 4 * 11 = 30.
            const float px = x + 46 * static_cast<float>(puff - 4),
                        radius = 74 - 11 * std::abs(static_cast<float>(puff - 4));
            const float py = y - next(30);
            // Copies one width to either side let a cloud that crosses an edge go on at the other,
            // so the sky can repeat: a puff at 1884 also appears at 92.
            for (const float round : {-1.0f, 0.0f, 1.0f})
                art.disc(px + round * kSkyWidth, py, radius, kWhite);
        }
    }
    return finishArt(art);
}

Canvas drawTitleName()
{
    Canvas art = menuArt(512, 128);
    constexpr std::u16string_view kName = u"KLEXANE";
    constexpr float kSize = 270;
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, kName, true)) / 2;
    art.title(left, 250, kSize, kName, {255, 252, 240}, {26, 44, 96}, 16);
    return finishArt(art);
}

Canvas drawPlateWord(std::u16string_view word, bool lit, i32 middle)
{
    constexpr float kSize = 58;
    Canvas art = menuArt(512, 32);
    // The middle is given in finished pixels, so 256 becomes 896, half the art's 1792. Zero means
    // no centring: the word starts at 12.
    const float left = middle ? static_cast<float>(middle) * 3.5f - Canvas::textWidth(kSize, word, true) / 2 : 12;
    art.title(left, 68, kSize, word, lit ? Colour{255, 250, 214} : kWhite,
              lit ? Colour{150, 70, 20} : Colour{28, 60, 110}, 6);
    return finishArt(art);
}

Canvas drawPlateWords(const std::u16string_view *words, i32 count, bool lit, i32 middle)
{
    // Rows are 32 high, so there is room for eight words.
    Canvas sheet(512, 256);
    for (i32 i = 0; i < count; i++)
        sheet.draw(0, 32 * i, drawPlateWord(words[i], lit, middle));
    return sheet;
}

Canvas drawPlate(u32 width, u32 height, i32 look)
{
    struct Look {
        Colour top, bottom, edge;
    };
    static const Look kLooks[] = {
        {{62, 112, 178, 225}, {36, 74, 134, 225}, {220, 236, 250, 230}},
        {{255, 186, 78, 245}, {226, 104, 40, 245}, {255, 246, 214, 255}},
        {{255, 250, 226, 255}, {255, 220, 150, 255}, {255, 255, 255, 255}},
        {{176, 62, 48, 255}, {122, 36, 40, 255}, {255, 190, 70, 255}},
    };
    // The look picks a row of the table unchecked, from 0 to 3.
    const Look &l = kLooks[look];
    Canvas art = menuArt(width, height);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    // From the outer to the inner box the inset grows by 10 and the radius falls by 10, which
    // keeps the rim equally wide round the corners.
    art.box(2, 2, right - 2, bottom - 2, 46, l.edge, l.edge);
    art.box(12, 12, right - 12, bottom - 12, 36, l.top, l.bottom);
    return finishArt(art);
}

Canvas drawTextPanel()
{
    Canvas art = menuArt(512, 128);
    art.box(50, 20, 1742, 364, 60, {214, 230, 246, 235}, {214, 230, 246, 235});
    art.box(62, 32, 1730, 352, 50, {32, 56, 104, 235}, {20, 36, 72, 235});
    return finishArt(art);
}

Canvas drawMenuSigns(const std::vector<MenuSign> &signs)
{
    constexpr i32 kSize = 64;
    constexpr float kLetter = 108;
    Canvas sheet(4 * kSize, 2 * kSize);
    i32 cell = 0;
    // Cells fill row by row, so the sixth sign, cell 5, goes to x = 64, y = 64. The sheet has room
    // for eight.
    for (const MenuSign &sign : signs) {
        Canvas art = menuArt(kSize, kSize);
        const float middle = static_cast<float>(art.width()) / 2;
        art.disc(middle, 96, 86, kWhite).disc(middle, 96, 76, sign.colour);
        art.text(middle - Canvas::textWidth(kLetter, sign.sign) / 2, 134, kLetter, sign.sign, kWhite);
        sheet.draw(cell % 4 * kSize, cell / 4 * kSize, finishArt(art));
        cell++;
    }
    return sheet;
}

Canvas drawWindow(u32 width, u32 height)
{
    Canvas art = menuArt(width, height);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    // The rim starts at the very edge, unlike in drawPlate, where 2 units stay free.
    art.box(0, 0, right, bottom, 50, {214, 230, 246, 240}, {214, 230, 246, 240});
    art.box(12, 12, right - 12, bottom - 12, 40, {32, 56, 104, 245}, {20, 36, 72, 245});
    return finishArt(art);
}
