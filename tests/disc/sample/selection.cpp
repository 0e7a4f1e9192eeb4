// The screen on which fighters, stage and music are chosen, and the list of what stands in the menus' pictures.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/lettering.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/team_select.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <cstdio>
#include <span>
#include <string>

namespace {

// The number decides where a text is drawn and is not its place in the list, so gaps between
// numbers are allowed. writeNameSheets turns it into a sheet and a row, and listNames writes it
// out as it stands.
struct Name {
    i32 number;
    std::u16string_view text;
};

// The letters of the first four are those that the game learns its lettering from.
constexpr Name kStageNames[] = {{0, u"Harbour Mole"}, {1, u"Tall Dunes"},  {2, u"Mill Town"},   {3, u"Misty Pier"},
                                {4, u"Canal Lock"},   {5, u"Still Lake"},  {6, u"Night Dunes"}, {16, u"Evening Lea"},
                                {25, u"Moon Hill"},   {27, u"Red Quarry"}, {29, u"Cloud Down"}, {35, u"Any Stage"}};
constexpr Name kSongNames[] = {{0, u"Morning Tide"},   {1, u"Iron Kettle"}, {2, u"Long Shadows"},
                               {3, u"Paper Lanterns"}, {4, u"Low Clouds"},  {5, u"Last Ferry"},
                               {6, u"Slow Tram"},      {7, u"Salt Wind"},   {24, u"Random music"}};

// Sheet and row come from dividing the number by the rows of a sheet. With 4 rows, stage 25 goes
// to sheet 6, row 1, whose top is 256 / 4 * 1 = 64; with 8 rows, song 24 goes to sheet 3, row 0. A
// number of sheets * rows or more matches no sheet and is silently not drawn, so a higher number
// in a list may need a higher count of sheets.
template <class Draw>
Bytes writeNameSheets(std::span<const Name> names, i32 sheets, i32 rows, const Draw &draw)
{
    TextureSet set;
    for (i32 sheet = 0; sheet < sheets; sheet++) {
        Canvas canvas(512, 256);
        for (const Name &name : names) {
            if (name.number / rows == sheet)
                draw(&canvas, 256 / rows * (name.number % rows), name.text);
        }
        // A sheet without names is added too. Stages 8 to 15 have none, yet their two blank sheets
        // keep stage 16 on sheet 4, where its number looks for it.
        set.add(writeMenuTexture(canvas));
    }
    return set.write();
}

// It is reached behind the last stage.
Canvas drawMusicPlate()
{
    Canvas plate = drawPlate(512, 32, kPlatePlain);
    plate.text(20, 23, 20, u"♫", {255, 255, 255}, true);
    plate.text(436, 23, 20, u"▶▶▶", {255, 255, 255}, true);
    return plate;
}

// Nine sheets of four rows hold the numbers 0 to 35, so stage 35 takes the very last row. A row is
// 64 high and the lettering's foot stands 44 below its top. Half of what the name leaves of the
// 512 goes to its left; a name wider than the sheet would get a negative start.
Bytes writeStageNames()
{
    return writeNameSheets(kStageNames, 9, 4, [](Canvas *sheet, i32 top, std::u16string_view name) {
        constexpr LetteringStyle kStyle = {26, {244, 239, 137}, {210, 104, 75}, {44, 21, 27}};
        constexpr i32 kFoot = 44;
        drawLettering(sheet, (512 - letteringWidth(name, kStyle)) / 2, static_cast<float>(top + kFoot), name, kStyle);
    });
}

} // namespace

// Four sheets of eight rows hold the numbers 0 to 31, 32 pixels to a row. The plain and the lit
// set differ in nothing but the words' look, so a song has the same sheet and row in both.
Bytes writeSongNames(bool lit)
{
    return writeNameSheets(kSongNames, 4, 8, [lit](Canvas *sheet, i32 top, std::u16string_view name) {
        sheet->draw(0, top, drawPlateWord(name, lit, 256));
    });
}

