/*
 * Draws the pictures for choosing items and packs them, with the animations that place them, into
 * two archives: the panel with its list, and the help on a single item. Small helpers put text and
 * signs on a Canvas, a TextureSet turns canvases into an entry, and the movie writers refer to the
 * pictures by slot and size. Those sizes are written out by hand, so a canvas and its line in the
 * movie have to change together. The sheets of kinds and costs go into both archives. Nothing is
 * kept between calls: each one draws everything afresh.
 */
#include "tests/disc/sample/item_panel.h"

#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <string>

namespace {

constexpr Colour kWhite = {255, 255, 255}, kInk = {20, 36, 72};
// The lit half of a pair starts out with this shift, far below its place, until a label of
// swapLabels brings it in.
constexpr MovieShift kHidden = {0, 1000};

// Here middle is the centre of the text and foot the height it stands on. The width is measured
// with the same size and the same last flag as the drawing uses; if they differed, the text would
// sit off centre.
void drawCentred(Canvas *art, float middle, float foot, float size, std::u16string_view text, Colour colour)
{
    art->text(middle - Canvas::textWidth(size, text, true) / 2, foot, size, text, colour, true);
}

std::u16string number(i32 value)
{
    // The digits are plain ASCII, so each char widens to the same character in UTF-16.
    const std::string digits = std::to_string(value);
    return {digits.begin(), digits.end()};
}

// A sign on a round ground, in a cell of 64 x 64.
void drawSign(Canvas *sheet, i32 cell, std::u16string_view sign, Colour ground)
{
    // Cell 1 has its middle at 96, halfway between 64 and 128.
    const float middle = 64 * static_cast<float>(cell) + 32;
    // The white disc has to come first: the coloured one, smaller by 3, leaves a ring of it
    // showing.
    sheet->disc(middle, 32, 30, kWhite);
    sheet->disc(middle, 32, 27, ground);
    drawCentred(sheet, middle, 47, 42, sign, kWhite);
}

} // namespace

// Draws 0 to 15 in a square of four by four. All measures follow from the cell, so 32 gives a
// sheet of 128 and 64 one of 256, the sizes that the panel's movie states for its small and big
// numbers.
Canvas drawItemNumbers(u32 cell)
{
    constexpr u32 kColumns = 4;
    const float size = static_cast<float>(cell);
    Canvas sheet(kColumns * cell, kColumns * cell);
    for (u32 value = 0; value < kColumns * kColumns; value++) {
        // With cells of 32, the 6 goes to column 2 of row 1, at 64, 32.
        const float x = static_cast<float>(value % kColumns) * size, y = static_cast<float>(value / kColumns) * size;
        drawCentred(&sheet, x + size / 2, y + 0.82f * size, 0.84f * size, number(static_cast<i32>(value)), kWhite);
    }
    return sheet;
}

Canvas drawItemKinds()
{
    // Room for four cells, of which the last stays empty.
    Canvas sheet(256, 64);
    drawSign(&sheet, 0, u"★", {214, 92, 52});
    drawSign(&sheet, 1, u"♥", {60, 142, 96});
    drawSign(&sheet, 2, u"☺", {122, 88, 186});
    return sheet;
}

Canvas drawItemMore()
{
    Canvas sheet(128, 64);
    // The sign goes into the right-hand cell, and the left one stays blank.
    drawSign(&sheet, 1, u"i", {50, 110, 190});
    return sheet;
}

// What an item takes of the level, in a row for each class.
Canvas drawItemCosts()
{
    constexpr Colour kClasses[] = {{186, 76, 60}, {64, 116, 176}, {150, 120, 40}};
    // Seven columns of 32 take 224 of the 256, and three rows of 42 take 126 of the 128, so
    // another row wouldn't fit.
    constexpr i32 kCosts = 7, kWidth = 32, kHeight = 42;
    Canvas sheet(256, 128);
    for (i32 row = 0; row < 3; row++) {
        for (i32 i = 0; i < kCosts; i++) {
            const i32 x = i * kWidth, y = row * kHeight;
            // The coloured box lies 2 further in than the white one and leaves it visible as a
            // border.
            sheet.box(x + 2, y + 2, x + kWidth - 2, y + kHeight - 2, 6, kWhite, kWhite);
            sheet.box(x + 4, y + 4, x + kWidth - 4, y + kHeight - 4, 5, kClasses[row], kClasses[row]);
            // Costs start at 1, so column 4 shows a 5.
            drawCentred(&sheet, static_cast<float>(x) + 16, static_cast<float>(y) + 32, 30, number(i + 1), kWhite);
        }
    }
    return sheet;
}

