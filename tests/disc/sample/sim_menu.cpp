// The Sim's menu, and what its results show beside those of the other modes.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

namespace {

using Clips = std::vector<MovieClip>;

// The size handed to writeLipTable for the last entry of the menu's archive.
constexpr i32 kVoiceLines = 84;

// Makes a clip with one picture and no labels or children. Without `outside` it has no place out
// of sight to come from.
MovieClip still(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height, MovieShift outside = {})
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside};
}

// Bitmaps: those up to the words are the pictures of the menu's set.
enum Slot : i32 {
    kPlate = 0,
    kLit = 1,
    kPanel = 2,
    kRanks = 3,
    kDigits = 4,
    kArrows = 5,
    kStar = 6,
    kPlay = 7,
    kNext = 8,
    // Slot and record part ways from here: writePictures stores the two word strips under 18 and
    // 19, not under 15 and 16. Below this the two numbers are the same.
    kWords = 15, // record 18
    kLitWords = 16,
    kGuide = 17,
};
// Slots by row, not in rising order: row 1 has 22 and row 5 has 21. Go through this table instead
// of adding the row to 20.
constexpr i32 kFaces[] = {20, 22, 23, 24, 25, 21}; // the last row is the one that comes into sight

// Rows start at 66, 128, 190, 252 and 314, and the sixth at 376. A plate is kRow - 6 = 56 high, so
// 6 stays free between two.
constexpr i32 kRow = 62, kTop = 66;

// Returns the clips and adds their names to `names`, in the same order; the pointer must not be
// null.
Clips recordRows(std::vector<std::string> *names)
{
    Clips rows;
    for (i32 row = 0; row < 6; row++) {
        names->push_back("mc_senreki_plate0" + std::to_string(row));
        // Places of the parts count from the corner of their plate, so they are the same for every
        // row and move with it.
        Clips parts = {still("mc_jyuni_suji", 8, 8, kRanks, 40, 40), still("mc_face", 54, 4, kFaces[row], 48, 48),
                       still("mc_icon_star", 300, 12, kStar, 32, 32)};
        const Clips digits = digitClips({"mc_pt_suji%02d", 0, 9, 292, 14, kDigits});
        // The digits must be among the parts before the plate is built, as the plate takes its own
        // copy of the list.
        parts.insert(parts.end(), digits.begin(), digits.end());
        rows.push_back({.name = names->back(),
                        .x = 16,
                        .y = kTop + kRow * row,
                        .slot = kPlate,
                        .width = 344,
                        .height = kRow - 6,
                        .children = parts,
                        .outside = {-600, 0}});
    }
    return rows;
}

