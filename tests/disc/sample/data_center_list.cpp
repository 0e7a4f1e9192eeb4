// The stored characters: the list, a page about each, and another one with what he carries.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

namespace {

using Names = std::vector<std::string>;

// Far enough for a whole clip to leave: a plate at x 14 that is 236 wide then ends at -270.
constexpr MovieShift kLeftOut = {-520, 0};

// Takes the first list by value, so the caller's own list stays as it was. Duplicates are kept.
Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// Puts the list and the page about one character into a single movie, so that a label can send one
// out while the other comes in. The clips of both are made first, and the labels then refer to
// them by name.
Bytes writeListMovie()
{
    enum Slot : i32 { kPlain = 0, kLit = 1, kWords = 14, kGuide = 35 };
    std::vector<MovieClip> clips = storedListClips();
    for (const MovieClip &clip : characterClips())
        clips.push_back(clip);
    // Three plates at y 244, 288 and 332, as many as there are words in writeStoredCharacters.
    // They share one strip of words in the slot kWords.
    for (i32 i = 0; i < 3; i++)
        clips.push_back(rowClip("menu_plate_" + std::to_string(i + 1), 14, 244 + 44 * i, {kPlain, kLit, 236, 38},
                                {"mc_menu_text_off", kWords, 256, 12}, kLeftOut));
    // The guide takes three slots in a row, 35 to 37, so nothing else may use the two after
    // kGuide.
    MovieClip guide = guideClip(1, 26, 150, kGuide, kGuide + 1, kGuide + 2);
    guide.outside = kLeftOut;
    clips.push_back(guide);

    std::vector<MovieBitmap> bitmaps = characterBitmaps();
    bitmaps.insert(bitmaps.end(), {{kWords, 256, 128}, {kGuide, 128, 128}});
    // The guide belongs to the list and the plates to the details, so he leaves when a character
    // is opened and comes back afterwards.
    const Names list = joined(storedListNames(), {"mc_guide_1"});
    const Names details = joined(characterNames(), numberedNames("menu_plate_", 3));
    // Moving up and down shifts nothing and keeps the list in place. The labels for the details
    // mirror each other: what one brings in, the other sends out. A clip added to either page must
    // be in its list of names, or these labels won't move it.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "fl_chara_list_in", .in = list, .isPage = true},
                           {.name = "fl_chara_list_up", .isPage = true, .stay = list},
                           {.name = "fl_chara_list_down", .isPage = true, .stay = list},
                           {.name = "fl_chara_list_cancel", .out = list, .isPage = true},
                           {.name = "fl_chara_details_in", .in = details, .out = list, .isPage = true},
                           {.name = "fl_chara_details_out", .in = list, .out = details, .isPage = true}});
}

// Slots of the page with the items.
enum ItemSlot : i32 {
    // The first three are also the record numbers in one entry of writeStoredCharacters, so
    // changing them moves the pictures too. The costs come from the entry after that.
    kPanel = 0,
    kMore = 1,
    kKinds = 2,
    kCosts = 3,
    kPlates = 7,
};

// Holds a plain and a lit plate in the same place and swaps them by label. The lit one starts
// outside, so a new row looks plain. fl_ok does the same as fl_on_start, which leaves a confirmed
// row lit. The number counts from one and becomes part of the name.
MovieClip itemClip(i32 number, i32 y)
{
    constexpr u16 kWidth = 250, kHeight = 34;
    // Not a way to slide but a way to hide: 2000 pixels to the right is far beyond the picture.
    constexpr MovieShift kHidden = {2000, 0};
    const Names plain = {"mc_list_plate_off"}, lit = {"mc_list_plate_on"};
    return {.name = "mc_list_plate_" + std::to_string(number),
            .x = 12,
            .y = y,
            .labels = {{.name = "fl_off_start", .in = plain, .out = lit},
                       {.name = "fl_on_start", .in = lit, .out = plain},
                       {.name = "fl_ok", .in = lit, .out = plain}},
            .children = {{.name = plain[0], .slot = kPlates, .width = kWidth, .height = kHeight},
                         {.name = lit[0], .slot = kPlates, .width = kWidth, .height = kHeight, .outside = kHidden},
                         {.name = "mc_icon_item_orrelin", .x = 7, .y = 5, .slot = kKinds, .width = 20, .height = 24},
                         {.name = "mc_dammy_text", .x = 34, .y = 6},
                         {.name = "mc_icon_custom", .x = 198, .y = 5, .slot = kMore, .width = 20, .height = 24},
                         {.name = "mc_icon_item_cost", .x = 224, .y = 5, .slot = kCosts, .width = 18, .height = 24}}};
}

