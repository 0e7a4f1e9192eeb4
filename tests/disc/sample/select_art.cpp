/*
 * Draws the pictures and writes the animations of two parts of a selection screen: the reel of
 * seven fighter chips and the panel of item sets and costumes. Each part has a pair of functions,
 * one for the texture sets and one for the movie, tied together by slot numbers and picture sizes,
 * so a change to one usually needs the other. The movie functions build a tree of named clips for
 * one side of the screen, then list labels that bring clips in, take them out or let them stay.
 * Clips are found by name, so names in the labels must match those given to the clips.
 */
#include "tests/disc/sample/select_art.h"

#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/texture.h"

#include <cstdio>

namespace {

using Names = std::vector<std::string>;

// Width of one side's half; side 0 starts at x = 0, side 1 at 256.
constexpr i32 kHalf = 256;
constexpr i32 kChips = 7;

// Slots of the reel's animation.
enum ReelSlot : i32 {
    kChipPlain = 0,
    kChipChosen = 1,
    kChipLit = 2,
    kBand = 4,
    kMask = 7,
    kFirstIcon = 8, // the others follow from 11 on
    kCost = 9,
    kOwner = 10,
    kArrows = 17,
    // The second row's icons run without a gap from 18 to 24, while the first row has to step over
    // the slots of cost and owner.
    kFirstOldIcon = 18,
};

// Slots of the panel's animation.
enum PanelSlot : i32 {
    kWordsLit = 0,
    kCostumeArrow = 1, // the game turns it round for the right side
    kCostumePlain = 2,
    kBarLit = 3,
    kPanelArrows = 4,
    kCostumeLit = 5,
    kNumbers = 6,
    kBarPlain = 7,
    kNumbersLit = 8,
    kWords = 9,
    kCostumeBox = 10,
};

// Shifts for clips that are out. 120 is enough for the reel: its highest clips, the arrows at 332,
// end up at 452, below a picture 448 high. 1000 keeps clips out that share their place with a
// visible one.
constexpr MovieShift kBelow = {0, 120}, kFarAway = {0, 1000};

// The format must take exactly one integer. Names of more than 31 characters would be cut by the
// buffer.
std::string numbered(const char *format, i32 number)
{
    char name[32];
    std::snprintf(name, sizeof(name), format, number);
    return name;
}

// Takes the first number and how many, not the last: 1 and 4 give the names 1 to 4, 7 and 7 the
// names 7 to 13.
Names numberedFrom(const char *format, i32 first, i32 count)
{
    Names names;
    for (i32 i = first; i < first + count; i++)
        names.push_back(numbered(format, i));
    return names;
}

// Works on its own copy of the first list, so callers can go on using theirs.
Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// Coordinates reach 222 although 64 is passed to menuArt(): shapes are placed on its larger scale,
// before finishArt(). The inner box lies 14 further in on each side and leaves that much of the
// edge colour.
Canvas drawFrame(Colour edge, Colour inside)
{
    Canvas art = menuArt(64, 64);
    art.box(2, 2, 222, 190, 26, edge, edge).box(16, 16, 208, 176, 18, inside, mix(inside, {10, 16, 34}, 0.4f));
    return finishArt(art);
}

Canvas drawOpaque()
{
    return Canvas(64, 64, {255, 255, 255});
}

// Two columns of 64 x 32 cells, filled row by row: owner 5, counted from 0, lands at 64, 64. The
// sheet has room for eight.
Canvas drawOwners(const std::vector<std::u16string_view> &owners)
{
    Canvas sheet(128, 128);
    i32 cell = 0;
    for (const std::u16string_view owner : owners) {
        Canvas art = menuArt(64, 32);
        art.title(12, 74, 72, owner, {255, 250, 214}, {150, 70, 20}, 6);
        sheet.draw(cell % 2 * 64, cell / 2 * 32, finishArt(art));
        cell++;
    }
    return sheet;
}

// Chips 0 to 6 are the row in view and 7 to 13 the row that rolls away, each at the same place as
// its counterpart. They need separate icon slots, since both rows are seen while the reel turns.
MovieClip reelChip(i32 number, i32 left, i32 top)
{
    constexpr u16 kWidth = 33, kHeight = 40;
    const i32 place = number % kChips;
    // Place 0 uses slot 8, the places 1 to 6 the slots 11 to 16. Chip 3 thus shows slot 13, and
    // chip 10, at the same place, slot 21.
    const i32 icon = place ? 10 + place : i32{kFirstIcon};
    const MovieClip picture = {.name = numbered("mc_chara_%03d", number),
                               .x = 3,
                               .y = 3,
                               .slot = number < kChips ? icon : kFirstOldIcon + place,
                               .width = kWidth - 6,
                               .height = kHeight - 6};
    const MovieClip cost = {
        .name = numbered("mc_dp_num_%03d", number), .x = 17, .y = 23, .slot = kCost, .width = 16, .height = 18};
    return {.name = numbered("mc_chara_chip_%03d", number),
            .x = left + 34 * place,
            .y = top,
            .slot = kChipPlain,
            .width = kWidth,
            .height = kHeight,
            .labels = {{"fl_off_start", {}, kChipPlain}, {"fl_on_start", {}, kChipLit}, {"fl_ok", {}, kChipChosen}},
            .children = {picture, cost},
            .outside = number < kChips ? kBelow : kFarAway};
}

// The clip itself has no picture, only its child has; whoever needs the arrow to move in and out
// passes a shift.
MovieClip arrowClip(const char *name, const char *icon, i32 x, i32 y, i32 slot, const MovieShift &outside = {})
{
    return {.name = name,
            .x = x,
            .y = y,
            .children = {{.name = icon, .slot = slot, .width = 24, .height = 26}},
            .outside = outside};
}

MovieClip panelPlate(i32 number, i32 left, i32 side, const MovieShift &outside)
{
    constexpr u16 kWidth = 204, kHeight = 30;
    // Plates follow each other without a gap: number 1 starts at 140, number 4 at 230 and ends at
    // 260, where the costume box takes over.
    const i32 top = 140 + 30 * (number - 1);
    const auto text = [](const char *name, i32 slot, const MovieShift &hidden) {
        return MovieClip{.name = name, .x = 26, .y = 2, .slot = slot, .width = 180, .height = 26, .outside = hidden};
    };
    const Names off = {"mc_custom_text_off"}, on = {"mc_custom_text_on"};
    // Both texts lie at the same spot, the lit one far away at first. Each label names the text
    // that belongs to its state first and the other second, together with the matching bar, so the
    // two must be kept in step.
    return {.name = numbered("mc_custom_plate_%d", number),
            .x = left,
            .y = top,
            .slot = kBarPlain,
            .width = kWidth,
            .height = kHeight,
            .labels = {{"fl_off_start", {}, kBarPlain, off, on},
                       {"fl_on_start", {}, kBarLit, on, off},
                       {"fl_ok", {}, kBarLit, on, off}},
            .children = {text("mc_custom_text_off", kWords, {}),
                         text("mc_custom_text_on", kWordsLit, kFarAway),
                         {.name = "mc_yajirusi",
                          .x = side == 0 ? kWidth - 26 : 2,
                          .y = 3,
                          .slot = kPanelArrows,
                          .width = 22,
                          .height = 24}},
            .outside = outside};
}

// Screens show either the costume's name or the plate with its number.
MovieClip costumeBox(i32 left, const MovieShift &outside)
{
    constexpr u16 kWidth = 204, kHeight = 74;
    std::vector<MovieClip> children = {
        arrowClip("mc_yajirusi_left", "mc_yajirusi_icon_left", 2, 24, kCostumeArrow),
        arrowClip("mc_yajirusi_right", "mc_yajirusi_icon_right", kWidth - 26, 24, kCostumeArrow),
        {.name = "mc_color_name_text", .x = kWidth / 2 - 24, .y = 5}};
    // The eight plates lie on top of each other between the arrows, from 44 to 160, as
    // alternatives for a single place.
    for (i32 i = 1; i <= 8; i++) {
        const auto text = [](const char *name, i32 slot) {
            return MovieClip{.name = name, .x = 26, .y = 6, .slot = slot, .width = 64, .height = 32};
        };
        children.push_back({.name = numbered("mc_color_plate_%d", i),
                            .x = 44,
                            .y = 15,
                            .slot = kCostumePlain,
                            .width = 116,
                            .height = 44,
                            .labels = plateLabels(kCostumePlain, kCostumeLit),
                            .children = {text("mc_color_text_off", kNumbers)}});
    }
    return {.name = "mc_costume",
            .x = left,
            .y = 259,
            .slot = kCostumeBox,
            .width = kWidth,
            .height = kHeight,
            .children = children,
            .outside = outside};
}

// The same grid as for the owners: number 6 is cell 5 and lands at 64, 64. Words are cut to the 64
// x 32 of their cell first, so that none reaches into its neighbour.
Canvas drawNumbers(bool lit)
{
    constexpr std::u16string_view kNumber[] = {u"1", u"2", u"3", u"4", u"5", u"6", u"7", u"8"};
    Canvas sheet(128, 128);
    for (i32 i = 0; i < 8; i++)
        sheet.draw(i % 2 * 64, i / 2 * 32, drawPlateWord(kNumber[i], lit, 32).stretched(0, 0, 64, 32, 64, 32));
    return sheet;
}

} // namespace

