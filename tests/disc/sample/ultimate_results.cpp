// The results of the ultimate modes: points line by line, the rank, and what it all is worth.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/plates.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

namespace {

// Bitmaps of the animation for missions, ladder and courses. That for survival leaves out two of them.
enum Slot : i32 {
    // The number behind a slot is the record that writePictures fills for it. Change one and the
    // other has to follow.
    kPlate = 0,     // record 0 of the pictures
    kPanel = 1,     // 3
    kDigits = 2,    // 28
    kLines = 3,     // 27
    kLitPlate = 4,  // 31
    kNotWon = 5,    // 32
    kRanks = 6,     // 36
    kUnits = 7,     // 38
    kNewRecord = 8, // 37
    // Slots from here on move down by two in the movie for survival, which has no 9 and 10. See
    // slot().
    kFirstAfterGap = 11,
    kArrows = 11, // 33
    kWon = 14,    // 35
    kHealth = 15, // 34, as the next a word that the game doesn't choose
    kPoints = 16, // 25
    kGot = 17,    // 19
    kGuide = 39,
};

// Plates are kRow - 2 = 32 high, which leaves two pixels between neighbours.
constexpr i32 kLeft = 14, kWidth = 334, kRow = 34;
// Shifts from a clip's place to where it waits unseen. A plate ends at 14 + 334 = 348, and 520 to
// the left of that is -172, so no part of it is left in view.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {400, 0}, kBelow = {0, 400};

using Clips = std::vector<MovieClip>;

// The list added must not be the one added to, since insert doesn't take iterators into its own
// vector.
void add(Clips *clips, const Clips &more)
{
    clips->insert(clips->end(), more.begin(), more.end());
}

// The first list is taken by value, so the caller's own stays as it was and can be used for
// further labels.
std::vector<std::string> joined(std::vector<std::string> names, const std::vector<std::string> &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// The constructor collects the clips that all results share, and write() adds bitmaps and labels
// around them. Clips and bitmaps both get their numbers through slot(), so one class serves the
// movie with the gap and the one for survival without it.
class ResultMovie {
public:
    explicit ResultMovie(bool survival) : survival_(survival)
    {
        clips_.push_back(guideClip(1, 368, 40, slot(kGuide), slot(kGuide) + 1, slot(kGuide) + 2));
        clips_.push_back(plate("mc_window_plate01", 10, {{.name = "mc_window_text1_0", .x = 14, .y = 6}}));
        clips_.back().width = 306; // beside the legend of the buttons
        addLines();
        addBonuses();
        addSum();
        addRank();
        addWords();
        addConversion();
        addReward();
    }

    // Works on a copy of the clips, so the extra parts of one call don't stay in the object. Those
    // parts are appended as they come, without slot(), so their numbers have to fit the movie
    // already.
    Bytes write(const SimResultParts &own = {}) const
    {
        const std::pair<std::string, std::string> kNext = {"trig", "2"}, kPart = {"trig", "3"},
                                                  kSpecial = {"trig", "1"};
        const std::vector<std::string> rank = {"mc_rankmoji_anime", "mc_newrecord_text"};
        // The count has to be the same as in addLines(), or labels would name plates that don't
        // exist or leave one out.
        std::vector<std::string> lines = numberedNames("mc_point_plate0", survival_ ? 4 : 3);
        lines.insert(lines.end(),
                     {"mc_sum", "mc_win_text", "mc_lose_text", "mc_yajirusi_icon_up", "mc_yajirusi_icon_down"});
        // The names are put together in growing groups, as the labels below say for each page what
        // comes in and what stays.
        const std::vector<std::string> bonuses = numberedNames("mc_bonus_plate0", 3), ranked = joined(lines, rank);
        std::vector<MovieBitmap> bitmaps = {
            {slot(kPlate), 512, 64},  {slot(kPanel), 512, 256},   {slot(kDigits), kDigitSheet, kDigitSheet},
            {slot(kLines), 256, 128}, {slot(kLitPlate), 512, 64}, {slot(kNotWon), 512, 256},
            {slot(kRanks), 512, 64},  {slot(kUnits), 256, 128},   {slot(kNewRecord), 256, 128},
            {slot(kArrows), 64, 64},  {slot(kWon), 512, 64},      {slot(kHealth), 256, 32},
            {slot(kPoints), 256, 32}, {slot(kGot), 256, 32},      {slot(kGuide), 128, 128}};
        // Pages that look alike differ in what stays. fl_rank_in keeps the lines and the bonuses,
        // while fl_hyouka_rank_in keeps only the lines, for a result without bonuses. The same
        // holds for fl_zpoint_trig and fl_hyoukakarazpoint_trig.
        std::vector<MovieLabel> labels = {
            {.name = "fl_hyouka_menu_in", .signals = {kNext}, .in = lines},
            {.name = "fl_battlebonus_in",
             .signals = {kNext},
             .in = bonuses,
             .isPage = true,
             .stay = lines,
             .signalsFirst = true},
            {.name = "fl_battlebonus_out_in",
             .signals = {kNext},
             .in = bonuses,
             .isPage = true,
             .stay = lines,
             .signalsFirst = true},
            {.name = "fl_rank_in", .in = rank, .isPage = true, .stay = joined(lines, bonuses)},
            {.name = "fl_hyouka_rank_in", .in = rank, .isPage = true, .stay = lines},
            {.name = "fl_battle_cansel_in",
             .signals = {kNext},
             .in = bonuses,
             .isPage = true,
             .stay = ranked,
             .signalsFirst = true},
            {.name = "fl_battlebonus_cancel", .out = bonuses, .isPage = true, .stay = ranked},
            {.name = "fl_zpoint_trig", .signals = {kPart}, .isPage = true, .stay = joined(ranked, bonuses)},
            {.name = "fl_hyoukakarazpoint_trig", .signals = {kPart}, .isPage = true, .stay = ranked},
            {.name = "fl_zpoint_in", .in = {"mc_conversion"}},
            {.name = "fl_zpoint_out", .signals = {kPart, kSpecial}, .out = {"mc_conversion"}},
            {.name = "fl_itemget_in", .in = {"mc_reward"}},
            {.name = "fl_itemget_out", .out = {"mc_reward"}}};
        Clips clips = clips_;
        add(&clips, own.clips);
        bitmaps.insert(bitmaps.end(), own.bitmaps.begin(), own.bitmaps.end());
        labels.insert(labels.end(), own.labels.begin(), own.labels.end());
        return writeMenuMovie(bitmaps, clips, labels, {{"trig", "3"}, {"trig", "0"}, {"pad", "true"}});
    }

private:
    // For survival kNewRecord stays 8, while kArrows goes from 11 to 9 and kGuide from 39 to 37.
    // The shift must be applied just once to a number: kPoints gives 14, but a second pass would
    // make it 12.
    i32 slot(i32 slot) const { return survival_ && slot >= kFirstAfterGap ? slot - 2 : slot; }

    MovieClip plate(const std::string &name, i32 y, const Clips &children, const MovieShift &outside = {}) const
    {
        return {.name = name,
                .x = kLeft,
                .y = y,
                .slot = slot(kPlate),
                .width = kWidth,
                .height = kRow - 2,
                .children = children,
                .outside = outside};
    }

    // From a strip; the game chooses its row.
    MovieClip word(const std::string &name, i32 x, i32 y, i32 bitmap) const
    {
        // Takes the plain Slot value and shifts it itself, so callers must not pass the result of
        // slot().
        return {.name = name, .x = x, .y = y, .slot = slot(bitmap), .width = 256, .height = 32};
    }

    Clips digits(const char *names, i32 count, i32 right, i32 y, i32 first = 0) const
    {
        // The names are a pattern for the clip numbers, which begin at first. That lets several
        // groups share one pattern.
        return digitClips({names, first, count, right, y, slot(kDigits)});
    }

    void addLines()
    {
        constexpr i32 kTop = 50;
        // Survival has a fourth line. It starts at 50 + 3 * 34 = 152 and ends at 184, just above
        // the bonuses at 190.
        for (i32 i = 0; i < (survival_ ? 4 : 3); i++) {
            // The first line has a picture of its own, the others share the strip. This is why the
            // strip's first row is empty in writePictures().
            Clips parts = {word("mc_bonus_text", 8, 0, i ? kLines : kHealth)};
            add(&parts, digits("mc_percent_suji%02d", 5, 222, 3));
            add(&parts, digits("mc_pt_suji%02d", 6, 326, 3));
            clips_.push_back(plate("mc_point_plate0" + std::to_string(i + 1), kTop + kRow * i, parts, kLeftOut));
        }
    }

    void addBonuses()
    {
        constexpr i32 kTop = 190;
        for (i32 i = 0; i < 3; i++) {
            Clips parts = {{.name = "mc_bonus_karisize", .x = 12, .y = 4}};
            add(&parts, digits("mc_point_suji%02d", 5, 326, 3));
            clips_.push_back(plate("mc_bonus_plate0" + std::to_string(i + 1), kTop + kRow * i, parts, kLeftOut));
        }
        const auto arrow = [this](const std::string &name, i32 y) {
            return MovieClip{
                .name = name, .x = 352, .y = y, .slot = slot(kArrows), .width = 28, .height = 28, .outside = kRightOut};
        };
        clips_.push_back(arrow("mc_yajirusi_icon_up", kTop));
        // The arrows stand level with the first and the third plate, at 190 and 258.
        clips_.push_back(arrow("mc_yajirusi_icon_down", kTop + 2 * kRow));
    }

    void addSum()
    {
        constexpr i32 kTop = 300;
        Clips parts = {word("mc_sum_text", 10, 6, kPoints), word("mc_time_text02", 10, 40, kUnits)};
        add(&parts, digits("mc_score_suji%02d", 9, 326, 8));
        // Three pairs of digits from right to left: numbers 0 and 1 end at 326, 2 and 3 at 280, 4
        // and 5 at 234.
        for (i32 unit = 0; unit < 3; unit++)
            add(&parts, digits("mc_time_suji%02d", 2, 326 - 46 * unit, 42, 2 * unit));
        clips_.push_back({.name = "mc_sum",
                          .x = kLeft,
                          .y = kTop,
                          .slot = slot(kPanel),
                          .width = kWidth,
                          .height = 80,
                          .children = parts,
                          .outside = kLeftOut});
    }

    void addRank()
    {
        clips_.push_back({.name = "mc_rankmoji_anime",
                          .x = 404,
                          .y = 200,
                          .slot = slot(kRanks),
                          .width = 64,
                          .height = 64,
                          .outside = kRightOut});
        clips_.push_back({.name = "mc_newrecord_text",
                          .x = 352,
                          .y = 288,
                          .slot = slot(kNewRecord),
                          .width = 256,
                          .height = 64,
                          .outside = kRightOut});
    }

    // Won or not: stands there until the points come in.
    void addWords()
    {
        // Within this method the name add means this lambda, not the function that joins clips.
        const auto add = [this](const std::string &name, const std::string &word, i32 bitmap) {
            // The picture waits 700 above its place until fl_start of its parent brings it in.
            const MovieClip picture = {
                .name = word, .slot = slot(bitmap), .width = 512, .height = 64, .outside = {0, -700}};
            // Here in and out are turned round: out is -600 + 600 = 0, in view, and in is -600,
            // out of view. So the word leaves with the same label that brings in the lines, as it
            // is in their list.
            clips_.push_back({.name = name,
                              .x = -600,
                              .y = 190,
                              .labels = {{.name = "fl_start", .in = {word}}},
                              .children = {picture},
                              .outside = {600, 0}});
        };
        add("mc_win_text", "mc_win_text01", kWon);
        add("mc_lose_text", "mc_win_text02", kNotWon);
    }

    MovieClip window(const std::string &name, const Clips &parts) const
    {
        return {.name = name,
                .x = 40,
                .y = 150,
                .slot = slot(kPanel),
                .width = 432,
                .height = 128,
                .children = parts,
                .outside = kBelow};
    }

    void addConversion()
    {
        Clips parts;
        for (i32 i = 0; i < 2; i++) {
            // The plates lie at 18 and 66. The digits further down are at 25 and 73, seven below
            // each, and have to move along with them.
            const i32 y = 18 + 48 * i;
            parts.push_back({.name = "mc_pt_convert_plate" + std::to_string(i),
                             .x = 20,
                             .y = y,
                             .slot = slot(kPlate),
                             .width = 392,
                             .height = 40,
                             .labels = plateLabels(slot(kPlate), slot(kLitPlate))});
            parts.push_back(i ? word("mc_time_text03", 32, y + 4, kUnits) : word("mc_sum_text", 32, y + 4, kPoints));
        }
        add(&parts, digits("mc_henkan_suji%02d", 6, 400, 25));
        add(&parts, digits("mc_zpoint_suji%02d", 9, 400, 73));
        clips_.push_back(window("mc_conversion", parts));
    }

    void addReward()
    {
        MovieClip item = plate("mc_item_plate00", 74, {{.name = "mc_item_text_kari", .x = 14, .y = -6}});
        // plate() places at kLeft, which is meant for the screen. Inside the window, (432 - 334) /
        // 2 = 49 puts the plate in the middle.
        item.x = 49;
        clips_.push_back(window("mc_reward", {{.name = "mc_text_kari0", .x = 216, .y = 16},
                                              {.name = "mc_text_kari1", .x = 216, .y = 48},
                                              word("mc_item_get_text", 50, 42, kGot),
                                              item}));
    }

    bool survival_;
    Clips clips_;
};

Canvas drawBigWord(std::u16string_view word, Colour colour)
{
    constexpr float kSize = 150;
    Canvas art = menuArt(512, 64);
    // Measured against the width of the art itself rather than 512, so the word is centred at
    // whatever size menuArt draws.
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, word, true)) / 2;
    art.title(left, 150, kSize, word, colour, {40, 30, 70}, 10);
    return finishArt(art);
}

