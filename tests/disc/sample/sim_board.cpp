// The Sim's board: days, the fighter's numbers, the monitor, and what to do today.
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/ultimate.h"

#include <utility>

namespace {

using Clips = std::vector<MovieClip>;

// The two must be different vectors, as inserting a vector's own range into itself is not allowed.
void add(Clips *clips, const Clips &more)
{
    clips->insert(clips->end(), more.begin(), more.end());
}

// Works on a copy of the first list, so the caller's list stays as it is unless the result is
// assigned back to it.
std::vector<std::string> joined(std::vector<std::string> names, const std::vector<std::string> &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// A clip without labels, children or a shift; callers that need one of these set it on the result
// before they add it.
MovieClip still(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height)
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height};
}

// Bitmaps: the first three change, and the others are the pictures of the board's set in their order.
enum Slot : i32 {
    kFace,
    kScene,
    kVisitor,
    // The board's set starts here: a slot's record is the slot less this one. New pictures belong
    // behind it, in the order of the set.
    kPlate,
    kLitPlate,
    kGreyPlate,
    kDigits,
    kDay,
    kFirstWord,
    // Leaves room for nine words, 8 to 16, one for each button. Another button needs this
    // distance, the two loops over nine and the list of texts changed together.
    kDarkStar = kFirstWord + 9,
    kStar,
    kDarkLamp,
    kLamp,
    kSun,
    kSwords,
    kGreen,
    kRed,
    kTile,
    kAttack,
    kDefence,
    kScore,
    kItem,
    kZeros,
    kFrame,
    kSlots,
};
// The arena has no slot in this movie; it is merely the last record of the set. The frame, the
// last picture that has one, is record 28.
constexpr i32 kPictures = 31, kArena = 30;

// The parts fit between these edges: the monitor covers 16 to 316, and the buttons, 176 wide, go
// from 324 to exactly 500.
constexpr i32 kLeft = 16, kColumn = 324, kRight = 500;
constexpr i32 kTimerTop = 8, kStatsTop = 50, kMonitorTop = 114, kRow = 50;

// A wide picture moves the fighter up by 24, so nothing stands above him. What is lost of his gauge waits behind the
// plates beside him, before and after that.
constexpr i32 kFighterTop = 30, kFighterWidth = 170, kStatWidth = 98;
// Comes to 185, one pixel inside the fighter's plate, which ends at 186, so no gap shows between
// them.
constexpr i32 kStatsLeft = kLeft + kFighterWidth - 1;

MovieClip timer()
{
    Clips parts = {still("mc_day", 8, 4, kDay, 64, 32)};
    add(&parts, digitClips({"mc_sim_time_num%02d", 0, 3, 112, 7, kDigits}));
    // The ten lamps are 14 apart and as wide, from 120 to 260, which leaves the sign at 264 free.
    // The name has a fixed 0 before the number, so it suits single digits alone.
    for (i32 lamp = 0; lamp < 10; lamp++) {
        MovieClip clip = still("mc_turn_lamp0" + std::to_string(lamp), 120 + 14 * lamp, 12, kDarkLamp, 14, 16);
        // Both labels show the same lit picture.
        clip.labels = {{.name = "fl_on_start", .slot = kLamp}, {.name = "fl_red_on", .slot = kLamp}};
        parts.push_back(clip);
    }
    MovieClip icon = still("mc_icon_zephra_00", 264, 3, kSun, 32, 32);
    icon.labels = {{.name = "fl_turn_on", .slot = kSun}, {.name = "fl_enemy_on", .slot = kSwords}};
    parts.push_back(icon);
    return {.name = "mc_icon_timer",
            .x = kStatsLeft,
            .y = kTimerTop,
            .slot = kPlate,
            .width = kRight - kStatsLeft,
            .height = 38,
            .labels = {{.name = "fl_start", .signals = {{"trig", "3"}}, .slot = kPlate},
                       {.name = "fl_enemy_on", .signals = {{"trig", "1"}}, .slot = kLitPlate}},
            .children = parts};
}