Bytes writeMovie()
{
    std::vector<std::string> plates, rows;
    Clips clips = recordRows(&rows);
    // The sixth clip stays in `clips`, but its name goes, so the labels that bring the records in
    // name five rows. It waits below them for a roll.
    rows.pop_back();
    // Names count from 1 while the places count from 0: mc_sim_plate01 is at y 110, then 170 and
    // 230. The child names are the same in all three plates, so a child is told apart by its
    // parent.
    for (i32 i = 0; i < 3; i++) {
        plates.push_back("mc_sim_plate0" + std::to_string(i + 1));
        clips.push_back({.name = plates.back(),
                         .x = 22,
                         .y = 110 + 60 * i,
                         .slot = kPlate,
                         .width = 310,
                         .height = 46,
                         .labels = wordPlateLabels("mc_friend_text", kPlate, kLit),
                         .children = plainAndLitWord("mc_friend_text", 22, 7, kWords, kLitWords),
                         .outside = {-600, 0}});
    }
    // The arrows wait on the right, where the plates wait on the left, so the two come together
    // from both sides.
    clips.push_back(still("mc_menu_yajirusi_up", 366, kTop, kArrows, 28, 28, {600, 0}));
    // 66 + 248 + 24 = 338, so the arrow ends at 366, level with the lower part of the fifth row,
    // which ends at 370.
    clips.push_back(still("mc_menu_yajirusi_down", 366, kTop + 4 * kRow + 24, kArrows, 28, 28, {600, 0}));
    // The first child has neither picture nor size and just marks where the text goes. The second
    // is the sign for the next page, in the lower right corner.
    clips.push_back({.name = "mc_help",
                     .x = 16,
                     .y = 80,
                     .slot = kPanel,
                     .width = 346,
                     .height = 230,
                     .children = {{.name = "mc_setumeikari", .x = 24, .y = 26},
                                  still("mc_episode_next_2", 300, 186, kNext, 32, 32)},
                     .outside = {-600, 0}});
    clips.push_back(guideClip(1, 376, 110, kGuide, kGuide + 1, kGuide + 2));

    // Rows and arrows come in together, but a roll must move the rows alone. Hence three lists:
    // `records` for coming in, `rows` for rolling, `arrows` for what stays put.
    std::vector<std::string> records = rows;
    records.insert(records.end(), {"mc_menu_yajirusi_up", "mc_menu_yajirusi_down"});
    const std::vector<std::string> arrows = {"mc_menu_yajirusi_up", "mc_menu_yajirusi_down"};
    // A word strip is 32 high here, one word of the three that are drawn below one another.
    std::vector<MovieBitmap> bitmaps = {{kPlate, 512, 64},
                                        {kLit, 512, 64},
                                        {kPanel, 512, 256},
                                        {kRanks, 256, 256},
                                        {kDigits, kDigitSheet, kDigitSheet},
                                        {kArrows, 64, 64},
                                        {kStar, 64, 64},
                                        {kPlay, 128, 64},
                                        {kNext, 64, 64},
                                        {kWords, 512, 32},
                                        {kLitWords, 512, 32},
                                        {kGuide, 128, 128}};
    // The faces get a slot and a size in the movie, but writePictures has no record for them.
    for (const i32 face : kFaces)
        bitmaps.push_back({face, 64, 64});
    // The start brings the plates in. Up and down roll by one whole kRow with opposite signs, so
    // the rows land on the places of their neighbours. The two labels for going back name `plates`
    // again, which is how records and help return to the menu.
    return writeMenuMovie(
        bitmaps, clips,
        {{.name = "", .in = plates},
         {.name = "fl_sim_plate_cansel", .out = plates, .isPage = true},
         {.name = "fl_senreki_plate_in", .in = records, .isPage = true},
         {.name = "fl_senreki_plate_up", .in = rows, .roll = {0, kRow}, .isPage = true, .stay = arrows},
         {.name = "fl_senreki_plate_down", .in = rows, .roll = {0, -kRow}, .isPage = true, .stay = arrows},
         {.name = "fl_senreki_plate_cansel", .in = plates, .isPage = true},
         {.name = "fl_asobikata_plate_in", .in = {"mc_help"}, .isPage = true},
         {.name = "fl_asobikata_plate_cansel", .in = plates, .isPage = true}});
}

// Cells 0 to 10.
Canvas drawRankNumbers()
{
    // At 256 the sheet has cells of 64, four to a row, which is what the 10 added below relies on.
    Canvas sheet = drawMenuDigits().resized(256, 256);
    Canvas art = menuArt(64, 64);
    art.title(8, 156, 150, u"10", {255, 255, 255}, {28, 60, 110}, 10);
    // Cell 10 is in column 10 % 4 = 2 and row 10 / 4 = 2, so it goes to 128, 128.
    return sheet.draw(128, 128, finishArt(art));
}

Canvas drawStars()
{
    Canvas sheet(64, 64);
    // Cells of 32, two to a row: 3 goes to 32, 32. The colour follows i % 2, so the left column is
    // gold and the right one pale.
    for (i32 i = 0; i < 4; i++) {
        Canvas art = menuArt(32, 32);
        art.title(2, 88, 108, u"★", i % 2 ? Colour{255, 240, 170} : Colour{255, 200, 60}, {110, 60, 20}, 6);
        sheet.draw(i % 2 * 32, i / 2 * 32, finishArt(art));
    }
    return sheet;
}

