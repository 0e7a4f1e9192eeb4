// The menu of the training: three lessons in each of three classes, with two pages each.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"

#include <algorithm>
#include <deque>
#include <iterator>

namespace {

// Slots of the animation, as the training menu binds them to the textures of its archive.
enum Slot : i32 {
    // Slots 1 to 4 follow the order in which writeTrainingMenu adds the four looks of the plate to
    // entry 6. Moving a look there changes what these slots show.
    kPlain = 1, // entry 6
    kLit = 2,
    kFrame = 3,
    kLitLesson = 4,
    kPage = 9,        // the picture of a page
    kSecondBody = 10, // entry 4, in both poses
    kSecondEyes = 12,
    kSecondMouth = 11,
    // writeGuide draws eyes into this entry as well, but no slot here is for them: listClips gives
    // the first guide only a mouth.
    kFirstBody = 13, // entry 3
    kFirstMouth = 14,
    kWords = 25,       // entry 9: the top, then from the third record on the classes
    kClassTitles = 31, // entry 8
    kClouds = 0,       // entry 7, as the next
    kArrows = 5,
    kClear = 6,
    kNext = 7,
};

// Much is derived from a lesson's index i in kLessons: its class is i / 3, its row i % 3, and its
// pages are 2 * i and 2 * i + 1.
constexpr i32 kClasses = 3, kRows = 3, kPagesOfEach = 2;
// Page 9, the second one of the lesson with index 4, is file 1035, and the last page, 17, is file
// 1043.
constexpr i32 kFirstFile = 1026; // of the pages' pictures

struct Lesson {
    i32 place; // in the list, where each class has a part. Battles report the task that has this number.
    i32 id;    // also the line of its title. The game lets the opponents of 17 and 25 fight.
    std::u16string_view title;
    std::u16string_view hint; // that the guide says
    std::u16string_view signs[kPagesOfEach];
    std::u16string_view pages[kPagesOfEach];
    bool hasBattle = false;
    u8 player = 0; // his fighter
};
constexpr u8 kAcrobat = 10;
// The places have to rise from lesson to lesson, since writeLessons only ever appends, and they
// must stay below its 38 records. Three neighbours make a class, so a lesson that is moved may
// change its class, its hint's line and its pages' numbers. Hints and pages start with a byte
// order mark, titles don't.
constexpr Lesson kLessons[kClasses * kRows] = {
    {0,
     0,
     u"Moving",
     u"\uFEFFWalk before you fly!",
     {u"☺ → → →", u"↑ ☺ ↓"},
     {u"\uFEFFThe left stick (W A S D) moves your\nfighter. With <pad=X> (K) he dashes.",
      u"\uFEFFHold R1 (O) to rise, R2 (9) to sink.\nPress them twice to be faster."}},
    {1,
     1,
     u"Searching",
     u"\uFEFFA lesson without a fight.",
     {u"☺ ▲ ☻", u"☺ ? ?"},
     {u"\uFEFFWho is out of your sight\ncan't be aimed at.",
      u"\uFEFFStand still for a moment:\nyour fighter looks for him."}},
    {5,
     5,
     u"Attacks",
     u"\uFEFFThis is how you hit.",
     {u"☺ ⚔ ☻", u"☺ ⇒ ⚔ ☻"},
     {u"\uFEFF<pad=S> (J) hits an opponent who is near.\nPress it again and again for a row of hits.",
      u"\uFEFFNow hold <pad=S> until he flies away,\npress <pad=X> (K) to fly after him,\nand hit him again with "
      u"<pad=S>."},
     true},
    {13,
     13,
     u"Gathering Energy",
     u"\uFEFFYou can't shoot without energy.",
     {u"↑ ☺ ↑", u"★ ☺ ★"},
     {u"\uFEFFHold L2 (7) to gather energy.",
      u"\uFEFFGo on when the gauge is full:\nif the number beside it isn't 0,\nyou come to your full power."}},
    {15,
     17,
     u"Shots",
     u"\uFEFFSome fights are won from afar.",
     {u"☺ ● ⬤ ☻", u"☺ ═══ ☻"},
     {u"\uFEFF<pad=T> (I) shoots at your opponent.\nHold it for a larger shot.",
      u"\uFEFFHe shoots, too! Just before\nhis technique hits you, press <pad=O> (L):\nyou vanish."},
     true},
    {20,
     20,
     u"Flying at Him",
     u"\uFEFFNow we get fast.",
     {u"☺ ⇒ ☻", u"⇒ ⚔ ⇒ ⚔"},
     {u"\uFEFFHold L2 (7) and press <pad=X> (K):\nyou fly straight at your opponent.\nThat needs energy, too.",
      u"\uFEFFHold <pad=S> until he flies away, follow him\nwith <pad=X>, hit him up with <pad=U> and <pad=S>,\nand "
      u"press <pad=T> to be there before him."},
     true,
     kAcrobat},
    {24,
     24,
     u"Techniques",
     u"\uFEFFThe strongest things you can do.",
     {u"☺ ═══ ☻", u"★ ═══ ★"},
     {u"\uFEFFHold L2 and press <pad=T>.\nHold <pad=U> as well for the second one,\nand at full power <pad=D> for the "
      u"third.",
      u"\uFEFFWith <pad=O> instead of <pad=T> they are skills.\nThe skill list in the pause menu\nnames them all."}},
    {25,
     25,
     u"Guarding",
     u"\uFEFFAnd this is how you are not hit.",
     {u"☺ ❱ ← ☻", u"☻ ⚔ ☺"},
     {u"\uFEFF<pad=O> (L) keeps your guard up.\nWhoever guards for too long\ngives way in the end.",
      u"\uFEFFPress <pad=O> just before a smash hits you:\nwith enough energy, you are behind him\nand strike first."},
     true},
    {26,
     26,
     u"Another Form",
     u"\uFEFFShow me what you have in you.",
     {u"☺ ⇒ ☻", u"♛"},
     {u"\uFEFFWith three bars of energy, R3 makes\nthe sailor a captain. Others can do it, too.",
      u"\uFEFFOn the keyboard, F1 gives R3 a key.\nAfter this there is nothing left to learn."}},
};
constexpr i32 kLessonCount = std::size(kLessons);

// Writes one record of 16 bytes for each place: id in two bytes, the count of pages and the flags
// in one each, the first page and the line of the hint in four each, then four single bytes.
// Places without a lesson stay zero.
Bytes writeLessons()
{
    constexpr u8 kGoal = 1, kBattle = 2, kLast = 4;
    constexpr u32 kRecord = 16, kSize = 38 * kRecord;
    constexpr u32 kFirstHint = 10; // in the messages of the lessons
    constexpr u8 kStage = 1, kComputer = 5;
    Bytes list;
    for (i32 i = 0; i < kLessonCount; i++) {
        const Lesson &lesson = kLessons[i];
        // Fills the gap up to this lesson's place. After place 1 the list has 32 bytes, and place
        // 5 starts at 80, so 48 zeros stand for the places 2 to 4. A place that is already passed
        // would make the difference wrap around to a huge count.
        list.zeros(kRecord * static_cast<u32>(lesson.place) - list.size());
        // The third lesson of a class is marked as its last. "Attacks", with index 2 and a battle,
        // gets 1 + 2 + 4 = 7, "Shots" gets 3, and "Moving" gets 0.
        const i32 flags = (lesson.hasBattle ? kGoal | kBattle : 0) | (i % kRows == kRows - 1 ? kLast : 0);
        list.put(static_cast<u16>(lesson.id)).u8s({kPagesOfEach, flags}).put(i * kPagesOfEach);
        list.put(static_cast<i32>(kFirstHint) + i).u8s({kStage, 0, lesson.player, kComputer});
    }
    return list.zeros(kSize - list.size());
}

// The page number alone decides everything: page 9 belongs to lesson 4, takes its second sign and
// has the sky of the second class.
Canvas drawPicture(i32 page)
{
    constexpr Colour kSkies[kClasses] = {{84, 168, 120}, {90, 130, 210}, {190, 110, 90}};
    constexpr float kLargest = 190, kMargin = 40;
    const Lesson &lesson = kLessons[page / kPagesOfEach];
    const std::u16string_view sign = lesson.signs[page % kPagesOfEach];
    const Colour sky = kSkies[page / kPagesOfEach / kRows];
    Canvas art = menuArt(256, 256);
    const i32 width = static_cast<i32>(art.width()), height = static_cast<i32>(art.height());
    art.shade(0, 0, width, height, mix(sky, {255, 255, 255}, 0.5f), sky);
    // The centre lies 500 below the lower edge, so only the top 260 of the disc show, as a curved
    // ground.
    art.disc(static_cast<float>(width) / 2, static_cast<float>(height) + 500, 760, mix(sky, {30, 50, 60}, 0.5f));
    const float room = static_cast<float>(width) - 2 * kMargin;
    // Shrinks a sign that is too wide for the room between the margins, while a short one keeps
    // the largest size. If it is twice as wide as the room, 190 becomes 95. This takes the width
    // to grow in proportion to the size.
    const float size = kLargest * std::min(room / Canvas::textWidth(kLargest, sign, true), 1.f);
    const float left = (static_cast<float>(width) - Canvas::textWidth(size, sign, true)) / 2;
    art.title(left, 460, size, sign, {255, 255, 255}, {30, 44, 84}, 9);
    return finishArt(art);
}

// The list is filled when the program starts, while the drawing sits in the function that each
// file is given. That function captures page by value, because the loop's variable is gone by the
// time the loop has ended. A deque leaves its elements where they are when more are appended.
const std::deque<SampleFile> pictures = [] {
    std::deque<SampleFile> files;
    for (i32 page = 0; page < kLessonCount * kPagesOfEach; page++)
        files.emplace_back(kFirstFile + page,
                           [page] { return pack(TextureSet().addPalette(drawPicture(page)).write()); });
    return files;
}();

// Wide enough for whatever uses it: a plate at x = 22 that is 300 wide ends at -198 when it is
// moved by -520.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {520, 0};

MovieClip pictureClip(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height)
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height};
}

