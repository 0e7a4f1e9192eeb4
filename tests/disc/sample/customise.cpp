// Where the sample's fighters get their things: the archive and its menu.
#include "tests/disc/sample/customise.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

#include <utility>

namespace {

// Builds the first member of archive 453, a storehouse menu with its keeper and three plates, and
// holds the pieces that the item screens share. Pictures travel as a SlotPictures list:
// listBitmaps tells the movie their sizes by slot, while putPictures stores the same pictures by
// entry and record. The clip makers only describe rows, tabs and the scroll bar; the caller
// supplies places and slots and decides by labels when they come in or leave. Clips and labels
// meet by name alone, so a renamed clip has to be renamed in the label lists too.
constexpr i32 kRecords = 17;

using Names = std::vector<std::string>;

// Numbers of bitmaps in the movie, not of entries. The two after kGuide are in use as well, as
// writeMovie hands kGuide + 1 and kGuide + 2 to the guide's clip.
enum MenuSlot : i32 {
    kPlain = 0,
    kLit = 1,
    kSky = 2,
    kBoard = 3,
    kGuide = 4,
    kWords = 8,
    kLitWords = 12,
};

Canvas drawBoard()
{
    Canvas art = menuArt(256, 256);
    // The size is asked of the canvas and not taken as 256, because the art is laid out in larger
    // units: the fourth line of text stands at 160 + 3 * 160 = 640.
    const i32 right = static_cast<i32>(art.width()), foot = static_cast<i32>(art.height());
    art.box(0, 0, right, foot, 40, {196, 158, 108}, {150, 112, 70});
    art.box(24, 24, right - 24, foot - 24, 24, {38, 74, 66}, {26, 54, 50});
    constexpr std::u16string_view kLines[] = {u"Buy items", u"Put them on", u"Mind the cost", u"Gain levels"};
    float y = 160;
    for (const std::u16string_view line : kLines) {
        art.text(70, y, 92, line, {236, 246, 236}, true);
        y += 160;
    }
    return finishArt(art);
}

// A storehouse with two windows, where the game lets clouds pass.
Canvas drawStorehouse()
{
    // The window reaches from 18 to 274, so the clouds of writeMovie, 254 high from y 20, end
    // exactly at its sill.
    constexpr i32 kTop = 18, kSill = 274, kPost = 10;
    Canvas art(512, 448);
    art.shade(0, 0, 512, 448, {176, 136, 92}, {112, 80, 54});
    // The seams between the boards are drawn before the windows, which then cover them.
    for (i32 y = 0; y < 448; y += 32)
        art.fill(0, y, 512, y + 2, {92, 64, 44, 120});
    for (const auto &[left, right] : {std::pair(0, 256), std::pair(384, 512)}) {
        // The frame is a plain box 10 larger on each side, and the sky is painted over its middle,
        // so the order can't be turned round. For the left window the frame begins at x -10,
        // outside the canvas.
        art.fill(left - kPost, kTop - kPost, right + kPost, kSill + kPost, {84, 56, 38});
        art.shade(left, kTop, right, kSill, {80, 152, 224}, {204, 230, 242});
    }
    return art;
}

SlotPictures menuPictures()
{
    const std::vector<std::u16string_view> words = {u"Equipment", u"Shop", u"How It Works"};
    // Each line is slot, entry, record, picture. Entries count from 1 here, so 4 and 5 are
    // entries[3] and entries[4] in writeEvoMenu, which leaves them to putPictures.
    return {{kPlain, 4, 0, drawPlate(512, 64, kPlatePlain)},
            {kLit, 4, 1, drawPlate(512, 64, kPlateLit)},
            {kSky, 4, 2, drawClouds(9)},
            {kBoard, 4, 3, drawBoard()},
            {kWords, 5, 0, drawWordStrip(words, 512, false)},
            {kLitWords, 5, 1, drawWordStrip(words, 512, true)}};
}

Bytes writeMovie(const SlotPictures &pictures)
{
    constexpr MovieShift kLeftOut = {-420, 0};
    std::vector<MovieClip> clips = {
        {.name = "mc_bg_cloud_1", .y = 20, .slot = kSky, .width = 512, .height = 254},
        {.name = "mc_bg_cloud_2", .y = 20, .slot = kSky, .width = 512, .height = 254},
    };
    // Plates are named from 1 and stand 56 apart, at y 110, 166 and 222. The names must equal
    // those in the plates list below.
    for (i32 i = 0; i < 3; i++)
        clips.push_back(rowClip("mc_menu_plate_" + std::to_string(i + 1), 22, 110 + 56 * i, {kPlain, kLit, 300, 42},
                                {"mc_menu_text_off", kWords, 512, 21}, kLeftOut));
    clips.push_back(
        {.name = "mc_board", .x = 60, .y = 62, .slot = kBoard, .width = 256, .height = 236, .outside = kLeftOut});
    clips.push_back(guideClip(1, 356, 130, kGuide, kGuide + 1, kGuide + 2));
    // Renames two of the guide's parts by position, so this depends on the order in which
    // guideClip lists its children.
    clips.back().children[0].name = "mc_keeper_eye";
    clips.back().children[1].name = "mc_keeper_mouth";

    std::vector<MovieBitmap> bitmaps = listBitmaps(pictures);
    // The guide's picture is not in the pictures list, because entry 2 comes ready from drawGuide.
    // Its size therefore has to be given by hand.
    bitmaps.push_back({kGuide, 128, 128});
    const Names plates = numberedNames("mc_menu_plate_", 3), board = {"mc_board"};
    // Plates and board take turns: fl_evo_z_ets_in brings the board and sends the plates out, and
    // fl_evo_z_ets_out does the reverse. Both wait 420 to the left.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "", .in = plates},
                           {.name = "fl_in", .isPage = true, .stay = plates},
                           {.name = "fl_out", .out = plates, .isPage = true},
                           {.name = "fl_cancel", .out = plates, .isPage = true},
                           {.name = "fl_evo_z_ets_in", .in = board, .out = plates, .isPage = true},
                           {.name = "fl_evo_z_ets_out", .in = plates, .out = board, .isPage = true}});
}

