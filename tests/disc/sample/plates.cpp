/*
 * Builds the menu movie of a select screen and paints the pictures it shows. writePlateMovie
 * gathers the clips for plates, page number, guide and detail panel, and hands them to
 * writeMenuMovie with the bitmap sizes and the labels. drawPlatePictures makes the artwork in a
 * separate call. The two halves meet in the Bitmap numbers: clips name them as slots, listBitmaps
 * gives their sizes, and the caller's `records` leads from each of them to a picture. A new size
 * on one side therefore needs the same change on the other.
 */
#include "tests/disc/sample/plates.h"

#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/select_art.h"

#include <algorithm>

namespace {

// The order is also that of `records` in drawPlatePictures, so another bitmap here needs a larger
// kPlateBitmaps and one more value from each caller.
enum Bitmap : i32 { kPlain, kLit, kDigits, kLargeRanks, kArrows, kResults, kUnits, kPanel, kRanks };

void add(std::vector<MovieClip> *clips, const std::vector<MovieClip> &more)
{
    clips->insert(clips->end(), more.begin(), more.end());
}

MovieClip plateClip(i32 number, bool numbered)
{
    // Plates count from 1: the fifth starts at 50 + 40 * 4 = 210 and ends at 248, just above the
    // detail panel at 251.
    constexpr i32 kLeft = 16, kTop = 50, kRow = 40;
    std::vector<MovieClip> children = {
        {.name = "mc_window_text1_0", .x = numbered ? 70 : 18, .y = 6},
        {.name = "mc_rankmoji", .x = 436, .y = 3, .slot = kRanks, .width = 32, .height = 32},
    };
    if (numbered)
        add(&children, digitClips({"mc_window_text_off%d", 0, 3, 62, 6, kDigits}));
    return {.name = "mc_window_plate0" + std::to_string(number),
            .x = kLeft,
            .y = kTop + kRow * (number - 1),
            .slot = kPlain,
            .width = 480,
            .height = 38,
            .labels = plateLabels(kPlain, kLit),
            .children = children};
}

MovieClip wordClip(const std::string &name, i32 x, i32 y, i32 slot)
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = 256, .height = 32};
}

void addFoes(std::vector<MovieClip> *parts, const std::vector<i32> &foes)
{
    constexpr i32 kLeft = 18, kTop = 62, kWidth = 320;
    // Counting at least one foe avoids a division by zero for an empty list. Up to five foes stand
    // 62 apart at full size; eight get 320 / 8 = 40 and shrink to 37, which keeps a gap of 3 and
    // the whole row within kWidth.
    const i32 count = static_cast<i32>(foes.size()), step = std::min(62, kWidth / std::max(count, 1));
    const u16 size = static_cast<u16>(std::min(48, step - 3));
    for (i32 i = 0; i < count; i++)
        parts->push_back({.name = "mc_foe" + std::to_string(i),
                          .x = kLeft + step * i,
                          .y = kTop,
                          .slot = foes[static_cast<std::size_t>(i)],
                          .width = size,
                          .height = size});
}

// What awaits the player, and how well he did there.
MovieClip detailClip(const PlateScreen &screen)
{
    std::vector<MovieClip> parts = {
        {.name = "mc_missionkari01", .x = 18, .y = 10},
        {.name = "mc_missionkari02", .x = 18, .y = 36},
        {.name = "mc_mission_plate01", .x = 12, .y = 112, .children = {wordClip(screen.bestWord, 0, 0, kResults)}},
        wordClip("mc_time_text02", 12, 138, kUnits),
        {.name = "mc_rank", .x = 276, .y = 108, .slot = kLargeRanks, .width = 64, .height = 64},
    };
    addFoes(&parts, screen.foes);
    // Without foes to show, their area holds a word and three digits for a count instead.
    if (screen.foes.empty()) {
        parts.push_back(wordClip("mc_gekiha_text01", 12, 74, kUnits));
        add(&parts, digitClips({"mc_gekiha_suji%02d", 0, 3, 258, 76, kDigits}));
    }
    add(&parts, digitClips({"mc_score_suji%02d", 0, 9, 264, 114, kDigits}));
    // Three pairs of digits from right to left: 0 and 1 at x 258, 2 and 3 at 210, 4 and 5 at 162.
    for (i32 unit = 0; unit < 3; unit++)
        add(&parts, digitClips({"mc_time_suji%02d", 2 * unit, 2, 258 - 48 * unit, 140, kDigits}));
    return {.name = "mc_detail",
            .x = 8,
            .y = 251,
            .slot = kPanel,
            .width = 356,
            .height = 186,
            .children = parts,
            .outside = {-420, 0}};
}

void addPageNumber(std::vector<MovieClip> *clips, i32 art)
{
    constexpr i32 kTop = 256;
    const auto picture = [](const char *name, i32 x, i32 slot) {
        return MovieClip{.name = name, .x = x, .y = kTop, .slot = slot, .width = 28, .height = 28};
    };
    clips->push_back(picture("mc_yajirusi_l", 18, art));
    clips->push_back(picture("mc_stroke", 84, art + 1));
    clips->push_back(picture("mc_yajirusi_r", 154, kArrows));
    add(clips, digitClips({"mc_pt_suji%02d", 2, 2, 86, kTop, kDigits}));
    add(clips, digitClips({"mc_pt_suji%02d", 0, 2, 148, kTop, kDigits}));
}