MovieClip fighter()
{
    // The gauge ends flush with the plate: 170 - 155 = 15 is its left edge. The red part starts
    // where the green one ends, at the plate's right edge, which is 186 on the screen.
    constexpr i32 kGaugeWidth = 155, kGauge = kFighterWidth - kGaugeWidth, kGaugeTop = 46, kStars = 54;
    Clips parts = {still("mc_face", 6, 3, kFace, 42, 42),
                   still("mc_gauge_green", kGauge, kGaugeTop, kGreen, kGaugeWidth, 11),
                   still("mc_gauge_red", kGauge + kGaugeWidth, kGaugeTop, kRed, kGaugeWidth, 11)};
    // The stars are numbered from the right: the first one made, at 54, is 06 and the last, at 54
    // + 15 * 6 = 144, is 00. They are 16 wide and 15 apart, so neighbours overlap by one pixel.
    for (i32 star = 0; star < 7; star++) {
        MovieClip clip = still("mc_star_anime0" + std::to_string(6 - star), kStars + 15 * star, 4, kDarkStar, 16, 18);
        clip.labels = {{.name = "fl_on_start", .slot = kStar}, {.name = "fl_on_loop", .slot = kStar}};
        parts.push_back(clip);
    }
    add(&parts, digitClips({"mc_status_num%02d", 0, 3, kFighterWidth - 10, 21, kDigits, 20, 24}));
    return {.name = "mc_chara_pt_plate",
            .x = kLeft,
            .y = kFighterTop,
            .slot = kTile,
            .width = kFighterWidth,
            .height = 60,
            .children = parts};
}

// One number is shown in two sizes: its digits 2 and 3 come from the first call, in the usual
// size, and the digits 0 and 1 from the second, to their right and 18 by 22. Both calls use the
// same pattern of names, so their ranges must not overlap.
MovieClip statPlate(const std::string &name, const char *digits, i32 x, i32 word)
{
    Clips parts = {still("mc_word", 8, 2, word, 120, 26)};
    add(&parts, digitClips({digits, 2, 2, 50, 28, kDigits}));
    add(&parts, digitClips({digits, 0, 2, 92, 30, kDigits, 18, 22}));
    return {.name = name, .x = x, .y = kStatsTop, .slot = kTile, .width = kStatWidth, .height = 58, .children = parts};
}

// The digit clips start at number 2, seven of them, so 02 to 08. In the place of 00 and 01 there
// is a fixed picture of two zeros, which means that the last two digits of a score are not shown
// as they are.
MovieClip score()
{
    Clips parts = {still("mc_word", 8, 2, kScore, 120, 26), still("mc_zeros", 84, 33, kZeros, 26, 17)};
    add(&parts, digitClips({"mc_score_num%02d", 2, 7, 88, 33, kDigits, 12, 17}));
    return {.name = "mc_point_plate",
            .x = kStatsLeft + 2 * kStatWidth + 4,
            .y = kStatsTop,
            .slot = kTile,
            .width = 110,
            .height = 58,
            .children = parts};
}

// The visitor waits 600 below, and one label alone brings him in. He comes after the scene among
// the children, as the scene fills the frame that he stands in.
MovieClip monitor()
{
    constexpr MovieShift kOut = {0, 600};
    // Two labels give both signals, first 0 and then 2. The label that takes out just the visitor
    // gives none.
    const std::pair<std::string, std::string> kEmpty = {"trig", "0"}, kDone = {"trig", "2"};
    MovieClip visitor = still("mc_visitor", 84, 42, kVisitor, 128, 144);
    visitor.outside = kOut;
    const std::vector<std::string> guest = {"mc_visitor"};
    return {.name = "mc_sim_monita",
            .x = kLeft,
            .y = kMonitorTop,
            .slot = kFrame,
            .width = 300,
            .height = 200,
            .labels = {{.name = "fl_start", .isPage = true},
                       {.name = "fl_monita_off", .signals = {kEmpty, kDone}, .isPage = true},
                       {.name = "fl_chara_out", .signals = {kEmpty, kDone}, .isPage = true},
                       {.name = "fl_chara_in", .in = guest, .isPage = true},
                       {.name = "fl_chara_only_out", .isPage = true}},
            .children = {still("mc_scene", 8, 8, kScene, 284, 184), visitor}};
}

// Good for 0 to 9, since the 0 before the number is part of the text.
std::string buttonName(i32 button)
{
    return "mc_sim_botan0" + std::to_string(button);
}

std::vector<std::string> buttonNames(i32 first, i32 count)
{
    std::vector<std::string> names;
    for (i32 i = 0; i < count; i++)
        names.push_back(buttonName(first + i));
    return names;
}

