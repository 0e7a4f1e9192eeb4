// Missions and survival: a hundred missions of five kinds, and three courses with fifty foes each.
#include "modes/ultimate/missions/select.h"
#include "modes/ultimate/survival/select.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/foes.h"
#include "tests/disc/sample/plates.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

// Writes the archive member that missions and survival share. The two PlateScreen descriptions
// become a movie for each screen, and the tables of missions, courses, foes and random fighters
// are computed from running numbers instead of being listed. writeMissionMember puts these parts
// at their fixed entries and packs the result.
const PlateScreen kMissionScreen = {
    .plates = 5,
    .pageArt = 11,
    .face = 33,
    .label = "fl_mission_0",
    .firstNumber = 1,
    .cancel = "fl_mission100_menu_cansel",
    .bestWord = "mc_misson_plate_text",
    .foes = {19, 22, 23, 24, 25},
};
const PlateScreen kSurvivalScreen = {
    .plates = 3,
    .pageArt = -1,
    .face = 23,
    .label = "fl_survival_0",
    .firstNumber = 1,
    .cancel = "fl_furvival_menu_cancel",
    .bestWord = "mc_misson_plate_text",
    .foes = {},
};

// Both screens show the same pictures.
Bytes writePictures()
{
    // The left arrow is the upper left 32 by 32 of picture 18, enlarged to 64 by 64, so it has to
    // be copied after the pictures are drawn.
    constexpr std::size_t kRecords = 28, kLeftArrow = 22, kStroke = 21;
    std::vector<Canvas> pictures = drawPlatePictures(kRecords, {0, 1, 15, 14, 18, 19, 23, 20, 11});
    pictures[kLeftArrow] = pictures[18].stretched(0, 0, 32, 32, 64, 64);
    pictures[kStroke].title(22, 52, 50, u"/", {255, 255, 255}, {28, 60, 110}, 3);
    TextureSet set;
    for (const Canvas &picture : pictures)
        set.addPalette(picture);
    return set.write();
}

// What the missions at one place of their pages have in common. At most kMissionFoes foes reach
// the row.
struct MissionPlan {
    u16 kind;
    i32 foes;
    bool limited;
};
// By plate; their names stand in the texts.
constexpr MissionPlan kPlans[kMissionsOnPage] = {
    {0, 1, false}, {1, 2, false}, {2, 3, true}, {0, 3, false}, {6, 5, false}};
constexpr i32 kEndsByItself = kModeRanking;

// Plans repeat from page to page while the foes get stronger. With five missions on a page,
// mission 37 takes plan 2 on page 7: its limit is 1 + 7 % 3 = 2, and its three foes have the
// numbers 111 to 113.
Bytes writeMissions()
{
    Bytes rows;
    for (i32 mission = 0; mission < kMissions; mission++) {
        const MissionPlan &plan = kPlans[mission % kMissionsOnPage];
        const i32 page = mission / kMissionsOnPage;
        MissionRow row = {{kEndsByItself, 0, 0, 1, kAny, 0}, plan.kind, 0, plan.limited ? 1 + page % 3 : 0, {}};
        // The places behind the plan's foes are filled with lastFoeRow().
        for (i32 i = 0; i < kMissionFoes; i++)
            row.foes[i] = i < plan.foes ? foeRow(3 * mission + i, page * kFoeStrengths / kMissionPages) : lastFoeRow();
        rows.put(row);
    }
    return rows;
}

// Getting stronger, anybody, and only the strongest.
Bytes writeCourses()
{
    Bytes rows;
    for (i32 course = 0; course < kSurvivalCourses; course++) {
        SurvCourseRow row = {{0, 0, 0, 1, kAny, 0}, {}};
        // The first course multiplies before it divides, so its strength climbs from 0 and stays
        // below kFoeStrengths.
        for (i32 i = 0; i < kSurvivalFoes; i++)
            row.foes[i] =
                course == 1 ? lastFoeRow() : foeRow(i, course ? kFoeStrengths - 1 : i * kFoeStrengths / kSurvivalFoes);
        rows.put(row);
    }
    return rows;
}

// Goes round the roster until 102 places are filled, so the first fighters may appear once more
// often. The roster must not be empty, as its size is a divisor.
Bytes writeRandomFighters()
{
    constexpr std::size_t kPool = 102;
    const auto &fighters = sampleFighters();
    Bytes pool;
    for (std::size_t i = 0; i < kPool; i++)
        pool.put(std::next(fighters.begin(), static_cast<std::ptrdiff_t>(i % fighters.size()))->character);
    return pool;
}

} // namespace

Bytes writeMissionMember()
{
    // Entries are numbered from 1 in the calls below. Those without a call, 6 and 16, stay empty.
    std::vector<Bytes> entries(18);
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, writePlateMovie(kMissionScreen));
    set(2, writePlateMovie(kSurvivalScreen));
    set(3, writePictures());
    set(4, TextureSet().addScreen(drawMenuBackground()).write());
    set(5, drawGuide(2).write());
    set(7, writeIconWindow());
    set(8, writeIconWords());
    set(9, writeIconWords());
    set(10, writeMissions());
    set(11, writeFoes(UbFoeRow::kNobody));
    set(12, writeCourses());
    set(13, writeFoes(kAny));
    set(14, writeRandomFighters());
    set(15, writeFighterChips());
    set(17, writeLipTable(84));
    set(18, writeUltimateTexts());
    return pack(writeArchive(entries));
}