const SampleFile archive(453, [] { return writeArchive({writeEvoMenu(), writeShop(), writeEquipment()}); });

} // namespace

Bytes writeEvoMenu()
{
    const SlotPictures pictures = menuPictures();
    // The list needs its full length before putPictures, which assigns to places in it and doesn't
    // append.
    std::vector<Bytes> entries(11);
    putPictures(&entries, pictures);
    entries[0] = TextureSet().addScreen(drawStorehouse()).write();
    entries[1] = drawGuide(2).write();
    entries[2] = writeIconWords();
    entries[5] = writeMovie(pictures);
    entries[6] = writeTextTable({
        u"\uFEFFWelcome to the storehouse!\nNobody leaves it unprepared.",
        u"\uFEFFHere you dress your fighters\nand raise their levels.",
        u"\uFEFFHave a look at the shop.\nFresh from the quay.",
        u"\uFEFFNew here? I will tell you\nhow all of this works.",
        u"\uFEFFEach fighter has three sets\nof things to carry.",
        u"\uFEFFChoose one of them\nbefore a battle.",
        u"\uFEFFA set holds seven items\nand one temper.",
        u"\uFEFFThe temper counts\nwhen the computer fights.",
        u"\uFEFFMost items cost something:\nthe number at their right.",
        u"\uFEFFAll costs together may not be\nhigher than the fighter's level.",
        u"\uFEFFArrows up are good.\nArrows down are not.",
        u"\uFEFFNobody carries\nthe same thing twice.",
        u"\uFEFFA fighter gains levels\nby experience.",
        u"\uFEFFAnd experience is for sale.\nSuch is the world.",
        u"\uFEFFItems are sold in the shop,\nsome are won in battles.",
        u"\uFEFFThe shop also knows\nwhat you lack.",
        u"\uFEFFThat is all.\nI could begin again, of course.",
        u"\uFEFFAre you still there?\nI could tell you about knots.",
    });
    entries[7] = writeMessageWindow();
    entries[8] = writeIconWindow(kLegendAtEdge);
    // One for each of the 18 texts in the table above.
    entries[9] = writeLipTable(18);
    entries[10] = writeDialogArchive(cardMessages());
    return pack(writeArchive(entries));
}