// The number picks name and word, the row the height. Button 6 is mc_sim_botan06 with the word in
// slot 8 + 6 = 14, and row 0 puts it at 114. Actions, answers and trainings share the same column,
// so one group has to go out before another comes in. The shift of 260 takes a button from 324 to
// 584, beyond the right edge.
MovieClip button(i32 number, i32 row)
{
    std::vector<MovieLabel> labels = plateLabels(kPlate, kLitPlate);
    labels.push_back({.name = "fl_no_select", .slot = kGreyPlate});
    return {.name = buttonName(number),
            .x = kColumn,
            .y = kMonitorTop + kRow * row,
            .slot = kPlate,
            .width = 176,
            .height = 44,
            .labels = labels,
            .children = {still("mc_word", 0, 6, kFirstWord + number, 176, 32)},
            .outside = {260, 0}};
}

// The sheet has four cells of 64 by 64 in a row, counted from the left: cell 1 starts at 64, 0 and
// cell 5 at 64, 64. Source and result have the same size, so nothing is scaled.
Canvas cut(const Canvas &sheet, u32 cell)
{
    return sheet.stretched(cell % 4 * 64, cell / 4 * 64, 64, 64, 64, 64);
}

// Takes the left part of a word's plate without scaling, so a text wider than the given width is
// cut off.
Canvas word(std::u16string_view text, u32 width, bool lit = false)
{
    return drawPlateWord(text, lit).stretched(0, 0, width, 32, width, 32);
}

// The word is centred on 88, the middle of a button 176 wide. That part is stretched to the
// bitmap's 256, and the button's clip presses it back to 176, so the letters end up in their own
// proportions.
Canvas centredWord(std::u16string_view text)
{
    return drawPlateWord(text, false, 88).stretched(0, 0, 176, 32, 256, 32);
}

// The centre is the middle of the art, 224 by 192 for a picture of 64 by 64. The smaller disc
// leaves a white ring 18 wide.
Canvas drawDot(Colour colour)
{
    Canvas art = menuArt(64, 64);
    art.disc(112, 96, 84, {255, 255, 255}).disc(112, 96, 66, colour);
    return finishArt(art);
}

Canvas drawStar(Colour colour)
{
    Canvas art = menuArt(64, 64);
    art.title(2, 176, 220, u"★", colour, {40, 46, 80}, 8);
    return finishArt(art);
}

// The light ground is filled first and shows as an edge 6 wide where the shade on top leaves it
// free.
Canvas drawTile()
{
    Canvas art = menuArt(256, 64);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.fill(0, 0, right, bottom, {214, 230, 246});
    art.shade(6, 6, right - 6, bottom - 6, {52, 92, 150}, {30, 58, 110});
    return finishArt(art);
}

// Drawn in the picture's own size, without menuArt, and filled to the edges with no border, so the
// gauge's colour reaches from end to end.
Canvas drawBar(Colour light, Colour dark)
{
    Canvas bar(256, 64);
    return bar.shade(0, 0, 256, 64, light, dark);
}

Canvas drawGreyPlate()
{
    Canvas art = menuArt(512, 64);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(2, 2, right - 2, bottom - 2, 46, {120, 126, 140, 220}, {90, 96, 110, 220});
    return finishArt(art);
}

} // namespace