Bytes writePictures()
{
    // The order is that of the three plates. Both strips are drawn from this one list, so a word
    // has the same row plain and lit.
    const std::vector<std::u16string_view> words = {u"New training", u"Best results", u"How to play"};
    const Canvas next = drawMenuSigns({{u"▶", {214, 120, 40}}});
    // The keys are record numbers. They match the slots as far as kNext, and the word strips are
    // given by number because theirs differ.
    return writeRecords(20, {{kPlate, drawPlate(512, 64, kPlatePlain)},
                             {kLit, drawPlate(512, 64, kPlateLit)},
                             {kPanel, drawWindow(512, 256)},
                             {kRanks, drawRankNumbers()},
                             {kDigits, drawMenuDigits()},
                             {kArrows, drawArrows()},
                             {kStar, drawStars()},
                             {kNext, next.stretched(0, 0, 64, 64, 64, 64)},
                             {18, drawWordStrip(words, 512, false)},
                             {19, drawWordStrip(words, 512, true)}});
}

Bytes writeHelp()
{
    // One entry is one page, and each begins with the mark U+FEFF. Lines break just where \n
    // stands; two pieces of text side by side join without a break. No page has more than five
    // lines, empty ones included, and no line more than 31 characters, so new text of that size
    // takes no more room.
    return writeTextTable({
        u"\uFEFFYou train one fighter for\nseventy days.\n\nEach day you choose what to\ndo.",
        u"\uFEFFTRAIN makes him stronger,\nbut it takes health.\n\nThe same training again and\nagain goes better and "
        u"better.",
        u"\uFEFFGO OUT and you meet people.\nSome are kind.\n\nSome are after your purse.",
        u"\uFEFFREST brings back half of your\nhealth.\n\nWith 20 or less there is\nno other choice.",
        u"\uFEFFRECOVER brings all of it back.\n\nYou can do that once in\nthirty days.",
        u"\uFEFFEvery tenth day ends with\na battle.\n\nLose it, and the training\nis over.",
        u"\uFEFFAttack, defence and health go\nwith you into the battle.\n\nSo do the things that you\nhave been "
        u"given.",
        u"\uFEFFYour score raises your level.\n\nThe second number of attack and\ndefence is the most that your\nlevel "
        u"allows.",
        u"\uFEFFAfter a battle you can stop.\n\nThen your score turns into\nmoney.",
        u"\uFEFFWho wins the last battle, too,\ngets a star.",
        u"\uFEFFStart opens a menu where you\ncan look at your things or\ngive up.\n\nHave fun!",
    });
}

} // namespace

Bytes writeSimMenuMember()
{
    // An entry is known by its place, so a new one in the middle would move all that follow. The
    // three empty ones after the guide keep places within that set, not in this list.
    const std::vector<Bytes> entries = {
        writeMovie(),
        writePictures(),
        writeIconWords(),
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(2).addEmpty().addEmpty().addEmpty().write(),
        writeIconWindow(),
        writeFighterChips(),
        writeHelp(),
        writeLipTable(kVoiceLines),
    };
    // The archive is put together first and then packed as a whole.
    return pack(writeArchive(entries));
}

// The results: the run is over, goes on, ends by choice, or is complete.
namespace {

// Slots of the results' movie. drawSimResult has record numbers of its own: the big words have
// slots 18 and 19 here and keys 8 and 29 there, so don't carry a value from one to the other.
enum ResultSlot : i32 {
    kResultPlate = 0,
    kResultPanel = 1,
    kResultLit = 4,
    kAnswers = 10,
    kLitAnswers = 9,
    kCleared = 18,
    kOver = 19
};
// Windows rest 400 lower until their label brings them up.
constexpr MovieShift kBelow = {0, 400};

// Builds the frame that the four results share. It is 432 wide at x 40, so its middle is at 256,
// and its parts are placed from its corner.
MovieClip window(const std::string &name, const Clips &parts)
{
    MovieClip clip = still(name, 40, 150, kResultPanel, 432, 148, kBelow);
    clip.children = parts;
    return clip;
}

Canvas drawBigWords(std::initializer_list<std::u16string_view> words)
{
    constexpr float kSize = 130;
    Canvas sheet(512, 256);
    // Each word takes a row of 64, so the sheet of 256 has room for four. Order counts, as a row
    // is found by its place.
    for (i32 y = 0; const std::u16string_view word : words) {
        Canvas art = menuArt(512, 64);
        // Half of what is left beside the word. A word wider than the art would give a value below
        // zero and lose both its ends.
        const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, word, true)) / 2;
        art.title(left, 142, kSize, word, {255, 226, 120}, {60, 40, 80}, 10);
        sheet.draw(0, y, finishArt(art));
        y += 64;
    }
    return sheet;
}

} // namespace

