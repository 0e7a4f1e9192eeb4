// The archive of the ultimate modes, with their menu and the choice between ladder and courses.
#include "tests/disc/sample/ultimate.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/windows.h"

namespace {

// Builds a sample archive of six members, each written by a function of its own, and defines two
// of them here: the main menu and the choice between ladder and courses. Both gather a movie, its
// pictures, texts and a lip table in a list, which then goes through writeArchive and pack.
// Entries carry no names, so each is known by its place alone. The slots and clip sizes in a movie
// have to agree with the pictures drawn for it in the same member.
constexpr i32 kVoiceLines = 84;

Bytes writeBackground()
{
    return TextureSet().addScreen(drawMenuBackground()).write();
}

// Each guide takes five records: the face, two for the eyes and two for the mouth, open before
// closed. With a count of 2 the second face is therefore record 5. The count has to match the
// guideClip calls in the member's movie.
Bytes writeGuides(i32 count)
{
    TextureSet set;
    for (i32 guide = 0; guide < count; guide++) {
        set.addPalette(drawGuideFace(guide));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideEyes(guide, closed));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideMouth(guide, closed));
    }
    return set.write();
}

// A word that shows as long as its plate is plain, and one for the lit plate.
std::vector<MovieClip> plateWords(i32 plain, i32 lit)
{
    // The two words trade places through opposite shifts. When both are out, the plain word stands
    // at 2021 - 2000 = 21 and the lit one at 21 + 2000 = 2021. When both are in, it is the other
    // way round.
    constexpr i32 kLeft = 21, kTop = 4, kAway = 2000;
    return {{.name = "mc_menu_text_off",
             .x = kLeft + kAway,
             .y = kTop,
             .slot = plain,
             .width = 512,
             .height = 32,
             .outside = {-kAway, 0}},
            {.name = "mc_menu_text_on",
             .x = kLeft,
             .y = kTop,
             .slot = lit,
             .width = 512,
             .height = 32,
             .outside = {kAway, 0}}};
}

Bytes writeMainMovie()
{
    // Slots number the bitmaps of the movie, not the records of the pictures: the plain words are
    // slot 3 here but record 6 in writeMenuMember. A guide takes three slots in a row, so 8 to 10
    // and 11 to 13 are taken.
    enum Slot : i32 { kPlain = 0, kLit = 1, kWords = 3, kIcons = 4, kLitWords = 7, kFirstGuide = 8, kSecondGuide = 11 };
    std::vector<MovieClip> clips;
    // Both labels name both words, since one list moved in or out switches the pair at once.
    const std::vector<std::string> words = {"mc_menu_text_off", "mc_menu_text_on"};
    for (i32 i = 0; i < 4; i++)
        clips.push_back({.name = "mc_menu_plate_" + std::to_string(i + 1),
                         .x = 22,
                         .y = 84 + 52 * i,
                         .slot = kPlain,
                         .width = 300,
                         .height = 40,
                         .labels = {{.name = "fl_off_start", .slot = kPlain, .out = words},
                                    {.name = "fl_on_start", .slot = kLit, .in = words}},
                         .children = plateWords(kWords, kLitWords)});
    clips.push_back(guideClip(1, 346, 52, kFirstGuide, kFirstGuide + 1, kFirstGuide + 2));
    clips.push_back(guideClip(2, 376, 186, kSecondGuide, kSecondGuide + 1, kSecondGuide + 2));
    return writeMenuMovie({{kPlain, 512, 64},
                           {kLit, 512, 64},
                           {kWords, 512, 256},
                           {kLitWords, 512, 256},
                           {kFirstGuide, 128, 128},
                           {kSecondGuide, 128, 128}},
                          clips, {{"fl_menu_cancel"}});
}

Bytes writeMenuTexts()
{
    // A line is known only by its place, so the empty one has to stay or all after it move up by
    // one.
    return writeTextTable({
        u"\uFEFFHere you find out\nwhat you are made of.",
        u"\uFEFFLooking for a challenge?\nYou have come to the right place.",
        u"\uFEFFTrain day by day\nand grow beyond yourself.",
        u"\uFEFFA hundred missions wait.\nAfter thirty, Survival opens.",
        u"\uFEFFFoe after foe after foe:\nhow many will you beat?",
        u"\uFEFFClimb the ladder,\nor take one of the courses.",
        u"",
        u"\uFEFFIs anybody there?",
        u"\uFEFFPerhaps it is time for tea.",
        u"\uFEFFShall I tell you a story?",
        u"\uFEFFNot the one with the frog!",
        u"\uFEFFI like the one with the frog.",
        u"\uFEFFOnce there was a frog ...",
        u"\uFEFFTake all the time you need.",
        u"\uFEFFGoodbye!",
        u"\uFEFFCome back soon!",
        u"\uFEFFRest well. You earned it.",
    });
}