// Sizes are read from the canvases, so the movie follows when a picture is drawn in another size.
std::vector<MovieBitmap> listBitmaps(const SlotPictures &pictures)
{
    std::vector<MovieBitmap> bitmaps;
    for (const SlotPicture &picture : pictures)
        bitmaps.push_back(
            {picture.slot, static_cast<u16>(picture.picture.width()), static_cast<u16>(picture.picture.height())});
    return bitmaps;
}

void putPictures(std::vector<Bytes> *entries, const SlotPictures &pictures)
{
    // Groups the pictures by entry first, because writeRecords makes an entry as a whole. If two
    // pictures name the same entry and record, emplace keeps the first. A second call for an entry
    // would replace everything the first call put there, so pictures that share an entry belong in
    // one list.
    std::map<i32, std::map<i32, Canvas>> sets;
    for (const SlotPicture &picture : pictures)
        sets[picture.entry].emplace(picture.record, picture.picture);
    for (const auto &[entry, records] : sets)
        (*entries)[static_cast<std::size_t>(entry - 1)] = writeRecords(kRecords, records);
}

// Makes one row of a list. Both plates lie at the same spot, the lit one pushed down by 1000 until
// a label swaps them; fl_ok leaves the lit plate showing, as fl_on_start does. The parts stand
// relative to the row, so moving the row moves them along.
MovieClip itemRowClip(i32 number, i32 y, const ItemListPlace &place, const ItemListSlots &slots)
{
    constexpr MovieShift kHidden = {0, 1000};
    const Names plain = {"mc_list_plate_off"}, lit = {"mc_list_plate_on"};
    // Two less than the distance between rows, which leaves a gap: 35 gives plates 33 high.
    const u16 width = static_cast<u16>(place.width), height = static_cast<u16>(place.rowHeight - 2);
    // Icons are placed by their distance from the right edge: in a row 232 wide the cost stands at
    // 232 - 24 = 208. The kind passes width - 7 and so ends up at x 7, near the left edge.
    const auto icon = [&](const std::string &name, i32 right, i32 slot, u16 iconWidth) {
        return MovieClip{
            .name = name, .x = place.width - right, .y = 4, .slot = slot, .width = iconWidth, .height = 25};
    };
    return {.name = "mc_list_plate_" + std::to_string(number),
            .x = place.x,
            .y = y,
            .labels = {{.name = "fl_off_start", .in = plain, .out = lit},
                       {.name = "fl_on_start", .in = lit, .out = plain},
                       {.name = "fl_ok", .in = lit, .out = plain}},
            .children = {{.name = plain[0], .slot = slots.plates, .width = width, .height = height},
                         {.name = lit[0], .slot = slots.plates, .width = width, .height = height, .outside = kHidden},
                         icon("mc_icon_item_orrelin", place.width - 7, slots.kinds, 20),
                         {.name = "mc_dammy_text", .x = 33, .y = 6},
                         icon("mc_font_new", 55, slots.fresh, 30),
                         icon("mc_icon_item_cost", 24, slots.costs, 18)},
            .outside = place.outside};
}