// Four signs in two rows, left and right above up and down. writePanelPictures() cuts the upper
// left quarter out, so the left arrow has to stay first.
Canvas drawArrows()
{
    constexpr std::u16string_view kSigns[] = {u"◀", u"▶", u"▲", u"▼"};
    Canvas art = menuArt(64, 64);
    for (i32 i = 0; i < 4; i++)
        art.title(static_cast<float>(18 + i % 2 * 112), static_cast<float>(74 + i / 2 * 96), 70, kSigns[i],
                  {255, 255, 255}, {28, 60, 110}, 6);
    return finishArt(art);
}

// Returns five texture sets. Order matters within a set as well: empty records hold places, so
// that in the second set the white-edged frame stays record 1 and the band record 2.
std::vector<Bytes> writeReelPictures(const std::vector<std::u16string_view> &owners)
{
    constexpr Colour kGold = {255, 196, 64}, kWhite = {255, 255, 255}, kPale = {150, 176, 212}, kInk = {30, 52, 92};
    const Canvas band = drawPlate(256, 64, kPlatePlain);
    return {TextureSet().addPalette(drawFrame(kPale, kInk)).addPalette(drawFrame(kGold, {170, 80, 30})).write(),
            TextureSet().addEmpty().addPalette(drawFrame(kWhite, kGold)).addPalette(band).addEmpty().addEmpty().write(),
            TextureSet().addPalette(drawOpaque()).write(), TextureSet().addEmpty().write(),
            TextureSet().addPalette(drawOwners(owners)).addPalette(drawArrows()).write()};
}

