// The saga select: a host at a waterfall, two plates, three levels and a carousel of sagas.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/story.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

// Slots of the animation, as the saga select binds them to the textures of its archive.
enum Slot : i32 {
    kNewSign = 0,  // entry 2, record 3
    kPictures = 6, // entry 5, from record 7 on
    kArrows = 22,  // entry 2, record 2
    kWater = 23,   // entry 4
    kMist = 24,
    kCleared = 30,    // entry 2, record 0
    kFace = 31,       // entry 6: face, eyes, mouth
    kLevels = 34,     // entry 9, record 2
    kDigits = 36,     // entry 7
    kTitles = 39,     // entry 9
    kActions = 41,    // entry 9, record 4
    kSagaGuide = 46,  // entry 33
    kPlainPlate = 70, // entry 5, record 4
    kLitPlate = 71,
};

// Entries below kFiller index kSagaLooks; kFiller itself has no look there and stands for a blank
// picture.
constexpr i32 kPictureSize = 128, kFiller = 9;
// How far a clip is moved while it is out. The carousel clip that reaches furthest right, the
// title, ends at -70 + 512 = 442, so a shift of -520 takes it wholly past the left edge.
constexpr MovieShift kLeftOut = {-520, 0}, kAway = {-1200, 0};

using Names = std::vector<std::string>;

Canvas drawSaga(i32 entry)
{
    Canvas art = menuArt(kPictureSize, kPictureSize);
    const float width = static_cast<float>(art.width()), height = static_cast<float>(art.height());
    const i32 right = static_cast<i32>(width), bottom = static_cast<i32>(height);
    // This has to come before the look is fetched, since drawSaga reads kSagaLooks without a check
    // of its own.
    if (entry == kFiller) {
        art.box(14, 14, right - 14, bottom - 14, 50, {255, 255, 255, 60}, {255, 255, 255, 30});
        return finishArt(art);
    }
    const SagaLook &look = kSagaLooks[entry];
    art.box(4, 4, right - 4, bottom - 4, 54, {255, 252, 240}, {232, 220, 196});
    art.box(22, 22, right - 22, bottom - 22, 40, mix(look.colour, {255, 255, 255}, 0.35f), look.colour);
    const float size = height * 0.62f;
    // Half of the width that the sign leaves free goes to its left, which centres signs of any
    // width.
    art.text((width - Canvas::textWidth(size, look.sign)) / 2, height * 0.72f, size, look.sign, {255, 255, 255});
    return finishArt(art);
}

Canvas drawWater()
{
    constexpr u32 kSize = 64;
    Canvas water(kSize, kSize);
    for (i32 x = 0; x < static_cast<i32>(kSize); x += 4) {
        // Each column's bright dash starts at another height: x = 4 gives 148 % 64 = 20, x = 8
        // gives 40, x = 12 gives 60. The 16 columns have 16 different starts, so no two dashes
        // line up.
        const i32 top = x * 37 % static_cast<i32>(kSize);
        water.fill(x, 0, x + 4, kSize, {150, 206, 244, 150});
        water.fill(x, top, x + 3, top + 20, {240, 250, 255, 210});
    }
    return water;
}

// It rises at the foot of the waterfall, again and again.
Canvas drawMist()
{
    Canvas mist(64, 64);
    for (i32 puff = 0; puff < 7; puff++) {
        const float x = static_cast<float>(14 + puff * 23 % 36), y = static_cast<float>(puff * 41 % 64);
        // Each puff is drawn three times, a sheet's height apart, so that what is cut off at one
        // edge comes in at the other and the sheet repeats without a seam. The puff at y = 59
        // reaches down to 70; its copy at -5 fills the top 6 rows. Sideways no copies are needed,
        // as x stays between 14 and 47 and the radius is 11.
        for (const float round : {-64.0f, 0.0f, 64.0f})
            mist.disc(x, y + round, 11, {255, 255, 255, 40}).disc(x, y + round, 6, {255, 255, 255, 40});
    }
    return mist;
}

Canvas drawSigns(std::u16string_view first, std::u16string_view second)
{
    Canvas art = menuArt(64, 32);
    art.title(14, 76, 66, first, {255, 255, 255}, {84, 46, 30}, 6);
    art.title(126, 76, 66, second, {255, 255, 255}, {84, 46, 30}, 6);
    return finishArt(art);
}