// A lesson's plate: the game writes the title on it.
MovieClip lessonClip(i32 number, i32 x, i32 y)
{
    // Numbers 1 to 3 are the rows of the list, and 5 is the chosen lesson on its own.
    // writeAnimation refers to these names as plain text, so both have to change together. The
    // tick of 32 sits 7 below the top of a plate of 46, which centres it.
    return {.name = "mc_menu_plate_2_" + std::to_string(number),
            .x = x,
            .y = y,
            .slot = kPlain,
            .width = 300,
            .height = 46,
            .labels = plateLabels(kPlain, kLitLesson),
            .children = {{.name = "mc_dammy_text", .x = 14, .y = 0},
                         pictureClip("mc_icon_training_clear", 256, 7, kClear, 32, 32)},
            .outside = kLeftOut};
}

// Named like the plates, so that wide pictures have these beside them.
constexpr const char *kLessonsHead = "mc_menu_plate_head", *kPages = "mc_menu_plate_pages",
                     *kCheck = "mc_menu_plate_check";

// Creates each clip once, at the place where it rests; the labels of writeAnimation decide which
// of them are in. Clips that belong to several screens are shared, so there is no second set for
// the classes.
std::vector<MovieClip> listClips()
{
    constexpr i32 kLeft = 22, kTop = 100, kRow = 52;
    std::vector<MovieClip> clips = {pictureClip("mc_bg_cloud", 0, 20, kClouds, 512, 128)};
    // Gives a clip its way out before storing it. Plates don't need this, as rowClip and
    // lessonClip get kLeftOut themselves. The clouds have no way out, and no label names them.
    const auto add = [&clips](MovieClip clip, const MovieShift &outside) {
        clip.outside = outside;
        clips.push_back(clip);
    };
    add(pictureClip("mc_guide_first", 360, 90, kFirstBody, kFaceWidth, kFaceHeight), kRightOut);
    add(pictureClip("mc_guide_second", 360, 90, kSecondBody, kFaceWidth, kFaceHeight), kRightOut);
    // Both poses get the same patches at the same spot, offset from the body's corner at 360, 90.
    // If a body moves, its patches have to move with it.
    for (const char pose : {'a', 'b'}) {
        const std::string start = std::string("mc_guide_") + pose + "_";
        add(pictureClip(start + "first_mouth", 360 + kPatchLeft, 90 + kMouthTop, kFirstMouth, kPatchWidth,
                        kPatchHeight),
            kRightOut);
        add(pictureClip(start + "second_eye", 360 + kPatchLeft, 90 + kEyesTop, kSecondEyes, kPatchWidth, kPatchHeight),
            kRightOut);
        add(pictureClip(start + "second_mouth", 360 + kPatchLeft, 90 + kMouthTop, kSecondMouth, kPatchWidth,
                        kPatchHeight),
            kRightOut);
    }
    // The first two plates serve the top menu as well as the classes, and only the third belongs
    // to the classes alone. The rows are at 100, 152 and 204, each 46 high with a gap of 6.
    for (i32 i = 0; i < kClasses; i++)
        clips.push_back(rowClip("mc_menu_plate_" + std::to_string(i + 1), kLeft, kTop + kRow * i,
                                {kPlain, kLit, 300, 46}, {"mc_menu_text_off", kWords, 512, 20}, kLeftOut));
    // The title and both arrows hang on one clip without a picture, so that a label moves them by
    // a single name. It has no position of its own, so the children's places count from 0, 0.
    add({.name = kLessonsHead,
         .children = {pictureClip("mc_title_class", kLeft, 30, kClassTitles, 256, 64),
                      pictureClip("mc_yajirusi_icon_up", 160, 78, kArrows, 20, 20),
                      pictureClip("mc_yajirusi_icon_down", 160, 258, kArrows, 20, 20)}},
        kLeftOut);
    for (i32 i = 0; i < kRows; i++)
        clips.push_back(lessonClip(i + 1, kLeft, kTop + kRow * i));
    // The chosen lesson gets a plate of its own near the top, so that the list can leave while
    // this one comes in.
    clips.push_back(lessonClip(5, kLeft, 24));
    // The frame leaves 10 at the sides and 8 above and below the picture: 332 - 312 = 20 and 234 -
    // 218 = 16. The arrow at 430 starts 8 to the right of the frame, which ends at 422.
    add({.name = kPages,
         .children = {pictureClip("mc_page_frame", 90, 74, kFrame, 332, 234),
                      pictureClip("mc_ss_speace", 100, 82, kPage, 312, 218),
                      pictureClip("mc_ss_next_2", 430, 170, kNext, 40, 40)}},
        kRightOut);
    add({.name = kCheck, .children = {pictureClip("mc_icon_training_clear_in", 280, 40, kClear, 64, 64)}}, {0, -300});
    return clips;
}

