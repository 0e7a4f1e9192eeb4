// The courses: five chains of foes, longer and harder from one to the next.
#include "modes/ultimate/courses/select.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/foes.h"
#include "tests/disc/sample/plates.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

namespace {

// Builds sample file 477: one row of foes per course, and the pictures, movie, texts and windows
// of the screen where a course is chosen. The number of courses comes from UbzSelWork, for the
// rows as well as for the plates of the movie, so the two stay equal. The entries are written in
// list order, which fixes their places.
constexpr i32 kFewestFoes = 2;

Bytes writeRows()
{
    Bytes rows;
    for (i32 course = 0; course < UbzSelWork::kCourses; course++) {
        // The courses have 2, 3, 4 and so on foes; the last one fills the whole row.
        const i32 foes = course == UbzSelWork::kCourses - 1 ? UbzCourseRow::kFoes : kFewestFoes + course;
        UbzCourseRow row = {{0, 0, 0, 1, kAny, 0}, {}};
        // Each course starts four foes further on: course 1 takes foes 4, 5 and 6. The places left
        // over get the row that ends the chain.
        for (i32 i = 0; i < UbzCourseRow::kFoes; i++)
            row.foes[i] = i < foes ? foeRow(4 * course + i, course) : lastFoeRow();
        rows.put(row);
    }
    return rows;
}

Bytes writePictures()
{
    TextureSet set;
    for (const Canvas &picture : drawPlatePictures(25, {0, 1, 13, 12, 16, 17, 21, 18, 9}))
        set.addPalette(picture);
    return set.write();
}

Bytes writeCourses()
{
    const PlateScreen screen = {.plates = UbzSelWork::kCourses,
                                .pageArt = -1,
                                .face = 32,
                                .label = "fl_menu",
                                .firstNumber = 0,
                                .cancel = "fl_menu_cansel",
                                .bestWord = "mc_mission_plate_text",
                                .foes = {15, 18, 19, 20, 21, 22, 23, 24}};
    const std::vector<Bytes> entries = {
        writePlateMovie(screen),
        writeIconWords(),
        writePictures(),
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(0).write(),
        writeFighterChips(),
        writeIconWindow(),
        writeRows(),
        writeFoes(UbFoeRow::kNobody),
        writeUltimateTexts(),
    };
    return pack(writeArchive(entries));
}

const SampleFile courses(477, writeCourses);

} // namespace