std::vector<MovieLabel> listLabels(const PlateScreen &screen)
{
    std::vector<MovieLabel> labels = {{screen.cancel}};
    // With firstNumber 1 and two plates the labels end in 1 and 2, each number with one label that
    // brings the panel in and one that takes it out. They all move the same mc_detail clip.
    for (i32 plate = 0; plate < screen.plates; plate++) {
        const std::string label = screen.label + std::to_string(plate + screen.firstNumber);
        labels.push_back({.name = label + "_in", .in = {"mc_detail"}});
        labels.push_back({.name = label + "_cansel", .out = {"mc_detail"}});
    }
    return labels;
}

std::vector<MovieBitmap> listBitmaps(const PlateScreen &screen)
{
    std::vector<MovieBitmap> bitmaps = {
        {kPlain, 512, 64},
        {kLit, 512, 64},
        {kDigits, kDigitSheet, kDigitSheet},
        {kLargeRanks, 512, 64},
        {kArrows, 64, 64},
        {kResults, 256, 64},
        {kUnits, 256, 128},
        {kPanel, 512, 256},
        {kRanks, 256, 64},
        {screen.face, kFaceWidth, kFaceHeight},
    };
    for (const i32 foe : screen.foes)
        bitmaps.push_back({foe, 64, 64});
    if (screen.pageArt >= 0)
        bitmaps.insert(bitmaps.end(), {{screen.pageArt, 64, 64}, {screen.pageArt + 1, 64, 64}});
    return bitmaps;
}

} // namespace

Bytes writePlateMovie(const PlateScreen &screen)
{
    constexpr i32 kMostPlates = 5;
    std::vector<MovieClip> clips;
    // All five clips are made however few `plates` the screen has; that number only decides how
    // many labels there are.
    for (i32 plate = 1; plate <= kMostPlates; plate++)
        clips.push_back(plateClip(plate, screen.pageArt >= 0));
    if (screen.pageArt >= 0)
        addPageNumber(&clips, screen.pageArt);
    clips.push_back(guideClip(1, 376, 290, screen.face, screen.face + 1, screen.face + 2));
    clips.push_back(detailClip(screen));
    return writeMenuMovie(listBitmaps(screen), clips, listLabels(screen));
}

std::vector<Canvas> drawPlatePictures(std::size_t count, const std::size_t (&records)[kPlateBitmaps])
{
    // Each value in `records` must be below `count`, as it is used as an index without a check.
    // Pictures that no record names stay blank, and where two records are equal the later drawing
    // replaces the earlier.
    std::vector<Canvas> pictures(count, Canvas(64, 64));
    const auto set = [&](Bitmap bitmap, const Canvas &picture) { pictures[records[bitmap]] = picture; };
    set(kPlain, drawPlate(512, 64, kPlatePlain));
    set(kLit, drawPlate(512, 64, kPlateLitDark));
    set(kDigits, drawMenuDigits());
    set(kLargeRanks, drawRanks(64));
    set(kArrows, drawArrows());
    set(kResults, drawWordStrip({u"", u"Score"}, 256, false));
    set(kUnits, drawWordStrip({u"", u"Time", u"", u"Beaten"}, 256, false));
    set(kPanel, drawDetailPanel());
    set(kRanks, drawRanks(32));
    return pictures;
}

Canvas drawRanks(i32 size)
{
    constexpr std::u16string_view kLetters[] = {u"", u"C", u"B", u"A", u"S"};
    constexpr Colour kColours[] = {{}, {236, 240, 250}, {140, 236, 120}, {255, 160, 70}, {255, 232, 70}};
    const u32 cell = static_cast<u32>(size);
    // Eight cells wide but always 64 high: size 64 gives 512 x 64 and size 32 gives 256 x 64, the
    // sizes that listBitmaps has for kLargeRanks and kRanks.
    Canvas sheet(cell * 8, 64);
    for (i32 rank = 1; rank < 5; rank++) {
        Canvas art = menuArt(cell, cell);
        const float height = static_cast<float>(size) * 2.6f;
        // The letters differ in width, so each is measured and centred in its own cell.
        const float left = (static_cast<float>(art.width()) - Canvas::textWidth(height, kLetters[rank], true)) / 2;
        art.title(left, height * 0.94f, height, kLetters[rank], kColours[rank], {40, 30, 70}, 8);
        sheet.draw(rank * size, 0, finishArt(art));
    }
    return sheet;
}

Canvas drawDetailPanel()
{
    Canvas art = menuArt(512, 256);
    // The edges come from the canvas itself, as menuArt need not work at the scale of the finished
    // picture.
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(4, 4, right - 4, bottom - 4, 50, {214, 230, 246, 240}, {214, 230, 246, 240});
    art.box(16, 16, right - 16, bottom - 16, 40, {32, 56, 104, 245}, {20, 36, 72, 245});
    return finishArt(art);
}
