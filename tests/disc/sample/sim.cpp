// The archive of the Sim's board: its rules, and the pictures and animations from the files beside this one.
#include "tests/disc/sample/sim.h"

#include "modes/sim/battle.h"
#include "modes/sim/stats.h"
#include "modes/ultimate/foes.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <iterator>

namespace {

// The battles and the rivals both have this many rows, and row i of the one goes with row i of the
// other.
constexpr i32 kBattles = 7;

Bytes writeBattles()
{
    // Each of these numbers also has a name in the selection screen's list of stages. With fewer
    // numbers than battles the rest would be stage 0.
    constexpr i32 kStages[kBattles] = {1, 2, 5, 16, 4, 29, 6};
    Bytes rows;
    for (i32 i = 0; i < kBattles; i++)
        rows.put(SimBattleRow{{0, 0, 0, kStages[i], kAny, 0}, i});
    return rows;
}

// Anybody of the pool, but for the last one.
Bytes writeRivals()
{
    constexpr i32 kLast = 147;
    Bytes rows;
    // The rows are numbered from 1 here, but from 0 in writeBattles. The empty braces leave the
    // items at 0, so they are overwritten with the value for no item before the row is put.
    for (i32 i = 0; i < kBattles; i++) {
        UbFoeRow rival = {i < kBattles - 1 ? kAny : kLast, 0, i + 1, UbFoeRow::kNoItem, {}};
        std::ranges::fill(rival.items, UbFoeRow::kNoItem);
        rows.put(rival);
    }
    return rows;
}

Bytes writePools()
{
    // Three rows of equal length: eight, five and five numbers, filled up with 999. The filling
    // has to be written out, because values left off would become 0, and 0 is itself a member of
    // the first pool.
    constexpr i32 kPools[3][16] = {
        {0, 5, 10, 23, 25, 30, 32, 37, 999, 999, 999, 999, 999, 999, 999, 999},
        {39, 42, 50, 73, 91, 999, 999, 999, 999, 999, 999, 999, 999, 999, 999, 999},
        {92, 96, 108, 111, 114, 999, 999, 999, 999, 999, 999, 999, 999, 999, 999, 999},
    };
    return Bytes().put(kPools);
}

// Each outing is as likely as the others, but for those that have nothing to give.
Bytes writeWeights()
{
    constexpr i32 kOutings = 32, kWeight = 8;
    Bytes rows;
    // A row is four weights and a closing 0. Rows 2 and 11 come out as 0, 8, 0, 8, 0 and row 12 as
    // 8, 8, 0, 0, 0; the rest are 8, 8, 8, 8, 0.
    for (i32 row = 0; row < kOutings; row++) {
        const bool givesItems = row == 2 || row == 11, opensPages = row == 12;
        for (i32 column = 0; column < 4; column++)
            rows.put((givesItems && column % 2 == 0) || (opensPages && column >= 2) ? 0 : kWeight);
        rows.put(0);
    }
    return rows;
}

Bytes writeTrainings()
{
    // The six chances of a row add up to 100: 10 + 20 + 30 + 20 + 15 + 5. Keep that sum when
    // changing one. The three trainings are put with the same values.
    constexpr SimTraining kTraining = {
        .chances = {{10, 20, 30, 20, 15, 5}, {10, 20, 30, 20, 15, 5}, {10, 20, 30, 20, 15, 5}},
        .health = {-10, -8, -6, -5, -4, -2},
        .attack = {{0, 0, 1, 1, 2, 3}, {1, 1, 2, 3, 4, 5}},
        .defence = {{0, 0, 1, 1, 2, 3}, {1, 1, 2, 3, 4, 5}},
    };
    return Bytes().put(kTraining).put(kTraining).put(kTraining);
}

Bytes writeLevels()
{
    // The second numbers rise from row to row, and the last is the greatest that 16 bits hold. The
    // first ones stop rising at 75.
    constexpr SimLevelRow kLevels[] = {{10, 0},   {20, 50},  {30, 100},  {40, 200},
                                       {50, 400}, {60, 800}, {75, 1600}, {75, 65535}};
    return Bytes().put(kLevels);
}

// An entry's number is its place in this list, so one put in between would move those behind it.
// The sets of empty pictures hold their places in the same way.
const SampleFile board(475, [] {
    const std::vector<Bytes> entries = {
        writeSimBoardMovie(),
        writeSimRoundMovie(),
        writeSimBoardPictures(),
        TextureSet().addScreen(drawMenuBackground()).write(),
        writeEmptyPictures(1),
        writeSimScenes(),
        writeSimVisitors(),
        writeSimFaces(),
        writeMessageWindow(),
        writeSimCardsMovie(5),
        writeSimCardsMovie(6),
        writeSimCardsMovie(7),
        writeSimShuffleMovie(),
        writeSimRocksMovie(),
        writeSimWindowMovie(),
        writeSimCardsPictures(),
        writeSimShufflePictures(),
        writeSimChangesMovie(),
        writeSimChangesPictures(),
        writeSimRocksPictures(),
        writeSimWindowPictures(),
        writeSimArrows(),
        writeSimRoundPictures(),
        writeSimTexts(),
        writeBattles(),
        writeRivals(),
        writePools(),
        writeWeights(),
        writeTrainings(),
        writeLevels(),
        writeEmptyPictures(1),
        writeItemNames(),
        writeDialogArchive(),
    };
    return pack(writeArchive(entries));
});

} // namespace

// Both words are out or in together, and their opposite shifts make one of them visible. With x =
// 20 the plain word's own place is 2020 and its shift brings it back to 20 while it is out; the
// lit word's place is 20 and its shift takes it to 2020. Taking both out shows the plain one,
// bringing both in the lit one.
std::vector<MovieClip> plainAndLitWord(const std::string &name, i32 x, i32 y, i32 plain, i32 lit)
{
    constexpr i32 kAway = 2000;
    return {{.name = name + "_off",
             .x = x + kAway,
             .y = y,
             .slot = plain,
             .width = 512,
             .height = 32,
             .outside = {-kAway, 0}},
            {.name = name + "_on", .x = x, .y = y, .slot = lit, .width = 512, .height = 32, .outside = {kAway, 0}}};
}

// Both labels name both words, which works because of their opposite shifts. The name must be the
// one given to plainAndLitWord, and the clips must be children of the plate that gets these
// labels.
std::vector<MovieLabel> wordPlateLabels(const std::string &name, i32 plain, i32 lit)
{
    const std::vector<std::string> words = {name + "_off", name + "_on"};
    return {{.name = "fl_off_start", .slot = plain, .out = words}, {.name = "fl_on_start", .slot = lit, .in = words}};
}
