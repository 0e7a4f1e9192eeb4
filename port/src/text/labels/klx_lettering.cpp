// The data that the game itself runs on has another main menu than the USA release, with entries in its own style.
#include "core/files/profile.h"
#include "text/disc_names.h"
#include "text/labels/item_lettering.h"
#include "text/labels/menu_labels.h"

#include <algorithm>
#include <cstdio>
#include <string_view>
#include <vector>

namespace {

constexpr i32 kStageRows = 64, kMenuRows = 32;
constexpr u32 kMenuSheets = 2;

// What the main menu's sheets show, and in which rows. Those of the Spanish edition have no letters beyond ASCII.
constexpr const char *kEnglishMenu[] = {"Zephra History",
                                        "Vedovaza Ridora",
                                        "Zephra World Tour",
                                        "Duel",
                                        "Zephra Net Battle",
                                        "Riruzuzav A",
                                        "Ultimate Training",
                                        "Data Center",
                                        "Character Reference",
                                        "Options",
                                        "Qorinth"};
constexpr i32 kEnglishRows[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
constexpr const char *kSpanishMenu[] = {"Vedovaza Ridora",          "Gira mundial Zephra", "Duelo",
                                        "Entrenamiento definitivo", "Centro de datos",     "Opciones"};
// Rows and names go together by place. The Spanish list skips some rows: "Duelo" is in row 3, and
// the name after it in row 6.
constexpr i32 kSpanishRows[] = {1, 2, 3, 6, 7, 9};

constexpr std::string_view kDescenders = "gjpqy";
// How many rows below the baseline the core of a descender ends.
constexpr i32 kDescent = 3;
constexpr float kBearing = 0.85f;

// Puts a letter's pixels over another's, both in rows of the style and from their cores on.
void overlay(const NameFontGlyph &glyph, NameFontGlyph *onto)
{
    // Nothing is clipped here, so the target has to enclose the whole glyph. The pixel with the
    // higher alpha wins as a whole, without blending, and the one already there stays when they
    // are equal.
    for (i32 y = 0; y < glyph.height; y++) {
        for (i32 x = 0; x < glyph.width; x++) {
            const u8 *pixel = glyph.pixels + 4 * (y * glyph.width + x);
            // From the glyph's own rows and columns to those of the target: with a yOffset of 10
            // over one of 4, the glyph's first row lands in row 6.
            const i32 row = y + glyph.yOffset - onto->yOffset, column = x + glyph.xOffset - onto->xOffset;
            u8 *under = onto->pixels + 4 * (row * onto->width + column);
            if (pixel[3] > under[3])
                std::copy_n(pixel, 4, under);
        }
    }
}

// None of the menu's names has an "h": an "n" with the stem of an "l".
void makeH(NameFontStyle *style)
{
    const NameFontGlyph &n = style->glyphs[+'n'], &l = style->glyphs[+'l'];
    // A letter that the style already has, its own or a lent one, is kept. Without both parts
    // there is no "h", and the style stays as it was.
    if (style->glyphs[+'h'].pixels || !n.pixels || !l.pixels)
        return;
    NameFontGlyph h = n; // the style's only when it has pixels of its own
    // The box is the smallest that encloses both letters, as overlay needs. If "n" covers rows 12
    // to 23 and "l" rows 4 to 23, "h" starts at 4 and is 20 high.
    h.xOffset = std::min(n.xOffset, l.xOffset);
    h.yOffset = std::min(n.yOffset, l.yOffset);
    h.width = static_cast<i16>(std::max(n.xOffset + n.width, l.xOffset + l.width) - h.xOffset);
    h.height = static_cast<i16>(std::max(n.yOffset + n.height, l.yOffset + l.height) - h.yOffset);
    // The "h" is as tall as the "l" but stands like the "n", whose coreBottom it keeps from the
    // copy.
    h.coreTop = l.coreTop;
    // The new pixels must not be those of "n", which the copy still points to. They have to start
    // out transparent, since overlay only writes where the alpha rises.
    h.pixels = Picture_NewPixels<u8>(4 * h.width * h.height);
    overlay(n, &h);
    overlay(l, &h);
    style->glyphs[+'h'] = h;
}

bool isDescender(i32 letter)
{
    return kDescenders.find(static_cast<char>(letter)) != kDescenders.npos;
}

// The row on which most letters stand.
i32 baselineOf(const NameFontStyle &style)
{
    std::vector<i32> feet;
    for (i32 i = kFirstLetter; i <= kLastLetter; i++) {
        if (style.glyphs[i].pixels && !isDescender(i))
            feet.push_back(style.glyphs[i].coreBottom);
    }
    std::ranges::sort(feet);
    // The median, so that a few marks that end higher or lower don't move the line: 20, 24, 24,
    // 25, 30 give 24. An even number of feet gives the upper of the middle two, and a style
    // without letters gives 0.
    return feet.empty() ? 0 : feet[feet.size() / 2];
}

// Colours a letter anew from its alpha, which stays: the outline's colour at 0, the row's own
// colour at 255, and a mix between them. From an outline of 0 to a row colour of 200, an alpha of
// 51 gives 40.
void tint(const NameFontStyle &style, NameFontGlyph *glyph)
{
    u8 *pixel = glyph->pixels;
    for (i32 y = glyph->yOffset; y < glyph->yOffset + glyph->height; y++) {
        for (i32 x = 0; x < glyph->width; x++, pixel += 4) {
            // Rows outside the style have no line colour and keep what they have. The test is in
            // here so that the pixel pointer still moves on past them.
            for (i32 i = 0; i < 3 && y >= 0 && y < style.rowHeight; i++)
                pixel[i] =
                    static_cast<u8>(style.outline[i] + (style.lineColours[y][i] - style.outline[i]) * pixel[3] / 255);
        }
    }
}

// Letters of two styles are to stand side by side as if they were of one.
void alignLetters(NameFontStyle *style)
{
    // Taken once, before the loop moves the very feet that it is measured from.
    const i32 baseline = baselineOf(*style);
    for (i32 i = kFirstLetter; i <= kLastLetter; i++) {
        NameFontGlyph &glyph = style->glyphs[i];
        if (!glyph.pixels)
            continue;
        // With a baseline of 24, an "a" that ends at 25 moves by -1, and a "p" that ends at 29 by
        // -2, to 27.
        const i32 down = baseline + (isDescender(i) ? kDescent : 0) - glyph.coreBottom;
        for (i16 *row : {&glyph.yOffset, &glyph.coreTop, &glyph.coreBottom})
            *row = static_cast<i16>(*row + down);
        glyph.leftBearing = glyph.rightBearing = kBearing;
        // Only after the move, because the colours depend on the row in which a pixel ends up.
        tint(*style, &glyph);
    }
}

i32 fail(const char *what, i32 style)
{
    std::fprintf(stderr, "klx lettering: %s unavailable %d\n", what, style - kPlainLetters);
    return 0;
}

} // namespace

i32 ItemLettering_Pictures(MlWork *work, const DiscNames &stages, const DiscNames &menu, const char *text,
                           MlItemPictures *pictures)
{
    MlCutter cutter;
    MlView selection, mainMenu;
    if (!ml_screen(work, 448, 2, &selection) || !ml_screen(work, 449, 2, &mainMenu))
        return 0;
    ml_cutter_sheets(work, selection, 6, &cutter, kStageLetters, kLetteringSheets);
    if (!LetteringStyle_BuildRows(&cutter, kStageLetters, stages, kStageRows)) {
        std::fputs("klx lettering: stage unavailable\n", stderr);
        return 0;
    }
    // Each style goes through the same steps, and their order matters: lent letters come before
    // makeH, which may need them, and alignLetters comes last so that it also reaches the lent
    // letters and the new "h".
    for (const i32 style : {kPlainLetters, kLitLetters}) {
        NameFontStyle &letters = cutter.styles[style];
        // The style's number leads to its member: kPlainLetters is 1 and takes member 5,
        // kLitLetters is 2 and takes member 6.
        ml_cutter_sheets(work, mainMenu, style + 4, &cutter, style, kMenuSheets);
        if (!LetteringStyle_BuildRows(&cutter, style, menu, kMenuRows))
            return fail("menu", style);
        style_lend(&letters, &cutter.styles[kStageLetters]);
        makeH(&letters);
        alignLetters(&letters);
        if (!ItemLettering_Compose(cutter, style, text, pictures))
            return fail("compose", style);
    }
    return 1;
}

i32 MenuLabels_KlxMainItem(const char *dataFolder, const char *name, u8 *images[2])
try {
    MlWork work;
    MlItemPictures pictures;
    const DiscNames menu =
        Port_GameProfileEnglish() ? DiscNames{kEnglishMenu, kEnglishRows} : DiscNames{kSpanishMenu, kSpanishRows};
    const auto read = [&](i32 file) { return MenuWork_ReadOwn(&work, dataFolder, file) == 0; };
    if (!std::ranges::all_of(kItemArchives, read) ||
        !ItemLettering_Pictures(&work, Disc_StageNames(), menu, name, &pictures))
        return 0;
    // Reached only with both pictures made. Their ownership passes to the caller; in the other
    // cases images isn't written to.
    std::ranges::transform(pictures, images, [](auto &picture) { return picture.release(); });
    return 1;
} catch (const std::bad_alloc &) {
    return 0;
}