// Makes the four tabs, the word beside them, the arrows and the scroll bar. A lit tab changes
// twice: its own slot becomes litTab, and its icon is swapped for the lit one that waits 1000
// below. The names made here are repeated in tabNames.
std::vector<MovieClip> tabClips(const ItemListPlace &place, const ItemListSlots &slots)
{
    constexpr i32 kTabs = 4, kStep = 44;
    constexpr u16 kWidth = 42, kHeight = 30;
    constexpr MovieShift kHidden = {0, 1000};
    const Names plain = {"mc_icon_tab_off"}, lit = {"mc_icon_tab_on"};
    std::vector<MovieClip> clips;
    for (i32 tab = 0; tab < kTabs; tab++)
        clips.push_back(
            {.name = "mc_tab_btn_" + std::to_string(tab),
             .x = place.x + tab * kStep,
             .y = place.tabsY,
             .slot = slots.tab,
             .width = kWidth,
             .height = kHeight,
             .labels = {{.name = "fl_off_start", .slot = slots.tab, .in = plain, .out = lit},
                        {.name = "fl_on_start", .slot = slots.litTab, .in = lit, .out = plain}},
             .children = {{.name = plain[0], .x = 10, .y = 2, .slot = slots.tabIcons, .width = 22, .height = 26},
                          {.name = lit[0],
                           .x = 10,
                           .y = 2,
                           .slot = slots.litTabIcons,
                           .width = 22,
                           .height = 26,
                           .outside = kHidden}},
             .outside = place.outside});

    // The bar starts 3 to the right of the rows. The arrows, 18 wide, begin 3 further left than
    // the bar, which is 12 wide, so both have the same middle.
    const i32 right = place.x + place.width + 3;
    clips.push_back({.name = "mc_tab_text",
                     .x = place.x + kTabs * kStep,
                     .y = place.tabsY + 1,
                     .slot = slots.tabWords,
                     .width = 256,
                     .height = 32,
                     .outside = place.outside});
    const auto arrow = [&](const std::string &name, i32 y) {
        return MovieClip{.name = name, .y = y, .slot = slots.arrows, .width = 18, .height = 20};
    };
    clips.push_back(
        {.name = "mc_menu_yajirusi",
         .x = right - 3,
         .y = place.rowsY - 20,
         .children = {arrow("mc_menu_yajirusi_up", 0), arrow("mc_menu_yajirusi_down", place.barLength + 24)},
         .outside = place.outside});
    clips.push_back({.name = "mc_scroll_bar",
                     .x = right,
                     .y = place.rowsY + 2,
                     .slot = slots.track,
                     .width = 12,
                     .height = static_cast<u16>(place.barLength),
                     .outside = place.outside});
    // The knob is 8 wide in a track of 12, hence the 2 at its left.
    clips.push_back({.name = "mc_scroll_bar_point",
                     .x = right + 2,
                     .y = place.rowsY + 2,
                     .slot = slots.knob,
                     .width = 8,
                     .height = 32,
                     .outside = place.outside});
    return clips;
}

// All that tabClips makes, so that a label can bring in or send out the whole group. A clip added
// there but not here would be left out of those moves.
std::vector<std::string> tabNames()
{
    return {"mc_tab_btn_0", "mc_tab_btn_1",     "mc_tab_btn_2",  "mc_tab_btn_3",
            "mc_tab_text",  "mc_menu_yajirusi", "mc_scroll_bar", "mc_scroll_bar_point"};
}

Canvas drawTabIcons()
{
    const Canvas signs =
        drawMenuSigns({{u"∞", {90, 110, 150}}, {u"★", {214, 92, 52}}, {u"♥", {60, 142, 96}}, {u"☺", {122, 88, 186}}});
    // Source and target have the same size, so this cuts out the upper 64 rows without scaling.
    // The signs are in the order of the words in drawTabWords.
    return signs.stretched(0, 0, 256, 64, 256, 64);
}

Canvas drawTabWords()
{
    return drawWordStrip({u"All", u"Clothes", u"Supplies", u"Moods"}, 256, false);
}

Canvas drawNewSign()
{
    Canvas art = menuArt(64, 64);
    art.box(4, 40, 220, 152, 30, {255, 250, 214}, {255, 250, 214});
    art.text(20, 128, 84, u"New", {214, 70, 40}, true);
    return finishArt(art);
}

Canvas drawCoin()
{
    Canvas art(64, 64);
    // Each disc covers the middle of the one before it, which leaves a dark rim and a bright ring
    // around the core.
    art.disc(32, 32, 30, {150, 96, 24}).disc(32, 32, 27, {255, 206, 84}).disc(32, 32, 20, {236, 170, 50});
    art.text(22, 46, 38, u"K", {150, 96, 24}, true);
    return art;
}