using Names = std::vector<std::string>;

// Takes the first list by value and appends to that copy, so the caller's lists can be used again
// for other labels.
Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

Bytes writeAnimation()
{
    // Has every Slot once. The sizes have to match the textures that are drawn elsewhere here,
    // such as 64 by 32 for the patches of writeGuide.
    const std::vector<MovieBitmap> bitmaps = {
        {kPlain, 512, 64},       {kLit, 512, 64},       {kFrame, 512, 64},        {kPage, 256, 256},
        {kSecondBody, 128, 128}, {kSecondEyes, 64, 32}, {kSecondMouth, 64, 32},   {kFirstBody, 128, 128},
        {kFirstMouth, 64, 32},   {kWords, 512, 128},    {kClassTitles, 256, 256}, {kClouds, 512, 128},
        {kArrows, 64, 64},       {kClear, 64, 64},      {kNext, 64, 64},          {kLitLesson, 512, 64},
    };
    const Names first = {"mc_guide_first", "mc_guide_a_first_mouth", "mc_guide_b_first_mouth"};
    const Names second = {"mc_guide_second", "mc_guide_a_second_eye", "mc_guide_b_second_eye",
                          "mc_guide_a_second_mouth", "mc_guide_b_second_mouth"};
    // Split because the first two plates stay when the top menu turns into the classes, while the
    // third has to come in.
    const Names entries = {"mc_menu_plate_1", "mc_menu_plate_2"}, lastClass = {"mc_menu_plate_3"};
    const Names classes = joined(entries, lastClass);
    const Names lessons = {kLessonsHead, "mc_menu_plate_2_1", "mc_menu_plate_2_2", "mc_menu_plate_2_3"};
    const Names chosen = {"mc_menu_plate_2_5"}, pages = {kPages};
    const Names clear = joined(chosen, {kCheck});

    const auto page = [](const std::string &name, const Names &in, const Names &out, const Names &stay) {
        return MovieLabel{.name = name, .in = in, .out = out, .isPage = true, .stay = stay};
    };
    // What a label leaves on the screen, its in and stay, is what the next step takes as its out
    // and stay. fl_class_in leaves three classes and the second guide, and fl_class_menu_in then
    // sends the classes out, keeps the guide and brings the lessons. A clip added to one list has
    // to be accounted for in the steps around it.
    return writeMenuMovie(bitmaps, listClips(),
                          {
                              page("fl_in_1", joined(entries, first), {}, {}),
                              page("fl_cancel_1", {}, joined(entries, first), {}),
                              page("fl_class_in", joined(lastClass, second), first, entries),
                              page("fl_class_cancel", first, joined(lastClass, second), entries),
                              page("fl_class_menu_in", lessons, classes, second),
                              page("fl_class_menu_out", classes, lessons, second),
                              page("fl_class_menu_up", {}, {}, joined(lessons, second)),
                              page("fl_class_menu_down", {}, {}, joined(lessons, second)),
                              page("fl_class_menu_2", chosen, lessons, second),
                              page("fl_ss_view_in", pages, second, chosen),
                              page("fl_ss_view", pages, {}, chosen),
                              page("fl_ss_view_out", joined(lessons, second), joined(pages, chosen), {}),
                              page("fl_clear_in_1", joined(second, {kCheck}), pages, chosen),
                              page("fl_clear_in", joined(clear, second), {}, {}),
                              page("fl_clear_in_2", joined(lessons, second), {}, {}),
                              page("fl_clear_out", lessons, clear, second),
                          });
}