Canvas drawNewSign()
{
    Canvas art = menuArt(64, 32);
    art.box(4, 6, 220, 90, 40, {240, 90, 70}, {206, 50, 50});
    art.text(24, 70, 60, u"NEW!", {255, 255, 255}, true);
    return finishArt(art);
}

// Without a shift of its own a clip has the same place in and out.
MovieClip picture(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height,
                  const MovieShift &outside = {})
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside};
}

// The guide appears in the waterfall when his label says so.
MovieClip sagaGuide()
{
    // The labels move only the child, while the clip around it keeps its place. That lets the
    // portrait come and go by itself, apart from the labels of the whole animation.
    return {.name = "mc_guide_06",
            .x = 246,
            .y = 176,
            .labels = {{.name = "fl_in", .in = {"portrait"}}, {.name = "fl_out", .out = {"portrait"}}},
            .children = {picture("portrait", 0, 0, kSagaGuide, kFaceWidth, kFaceHeight, kAway)}};
}

MovieClip host()
{
    // The clip's children are renamed by position, so this depends on guideClip putting the eyes
    // first and the mouth second.
    MovieClip clip = guideClip(1, 374, 176, kFace, kFace + 1, kFace + 2);
    clip.name = "mc_host";
    clip.children[0].name = "mc_host_eye";
    clip.children[1].name = "mc_host_mouth";
    return clip;
}

Bytes writeMovie()
{
    constexpr RowPlate kPlate = {kPlainPlate, kLitPlate, 230, 38};
    constexpr i32 kLeft = 22, kTop = 120, kRow = 46;
    const Names plates = numberedNames("mc_menu_plate_", 2), levels = numberedNames("mc_level_plate_", 3);
    // All that comes and goes with the carousel. The labels below find clips by these names, so a
    // clip that is added to the carousel needs its name here too, or it will not move with the
    // others.
    const Names carousel = {"mc_scenario_1", "mc_scenario_2",         "mc_scenario_3",         "mc_scenario_text_1",
                            "mc_icon_new",   "mc_yajirusi_icon_left", "mc_yajirusi_icon_right"};

    // Only the three pictures roll to the left or right; the title, the sign and the arrows of the
    // carousel stay where they are.
    const Names pictures = numberedNames("mc_scenario_", 3);

    std::vector<MovieClip> clips = {
        picture("mc_taki", 268, 0, kWater, 84, 310),
        picture("mc_yuragi_1", 254, 210, kMist, 112, 110),
        sagaGuide(),
        host(),
    };
    MovieClip heard = {
        .name = "mc_scenario_heard", .x = 18, .y = 48, .children = {picture("", 0, 0, kCleared, 256, 32)}};
    // Digit 0 is the rightmost, at 154, then 136 and 118. They are children of the clip, so these
    // places count from its corner, and they fall into the gap that the text of entry 2 leaves
    // before its percent sign.
    for (i32 digit = 0; digit < 3; digit++)
        heard.children.push_back(
            picture("mc_tassei_num_" + std::to_string(digit), 154 - 18 * digit, 0, kDigits, 32, 32));
    clips.push_back(heard);
    for (i32 row = 0; row < 2; row++)
        clips.push_back(rowClip(plates[static_cast<u32>(row)], kLeft, kTop + kRow * row, kPlate,
                                {"mc_menu_text_off", kActions, 512, 18}, kLeftOut));
    // The first two levels lie exactly where the two plates are, at 120 and 166. The labels
    // therefore send one list out whenever they bring the other in.
    for (i32 row = 0; row < 3; row++)
        clips.push_back(rowClip(levels[static_cast<u32>(row)], kLeft, kTop + kRow * row, kPlate,
                                {"mc_level_text_off", kLevels, 512, 18}, kLeftOut));
    clips.push_back(picture("mc_scenario_1", 26, 126, kPictures, 84, 84, kLeftOut));
    clips.push_back(picture("mc_scenario_3", 262, 126, kPictures, 84, 84, kLeftOut));
    clips.push_back(picture("mc_scenario_2", 116, 92, kPictures, 140, 140, kLeftOut));
    clips.push_back(picture("mc_scenario_text_1", -70, 236, kTitles, 512, 32, kLeftOut));
    clips.push_back(picture("mc_icon_new", 188, 196, kNewSign, 64, 32, kLeftOut));
    clips.push_back(picture("mc_yajirusi_icon_left", 2, 150, kArrows, 28, 32, kLeftOut));
    clips.push_back(picture("mc_yajirusi_icon_right", 346, 150, kArrows, 28, 32, kLeftOut));

    // A jump to a label runs through all before it, so each finds everything where the one before has left it.
    return writeMenuMovie({{kNewSign, 64, 32},
                           {kPictures, kPictureSize, kPictureSize},
                           {kArrows, 64, 32},
                           {kWater, 64, 64},
                           {kMist, 64, 64},
                           {kCleared, 256, 32},
                           {kFace, kFaceWidth, kFaceHeight},
                           {kLevels, 512, 128},
                           {kDigits, 128, 128},
                           {kTitles, 512, 256},
                           {kActions, 512, 64},
                           {kSagaGuide, kFaceWidth, kFaceHeight},
                           {kPlainPlate, 512, 64},
                           {kLitPlate, 512, 64}},
                          clips,
                          {{.name = "fl_menu_in", .in = plates},
                           {.name = "fl_level_in", .in = levels, .out = plates},
                           {.name = "fl_level_out", .in = plates, .out = levels},
                           {.name = "fl_scenario_in", .in = carousel, .out = plates},
                           {.name = "fl_scenario_left", .in = pictures, .roll = {116, 0}},
                           {.name = "fl_scenario_right", .in = pictures, .roll = {-116, 0}},
                           {.name = "fl_scenario_cansel", .in = plates, .out = carousel},
                           {.name = "fl_scenario_ok", .signals = {{"trig", "2"}, {"trig", "0"}}, .out = plates},
                           {.name = "fl_scenario_end", .signals = {{"trig", "1"}}}});
}