Bytes writeMenuMember()
{
    // The last one stands in the place of survival while that is closed.
    const std::vector<std::u16string_view> names = {u"Sim", u"Mission 100", u"Survival", u"Viro Vurozu",
                                                    u"After 30 Missions"};
    // The pictures have 11 records, of which only 0, 1, 6 and 7 are drawn. Both word strips come
    // from the same names, so a row means the same word whether plain or lit.
    const std::vector<Bytes> entries = {
        writeMainMovie(),
        writeBackground(),
        writeRecords(11, {{0, drawPlate(512, 64, kPlatePlain)},
                          {1, drawPlate(512, 64, kPlateLit)},
                          {6, drawWordStrip(names, 512, false)},
                          {7, drawWordStrip(names, 512, true)}}),
        writeIconWords(),
        writeGuides(2),
        writeMessageWindow(),
        writeIconWindow(),
        writeMenuTexts(),
        writeLipTable(kVoiceLines),
    };
    return pack(writeArchive(entries));
}

Bytes writeDiscMovie()
{
    enum Slot : i32 { kPlain = 0, kLit = 1, kIcons = 2, kGuide = 12 };
    std::vector<MovieClip> clips;
    for (i32 i = 0; i < 2; i++)
        clips.push_back({.name = "mc_disk_plate0" + std::to_string(i),
                         .x = 22,
                         .y = 110 + 64 * i,
                         .slot = kPlain,
                         .width = 300,
                         .height = 44,
                         .labels = plateLabels(kPlain, kLit),
                         .children = {{.name = "mc_disk_text", .x = 24, .y = 10}}});
    clips.push_back({.name = "mc_icon_play1", .x = 140, .y = 244, .slot = kIcons, .width = 64, .height = 64});
    clips.push_back(guideClip(1, 350, 110, kGuide, kGuide + 1, kGuide + 2));
    return writeMenuMovie({{kPlain, 512, 64}, {kLit, 512, 64}, {kIcons, 256, 256}, {kGuide, 128, 128}}, clips,
                          {{"fl_window_out"}});
}

Canvas drawDiscIcons()
{
    constexpr i32 kSize = 64;
    const Canvas signs = drawMenuSigns({{u"▲", {214, 120, 40}}, {u"⚑", {70, 150, 110}}});
    Canvas sheet(4 * kSize, 4 * kSize);
    // The signs lie side by side and are copied one below the other at full size: the sign at x =
    // 0 goes to y = 64, the one at x = 64 to y = 128. The top cell stays blank.
    for (i32 i = 0; i < 2; i++)
        sheet.draw(0, kSize * (i + 1), signs.stretched(static_cast<u32>(kSize * i), 0, kSize, kSize, kSize, kSize));
    return sheet;
}

Bytes writeDiscTexts()
{
    std::vector<std::u16string_view> lines(kVoiceLines);
    // Lines that aren't set stay empty but keep their place. The last index used is 83, so
    // kVoiceLines can't go below 84.
    lines[65] = u"\uFEFFTwo ways lead on from here.\nWhich one will you take?";
    lines[70] = u"\uFEFFBoth are good ways.\nYou can't go wrong.";
    lines[82] = u"\uFEFFA hundred places, and you\nbegin at the bottom. Climb!";
    lines[83] = u"\uFEFFFive courses, each with foes\nwho come one after the other.";
    return writeTextTable(lines);
}

Bytes writeDiscMember()
{
    // The empty entry only holds a place, so that those after it keep their numbers.
    const std::vector<Bytes> entries = {
        writeDiscMovie(),
        writeEmptyMovie(),
        writeRecords(
            19, {{0, drawPlate(512, 64, kPlatePlain)}, {1, drawPlate(512, 64, kPlateLitDark)}, {8, drawDiscIcons()}}),
        writeIconWords(),
        {},
        writeIconWindow(),
        writeMessageWindow(),
        writeBackground(),
        writeGuides(1),
        writeDiscTexts(),
        writeLipTable(kVoiceLines),
        writeUltimateTexts(),
    };
    return pack(writeArchive(entries));
}

const SampleFile archive(452, [] {
    return writeArchive({writeMenuMember(), writeMissionMember(), writeResultMember(), writeUltimateSelect(),
                         writeSimMenuMember(), writeDiscMember()});
});

} // namespace

Bytes writeRecords(i32 count, const std::map<i32, Canvas> &pictures)
{
    TextureSet set;
    for (i32 i = 0; i < count; i++) {
        const auto picture = pictures.find(i);
        // Numbers without a picture still get an empty record, so the set has exactly count
        // records. A picture whose number is count or more is left out without notice.
        if (picture == pictures.end())
            set.addEmpty();
        else
            set.addPalette(picture->second);
    }
    return set.write();
}