namespace {

Canvas drawArrows()
{
    // The arrows stand side by side in the upper half, each in 32 x 32; the lower half is empty.
    Canvas sheet(64, 64);
    drawCentred(&sheet, 16, 26, 30, u"◀", kWhite);
    drawCentred(&sheet, 48, 26, 30, u"▶", kWhite);
    return sheet;
}

Canvas drawListPlate(Colour edge, Colour top, Colour bottom)
{
    Canvas art = menuArt(256, 32);
    const i32 right = static_cast<i32>(art.width()), foot = static_cast<i32>(art.height());
    // The inner box is 6 further in and its corners are rounded by 6 less, so the edge keeps the
    // same width round the bends. Both are measured from the art's own size, which is larger than
    // the 256 x 32 asked for.
    art.box(2, 2, right - 2, foot - 2, 24, edge, edge);
    art.box(8, 8, right - 8, foot - 8, 18, top, bottom);
    return finishArt(art);
}

Canvas drawHead()
{
    Canvas art = menuArt(256, 64);
    // These coordinates are on the larger scale of menuArt, before finishArt reduces the picture
    // to 256 x 64.
    art.box(2, 2, 894, 190, 40, {220, 236, 250, 235}, {220, 236, 250, 235});
    art.box(10, 10, 886, 182, 32, {32, 56, 104, 240}, kInk);
    return finishArt(art);
}

// Below the used capacity stands the whole one.
Canvas drawLevel()
{
    Canvas art = menuArt(256, 64);
    art.box(2, 2, 894, 190, 40, {220, 236, 250, 235}, {220, 236, 250, 235});
    art.box(10, 10, 886, 182, 32, {74, 86, 116, 240}, {46, 56, 84, 240});
    art.text(40, 126, 78, u"Capacity", kWhite, true);
    // Reduced to a width of 256, the slash starts at about 191. In writePanelMovie the big number
    // ends at 188 and the small one begins at 210, so it falls between them.
    art.text(668, 130, 84, u"/", kWhite, true);
    return finishArt(art);
}

// Makes the labels that exchange two clips: whichever comes in, the other goes out, and "fl_ok"
// leaves the lit one in view. The names must be those of the clips' own children. The slots are
// for a clip whose own picture changes too, as the select plate's does; the list plates leave them
// at -1, since both their children carry a picture.
std::vector<MovieLabel> swapLabels(const std::string &off, const std::string &on, i32 plain = -1, i32 lit = -1)
{
    return {{.name = "fl_off_start", .slot = plain, .in = {off}, .out = {on}},
            {.name = "fl_on_start", .slot = lit, .in = {on}, .out = {off}},
            {.name = "fl_ok", .slot = lit, .in = {on}, .out = {off}}};
}

// The slots of the panel's pictures.
enum PanelSlot : i32 {
    // The values count up from 0 in the order in which writeItemPanel puts the pictures into its
    // archive. A new slot in the middle moves all those after it.
    kArrows,
    kWords,
    kLitWords,
    kPlate,
    kLitPlate,
    kHead,
    kListPlates,
    kSmallNumbers,
    kBigNumbers,
    kMore,
    kCosts,
    kKinds,
    kLevel,
};
constexpr u16 kWidth = 256;

// The plain and the lit plate lie in the same place and use the same slot; only the shift keeps
// the lit one out of sight at first.
MovieClip listClip(i32 number, i32 x, i32 y)
{
    // One less than the step of 28 between the rows, which leaves a thin gap between the plates.
    constexpr u16 kHeight = 27;
    return {
        .name = "mc_list_plate_" + std::to_string(number),
        .x = x,
        .y = y,
        .labels = swapLabels("mc_list_plate_off", "mc_list_plate_on"),
        .children = {
            {.name = "mc_list_plate_off", .slot = kListPlates, .width = kWidth, .height = kHeight},
            {.name = "mc_list_plate_on", .slot = kListPlates, .width = kWidth, .height = kHeight, .outside = kHidden},
            {.name = "mc_icon_item_orrelin", .x = 7, .y = 2, .slot = kKinds, .width = 20, .height = 23},
            {.name = "mc_dammy_text", .x = 34, .y = 2},
            {.name = "mc_icon_custom", .x = 204, .y = 2, .slot = kMore, .width = 20, .height = 23},
            {.name = "mc_icon_item_cost", .x = 230, .y = 2, .slot = kCosts, .width = 18, .height = 23}}};
}

// On the opponent's side, so that the fighter's own plates stay in sight; in a wide picture, too.
Bytes writePanelMovie(i32 row)
{
    // The level ends at 26 + 98 + 64 = 188, just above the list at 192. The eighth plate starts at
    // 192 + 7 * 28 = 388 and ends at 415, inside the ground, which reaches from 20 to 422.
    constexpr i32 kPlates = 8, kTop = 26, kListTop = 192, kListRow = 28;
    // The two panels mirror each other in a picture 512 wide: 236 + 256 is 492, which leaves 20 on
    // the right, as much as the other has on the left.
    const i32 left = row == 0 ? 236 : 20;
    // The arrow stands 8 from the plate's inner edge, the one nearer the middle of the picture:
    // 220 + 28 is 248 of 256.
    const MovieClip arrow = {.name = row == 0 ? "mc_yajirusi_left" : "mc_yajirusi_right",
                             .x = row == 0 ? 8 : 220,
                             .y = 2,
                             .slot = kArrows,
                             .width = 28,
                             .height = 28};
    std::vector<MovieClip> clips = {
        {.name = "mc_ground", .x = left - 2, .y = kTop - 6, .slot = kHead, .width = kWidth + 4, .height = 402},
        {.name = "mc_select_plate",
         .x = left,
         .y = kTop,
         .slot = kPlate,
         .width = kWidth,
         .height = 32,
         .labels = swapLabels("mc_select_text_off", "mc_select_text_on", kPlate, kLitPlate),
         .children =
             {{.name = "mc_select_text_off", .slot = kWords, .width = kWidth, .height = 32},
              {.name = "mc_select_text_on", .slot = kLitWords, .width = kWidth, .height = 32, .outside = kHidden},
              arrow}},
        {.name = "mc_head",
         .x = left,
         .y = kTop + 34,
         .slot = kHead,
         .width = kWidth,
         .height = 62,
         .children = {{.name = "mc_name_text", .x = row == 0 ? -14 : 14, .y = 6},
                      {.name = "mc_form_text", .x = row == 0 ? -14 : 14, .y = 32}}},
        {.name = "mc_level",
         .x = left,
         .y = kTop + 98,
         .slot = kLevel,
         .width = kWidth,
         .height = 64,
         .children = {
             {.name = "mc_ability_limit_big_num", .x = 132, .y = 4, .slot = kBigNumbers, .width = 56, .height = 56},
             {.name = "mc_ability_limit_s_num", .x = 210, .y = 20, .slot = kSmallNumbers, .width = 32, .height = 32}}}};
    // The plates' names count from 1 and their places from 0, so "mc_list_plate_1" stands at the
    // top of the list.
    for (i32 i = 0; i < kPlates; i++)
        clips.push_back(listClip(i + 1, left, kListTop + i * kListRow));
    return writeMenuMovie({{kArrows, 64, 64},
                           {kWords, 256, 128},
                           {kLitWords, 256, 128},
                           {kPlate, 256, 32},
                           {kLitPlate, 256, 32},
                           {kHead, 256, 64},
                           {kListPlates, 256, 32},
                           {kSmallNumbers, 128, 128},
                           {kBigNumbers, 256, 256},
                           {kMore, 128, 64},
                           {kCosts, 256, 128},
                           {kKinds, 256, 64},
                           {kLevel, 256, 64}},
                          {{.name = row == 0 ? "mc_panel_r" : "mc_panel_l", .children = clips}},
                          {{"fl_evo_in"}, {"fl_evo_cansel", {{"trig", "1"}}}});
}

// For an entry that holds a single picture.
Bytes set(const Canvas &picture)
{
    return TextureSet().addPalette(picture).write();
}

// A lamp, a coat, a cup and a book stand for what an item can be.
Canvas drawDetails(i32 picture)
{
    // Signs and grounds go together by index, so both need a row for each picture. The index isn't
    // checked and has to be from 0 to 3.
    constexpr std::u16string_view kSigns[] = {u"☀", u"♞", u"☕", u"✎"};
    constexpr Colour kGrounds[] = {{230, 170, 60}, {84, 130, 186}, {90, 160, 110}, {170, 104, 150}};
    Canvas sheet(64, 64);
    sheet.box(1, 1, 63, 63, 10, kWhite, kWhite);
    sheet.box(4, 4, 60, 60, 8, kGrounds[picture], mix(kGrounds[picture], kInk, 0.4f));
    drawCentred(&sheet, 32, 48, 46, kSigns[picture], kWhite);
    return sheet;
}

Bytes writeDetails()
{
    constexpr i32 kPictures = 4;
    TextureSet pictures;
    Canvas icons(128, 128);
    for (i32 i = 0; i < kPictures; i++) {
        pictures.addPalette(drawDetails(i));
        // Besides having a texture of its own, each picture goes into a sheet of two by two;
        // picture 3 lands at 64, 64.
        icons.draw(i % 2 * 64, i / 2 * 64, drawDetails(i));
    }
    // Four pictures and four empty places put the sheet of icons at 8 and the text panel at 9,
    // counted from 0.
    for (i32 i = 0; i < kPictures; i++)
        pictures.addEmpty();
    return pictures.addPalette(icons).addPalette(drawTextPanel()).write();
}

Bytes writeHelpMovie()
{
    // Slot 4 is skipped by giving the costs 5, after which the kinds follow as 6.
    enum HelpSlot : i32 { kWindow, kPictures, kUnused, kIcons, kHelpCosts = 5, kHelpKinds };
    // The window rests at 156 and comes and goes by 320 from below, where its top is at 476.
    const MovieClip window = {
        .name = "mc_details",
        .x = 0,
        .y = 156,
        .slot = kWindow,
        .width = 512,
        .height = 128,
        .children = {{.name = "mc_item_details", .x = 34, .y = 28, .slot = kPictures, .width = 64, .height = 72},
                     {.name = "mc_icon_item_orrelin", .x = 112, .y = 20, .slot = kHelpKinds, .width = 26, .height = 30},
                     {.name = "mc_dammy_text_1", .x = 146, .y = 23},
                     {.name = "mc_icon_item_cost", .x = 450, .y = 20, .slot = kHelpCosts, .width = 24, .height = 32},
                     {.name = "mc_dammy_text_2", .x = 114, .y = 62}},
        .outside = {0, 320}};
    return writeMenuMovie(
        {{kWindow, 512, 128}, {kPictures, 64, 64}, {kIcons, 128, 128}, {kHelpCosts, 256, 128}, {kHelpKinds, 256, 64}},
        {window}, {{.name = "fl_details_in", .in = {"mc_details"}}, {.name = "fl_details_out", .out = {"mc_details"}}});
}

} // namespace