// Both poses of the body, then eyes and mouth. `first` is the record of the eyes.
Bytes writeGuide(i32 guide, std::initializer_list<i32> bodies, i32 eyes, i32 mouth)
{
    // Records that no picture replaces stay blank. With bodies 0 and 1, eyes 2 and mouth 4, those
    // are 6 to 9. The indices aren't checked and have to be below 10.
    std::vector<Texture> records(10, writeTexture(Canvas(64, 32)));
    for (const i32 body : bodies)
        records[static_cast<std::size_t>(body)] = writePaletteTexture(drawGuideFace(guide));
    // closed counts as 0 or 1, so the open picture goes to the given record and the closed one
    // right behind it. That is why eyes and mouth need two records each.
    for (const bool closed : {false, true}) {
        records[static_cast<std::size_t>(eyes + closed)] = writePaletteTexture(drawGuideEyes(guide, closed));
        records[static_cast<std::size_t>(mouth + closed)] = writePaletteTexture(drawGuideMouth(guide, closed));
    }
    TextureSet set;
    for (const Texture &record : records)
        set.add(record);
    return set.write();
}

Canvas drawArrows()
{
    // The three signs take the cells of a grid of two by two, and the first cell stays empty. The
    // places are measured on the larger canvas of menuArt, as in drawNext and drawClear.
    Canvas art = menuArt(64, 64);
    const auto arrow = [&art](float x, float y, std::u16string_view sign) {
        art.title(x, y, 70, sign, {255, 255, 255}, {28, 60, 110}, 6);
    };
    arrow(130, 74, u"▶");
    arrow(18, 170, u"▲");
    arrow(130, 170, u"▼");
    return finishArt(art);
}