namespace {

// Slots of the main animation.
enum Slot : i32 {
    kStageName = 0,
    kSongName = 1,
    kLitSongName = 2,
    kNameBand = 3,
    kArrows = 4,
    kLimit = 5, // of the teams' cost
    kDigits = 6,
    kCostCaption = 7,
    // Used for the chip at place 0 alone. The other five icons are in the slots 11 to 15, because
    // 9 and 10 are the chips' frames.
    kFirstIcon = 8,
    kFramePlain = 9,
    kFrameLit = 10,
    kMusicPlain = 16,
    kMusicLit = 17,
    kMask = 18,
    kVersus = 19,
    kListSign = 20,
    kRightFace = 22,
    kLeftFace = 23,
    // First of six slots in a row, 41 to 46, one for each place of the old chips.
    kFirstOldIcon = 41,
};

// Chips that stand side by side. The movie has twice as many clips: 0 to 5 are the row itself, 6
// to 11 the old row that a roll takes away.
constexpr i32 kStages = 6;
// Shifts added to a clip's place while it is out. The chips' top of 318 becomes 558 with the first
// one, below the 448 lines that the face masks cover.
constexpr MovieShift kBelow = {0, 240}, kFarAway = {0, 1000};
constexpr i32 kChipTop = 318;

// Takes 0 to 11. Numbers six apart share a place and differ in icon and shift: 2 and 8 both stand
// at x = 38 + 74 * 2 = 186, but 2 shows slot 12 and waits below, while 8 shows slot 41 + 2 = 43
// and waits far away.
MovieClip stageChip(i32 number)
{
    constexpr u16 kWidth = 66, kHeight = 62;
    const i32 place = number % kStages;
    // Place 0 can't follow the rule of the others, as 10 + 0 is the slot of the lit frame.
    const i32 icon = place ? 10 + place : i32{kFirstIcon};
    char name[32];
    std::snprintf(name, sizeof(name), "mc_map_chip_%02d", number);
    return {.name = name,
            .x = 38 + 74 * place,
            .y = kChipTop,
            .slot = kFramePlain,
            .width = kWidth,
            .height = kHeight,
            .labels = plateLabels(kFramePlain, kFrameLit),
            .children = {{.name = "mc_map_icon",
                          .x = 5,
                          .y = 5,
                          .slot = number < kStages ? icon : kFirstOldIcon + place,
                          .width = kWidth - 10,
                          .height = kHeight - 10}},
            .outside = number < kStages ? kBelow : kFarAway};
}

// The song's name is there twice, plain and lit, at the same spot. The labels exchange the two
// together with the plate's picture, so the name's look follows the plate's. The lit name starts
// 1000 to the right, which makes the plate begin as plain.
MovieClip musicPlate()
{
    constexpr MovieShift kHidden = {1000, 0};
    // Lists of one name each, since a label takes lists. The last two values of a label are what
    // comes in and what goes out, so swapping them would show the plain name on the lit plate.
    const std::vector<std::string> off = {"mc_bgm_now_text_off"}, on = {"mc_bgm_now_text_on"};
    const auto text = [](const std::string &name, i32 slot, const MovieShift &outside) {
        return MovieClip{.name = name, .x = 0, .y = 3, .slot = slot, .width = 392, .height = 30, .outside = outside};
    };
    return {.name = "mc_bgm_now",
            .x = 60,
            .y = 386,
            .slot = kMusicPlain,
            .width = 392,
            .height = 36,
            .labels = {{"fl_off_start", {}, kMusicPlain, off, on},
                       {"fl_on_start", {}, kMusicLit, on, off},
                       {"fl_ok", {}, kMusicLit, on, off}},
            .children = {text(off[0], kSongName, {}), text(on[0], kLitSongName, kHidden)},
            .outside = kBelow};
}

MovieClip face(const std::string &name, i32 x, i32 slot)
{
    return {.name = name, .x = x, .y = 60, .slot = slot, .width = 256, .height = 512};
}

// The outer clip has no picture of its own; it carries the place and the shift, and the icon
// inside it the picture. Both arrows use the one bitmap with the four cells. They stand beside the
// chips, which reach from 38 to 408 + 66 = 474: one arrow covers 8 to 34, the other 480 to 506.
MovieClip arrow(const std::string &name, const std::string &icon, i32 x)
{
    return {.name = name,
            .x = x,
            .y = kChipTop + 16,
            .children = {{.name = icon, .slot = kArrows, .width = 26, .height = 28}},
            .outside = kBelow};
}

// What limits a team's cost, and how much of it is used: only team battles have pictures for these.
void addCosts(std::vector<MovieClip> *clips)
{
    // The two sides are built alike, 348 apart. Within a side the caption covers 0 to 44, the two
    // digits 44 to 88 and the limit 90 to 146, so the right side ends at 356 + 146 = 502, within
    // the 512 of the screen's two halves.
    constexpr i32 kTop = 96;
    for (const bool left : {true, false}) {
        const std::string side = left ? "l" : "r";
        const auto add = [&](const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height) {
            clips->push_back({.name = name + side,
                              .x = x + (left ? 8 : 356),
                              .y = kTop + y,
                              .slot = slot,
                              .width = width,
                              .height = height});
        };
        add("mc_dp_caption_", 0, 8, kCostCaption, 44, 28);
        add("mc_dp_total_", 44, 0, kDigits, 22, 42);
        // The side's letter comes before the digit's number, as in mc_dp_total_l_1, so the number
        // is put on after add has made the name. It must follow its own add directly, because it
        // changes whichever clip is last. The digit _1 stands to the left of _0.
        clips->back().name += "_1";
        add("mc_dp_total_", 66, 0, kDigits, 22, 42);
        clips->back().name += "_0";
        add("mc_dp_max_", 90, 8, kLimit, 56, 30);
    }
}

Bytes writeSelectMovie()
{
    constexpr i32 kNameTop = 44;
    std::vector<MovieClip> clips = {
        {.name = "mc_face_mask_l", .slot = kMask, .width = 256, .height = 448},
        face("mc_single_chara_l", 0, kLeftFace),
        {.name = "mc_face_mask_r", .x = 256, .slot = kMask, .width = 256, .height = 448},
        face("mc_single_chara_r", 256, kRightFace),
        {.name = "mc_name_band_l", .y = kNameTop - 4, .slot = kNameBand, .width = 256, .height = 52},
        {.name = "mc_name_band_r", .x = 256, .y = kNameTop - 4, .slot = kNameBand, .width = 256, .height = 52},
        {.name = "mc_name_text_l", .x = -10, .y = kNameTop},
        {.name = "mc_form_text_l", .x = -10, .y = kNameTop + 22},
        {.name = "mc_name_text_r", .x = 266, .y = kNameTop},
        {.name = "mc_form_text_r", .x = 266, .y = kNameTop + 22},
        {.name = "mc_map_name", .y = 250, .slot = kStageName, .width = 512, .height = 64, .outside = kBelow},
        {.name = "mc_map_mask", .x = 36, .y = kChipTop - 1, .slot = kMask, .width = 440, .height = 64}};
    addCosts(&clips);
    std::vector<std::string> chips, old;
    // The names are taken from the clips just made and sorted into the row and the old row, so the
    // labels below can't name a chip that doesn't exist.
    for (i32 i = 0; i < 2 * kStages; i++) {
        clips.push_back(stageChip(i));
        (i < kStages ? chips : old).push_back(clips.back().name);
    }
    clips.push_back(arrow("mc_yajirusi_up", "mc_yajirusi_icon_up", 8));
    clips.push_back(arrow("mc_yajirusi_down", "mc_yajirusi_icon_down", 480));
    clips.push_back(musicPlate());
    clips.push_back(
        {.name = "mc_list", .x = 454, .y = 390, .slot = kListSign, .width = 50, .height = 28, .outside = kBelow});
    clips.push_back(
        {.name = "mc_vs", .x = 156, .y = 130, .slot = kVersus, .width = 200, .height = 120, .outside = {0, -300}});

    // What stands around the chips stays in place while they roll. The map is the chips and these
    // four together; the list without the stage's name is what has to go when the fighters meet,
    // since the name remains on that page.
    const std::vector<std::string> around = {"mc_map_name", "mc_yajirusi_up", "mc_yajirusi_down", "mc_bgm_now"};
    std::vector<std::string> map = chips;
    map.insert(map.end(), around.begin(), around.end());
    std::vector<std::string> allButName = map;
    std::erase(allButName, "mc_map_name");
    std::vector<MovieBitmap> bitmaps = {{kStageName, 512, 256}, {kSongName, 512, 256},  {kLitSongName, 512, 256},
                                        {kNameBand, 512, 64},   {kArrows, 64, 64},      {kLimit, 128, 64},
                                        {kDigits, 128, 256},    {kCostCaption, 64, 32}, {kFramePlain, 64, 64},
                                        {kFrameLit, 64, 64},    {kMusicPlain, 512, 32}, {kMusicLit, 512, 32},
                                        {kMask, 64, 64},        {kVersus, 256, 128},    {kListSign, 64, 32},
                                        {kRightFace, 256, 512}, {kLeftFace, 256, 512},  {kFirstIcon, 64, 64}};
    // Adds the six old icons and the icons 11 to 15. Place 0 is skipped for the latter because its
    // slot 8 is in the table above, and 10 + 0 would list the lit frame a second time.
    for (i32 i = 0; i < kStages; i++) {
        bitmaps.push_back({kFirstOldIcon + i, 64, 64});
        if (i > 0)
            bitmaps.push_back({10 + i, 64, 64});
    }
    // Both directions bring in the new row and take out the old one, and differ in the sign of the
    // 64 by which they roll. The caller has to swap nothing else.
    const auto rolls = [&](const char *label, i32 from) {
        return MovieLabel{.name = label,
                          .signals = {{"trig", "0"}},
                          .in = chips,
                          .out = old,
                          .roll = {0, from},
                          .isPage = true,
                          .stay = around};
    };
    // A page names what comes, goes and stays. The song's list opens over the map, so both of its
    // pages keep the whole map, and closing it takes away the list alone.
    return writeMenuMovie(
        bitmaps, clips,
        {{.name = "fl_map", .in = map, .isPage = true},
         {.name = "fl_map_cansel", .signals = {{"trig", "31"}}, .out = map, .isPage = true},
         rolls("fl_reel_up", 64),
         rolls("fl_reel_down", -64),
         {.name = "fl_bgm", .in = {"mc_list"}, .isPage = true, .stay = map},
         {.name = "fl_bgm_cansel", .out = {"mc_list"}, .isPage = true, .stay = map},
         {.name = "fl_vs", .in = {"mc_vs"}, .out = allButName, .isPage = true, .stay = {"mc_map_name"}}});
}

Bytes writePicture(const Canvas &picture)
{
    return TextureSet().addPalette(picture).write();
}

// The numbers are in the larger measure that menuArt draws in, 3.5 times as wide and 3 times as
// high: 64 by 64 becomes 224 by 192, and the box keeps 2 free on each side. Edge and filling are
// given the same colour.
Canvas drawFrame(Colour edge)
{
    Canvas art = menuArt(64, 64);
    art.box(2, 2, 222, 190, 22, edge, edge);
    return finishArt(art);
}

// The shade covers the whole band: 512 * 3.5 = 1792 and 64 * 3 = 192.
Canvas drawNameBand()
{
    Canvas art = menuArt(512, 64);
    art.shade(0, 0, 1792, 192, {16, 28, 62, 215}, {30, 54, 106, 215});
    return finishArt(art);
}

// The text is centred by its measured width, and its foot is put 0.36 of its size below the
// middle. For 256 by 128 and a size of 300 the art is 384 high, so the foot is at 192 + 108 = 300.
// The outline grows with the size, here 300 / 12 = 25.
Canvas drawSigns(u32 width, u32 height, float size, std::u16string_view sign)
{
    Canvas art = menuArt(width, height);
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(size, sign, true)) / 2;
    art.title(left, static_cast<float>(art.height()) / 2 + size * 0.36f, size, sign, {255, 240, 200}, {150, 40, 30},
              size / 12);
    return finishArt(art);
}