// Lays out one side's reel. The mask reaches from 2 above the chips to 2 below them, and the roll
// distances depend on that height.
Bytes writeReelMovie(i32 side)
{
    constexpr i32 kTop = 366;
    const i32 left = side * kHalf + 9;
    std::vector<MovieClip> clips = {
        {.name = "mc_plate",
         .x = left - 5,
         .y = kTop - 6,
         .slot = kBand,
         .width = 248,
         .height = 52,
         .children = {{.name = "mc_plate_text", .x = 5, .y = -30, .slot = kOwner, .width = 64, .height = 32}},
         .outside = kBelow},
        {.name = "mc_chara_mask", .x = left - 2, .y = kTop - 2, .slot = kMask, .width = 242, .height = 44}};
    // Both rows are built here, but the second is named only as the outgoing row of the roll
    // labels.
    for (i32 i = 0; i < 2 * kChips; i++)
        clips.push_back(reelChip(i, left, kTop));
    clips.push_back(arrowClip("mc_yajirusi_up", "mc_yajirusi_icon_up", left + 184, kTop - 34, kArrows, kBelow));
    clips.push_back(arrowClip("mc_yajirusi_down", "mc_yajirusi_icon_down", left + 210, kTop - 34, kArrows, kBelow));

    const Names chips = numberedFrom("mc_chara_chip_%03d", 0, kChips);
    const Names old = numberedFrom("mc_chara_chip_%03d", kChips, kChips);
    const Names around = {"mc_plate", "mc_yajirusi_up", "mc_yajirusi_down"};
    const Names all = joined(chips, around);
    // One label for a turn of the reel: the new row starts 42 away while the old one leaves, and
    // plate and arrows stay. 42 is the chip's height of 40 plus the mask's margin of 2, so a chip
    // starts right at the mask's edge; a smaller distance would show part of it at once.
    const auto rolls = [&](const char *label, i32 from) {
        return MovieLabel{.name = label,
                          .signals = {{"trig", "0"}},
                          .in = chips,
                          .out = old,
                          .roll = {0, from},
                          .isPage = true,
                          .stay = around};
    };
    // Declares each slot with the size of its picture. The icons of all 14 chips need an entry, so
    // a change of kChips or of the slot sums in reelChip() has to be made here too.
    return writeMenuMovie({{kChipPlain, 64, 64}, {kChipChosen, 64, 64}, {kChipLit, 64, 64}, {kBand, 256, 64},
                           {kMask, 64, 64},      {kFirstIcon, 64, 64},  {kCost, 128, 128},  {kOwner, 128, 128},
                           {11, 64, 64},         {12, 64, 64},          {13, 64, 64},       {14, 64, 64},
                           {15, 64, 64},         {16, 64, 64},          {kArrows, 64, 64},  {18, 64, 64},
                           {19, 64, 64},         {20, 64, 64},          {21, 64, 64},       {22, 64, 64},
                           {23, 64, 64},         {24, 64, 64}},
                          clips,
                          {{.name = "", .in = all},
                           {.name = "fl_in", .in = all, .isPage = true},
                           {.name = "fl_out", .signals = {{"trig", "1"}}, .out = all, .isPage = true},
                           rolls("fl_reel_up", 42),
                           rolls("fl_reel_down", -42),
                           rolls("fl_form", 42)});
}

