// The ladder: five rows of it with a guide beside them, and the fighters who hold its places.
#include "modes/ultimate/ladder/ladder.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

#include <algorithm>
#include <iterator>

namespace {

// Puts together the archive of the ladder: its animations, pictures, rules and fighters. The main
// movie stacks the rows and rolls them by one row height, while a second movie lets two fighters
// change places and a third shows their faces before the battle. The second movie takes its
// positions from the same constants as the first, so that its chips lie over those of the rows; a
// change to the layout here reaches both. Rules and fighters come in pairs of equal length, one
// for the places and one for the challengers. The object at the end registers the writer, which
// runs when all sample files are written.
constexpr i32 kLeft = 16, kTop = 62, kRow = 52; // the game puts its versus animation between two rows
constexpr i32 kChipLeft = 84, kChipTop = 2;
constexpr u16 kChip = 44;

// Clips and labels find each other by these names, so both take them from this one list. It is
// built at the first call and kept, which lets callers hold the reference.
const std::vector<std::string> &rowNames()
{
    static const std::vector<std::string> names = [] {
        std::vector<std::string> list;
        for (i32 row = 0; row < UbRankWork::kRows; row++)
            list.push_back("mc_ranking_plate0" + std::to_string(row));
        return list;
    }();
    return names;
}

Bytes writeMovie()
{
    enum Slot : i32 { kPlain = 0, kLit = 1, kDigits = 2, kArrows = 3, kGuide = 31 };
    // One slot for the chip of each row, so there must be at least UbRankWork::kRows of them. They
    // skip 14, so a slot can't be computed from its row.
    constexpr i32 kChips[] = {13, 15, 16, 17, 18};
    std::vector<MovieClip> clips;
    std::vector<MovieBitmap> bitmaps = {
        {kPlain, 512, 64}, {kLit, 512, 64}, {kDigits, 256, 256}, {kArrows, 64, 64}, {kGuide, 128, 128}};
    for (i32 row = 0; row < UbRankWork::kRows; row++) {
        const std::string number = std::to_string(row);
        std::vector<MovieClip> parts = digitClips({"mc_jyuni_suji%d", 0, 3, 78, 8, kDigits, 30, 30});
        const MovieClip chip = {.name = "mc_chip", .slot = kChips[row], .width = kChip, .height = kChip};
        // Number, chip and name are children of the plate, so their positions count from its
        // corner and they roll along with it. On the screen the first chip stands at 16 + 84 = 100
        // and 62 + 2 = 64.
        parts.push_back({.name = "mc_senreki_chara" + number, .x = kChipLeft, .y = kChipTop, .children = {chip}});
        parts.push_back({.name = "mc_charaname_kari", .x = kChipLeft + 60, .y = 14});
        clips.push_back({.name = rowNames()[static_cast<std::size_t>(row)],
                         .x = kLeft,
                         .y = kTop + kRow * row,
                         .slot = kPlain,
                         .width = 340,
                         .height = kRow - 4,
                         .labels = plateLabels(kPlain, kLit),
                         .children = parts});
        bitmaps.push_back({kChips[row], 64, 64});
    }
    const auto arrow = [](const std::string &way, i32 y) {
        const MovieClip icon = {.name = "mc_yajirusi_icon_" + way, .slot = kArrows, .width = 28, .height = 28};
        return MovieClip{.name = "mc_yajirusi_" + way, .x = 172, .y = y, .children = {icon}};
    };
    clips.push_back(arrow("up", kTop - 32));
    // With five rows this is 62 + 52 * 5 = 322, just below the last one.
    clips.push_back(arrow("down", kTop + kRow * UbRankWork::kRows));
    clips.push_back(guideClip(1, 370, 130, kGuide, kGuide + 1, kGuide + 2));
    return writeMenuMovie(
        bitmaps, clips,
        {{.name = "fl_ranking_up", .in = rowNames(), .roll = {0, kRow}},
         {.name = "fl_ranking_down", .signals = {{"trig", "1"}}, .in = rowNames(), .roll = {0, -kRow}},
         {.name = "fl_intrude_in", .signals = {{"trig", "0"}}},
         {.name = "fl_ranking_cancel"}});
}

// Two who meet: the upper one's place is what they fight for.
Bytes writeVersusMovie()
{
    // This movie counts from another origin than the ladder. Subtracting it turns the first chip's
    // 100 and 64 into -97 and -120, the same spot on the screen.
    constexpr i32 kOriginX = 197, kOriginY = 184;
    constexpr i32 kX = kLeft + kChipLeft - kOriginX, kY = kTop + kChipTop - kOriginY;
    enum Slot : i32 { kLower = 0, kUpper = 3, kSign = 4 };
    // Each stands at its place at first, and its label takes it to the other's.
    const auto chip = [](const std::string &name, i32 slot, i32 y, i32 way) {
        // The clip's own y is where it ends, and the outside offset takes it back to its start.
        // The upper chip ends at -120 + 52 = -68 and starts 52 higher, at -120; the lower one goes
        // from -68 to -120.
        return MovieClip{
            .name = name, .x = kX, .y = y + way, .slot = slot, .width = kChip, .height = kChip, .outside = {0, -way}};
    };
    const MovieClip sign = {.name = "mc_versus",
                            .x = kX + 180,
                            .y = kY + kRow / 2 - 10,
                            .slot = kSign,
                            .width = 64,
                            .height = 64,
                            .outside = {400, 0}};
    const std::vector<std::pair<std::string, std::string>> done = {{"trig", "0"}};
    return writeMenuMovie(
        {{kLower, 64, 64}, {kUpper, 64, 64}, {kSign, 64, 64}},
        {chip("mc_upper", kUpper, kY, kRow), chip("mc_lower", kLower, kY + kRow, -kRow), sign},
        {{.name = "fl_intrude_in", .signals = done},
         {.name = "fl_win_cpu", .signals = done},
         {.name = "fl_vs_action", .signals = done, .in = {"mc_versus"}},
         {.name = "fl_win_player", .signals = done, .in = {"mc_upper", "mc_lower"}, .out = {"mc_versus"}}});
}

// Both faces, until the battle begins.
Bytes writeStartMovie()
{
    enum Slot : i32 { kSign = 0, kFoe = 10, kPlayer = 11 };
    const auto face = [](const std::string &name, i32 x, i32 slot) {
        return MovieClip{.name = name, .x = x, .y = 20, .slot = slot, .width = 256, .height = 400};
    };
    return writeMenuMovie({{kSign, 64, 64}, {kFoe, 256, 512}, {kPlayer, 256, 512}},
                          {face("mc_player", 0, kPlayer),
                           face("mc_foe", 256, kFoe),
                           {.name = "mc_versus", .x = 224, .y = 190, .slot = kSign, .width = 64, .height = 64}});
}

Canvas drawSign(std::u16string_view sign, Colour colour)
{
    return drawMenuSigns({{sign, colour}}).stretched(0, 0, 64, 64, 64, 64);
}

// Used for the ladder's pictures as well as for the record that goes with the versus movie, so
// that the sign looks the same in both.
Canvas drawVersusSign()
{
    return drawSign(u"⚔", {214, 70, 60});
}

Bytes writePictures()
{
    return writeRecords(30, {{0, drawPlate(512, 64, kPlatePlain)},
                             {1, drawPlate(512, 64, kPlateLitDark)},
                             {18, drawMenuDigits().resized(256, 256)},
                             {17, drawArrows()},
                             {21, drawVersusSign()},
                             {26, drawSign(u"★", {236, 160, 40})}});
}

// Rules with a fighter each, the strongest first.
Bytes writeRules(i32 count)
{
    Bytes rows;
    for (i32 i = 0; i < count; i++)
        rows.put(UbRankRule{{0, 0, 0, kAny, kAny, 0}, i});
    return rows;
}

Bytes writeFoes(i32 count)
{
    constexpr i32 kStrongest = 9;
    const i32 fighters = static_cast<i32>(sampleFighters().size());
    Bytes rows;
    for (i32 i = 0; i < count; i++) {
        // Steps of five keep similar neighbours of the roster apart, and the remainder starts over
        // at its end. There must be at least one sample fighter to divide by.
        const i32 character = std::next(sampleFighters().begin(), i * 5 % fighters)->character;
        // Strength falls with the place, in whole numbers: of 99, the first gets 9 * 98 / 99 = 8
        // and the last 0. kStrongest itself is never reached.
        UbFoeRow row = {character, 0, kStrongest * (count - 1 - i) / count, UbFoeRow::kNoItem, {}};
        // The empty braces above leave zeros, which aren't the mark for no item.
        std::ranges::fill(row.items, UbFoeRow::kNoItem);
        rows.put(row);
    }
    return rows;
}

// The compiler takes count from the braces at the call. Nine values over a length of 28 make three
// full rounds and then the first value once more.
template <std::size_t count>
Bytes repeat(const i32 (&values)[count], std::size_t length)
{
    Bytes list;
    for (std::size_t i = 0; i < length; i++)
        list.put(values[i % count]);
    return list;
}

Bytes writeLadder()
{
    constexpr i32 kPlaces = 99, kChallengers = 37;
    // An entry is known by its position alone, so a new one in the middle would shift all that
    // follow.
    const std::vector<Bytes> entries = {
        writeMovie(),
        writeIconWords(),
        writePictures(),
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(1).write(),
        writeFighterChips(),
        writeIconWindow(),
        writeRules(kPlaces),
        writeRules(kChallengers),
        writeFoes(kPlaces),
        writeFoes(kChallengers),
        repeat({1, 2, 4, 5, 6, 16, 25, 27, 29}, 28),
        repeat({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 11),
        writeFighterNames(),
        writeVersusMovie(),
        writeStartMovie(),
        writeRecords(11, {{0, drawVersusSign()}}),
        writeLipTable(84),
    };
    return pack(writeArchive(entries));
}

const SampleFile ladder(476, writeLadder);

} // namespace