Canvas drawNext()
{
    Canvas art = menuArt(64, 64);
    art.title(50, 140, 130, u"▶", {255, 255, 255}, {28, 60, 110}, 9);
    return finishArt(art);
}

Canvas drawClear()
{
    Canvas art = menuArt(64, 64);
    // Both discs share a centre, so the radii 88 and 74 leave a golden rim of 14. The tick is
    // centred on the same 112.
    art.disc(112, 96, 88, {255, 214, 90}).disc(112, 96, 74, {230, 90, 60});
    art.text(112 - Canvas::textWidth(120, u"✔", true) / 2, 138, 120, u"✔", {255, 255, 255}, true);
    return finishArt(art);
}

Canvas drawClassTitles()
{
    Canvas titles(256, 256);
    // Each title has a band of 64 and is 32 high, so starting at 16 leaves equal space above and
    // below. The bands start at 0, 64 and 128, and the last quarter stays empty.
    i32 y = 16;
    for (const std::u16string_view name : {u"First Steps", u"Advanced", u"Masters"}) {
        titles.draw(0, y, drawPlateWord(name, true).stretched(0, 0, 256, 32, 256, 32));
        y += 64;
    }
    return titles;
}

// Records 0 and 4 the entries of the top, 2 and 6 the classes: plain and lit.
Bytes writeWords()
{
    const std::vector<std::u16string_view> top = {u"Practice", u"Lessons"};
    // The same names in the same order as in drawClassTitles, which draws them as headings.
    const std::vector<std::u16string_view> classes = {u"First Steps", u"Advanced", u"Masters"};
    TextureSet set;
    for (const bool lit : {false, true}) {
        // A new canvas for each look, so that the lit words aren't drawn over the plain ones. It
        // also fixes the size of the top's record at that of kWords, whatever the height of a
        // strip with only two words.
        Canvas strip(512, 128);
        set.add(writeMenuTexture(strip.draw(0, 0, drawWordStrip(top, 512, lit)))).addEmpty();
        set.add(writeMenuTexture(drawWordStrip(classes, 512, lit))).addEmpty();
    }
    return set.write();
}