// The rows and both texts are children of mc_items, so their positions count from the page, and
// the two labels move the page as a whole.
Bytes writeItemMovie()
{
    MovieClip page = {
        .name = "mc_items",
        .y = 36,
        .slot = kPanel,
        .width = 274,
        .height = 380,
        .children = {{.name = "mc_name_text_l", .x = 28, .y = 14}, {.name = "mc_form_text_l", .x = 28, .y = 39}},
        .outside = kLeftOut};
    // Eight rows from y 74 to 326. With 34 pixels of height and a step of 36, two pixels stay free
    // between them, and the last one ends at 360, inside the panel's 380.
    for (i32 i = 0; i < 8; i++)
        page.children.push_back(itemClip(i + 1, 74 + 36 * i));
    return writeMenuMovie(
        {{kPanel, 256, 256}, {kMore, 128, 64}, {kKinds, 256, 64}, {kCosts, 256, 128}, {kPlates, 256, 64}}, {page},
        {{.name = "fl_evo_in", .in = {"mc_items"}, .isPage = true},
         {.name = "fl_evo_cansel", .out = {"mc_items"}, .isPage = true}});
}

// Two boxes make a plate: the outer one in the edge's colour, and 10 pixels further in the
// filling, which leaves the edge visible around it.
Canvas drawItemPlate(Colour edge, Colour top, Colour bottom)
{
    Canvas art = menuArt(256, 64);
    // The size is asked of the canvas, as the box is drawn in the canvas's own pixels and
    // finishArt comes last.
    const i32 right = static_cast<i32>(art.width()), foot = static_cast<i32>(art.height());
    art.box(2, 2, right - 2, foot - 2, 34, edge, edge).box(12, 12, right - 12, foot - 12, 26, top, bottom);
    return finishArt(art);
}

// The numbers are the records' places. Gold edges mark 0 and 3, pale ones 1 and 4, and number 5
// has a duller edge and a darker filling than the others.
Bytes writeItemPlates()
{
    constexpr Colour kPale = {220, 236, 250, 235}, kGold = {255, 246, 214, 255};
    return writeRecords(6, {{0, drawItemPlate(kGold, {255, 176, 70, 250}, {222, 100, 38, 250})},
                            {1, drawItemPlate(kPale, {56, 104, 168, 240}, {34, 70, 128, 240})},
                            {3, drawItemPlate(kGold, {168, 132, 104, 240}, {132, 92, 70, 240})},
                            {4, drawItemPlate(kPale, {110, 84, 160, 240}, {74, 52, 120, 240})},
                            {5, drawItemPlate({150, 170, 196, 220}, {40, 58, 90, 225}, {28, 42, 70, 225})}});
}

} // namespace

// An entry is found by its place, so a new one in the middle would shift those behind it. The
// records without pictures keep such a place. The password window is an archive within this one,
// with its own movie and letters.
Bytes writeStoredCharacters()
{
    // The order is that of the plates menu_plate_1 to menu_plate_3. The views point at literals,
    // which live as long as the program.
    const std::vector<std::u16string_view> words = {u"Items", u"Password", u"Delete"};
    return pack(writeArchive({
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(1).write(),
        writeRecords(17, drawCharacterPictures()),
        writeRecords(5, {{0, drawStatusNames()}, {1, drawWordStrip(words, 256, false)}}),
        writeListMovie(),
        writeItemPlates(),
        writeRecords(17, {{kPanel, drawWindow(256, 256)}, {kMore, drawItemMore()}, {kKinds, drawItemKinds()}}),
        writeRecords(17, {{0, drawItemCosts()}}),
        writeItemMovie(),
        writePasswordWindow(),
        writeMessageWindow(),
        writeDialogArchive(),
        writeDataCenterTexts(),
        writeLipTable(28),
        writeItemTable(),
        writeItemHelp(),
        writeFighterNames(),
        writeFighterForms(),
        writeRecords(7, drawListPictures()),
        writeRecords(17, {}),
        writeItemNames(),
        writeTextTable({u"", u"", u"Delete this fighter?"}),
    }));
}