// Plain and lit versions are drawn at equal size, and the sizes agree with those that
// writePanelMovie() declares: 256 x 32 for bars, 128 x 64 for costume plates, 128 x 128 for
// numbers.
std::vector<Bytes> writePanelPictures()
{
    const std::vector<std::u16string_view> words = {u"No items", u"Item set 1", u"Item set 2", u"Item set 3"};
    const auto pair = [](const Canvas &first, const Canvas &second) {
        return TextureSet().addPalette(first).addPalette(second).write();
    };
    return {pair(drawWordStrip(words, 256, false), drawWordStrip(words, 256, true)),
            pair(drawPlate(256, 32, kPlatePlain), drawPlate(256, 32, kPlateLit)),
            pair(drawPlate(128, 64, kPlatePlain), drawPlate(128, 64, kPlateLit)),
            pair(drawNumbers(false), drawNumbers(true)),
            pair(drawPlate(256, 64, kPlatePlain), drawArrows().stretched(0, 0, 32, 32, 64, 64))};
}

Bytes writePanelMovie(i32 side)
{
    // Centres the panel in its half, as 256 - 204 leaves 26 on either side. Out of view it is
    // moved by a whole half towards its own edge: the left panel ends at 230 - 256 = -26, the
    // right one starts at 282 + 256 = 538.
    const i32 left = side * kHalf + 26;
    const MovieShift outside = {side == 0 ? -kHalf : kHalf, 0};
    std::vector<MovieClip> clips;
    for (i32 i = 1; i <= 4; i++)
        clips.push_back(panelPlate(i, left, side, outside));
    clips.push_back(costumeBox(left, outside));

    // The costume box comes and goes while the plates stay, so cancelling it returns to them. Only
    // fl_color_ok takes both out together, which is why it needs the joined list.
    const Names plates = numberedFrom("mc_custom_plate_%d", 1, 4), costume = {"mc_costume"};
    return writeMenuMovie({{kWordsLit, 256, 128},
                           {kCostumeArrow, 64, 64},
                           {kCostumePlain, 128, 64},
                           {kBarLit, 256, 32},
                           {kPanelArrows, 64, 64},
                           {kCostumeLit, 128, 64},
                           {kNumbers, 128, 128},
                           {kBarPlain, 256, 32},
                           {kNumbersLit, 128, 128},
                           {kWords, 256, 128},
                           {kCostumeBox, 256, 64}},
                          clips,
                          {{.name = "fl_custom_in", .in = plates, .isPage = true},
                           {.name = "fl_custom_cansel", .out = plates, .isPage = true},
                           {.name = "fl_color_in", .in = costume, .isPage = true, .stay = plates},
                           {.name = "fl_color_cansel", .out = costume, .isPage = true, .stay = plates},
                           {.name = "fl_color_ok", .out = joined(plates, costume), .isPage = true}});
}