Bytes writeSimBoardMovie()
{
    // The first button of each group. They follow the order of the texts in writeSimBoardPictures:
    // four actions, two answers, three trainings.
    constexpr i32 kActions = 0, kAnswers = 4, kTrainings = 6;
    // The fighter has to come before the two plates: the red part of his gauge waits at 186 to
    // 341, and they cover that from 185 to 381. Later clips lie over earlier ones.
    Clips clips = {monitor(),
                   timer(),
                   score(),
                   fighter(),
                   statPlate("mc_at_plate", "mc_at_num%02d", kStatsLeft, kAttack),
                   statPlate("mc_df_plate", "mc_df_num%02d", kStatsLeft + kStatWidth, kDefence)};
    // Three holders without a picture of their own, each with a child that is 600 too low until
    // the label brings it in. The children may share one name because each belongs to its own
    // holder.
    for (i32 i = 0; i < 3; i++) {
        MovieClip item = still("mc_item", 0, 0, kItem, 24, 24);
        item.outside = {0, 600};
        clips.push_back({.name = "mc_plate_orrelin" + std::to_string(i),
                         .x = kLeft + 2 + 26 * i, // beside the monitor in a wide picture
                         .y = kMonitorTop + 12,
                         .labels = {{.name = "fl_on_start", .in = {"mc_item"}, .isPage = true},
                                    {.name = "fl_off_start", .isPage = true}},
                         .children = {item}});
    }
    for (i32 i = 0; i < 4; i++)
        clips.push_back(button(kActions + i, i));
    // The two answers take the rows 1 and 2, the middle of the column of four.
    for (i32 i = 0; i < 2; i++)
        clips.push_back(button(kAnswers + i, i + 1));
    for (i32 i = 0; i < 3; i++)
        clips.push_back(button(kTrainings + i, i));

    // The sizes must agree with what writeSimBoardPictures draws: the day's word is cut to 64, the
    // names of the plates to 128, and the buttons' words are stretched to 256.
    std::vector<MovieBitmap> bitmaps = {{kFace, 64, 64},
                                        {kScene, 256, 128},
                                        {kVisitor, 128, 128},
                                        {kPlate, 512, 64},
                                        {kLitPlate, 512, 64},
                                        {kGreyPlate, 512, 64},
                                        {kDigits, kDigitSheet, kDigitSheet},
                                        {kDay, 64, 32}};
    for (i32 i = 0; i < 9; i++)
        bitmaps.push_back({kFirstWord + i, 256, 32});
    for (const i32 sign : {kDarkStar, kStar, kDarkLamp, kLamp, kSun, kSwords, kItem})
        bitmaps.push_back({sign, 64, 64});
    for (const i32 part : {kGreen, kRed, kTile})
        bitmaps.push_back({part, 256, 64});
    for (const i32 name : {kAttack, kDefence, kScore})
        bitmaps.push_back({name, 128, 32});
    bitmaps.push_back({kZeros, 64, 32});
    bitmaps.push_back({kFrame, 512, 256});

    const std::vector<std::string> actions = buttonNames(kActions, 4), answers = buttonNames(kAnswers, 2),
                                   trainings = buttonNames(kTrainings, 3);
    // The first label has no name and brings in the actions, so they are there without being
    // called for. Going back from the trainings brings the actions in again, just as the label for
    // the buttons themselves does.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "", .in = actions},
                           {.name = "fl_botan_in", .in = actions, .isPage = true},
                           {.name = "fl_botan_out", .out = actions, .isPage = true},
                           {.name = "fl_syugyo_botan_in", .in = trainings, .isPage = true},
                           {.name = "fl_syugyo_botan_out", .out = trainings, .isPage = true},
                           {.name = "fl_syugyo_cancel", .in = actions, .isPage = true},
                           {.name = "fl_select_in", .in = answers, .isPage = true},
                           {.name = "fl_select_out", .out = answers, .isPage = true}});
}

Bytes writeSimBoardPictures()
{
    constexpr std::u16string_view kButtons[] = {u"Train", u"Go out", u"Rest",  u"Recover", u"Yes",
                                                u"No",    u"Run",    u"Climb", u"Swim"};
    const Canvas signs = drawMenuSigns({{u"☀", {240, 170, 50}}, {u"⚔", {214, 70, 60}}, {u"♦", {150, 90, 200}}});
    // Slots count the three changing bitmaps as well, the set's records don't. The plate, slot 3,
    // becomes record 0, and the frame, slot 31, record 28. Passing one of the first three slots
    // would give a negative record.
    const auto record = [](i32 slot) { return slot - kPlate; };
    std::map<i32, Canvas> pictures = {
        {record(kPlate), drawPlate(512, 64, kPlatePlain)},
        {record(kLitPlate), drawPlate(512, 64, kPlateLit)},
        {record(kGreyPlate), drawGreyPlate()},
        {record(kDigits), drawMenuDigits()},
        {record(kDay), word(u"Day", 64)},
        {record(kDarkStar), drawStar({70, 84, 120})},
        {record(kStar), drawStar({255, 214, 70})},
        {record(kDarkLamp), drawDot({50, 64, 100})},
        {record(kLamp), drawDot({255, 150, 50})},
        {record(kSun), cut(signs, 0)},
        {record(kSwords), cut(signs, 1)},
        {record(kItem), cut(signs, 2)},
        {record(kGreen), drawBar({150, 236, 120}, {50, 170, 70})},
        {record(kRed), drawBar({236, 100, 90}, {150, 30, 40})},
        {record(kTile), drawTile()},
        {record(kAttack), word(u"Attack", 128)},
        {record(kDefence), word(u"Defence", 128)},
        {record(kScore), word(u"Score", 128)},
        {record(kZeros), word(u"00", 64)},
        {record(kFrame), drawWindow(512, 256)},
        {kArena, drawSimArena()},
    };
    // The words go to the records 5 to 13, in the order of the texts. Emplacing would not replace
    // a picture already there, so these records must be free.
    for (i32 i = 0; i < 9; i++)
        pictures.emplace(record(kFirstWord + i), centredWord(kButtons[i]));
    return writeRecords(kPictures, pictures);
}