// The order of the eight places matters, so the empty one must stay: without it, the plates behind
// it would move up. The third and the fifth place look alike, as do the last two.
Bytes writeListPlates()
{
    constexpr Colour kPale = {220, 236, 250, 235}, kGold = {255, 246, 214, 255};
    return TextureSet()
        .addPalette(drawListPlate(kGold, {255, 176, 70, 250}, {222, 100, 38, 250}))
        .addPalette(drawListPlate(kGold, {168, 132, 104, 240}, {132, 92, 70, 240}))
        .addPalette(drawListPlate(kPale, {56, 104, 168, 240}, {34, 70, 128, 240}))
        .addEmpty()
        .addPalette(drawListPlate(kPale, {56, 104, 168, 240}, {34, 70, 128, 240}))
        .addPalette(drawListPlate({150, 170, 196, 220}, {40, 58, 90, 225}, {28, 42, 70, 225}))
        .addPalette(drawListPlate({84, 90, 104, 210}, {30, 32, 40, 220}, {22, 24, 32, 220}))
        .addPalette(drawListPlate({84, 90, 104, 210}, {30, 32, 40, 220}, {22, 24, 32, 220}))
        .write();
}

Bytes writeItemPanel()
{
    // Both strips are drawn from the same list, so each name has the same row in the plain and in
    // the lit one. Four rows of 32 fill the height of 128 that the movie states.
    const std::vector<std::u16string_view> sets = {u"No Items", u"Item Set 1", u"Item Set 2", u"Item Set 3"};
    const Bytes words = TextureSet()
                            .addPalette(drawWordStrip(sets, kWidth, false, true))
                            .addPalette(drawWordStrip(sets, kWidth, true, true))
                            .write();
    const Bytes plates = TextureSet()
                             .addPalette(drawPlate(kWidth, 32, kPlatePlain))
                             .addPalette(drawPlate(kWidth, 32, kPlateLit))
                             .write();
    const Bytes heads = TextureSet().addPalette(drawHead()).addPalette(drawHead()).write();
    // The animation for row 0, on the right, comes before the one for row 1. The numbers are drawn
    // in cells of 32 first and of 64 next, as kSmallNumbers and kBigNumbers follow each other.
    return writeArchive({set(drawArrows()), words, plates, writePanelMovie(0), writePanelMovie(1), heads,
                         writeListPlates(), set(drawItemNumbers(32)), set(drawItemNumbers(64)), set(drawItemMore()),
                         set(drawItemCosts()), set(drawItemKinds()), writeFighterNames(), writeFighterForms(),
                         writeItemNames(), set(drawLevel())});
}

Bytes writeItemHelp()
{
    const Bytes icons = TextureSet().addPalette(drawItemKinds()).addPalette(drawItemCosts()).write();
    // The empty entry holds the fourth place, so that the texts and the names keep theirs behind
    // it.
    return writeArchive({writeDetails(), writeHelpMovie(), icons, {}, writeItemTexts(), writeItemNames()});
}
