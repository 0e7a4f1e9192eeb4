// The replays on the memory card: who fought, five against five.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/texture.h"

namespace {

// Records of the pictures, which are also the animation's slots. The chips' follow.
enum Slot : i32 {
    // Numbers 0 to 8 are written as records by writeReplayMenu, so this order holds for the
    // pictures and the movie at once.
    kEmptyBase = 0, // the next one lies under a fighter
    kArrows = 2,
    kDigits = 3,
    kPlain = 4,
    kWords = 5,
    kHeading = 6,
    kLit = 7,
    kNoData = 8,
    // The first of ten slots, 9 to 18, one for each fighter. A new picture before it would have to
    // move it on.
    kChips = 9,
};

// Lays out one replay: ten fighters, its number between the arrows' height, and the plate to watch
// it. The clip for an empty card is there from the start and waits outside.
Bytes writeMovie()
{
    constexpr MovieShift kHidden = {1000, 0};
    std::vector<MovieClip> clips = {
        {.name = "mc_heading", .x = 24, .y = 14, .slot = kHeading, .width = 512, .height = 64}};
    std::vector<MovieBitmap> bitmaps = {{kEmptyBase, 64, 64}, {kArrows, 64, 64}, {kDigits, kDigitSheet, kDigitSheet},
                                        {kPlain, 512, 64},    {kWords, 256, 64}, {kHeading, 512, 64},
                                        {kLit, 512, 64},      {kNoData, 256, 64}};
    // Five fighters in a row, the second team 100 pixels below the first. Number 7 stands in
    // column 2 of the second row, at x 218 and y 218.
    for (i32 i = 0; i < 10; i++) {
        const i32 x = 46 + i % 5 * 86, y = 118 + i / 5 * 100;
        clips.push_back({.name = "mc_chara_base_" + std::to_string(i),
                         .x = x,
                         .y = y,
                         .slot = kEmptyBase,
                         .width = 76,
                         .height = 88});
        // Centred on its base: 64 by 74 within 76 by 88 leaves 6 pixels at the sides and 7 above
        // and below. It follows the base in the list so that it lies over it.
        clips.push_back({.name = "mc_chara_" + std::to_string(i),
                         .x = x + 6,
                         .y = y + 7,
                         .slot = kChips + i,
                         .width = 64,
                         .height = 74});
        bitmaps.push_back({kChips + i, 64, 64});
    }
    for (MovieClip &digit : digitClips({"mc_list_num_%d", 0, 2, 270, 66, kDigits, 32, 36}))
        clips.push_back(digit);
    // Both arrows use the same slot and size, and just the direction in their names and their
    // height on the screen differ. The lambda appends to clips, so it must run before the movie is
    // written.
    const auto arrow = [&clips](const std::string &direction, i32 y) {
        clips.push_back(
            {.name = "mc_yajirusi_" + direction,
             .x = 300,
             .y = y,
             .children = {{.name = "mc_yajirusi_icon_" + direction, .slot = kArrows, .width = 24, .height = 20}}});
    };
    arrow("up", 62);
    arrow("down", 86);
    const std::vector<std::string> sign = {"mc_sign"};
    // Has labels of its own, which move the sign inside it while the outer clip stays where it is.
    // The sign starts outside, so nothing is seen until one of the two labels that bring it in is
    // played.
    clips.push_back({.name = "mc_no_data",
                     .x = 128,
                     .y = 176,
                     .labels = {{.name = "fl_no_data_in", .in = sign},
                                {.name = "fl_no_data_out", .out = sign},
                                {.name = "fl_no_data_out_in", .in = sign}},
                     .children = {{.name = sign[0], .slot = kNoData, .width = 256, .height = 64, .outside = kHidden}}});
    // The word's picture is 256 wide and the plate 220, so -18 centres one on the other.
    clips.push_back(
        rowClip("mc_menu_play_plate", 146, 340, {kPlain, kLit, 220, 42}, {"mc_menu_text1_off", kWords, 256, -18}));
    // The movie's own labels move no clips. They are there to be found by name.
    return writeMenuMovie(bitmaps, clips, {{"fl_next_file"}, {"fl_list_out"}});
}

// A pale square with a coloured one 3 pixels further in, which leaves a thin edge.
Canvas drawBase(Colour colour)
{
    Canvas art(64, 64);
    return art.box(0, 0, 64, 64, 8, {220, 236, 250, 235}, {220, 236, 250, 235}).box(3, 3, 61, 61, 6, colour, colour);
}

Canvas drawNoData()
{
    Canvas art = drawWindow(256, 64);
    // The word is centred at 128, the middle of the window. Its strip is 32 high and starts at 16,
    // so 16 pixels remain above and below it.
    return art.draw(0, 16, drawPlateWord(u"No Replay", false, 128).stretched(0, 0, 256, 32, 256, 32));
}

} // namespace

// Writes the pictures under the same numbers that the movie uses as slots. The two bases differ in
// colour alone, dark blue for an empty place and orange for a fighter.
Bytes writeReplayMenu()
{
    const Bytes pictures = writeRecords(9, {{kEmptyBase, drawBase({40, 58, 90, 225})},
                                            {kEmptyBase + 1, drawBase({200, 120, 50, 240})},
                                            {kArrows, drawArrows()},
                                            {kDigits, drawMenuDigits()},
                                            {kPlain, drawPlate(512, 64, kPlatePlain)},
                                            {kWords, drawWordStrip({u"Watch", u"Save Here"}, 256, false, true)},
                                            {kHeading, drawWordStrip({u"Replays"}, 512, false)},
                                            {kLit, drawPlate(512, 64, kPlateLit)},
                                            {kNoData, drawNoData()}});
    // The fighters' chips are an entry apart from the other pictures, though the movie counts
    // their slots on from them.
    return pack(writeArchive({TextureSet().addScreen(drawMenuBackground()).write(), writeFighterChips(165),
                              writeMovie(), pictures, writeDialogArchive(cardMessages())}));
}