// The place of a line in the table is its number, so the order below matters: 0 to 4 are the first
// visit, 5 to 9 the plates and levels, 10 to 13 patience, 14 to 21 greetings, 22 to 37 the sagas'
// names, and 38 to 47 the farewells. Each line begins with the mark U+FEFF, also those that are
// put together here.
Bytes writeHostTexts()
{
    constexpr std::u16string_view kLines[] = {
        // The first visit.
        u"\uFEFFOh, a visitor! Sit down,\nthe stones are dry.",
        u"\uFEFFBehind this waterfall\nlive stories.",
        u"\uFEFFThey come out\nwhen somebody listens.",
        u"\uFEFFOr when somebody fights.\nMostly then, really.",
        u"\uFEFFSo, what would\nyou like?",
        // The plates, then the levels.
        u"\uFEFFHear a story,\nand take part in it.",
        u"\uFEFFHow rough may\nthe stories be?",
        u"\uFEFFGentle ones. Nobody\ngets really wet.",
        u"\uFEFFStories as they\nhappened.",
        u"\uFEFFStories as sailors\ntell them. Careful!",
        // Patience.
        u"\uFEFFI can wait.\nThe water can, too.",
        u"\uFEFFListen... no.\nJust the water.",
        u"\uFEFFHave you fallen\nasleep?",
        u"\uFEFFTake your time.",
        // Greetings.
        u"\uFEFFBack again? Good!",
        u"\uFEFFMind the wet stones.",
        u"\uFEFFThe stories have\nasked for you.",
        u"\uFEFFThree of 48 tales\nare written down.",
        u"\uFEFFWelcome back to\nthe waterfall.",
        u"\uFEFFWhich one shall it be?",
        u"\uFEFFChoose one.\nThey all get wet.",
        u"\uFEFFLook who is here!",
    };
    // Sagas 5 and 4 change places: the lines of saga 5 are 30 and 31, those of saga 4 are 32 and
    // 33.
    constexpr i32 kNameOrder[kSagaCount] = {0, 1, 2, 3, 5, 4, 6, 7}; // two lines for each
    constexpr std::size_t kSendOff = 38, kCount = 48;
    std::vector<std::u16string> lines(std::begin(kLines), std::end(kLines));
    for (const i32 saga : kNameOrder) {
        const std::u16string name(kSagaLooks[saga].name);
        lines.push_back(u"\uFEFF\"" + name + u"\".\nA good one!");
        lines.push_back(u"\uFEFFAh, \"" + name + u"\"!");
    }
    // The 22 lines above and two for each of 8 sagas make 38, so nothing changes here as things
    // are. If lines are added or removed, this cuts the list or fills it with empty ones, so that
    // the farewells still start at 38.
    lines.resize(kSendOff);
    for (const std::u16string_view line :
         {u"\uFEFFOff you go!", u"\uFEFFThis way,\nthrough the water.", u"\uFEFFTell me how it ends.",
          u"\uFEFFTake a towel.", u"\uFEFFA new story has\ncome out. Look!", u"\uFEFFCome back soon!",
          u"\uFEFFYou have heard them all.\nEvery single one!", u"\uFEFFThe waterfall is\nquite empty now.",
          u"\uFEFFIt will fill up again.\nIt always does.", u"\uFEFFAnd that is the end."})
        lines.emplace_back(line);
    // The ten farewells end at 48, the number for which writeSagaSelect writes the host's lip
    // table; the two have to stay equal.
    lines.resize(kCount);
    return writeTextTable({lines.begin(), lines.end()});
}