SimResultParts describeSimResult()
{
    // Sent when a run that goes on, ends by choice or is complete leaves the screen; the label
    // fl_gameover_out sends nothing. Within this function the name hides the menu's slot kNext.
    const std::pair<std::string, std::string> kNext = {"trig", "3"};
    // Has no picture or size: it marks where the question is written, above the two answers.
    Clips question = {{.name = "mc_sim_text_kari", .x = 30, .y = 16}};
    for (i32 i = 0; i < 2; i++) {
        // The answers are at y 50 and 96, and the second ends at 136, within the window's 148. At
        // 96 and 240 wide, they have 96 free on either side.
        MovieClip answer = still("mc_yes_no_text0" + std::to_string(i + 1), 96, 50 + 46 * i, kResultPlate, 240, 40);
        answer.labels = wordPlateLabels("mc_yes_no_text", kResultPlate, kResultLit);
        // The two words trade places. Before they are brought in, the plain one is at 2060 - 2000
        // = 60, in sight, and the lit one at 60 + 2000 = 2060, far off. Bringing both in puts the
        // lit one at 60 and the plain one at 2060.
        answer.children = {still("mc_yes_no_text_off", 2060, 4, kAnswers, 256, 32, {-2000, 0}),
                           still("mc_yes_no_text_on", 60, 4, kLitAnswers, 256, 32, {2000, 0})};
        question.push_back(answer);
    }
    // The strip is 512 wide and the window begins at 40, so -40 brings it back to the screen's
    // left edge and its centred text stays centred.
    const auto words = [](const std::string &name, i32 y, i32 slot) { return still(name, -40, y, slot, 512, 64); };
    // A single line at 42 has 42 free above and below in a window of 148. Two lines go at 10 and
    // 10 + 64 = 74, so they touch without overlapping. Every window has a label to come in and one
    // to leave, named in pairs.
    return {
        .bitmaps = {{kAnswers, 256, 32}, {kLitAnswers, 256, 32}, {kCleared, 512, 64}, {kOver, 512, 64}},
        .clips = {window("mc_gameover", {words("mc_gameover_text", 42, kOver)}), window("mc_zokkou", question),
                  window("mc_syugyo", {words("mc_syugyo_text", 42, kCleared)}),
                  window("mc_gameclear",
                         {words("mc_clear_text01", 10, kCleared), words("mc_clear_text02", 74, kCleared)})},
        .labels = {{.name = "fl_gameover_in", .in = {"mc_gameover"}},
                   {.name = "fl_gameover_out", .out = {"mc_gameover"}},
                   {.name = "fl_zokkou_in", .in = {"mc_zokkou"}},
                   {.name = "fl_zokkou_out", .signals = {kNext}, .out = {"mc_zokkou"}},
                   {.name = "fl_syugyo_in", .in = {"mc_syugyo"}},
                   {.name = "fl_syugyo_out", .signals = {kNext}, .out = {"mc_syugyo"}},
                   {.name = "fl_gameclear_in", .in = {"mc_gameclear"}},
                   {.name = "fl_gameclear_out", .signals = {kNext}, .out = {"mc_gameclear"}}},
    };
}

std::map<i32, Canvas> drawSimResult()
{
    // Yes is the first row and no the second, in the plain strip as in the lit one; the clips
    // mc_yes_no_text01 and 02 stand in that order too.
    const std::vector<std::u16string_view> answers = {u"Yes, go on", u"No, stop"};
    return {{9, drawWordStrip(answers, 256, false)},
            {10, drawWordStrip(answers, 256, true)},
            {8, drawBigWords({u"Your training ends", u"Seventy days are over!", u"You made it!"})},
            {29, drawBigWords({u"The training is over"})}};
}