// How the numbers change, over the monitor.
namespace {

enum ChangeSlot : i32 {
    kChangeArrow,
    // A slot may show one of several pictures, so slots and records differ here: this one stands
    // for the records 0 and 1, the steps for 2 to 6, and the digits follow as record 7.
    kStat,  // two pictures
    kSteps, // five
    kChangeDigits,
    kSigns,
    kSurprise,
    kLevelUp,
    kPanel,
};

// The names of arrow and digits are made from the prefix, but the sign's is given whole, because
// the two plates don't form it alike: mc_plus_minus stands beside mc_pt, mc_score_plus_minus
// beside mc_score.
MovieClip amountPlate(const std::string &name, const std::string &prefix, const std::string &sign, i32 digits)
{
    const std::string numbers = prefix + "_num%02d";
    Clips parts = {still("mc_panel", 0, 0, kPanel, 260, 60), still(prefix + "_yajirusi", 10, 10, kChangeArrow, 40, 40),
                   still(sign, 54, 14, kSigns, 32, 32)};
    // The pattern is handed over as a plain pointer, so the string has to live until the call is
    // done; a temporary one put together in an earlier statement would not.
    add(&parts, digitClips({numbers.c_str(), 0, digits, 246, 17, kChangeDigits}));
    std::vector<std::string> names;
    // Runs after the last part is added, so that each of them is moved 800 down and named. A part
    // added later would stand on the screen from the start and be missing from both labels.
    for (MovieClip &part : parts) {
        part.outside = {0, 800};
        names.push_back(part.name);
    }
    return {
        .name = name,
        .x = 36,
        .y = 180,
        .labels = {{.name = "fl_start", .signals = after(15, "trig", "1"), .in = names, .isPage = true},
                   {.name = "fl_out", .signals = after(20, "trig", "0"), .in = names, .isPage = true, .leaves = true}},
        .children = parts};
}

// The shift is on the picture inside and not on the clip, so the label can bring it in by itself.
// The trigger tells the game which one is done: 2 for the surprise, 3 for the new level.
MovieClip popUp(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height, const std::string &trigger)
{
    MovieClip picture = still("mc_picture", 0, 0, slot, width, height);
    picture.outside = {0, 800};
    return {
        .name = name,
        .x = x,
        .y = y,
        .labels = {{.name = "fl_start", .signals = after(50, "trig", trigger), .in = {"mc_picture"}, .leaves = true}},
        .children = {picture}};
}

// The text starts at a fixed 10 and is not centred, which suits two characters. For a single one a
// space in front moves it towards the middle, as with the exclamation mark.
Canvas drawStep(std::u16string_view text)
{
    Canvas art = menuArt(64, 64);
    art.title(10, 140, 130, text, {255, 255, 255}, {28, 60, 110}, 10);
    return finishArt(art);
}

// Centred by the measured width in an art of 256 * 3.5 = 896. A text wider than that would start
// left of the edge.
Canvas drawBanner(std::u16string_view text, Colour colour)
{
    constexpr float kSize = 140;
    Canvas art = menuArt(256, 64);
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, text, true)) / 2;
    art.title(left, 146, kSize, text, colour, {90, 40, 20}, 12);
    return finishArt(art);
}

} // namespace