// Seven lines, and writeTrainingMenu passes the same 7 to writeLipTable. A line added here needs
// the other number changed, too.
Bytes writeTopMessages()
{
    return writeTextTable({
        u"\uFEFFWelcome to the training!",
        u"\uFEFFThere is always\nsomething to learn.",
        u"\uFEFFPractise as long as you like.\nNobody wins or loses.",
        u"\uFEFFLearn how to fight,\none thing after another.",
        u"\uFEFFStanding still\nis no training.",
        u"\uFEFFAre you resting?\nThat is important, too.",
        u"\uFEFFCome back soon!",
    });
}

Bytes writeLessonMessages()
{
    // kLines has to agree with the 63 given to writeLipTable, and kFirstHint with the one in
    // writeLessons. Lines that aren't set below, such as 6 to 8 and 19 to 52, stay empty.
    constexpr std::size_t kLines = 63, kFirstHint = 10;
    std::vector<std::u16string_view> lines(kLines);
    lines[0] = u"\uFEFFI teach the lessons.\nWhich class are you in?";
    lines[1] = u"\uFEFFFor everybody who begins.";
    lines[2] = u"\uFEFFFor those who know\nhow to hit and guard.";
    lines[3] = u"\uFEFFFor those who want to know\neverything.";
    lines[4] = lines[5] = u"\uFEFFShall we begin?";
    lines[9] = u"\uFEFFChoose a lesson.";
    for (std::size_t i = 0; i < kLessonCount; i++)
        lines[kFirstHint + i] = kLessons[i].hint;
    lines[53] = u"\uFEFFGood choice!";
    lines[54] = u"\uFEFFWatch closely!";
    lines[55] = u"\uFEFFNow listen!";
    lines[56] = u"\uFEFFOne of my favourites!";
    lines[57] = u"\uFEFFWell done!\nThis lesson is cleared.";
    lines[58] = u"\uFEFFYou have finished\nthe first class!";
    lines[59] = u"\uFEFFYou have finished\nthe second class!";
    lines[60] = u"\uFEFFYou are a master now!";
    lines[61] = u"\uFEFFThat was the last lesson.";
    lines[62] = u"\uFEFFThere is nothing left\nthat I could teach you.";
    return writeTextTable(lines);
}