// One line per stage: the word stage, the number and the name, with tabs between, such as stage,
// 16, Evening Lea. Letters are narrowed to one byte, so a stage's name must keep to ASCII; the
// songs, whose names are not listed, are free of this.
Bytes listNames()
{
    Bytes list;
    for (const Name &name : kStageNames) {
        for (const char letter : "stage\t" + std::to_string(name.number) + "\t")
            list.put(letter);
        for (const char16_t letter : name.text)
            list.put(static_cast<char>(letter));
        list.put('\n');
    }
    return list;
}

// This archive and the next one have the same build: their own menu first, the selection screen
// second. A change to writeFighterSelect therefore reaches both.
const SampleFile duel(449, [] { return writeArchive({writeDuelMenu(), writeFighterSelect()}); });
const SampleFile training(462, [] { return writeArchive({writeTrainingMenu(), writeFighterSelect()}); });
const SampleFile names("names.txt", listNames);

} // namespace

// Fills 57 entries by number, so the order of the calls below doesn't matter as long as no two
// share a number. An entry that nobody sets stays empty but keeps its place, and the ones after it
// keep their numbers.
Bytes writeFighterSelect()
{
    constexpr Colour kGold = {255, 196, 64}, kPale = {150, 176, 212};
    std::vector<Bytes> entries(57);
    // Entries are counted from 1, the vector from 0. A number of 0 would wrap round to a huge
    // index, and one above 57 would be past the end; neither is checked.
    const auto set = [&entries](std::size_t entry, Bytes bytes) { entries[entry - 1] = std::move(bytes); };
    // Hands out the sets in the order of the numbers, so 21 gets the fourth reel picture and 23
    // the fifth. There must be at least as many sets as numbers, as the index is not checked;
    // further sets would be dropped without a word.
    const auto setAll = [&](std::initializer_list<std::size_t> numbers, const std::vector<Bytes> &sets) {
        std::size_t next = 0;
        for (const std::size_t number : numbers)
            set(number, sets[next++]);
    };
    set(1, writePicture(drawNameBand()));
    set(2, writePicture(drawArrows()));
    set(3, writeSongNames(true));
    set(4, writeSongNames(false));
    set(5, writePicture(drawFrame(kPale)));
    set(6, writeStageNames());
    set(7, writePicture(drawFrame(kGold)));
    set(8, writePicture(drawMusicPlate()));
    set(9, writePicture(drawPlate(512, 32, kPlateLit)));
    set(10, writePicture(Canvas(64, 64, {255, 255, 255})));
    set(11, writePicture(drawSigns(256, 128, 300, u"VS")));
    set(12, writePicture(drawSigns(64, 32, 64, u"▲▼")));
    set(15, writeSelectMovie());
    setAll({17, 18, 19, 21, 23}, writeReelPictures());
    setAll({24, 25}, {writeReelMovie(0), writeReelMovie(1)});
    setAll({26, 27, 28, 29, 30}, writePanelPictures());
    setAll({32, 33}, {writePanelMovie(0), writePanelMovie(1)});
    set(39, writeNumberList(listStages()));
    set(42, writeFighterGrid());
    setAll({43, 44}, {writeFighterNames(), writeFighterForms()});
    setAll({45, 46}, {writeFighterChips(), writeStageChips()});
    set(47, writeEmptyPictures(1));
    set(51, writeItemHelp());
    set(53, writeItemPanel());
    set(51, writeItemHelp());
    set(53, writeItemPanel());
    setAll({54, 55}, {writeIconWindow(), writeIconWords(2)});
    set(56, writeNumberList(listSongs()));
    set(57, writeCostumeNames());
    // Gets the entries themselves and runs last, just before they are packed, so what it writes
    // stands, even over an entry that was set above.
    addTeamSelect(&entries);
    return pack(writeArchive(entries));
}