// The empty records bring each picture to the number that Slot gives: three before the plates, so
// that these are 3 and 4, and two more before the sagas, which start at 7.
Bytes writePictures()
{
    TextureSet set;
    for (i32 i = 0; i < 3; i++)
        set.addEmpty();
    // The lit plate comes first here, as record 3, although its slot is the later one of the two.
    for (const i32 look : {kPlateLit, kPlatePlain})
        set.addPalette(drawPlate(512, 64, look));
    set.addEmpty().addEmpty();
    // The filler is included, which makes ten pictures, records 7 to 16.
    for (i32 entry = 0; entry <= kFiller; entry++)
        set.addPalette(drawSaga(entry));
    // With these six there are 16 records from the first picture on, as many as there are slots
    // from kPictures up to kArrows.
    for (i32 i = 0; i < 6; i++)
        set.addEmpty();
    return set.write();
}

Bytes writeWords()
{
    std::vector<std::u16string> titles;
    for (const SagaLook &look : kSagaLooks)
        titles.emplace_back(look.name);
    // The last look gets a sheet to itself: rows of 32 in a sheet of 256 leave room for eight
    // titles. It has to be copied before pop_back takes it off the list.
    const std::vector<std::u16string> ending = {titles.back()};
    titles.pop_back();
    constexpr float kSize = 66;
    TextureSet set;
    set.addPalette(drawStoryTitles(titles, 32, kSize, 256)).addPalette(drawStoryTitles(ending, 32, kSize, 256));
    // Plain comes before lit for both strips, so the levels are records 2 and 3 and the actions 4
    // and 5.
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip({u"Easy", u"Normal", u"Hard"}, 512, lit)));
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip({u"Choose a Story", u"Level"}, 512, lit)));
    return set.addEmpty().addEmpty().addEmpty().write();
}

} // namespace

Bytes writeSagaSelect()
{
    constexpr i32 kHostFace = 1, kSagaFace = 0;
    // All 33 entries start as empty pictures, so those that are not set below, which are 3, 8 and
    // 12, still hold something well formed.
    std::vector<Bytes> entries(33, writeEmptyPictures(9));
    // Entries count from 1, as in the remarks at Slot. Entry 0 must not be passed: the subtraction
    // would wrap round to a huge index.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, TextureSet().addScreen(drawStoryBackground({66, 132, 170}, {196, 232, 220}, {60, 128, 104})).write());
    set(2, TextureSet()
               .addPalette(drawStoryTitle(u"Of 48:             %", 32, 62).stretched(110, 0, 256, 32, 256, 32))
               .addEmpty()
               .addPalette(drawSigns(u"◀", u"▶"))
               .addPalette(drawNewSign())
               .write());
    set(4, TextureSet()
               .addPalette(drawWater())
               .addPalette(drawMist())
               .addEmpty()
               .addEmpty()
               .addEmpty()
               .addEmpty()
               .write());
    set(5, writePictures());
    set(6, drawGuide(kHostFace).write());
    set(7, TextureSet().addPalette(drawStoryDigits(32)).write());
    set(9, writeWords());
    set(10, writeMovie());
    set(11, writeIconWords());
    set(13, writeIconWindow(kLegendAtEdge));
    set(14, writeMessageWindow());
    set(15, writeHostTexts());
    set(24, writeLipTable(48));
    // One table serves all sagas, so it is written once and copied.
    const Bytes lips = writeLipTable(50);
    // Texts go to entries 16 to 23 and lips to 25 to 32. The ranges have room for just eight
    // sagas: the texts of a ninth would land on 24, the host's lips.
    for (i32 saga = 0; saga < kSagaCount; saga++) {
        set(16 + static_cast<std::size_t>(saga), writeSagaTexts(saga));
        set(25 + static_cast<std::size_t>(saga), lips);
    }
    set(33, drawGuide(kSagaFace).write());
    return pack(writeArchive(entries));
}