Bytes writeSimChangesMovie()
{
    std::vector<std::string> marks;
    Clips clips;
    // The marks stand at 46, 128 and 210, the middle one 26 lower. The step's picture is a child,
    // so it moves along with its mark, which waits 400 above.
    for (i32 i = 0; i < 3; i++) {
        marks.push_back("mc_mark0" + std::to_string(i));
        clips.push_back({.name = marks.back(),
                         .x = 46 + 82 * i,
                         .y = 150 + 26 * (i % 2),
                         .slot = kStat,
                         .width = 72,
                         .height = 72,
                         .labels = {{.name = "fl_start"}},
                         .children = {still("mc_pt_obj", 34, 38, kSteps, 48, 48)},
                         .outside = {0, -400}});
    }
    // The counts are of digits: five for the fighter's numbers and nine for the score. The score's
    // plate on the board has the same nine places, seven digits and the two fixed zeros.
    clips.push_back(amountPlate("mc_pt_up_down", "mc_pt", "mc_plus_minus", 5));
    clips.push_back(amountPlate("mc_score_up_down", "mc_score", "mc_score_plus_minus", 9));
    clips.push_back(popUp("mc_surprise_icon", 126, 160, kSurprise, 80, 96, "2"));
    clips.push_back(popUp("mc_level_up", 36, 120, kLevelUp, 260, 60, "3"));
    // The signal 1 is given at once and those that end in 0 are put behind it, so the game sees
    // the start before the end.
    std::vector<std::pair<std::string, std::string>> signals = {{"trig", "1"}};
    for (const auto &signal : after(30, "trig", "0"))
        signals.push_back(signal);
    return writeMenuMovie(
        {{kChangeArrow, 64, 32},
         {kStat, 64, 64},
         {kSteps, 64, 64},
         {kChangeDigits, kDigitSheet, kDigitSheet},
         {kSigns, 64, 32},
         {kSurprise, 64, 64},
         {kLevelUp, 256, 64},
         {kPanel, 512, 256}},
        clips, {{.name = "fl_at_df_in", .signals = signals, .in = marks, .isPage = true, .leaves = true}}, {});
}

Bytes writeSimChangesPictures()
{
    const Canvas signs = drawMenuSigns({{u"⚔", {214, 90, 60}}, {u"♜", {60, 120, 200}}});
    // One picture with two halves: plus in the left 32 pixels, minus in the right. The steps are
    // drawn at 64 by 64 and halved to fit.
    Canvas plusMinus(64, 32);
    for (i32 i = 0; i < 2; i++)
        plusMinus.draw(32 * i, 0, drawStep(i ? u"−" : u"+").resized(32, 32));
    // Fourteen records, of which 12 and 13 get no picture. The steps run from −2 in record 2 to +2
    // in record 6, so a change's record is the change plus 4.
    return writeRecords(14, {{0, cut(signs, 0)},
                             {1, cut(signs, 1)},
                             {2, drawStep(u"−2")},
                             {3, drawStep(u"−1")},
                             {4, drawStep(u"±0")},
                             {5, drawStep(u"+1")},
                             {6, drawStep(u"+2")},
                             {7, drawMenuDigits()},
                             {8, plusMinus},
                             {9, drawStep(u" !")},
                             {10, drawBanner(u"Level up!", {255, 226, 90})},
                             {11, drawWindow(512, 256)}});
}

// The same picture twice: the game takes the first one for losses.
Bytes writeSimArrows()
{
    // The two signs lie side by side in the first 128 by 64 of the sheet. Halving that gives 64 by
    // 32, the size of the arrow's bitmap in writeSimChangesMovie.
    const Canvas signs = drawMenuSigns({{u"▲", {60, 170, 90}}, {u"▼", {214, 70, 60}}});
    const Canvas arrows = signs.stretched(0, 0, 128, 64, 64, 32);
    return writeRecords(2, {{0, arrows}, {1, arrows}});
}

// The menu that Start opens.
namespace {

enum WindowSlot : i32 {
    // The slots have the same numbers as the records in writeSimWindowPictures, so a picture moved
    // in the one must be moved in the other.
    kWindowPlate,
    kWindowLit,
    kWindowWords,
    kWindowLitWords,
    kWindowPanel,
};

} // namespace