// In the second row, where the game looks for it.
Canvas drawNotWon()
{
    Canvas sheet(512, 256);
    sheet.draw(0, 64, drawBigWord(u"Not this time", {170, 200, 240}));
    return sheet;
}

Canvas drawWord(std::u16string_view word)
{
    // Source and target have the same size, so this cuts out the upper left part and doesn't scale
    // it.
    return drawPlateWord(word, false).stretched(0, 0, 256, 32, 256, 32);
}

Bytes writePictures()
{
    // Rows are chosen by number, so empty names keep the places of those that follow.
    const std::vector<std::u16string_view> kLineNames = {u"", u"Combo", u"Damage", u"Beaten"};
    std::map<i32, Canvas> pictures = {{0, drawPlate(512, 64, kPlatePlain)},
                                      {3, drawDetailPanel()},
                                      {28, drawMenuDigits()},
                                      {27, drawWordStrip(kLineNames, 256, false)},
                                      {31, drawPlate(512, 64, kPlateLit)},
                                      {32, drawNotWon()},
                                      {36, drawRanks(64)},
                                      {38, drawWordStrip({u"", u"Time", u"Money"}, 256, false)},
                                      {37, drawWordStrip({u"", u"", u"New record!"}, 256, true)},
                                      {33, drawArrows()},
                                      {34, drawWord(u"Health")},
                                      {25, drawWord(u"Points")},
                                      {19, drawWord(u"You have got")},
                                      {35, drawBigWord(u"You win!", {255, 220, 90})}};
    // merge() doesn't replace what is there: if both maps have a number, the picture from above
    // stays and the other is dropped.
    pictures.merge(drawSimResult());
    // Only numbers below 48 are written, which also binds the pictures that were merged in.
    return writeRecords(48, pictures);
}

// Points by what was measured: health, hits, damage, beaten foes, bonus.
Bytes writePoints()
{
    // One row for each value from 0 to 100, with six numbers of four bytes. Row 100 is 800, 1000,
    // 1000, 6000, 30 and 0. The fifth number is the same in every row.
    constexpr u32 kRows = 101;
    Bytes rows;
    for (u32 row = 0; row < kRows; row++)
        rows.u32s({8 * row, 10 * row, 10 * row, 60 * row, 30, 0});
    return rows;
}

} // namespace

Bytes writeResultMember()
{
    const Bytes background = TextureSet().addScreen(drawMenuBackground()).write();
    // Three movies share one set of pictures: the usual one, the one for survival, and the usual
    // one with the parts of the sim. That is why writePictures() has to hold the records for all
    // of them.
    const std::vector<Bytes> entries = {
        ResultMovie(false).write(),
        ResultMovie(true).write(),
        ResultMovie(false).write(describeSimResult()),
        writePictures(),
        background,
        background,
        drawGuide(3).write(),
        writeIconWords(5),
        writeIconWindow(),
        {},
        writeLipTable(84),
        writeUltimateTexts(),
        writePoints(),
        writeItemNames(),
    };
    return pack(writeArchive(entries));
}