Bytes writeTitles()
{
    constexpr std::size_t kStartPrompt = 40;
    std::vector<std::u16string_view> lines(kStartPrompt + 1);
    // By id, so the lines between the ids stay empty. An id has to be below 40, or it would meet
    // the prompt or leave the table.
    for (const Lesson &lesson : kLessons)
        lines[static_cast<std::size_t>(lesson.id)] = lesson.title;
    lines[kStartPrompt] = u"\uFEFFReady? Press <pad=X> to begin.\nThe pause menu leads back.";
    return writeTextTable(lines);
}

Bytes writePages()
{
    std::vector<std::u16string_view> lines;
    for (const Lesson &lesson : kLessons)
        lines.insert(lines.end(), std::begin(lesson.pages), std::end(lesson.pages));
    return writeTextTable(lines);
}

} // namespace

// Gathers all parts into an archive of 26 entries and packs it. The pictures of the pages aren't
// among them, as they are files of their own. Entries that aren't set stay empty but keep their
// place, so the later numbers hold.
Bytes writeTrainingMenu()
{
    std::vector<Bytes> entries(26);
    // Entries count from 1 here, as in the comments of Slot, so entry 1 is stored at index 0.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, writeAnimation());
    set(2, TextureSet().addScreen(drawMenuBackground()).write());
    set(3, writeGuide(2, {0, 1}, 2, 4));
    set(4, writeGuide(3, {0, 1}, 2, 4));
    set(5, writeIconWords(3));
    TextureSet plates;
    // The order is that of the slots kPlain, kLit, kFrame and kLitLesson.
    for (const i32 look : {kPlatePlain, kPlateLit, kPlatePressed, kPlateLitDark})
        plates.addPalette(drawPlate(512, 64, look));
    set(6, plates.write());
    TextureSet parts;
    // In the order of the slots kClouds, kArrows, kClear and kNext. The empty records after them
    // bring the set to 16.
    parts.addPalette(drawClouds(7).resized(512, 128))
        .addPalette(drawArrows())
        .addPalette(drawClear())
        .addPalette(drawNext());
    for (i32 i = 0; i < 12; i++)
        parts.addEmpty();
    set(7, parts.write());
    set(8, TextureSet().addPalette(drawClassTitles()).write());
    set(9, writeWords());
    set(10, writeIconWindow(kLegendAtEdge));
    set(11, writeMessageWindow());
    set(12, writeLipTable(7));
    set(13, writeLipTable(63));
    set(14, writeTopMessages());
    set(15, writeLessonMessages());
    set(16, writeTitles());
    set(17, writePages());
    set(22, writeLessons());
    set(24, Bytes().zeros(16));
    set(26, Bytes().zeros(16));
    return pack(writeArchive(entries));
}