Bytes writeSimWindowMovie()
{
    // Enough to clear the left edge: the panel covers 86 to 426 and goes to -414 to -74, and the
    // plates lie within its width.
    constexpr MovieShift kOut = {-500, 0};
    MovieClip panel = still("mc_panel", 86, 128, kWindowPanel, 340, 176);
    panel.outside = kOut;
    Clips clips = {panel};
    std::vector<std::string> all = {panel.name};
    // The names count from 1. The rows start at 142, 192 and 242, and the last one ends at 284,
    // within the panel's 128 to 304.
    for (i32 i = 0; i < 3; i++) {
        const std::string number = std::to_string(i + 1);
        const i32 y = 142 + 50 * i;
        clips.push_back({.name = "mc_menu_plate_" + number,
                         .x = 106,
                         .y = y,
                         .slot = kWindowPlate,
                         .width = 300,
                         .height = 42,
                         .labels = wordPlateLabels("mc_menu_text", kWindowPlate, kWindowLit),
                         .children = plainAndLitWord("mc_menu_text", 20, 5, kWindowWords, kWindowLitWords),
                         .outside = kOut});
        // Has no picture of its own and lies on the plate of the same number, 10 to the right and
        // 8 below its corner.
        clips.push_back({.name = "mc_item_name_" + number, .x = 116, .y = y + 8, .outside = kOut});
        // Whatever is added to the window must be added to this list too, as the four labels know
        // the window's parts by it alone.
        all = joined(all, {"mc_menu_plate_" + number, "mc_item_name_" + number});
    }
    // The pad is true from the moment the window comes in until it goes out, and the last argument
    // gives its value at the start. The two labels for the width of the picture move nothing: they
    // keep the whole window and give a signal.
    return writeMenuMovie(
        {{kWindowPlate, 512, 64},
         {kWindowLit, 512, 64},
         {kWindowWords, 512, 32},
         {kWindowLitWords, 512, 32},
         {kWindowPanel, 512, 256}},
        clips,
        {{.name = "fl_window_in", .signals = {{"pad", "true"}}, .in = all, .isPage = true},
         {.name = "fl_wide", .signals = {{"trig", "0"}}, .isPage = true, .stay = all},
         {.name = "fl_normal", .signals = {{"trig", "0"}}, .isPage = true, .stay = all},
         {.name = "fl_window_out", .signals = {{"pad", "false"}, {"trigger", "end"}}, .out = all, .isPage = true}},
        {{"pad", "false"}});
}

Bytes writeSimWindowPictures()
{
    // In the order of the plates: the first word belongs to mc_menu_plate_1. The plain and the lit
    // strip are drawn from the same list, so they can't get out of step.
    const std::vector<std::u16string_view> words = {u"Go on", u"My items", u"Give up"};
    return writeRecords(6, {{0, drawPlate(512, 64, kPlatePlain)},
                            {1, drawPlate(512, 64, kPlateLit)},
                            {2, drawWordStrip(words, 512, false)},
                            {3, drawWordStrip(words, 512, true)},
                            {4, drawWindow(512, 256)}});
}

// Who meets whom, before the battle.
Bytes writeSimRoundMovie()
{
    enum RoundSlot : i32 { kPlayer, kRival, kSign, kWord, kNumbers };
    // The place also decides the side from which a face comes: 0 counts as false, so the left one
    // waits at -400 and the right one at 256 + 400.
    const auto face = [](const std::string &name, i32 x, i32 slot) {
        MovieClip clip = still(name, x, 10, slot, 256, 400);
        clip.outside = {x ? 400 : -400, 0};
        return clip;
    };
    Clips clips = {face("mc_player", 0, kPlayer), face("mc_rival", 256, kRival),
                   still("mc_versus", 224, 190, kSign, 64, 64), still("mc_round", 156, 40, kWord, 160, 40)};
    add(&clips, digitClips({"mc_round_num%02d", 0, 2, 356, 42, kNumbers, 36, 38}));
    // The label without a name brings in both faces. Sign, word and digits have no shift and are
    // in their places from the start.
    return writeMenuMovie({{kPlayer, 256, 512},
                           {kRival, 256, 512},
                           {kSign, 64, 64},
                           {kWord, 128, 32},
                           {kNumbers, kDigitSheet, kDigitSheet}},
                          clips, {{.name = "", .in = {"mc_player", "mc_rival"}}});
}

Bytes writeSimRoundPictures()
{
    const Canvas signs = drawMenuSigns({{u"⚔", {214, 70, 60}}});
    // The faces are not in this set, so its records begin with the third slot: sign, word and
    // digits are 0, 1 and 2. The remaining two of the five get no picture.
    return writeRecords(5, {{0, cut(signs, 0)}, {1, word(u"Round", 128, true)}, {2, drawMenuDigits()}});
}
