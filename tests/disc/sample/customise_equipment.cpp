// The equipment screen of the sample: a fighter at the left, at the right what he is worth and what he carries.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/customise.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/texture.h"

namespace {

using Names = std::vector<std::string>;
using Clips = std::vector<MovieClip>;

// Builds the equipment member: two movies, their pictures and the texts, windows and fighter lists
// they are used with. The main movie shows the fighter, his values, the menu and the purchase of
// experience; the list movie shows the items of a set and lays itself over the same right half.
// Each movie has its own numbering of slots, while the pictures of both go into one common list of
// entries. Clips are built by small functions, collected in a Clips list and moved by labels that
// refer to them by name. Shared clip makers use the main movie's slots, so the list movie changes
// these after the call.
constexpr MovieShift kRightOut = {1100, 0}, kLeftOut = {-1100, 0}, kHidden = {0, 1000};
constexpr Colour kWhite = {255, 255, 255};
// 258 + 246 = 504, which leaves 8 free at the right of a screen 512 wide.
constexpr i32 kRight = 258, kWidth = 246; // the screen's right half

// Slots of the main animation.
enum Slot : i32 {
    // The slot after kAttribute is in use too: mainPictures puts the second attribute at
    // kAttribute + 1.
    kPanel = 0,
    kPlain = 1,
    kLit = 2,
    kKnob = 4,
    kTrack = 6,
    kMore = 7,
    kLess = 8,
    kAttribute = 14,
    kSelector = 17,
    kMenuWords = 18,
    kLitSelector = 20,
    kLitMenuWords = 21,
    kSetWords = 23,
    kArrows = 24,
    kLitSetWords = 26,
    kValueNames = 27,
    kCapacityName = 28,
    kNameBand = 30,
    kTexts = 34,
    kBigNumbers = 36,
    kSmallNumbers = 37,
    kDigits = 38,
    kCoin = 39,
    kLevelPanel = 40,
    kLevelUp = 41,
    kPortrait = 42,
};

// A level panel with two words and room for a number after each. The main movie has it with
// "Level" and "in use", the list with "In use" and "of".
Canvas drawLevelPanel(std::u16string_view first, std::u16string_view second)
{
    Canvas art = menuArt(256, 64);
    art.box(2, 2, 894, 190, 40, {220, 236, 250, 235}, {220, 236, 250, 235});
    // The dark face is laid 8 inside the light box, which remains visible as a rim.
    art.box(10, 10, 886, 182, 32, {74, 86, 116, 240}, {46, 56, 84, 240});
    art.text(34, 124, 72, first, kWhite, true);
    art.text(500, 124, 72, second, kWhite, true);
    return finishArt(art);
}

Canvas drawCapacityName()
{
    constexpr i32 kRow = 20, kCapacity = 7;
    // Cuts the row that starts at y 7 * 20 = 140 out of the status names, without scaling, and
    // puts it at the top of a picture of its own. valuesClip shows it in place of the whole strip.
    return Canvas(128, 64).draw(0, 0, drawStatusNames().stretched(0, kCapacity * kRow, 128, kRow, 128, kRow));
}

Canvas drawLevelUp()
{
    Canvas art = menuArt(256, 64);
    art.title(40, 136, 132, u"Level up!", {255, 240, 150}, {176, 74, 20}, 9);
    return finishArt(art);
}

SlotPictures mainPictures()
{
    const std::vector<std::u16string_view> menu = {u"Items", u"Password", u"Experience"};
    const std::vector<std::u16string_view> sets = {u"Item Set 1", u"Item Set 2", u"Item Set 3", u"Buy Experience"};
    const std::vector<std::u16string_view> texts = {u"For how much?", u"Experience / Next"};
    // Slot, entry from 1, and record within the entry. Entry 11 has only record 1 here; its record
    // 0 comes from listPictures.
    return {{kPanel, 12, 0, drawWindow(256, 256)},
            {kPlain, 5, 0, drawPlate(256, 32, kPlatePlain)},
            {kLit, 5, 1, drawPlate(256, 32, kPlateLit)},
            {kKnob, 6, 0, Canvas(64, 64, {255, 196, 64})},
            {kTrack, 6, 1, Canvas(64, 64, {10, 20, 44, 220})},
            {kMore, 7, 0, drawStatusMark(true)},
            {kLess, 7, 1, drawStatusMark(false)},
            {kAttribute, 9, 0, drawAttribute(0)},
            {kAttribute + 1, 9, 1, drawAttribute(1)},
            {kSelector, 3, 0, drawPlate(256, 32, kPlatePlain)},
            {kLitSelector, 3, 1, drawPlate(256, 32, kPlateLit)},
            {kMenuWords, 4, 0, drawWordStrip(menu, 256, false)},
            {kLitMenuWords, 4, 1, drawWordStrip(menu, 256, true)},
            {kSetWords, 4, 2, drawWordStrip(sets, 512, false, true)},
            {kLitSetWords, 4, 3, drawWordStrip(sets, 512, true, true)},
            {kValueNames, 8, 0, drawStatusNames()},
            {kCapacityName, 8, 1, drawCapacityName()},
            {kNameBand, 17, 0, drawPlate(256, 64, kPlatePlain)},
            {kTexts, 10, 0, drawWordStrip(texts, 256, false)},
            {kBigNumbers, 10, 1, drawItemNumbers(64)},
            {kSmallNumbers, 10, 2, drawItemNumbers(32)},
            {kDigits, 10, 3, drawMenuDigits()},
            {kCoin, 10, 4, drawCoin()},
            {kLevelPanel, 11, 1, drawLevelPanel(u"Level", u"in use")},
            {kLevelUp, 16, 0, drawLevelUp()}};
}

void add(Clips *clips, const Clips &more)
{
    clips->insert(clips->end(), more.begin(), more.end());
}

MovieClip arrowClip(const std::string &name, i32 x, i32 y)
{
    return {.name = name, .x = x, .y = y, .slot = kArrows, .width = 24, .height = 26};
}

MovieClip selectorClip()
{
    // The set's words are 512 wide, twice the width of the plate and more, so x is chosen to bring
    // their middle to the plate's: 123 - 256 = -133.
    return {.name = "mc_select_plate",
            .x = kRight,
            .y = 16,
            .slot = kSelector,
            .width = kWidth,
            .height = 32,
            .labels = plateLabels(kSelector, kLitSelector),
            .children = {
                {.name = "mc_select_text_off", .x = kWidth / 2 - 256, .slot = kSetWords, .width = 512, .height = 32},
                arrowClip("mc_yajirusi_left", 4, 3),
                arrowClip("mc_yajirusi_right", kWidth - 28, 3)}};
}

// The ending keeps names apart where one movie has the pair twice: the level panel uses none, the
// level-up clip "_1". The big number is always first and the small one second; writeListMovie
// relies on this when it changes their slots.
Clips levelNumbers(const std::string &ending, i32 bigX, i32 smallX)
{
    return {{.name = "mc_ability_limit_big_num" + ending,
             .x = bigX,
             .y = 3,
             .slot = kBigNumbers,
             .width = 46,
             .height = 46},
            {.name = "mc_ability_limit_s_num" + ending,
             .x = smallX,
             .y = 11,
             .slot = kSmallNumbers,
             .width = 30,
             .height = 32}};
}

// Everything hangs on y, the line of the numbers: the heading is 30 above it and the track 28
// below. The knob is 8 high and lies 2 inside the track, which is 12 high.
Clips experienceClips(i32 y)
{
    MovieClip numbers = {.name = "mc_status_power_base", .x = kRight, .y = y, .outside = kRightOut};
    add(&numbers.children, digitClips({"mc_exp_num_%d", 0, 7, 122, 0, kDigits}));
    add(&numbers.children, digitClips({"mc_next_num_%d", 0, 7, 236, 0, kDigits}));
    const auto still = [](const std::string &name, i32 x, i32 top, i32 slot, u16 width, u16 height) {
        return MovieClip{
            .name = name, .x = x, .y = top, .slot = slot, .width = width, .height = height, .outside = kRightOut};
    };
    return {still("mc_text_power_1", kRight + 14, y - 30, kTexts, 256, 32), numbers,
            still("mc_exp_track", kRight + 14, y + 28, kTrack, 217, 12),
            still("mc_exp_bar_point", kRight + 16, y + 30, kKnob, 32, 8)};
}

MovieClip valuesClip(i32 y)
{
    MovieClip values = statusClip(kRight + 14, y, {kMore, kLess, kValueNames, kAttribute}, kRightOut);
    // Picks parts of statusClip's result by position, so a change in the order of its children has
    // to be followed here. The references stay good because no child is added while they are in
    // use.
    MovieClip &capacity = values.children[4], &attribute = values.children.back();
    capacity.children[0].name = "mc_text_ability_2";
    capacity.children[0].slot = kCapacityName;
    attribute.x = 190;
    attribute.y = 36;
    return values;
}

// Panel and level share the same corner, and the level fills the top 54 of the panel's 330.
// Experience and values follow at y 140 and 194. The digits and the coin are children of the
// panel, so they move with it and count from its corner: the coin stands at 54 + 288 = 342 on the
// screen.
Clips statusClips()
{
    MovieClip panel = {.name = "mc_status_base_1",
                       .x = kRight,
                       .y = 54,
                       .slot = kPanel,
                       .width = kWidth,
                       .height = 330,
                       .children = digitClips({"mc_pay_num_%d", 0, 7, 214, 290, kDigits}),
                       .outside = kRightOut};
    panel.children.push_back({.name = "mc_money", .x = 14, .y = 288, .slot = kCoin, .width = 26, .height = 30});
    const MovieClip level = {.name = "mc_level",
                             .x = kRight,
                             .y = 54,
                             .slot = kLevelPanel,
                             .width = kWidth,
                             .height = 54,
                             .children = levelNumbers("", 84, 212),
                             .outside = kRightOut};
    Clips clips = {panel, level};
    add(&clips, experienceClips(140));
    clips.push_back(valuesClip(194));
    return clips;
}

MovieClip levelUpClip()
{
    constexpr i32 kShown = 50, kNumbersTop = 62;
    Clips children = {{.name = "mc_new_level", .slot = kLevelPanel, .width = kWidth, .height = 54}};
    add(&children, levelNumbers("_1", 84, 212));
    // Only the panel and its two numbers move down, so the numbers keep their place on the panel:
    // 3 becomes 65 and 11 becomes 73. The banner is added after this loop and stays at the top, in
    // the 62 made free.
    for (MovieClip &child : children)
        child.y += kNumbersTop;
    children.push_back({.name = "mc_banner", .slot = kLevelUp, .width = 256, .height = 64});
    Names names;
    // Hides every part and collects the names in the same pass, so the label is sure to bring in
    // all that was hidden.
    for (MovieClip &child : children) {
        child.outside = kHidden;
        names.push_back(child.name);
    }
    return {.name = "mc_ability_limit_up",
            .x = 4,
            .y = 130,
            .labels = {{.name = "fl_ability_limit_up_in",
                        .signals = after(kShown, "trigger", "end"),
                        .in = names,
                        .leaves = true}},
            .children = children};
}

// Named like the fighter's name, so that wide pictures have them below it.
constexpr const char *kMenu = "mc_name_menu", *kPurchase = "mc_name_purchase";

MovieClip purchaseClip()
{
    constexpr i32 kDigitPlaces = 5, kStep = 34;
    MovieClip panel = {
        .name = kPurchase,
        .x = 8,
        .y = 322,
        .slot = kPanel,
        .width = 240,
        .height = 116,
        .children = {{.name = "mc_text_power_2", .x = 16, .y = 4, .slot = kTexts, .width = 256, .height = 32}},
        .outside = kLeftOut};
    const Names arrows = {"mc_yajirusi_num_up", "mc_yajirusi_num_dwn"};
    // Digit 0 is the rightmost, at x 176, and each further one stands 34 to the left, down to 40
    // for digit 4. The number in the name thus grows with the value of the place.
    for (i32 i = 0; i < kDigitPlaces; i++) {
        MovieClip up = arrowClip(arrows[0], 3, -21), down = arrowClip(arrows[1], 3, 29);
        // The arrows wait out of sight above and below their digit; fl_on_loop brings them in for
        // the digit it is played on and fl_off takes them away.
        up.outside = down.outside = kHidden;
        panel.children.push_back(
            {.name = "mc_num_zp_" + std::to_string(i),
             .x = 176 - kStep * i,
             .y = 56,
             .labels = {{.name = "fl_off", .out = arrows}, {.name = "fl_on_loop", .in = arrows}},
             .children = {{.name = "mc_num_use_zp", .slot = kDigits, .width = 30, .height = 32}, up, down}});
    }
    return panel;
}

Bytes writeMainMovie(const SlotPictures &pictures)
{
    Clips clips = {
        {.name = "mc_single_chara_l", .slot = kPortrait, .width = 256, .height = 448},
        {.name = "mc_name_plate", .y = 262, .slot = kNameBand, .width = 256, .height = 52},
        {.name = "mc_name_text_l", .x = -12, .y = 266},
        {.name = "mc_form_text_l", .x = -12, .y = 288},
        selectorClip(),
    };
    add(&clips, statusClips());
    // The three rows are children of one clip, so labels need only the name kMenu to move them
    // together. That is why each row gets an empty shift of its own.
    MovieClip menu = {.name = kMenu, .outside = kLeftOut};
    for (i32 i = 0; i < 3; i++)
        menu.children.push_back(rowClip("menu_plate_" + std::to_string(i + 1), 10, 322 + 38 * i,
                                        {kPlain, kLit, 236, 35}, {"mc_menu_text_off", kMenuWords, 256, 14}, {}));
    clips.push_back(menu);
    clips.push_back(purchaseClip());
    clips.push_back(levelUpClip());

    std::vector<MovieBitmap> bitmaps = listBitmaps(pictures);
    // The portrait is not among the pictures drawn here, so its size is given by hand. The bitmap
    // is 512 high, though the clip shows it 448 high.
    bitmaps.push_back({kPortrait, 256, 512});
    // These names must match the clips that statusClips returns, as the labels move the whole
    // group by them.
    const Names status = {"mc_status_base_1", "mc_level",         "mc_text_power_1", "mc_status_power_base",
                          "mc_exp_track",     "mc_exp_bar_point", "mc_status"};
    const Names plates = {kMenu}, purchase = {kPurchase};
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "", .in = status},
                           {.name = "fl_menu_in", .in = plates, .isPage = true, .stay = status},
                           {.name = "fl_menu_cansel", .out = plates, .isPage = true, .stay = status},
                           {.name = "fl_custom_list_in", .out = status, .isPage = true, .stay = plates},
                           {.name = "fl_custom_list_cansel", .in = status, .isPage = true, .stay = plates},
                           {.name = "fl_zp_in", .in = purchase, .out = plates, .isPage = true, .stay = status},
                           {.name = "fl_zp_cansel", .in = plates, .out = purchase, .isPage = true, .stay = status},
                           {.name = "fl_chara_sele_cansel", .isPage = true, .stay = status}});
}

// Slots of the list's animation.
enum ListSlot : i32 {
    kListPanel = 2,
    kListBigNumbers = 3,
    kListSmallNumbers = 4,
    kCommandWords = 7,
    kListArrows = 8,
    kCommands = 9,
    kTabWords = 10,
    kListTrack = 11,
    kPlates = 12,
    kNew = 15,
    kCosts = 16,
    kKinds = 17,
    kListKnob = 18,
    kTabIcons = 19,
    kTab = 20,
    kLitTabIcons = 21,
    kLitTab = 22,
};
// Filled by position, and all members are i32: two slots in the wrong order would still compile
// and show the wrong pictures. The order is that of ItemListSlots.
constexpr ItemListSlots kListSlots = {kPlates,   kKinds,       kCosts,    kNew,        kTab,       kLitTab,
                                      kTabIcons, kLitTabIcons, kTabWords, kListArrows, kListTrack, kListKnob};

SlotPictures listPictures()
{
    // As tall as their words are drawn.
    Canvas commands(256, 256);
    constexpr std::u16string_view kWords[] = {u"Put on", u"Look at", u"Take off", u"Take off all"};
    i32 y = 0;
    for (const std::u16string_view word : kWords) {
        // Each word is drawn 32 high and stretched to 64, so the four of them fill the 256 rows
        // exactly.
        commands.draw(0, y, drawPlateWord(word, false, 128).stretched(0, 0, 256, 32, 256, 64));
        y += 64;
    }
    // One sign for each command, in the order of kWords; the darker cross is for "Take off all".
    const Canvas signs =
        drawMenuSigns({{u"✚", {60, 142, 96}}, {u"?", {50, 110, 190}}, {u"✖", {200, 70, 60}}, {u"✖", {130, 40, 40}}});
    // The slots for big and small numbers, arrows and row plates are absent here, so
    // writeListMovie adds their bitmaps itself.
    return {{kListPanel, 11, 0, drawLevelPanel(u"In use", u"of")},
            {kCommandWords, 30, 0, commands},
            {kCommands, 15, 0, signs},
            {kTabWords, 25, 4, drawTabWords()},
            {kListTrack, 26, 0, Canvas(64, 64, {24, 40, 76, 200})},
            {kListKnob, 26, 1, Canvas(64, 64, {255, 196, 64})},
            {kNew, 29, 0, drawNewSign()},
            {kKinds, 27, 0, drawItemKinds()},
            {kCosts, 27, 1, drawItemCosts()},
            {kTabIcons, 25, 0, drawTabIcons()},
            {kLitTabIcons, 25, 1, drawTabIcons()},
            {kTab, 25, 2, drawPlate(64, 64, kPlatePlain)},
            {kLitTab, 25, 3, drawPlate(64, 64, kPlateLit)}};
}

Bytes writeListMovie(const SlotPictures &pictures)
{
    constexpr i32 kSlots = 8, kRow = 35, kFirstRow = 202;
    // In the order of ItemListPlace: x 258, width 232, tabs at y 112, scrolling rows from 202 and
    // 35 apart, a bar 197 long, and the shift to the right for waiting.
    constexpr ItemListPlace kPlace = {kRight, 232, 112, kFirstRow, kRow, 197, kRightOut};
    Clips clips = {{.name = "mc_head",
                    .x = kRight,
                    .y = 54,
                    .slot = kListPanel,
                    .width = kWidth,
                    .height = 54,
                    .children = levelNumbers("", 84, 190),
                    .outside = kRightOut},
                   {.name = "mc_custom_yajirusi",
                    .x = kRight,
                    .y = 116,
                    .children = {{.name = "mc_text_custm", .x = 23, .slot = kCommandWords, .width = 200, .height = 36},
                                 arrowClip("mc_yajirusi_left", 2, 5),
                                 arrowClip("mc_yajirusi_right", kWidth - 28, 5)},
                    .outside = kRightOut}};
    // levelNumbers and arrowClip fill in slots of the main movie, where the same numbers mean
    // other pictures. They are replaced here by this movie's own.
    clips[0].children[0].slot = kListBigNumbers;
    clips[0].children[1].slot = kListSmallNumbers;
    clips[1].children[1].slot = clips[1].children[2].slot = kListArrows;
    add(&clips, tabClips(kPlace, kListSlots));
    for (i32 i = 0; i < kSlots; i++) {
        // The first row stands apart at y 160. The other seven follow from 202 in steps of 35, so
        // the last begins at 412 and, 33 high, ends at 445.
        clips.push_back(itemRowClip(i + 1, i == 0 ? 160 : kFirstRow + kRow * (i - 1), kPlace, kListSlots));
        // The command's icon takes x 184 to 205, just left of the cost at 208.
        clips.back().children.push_back(
            {.name = "mc_icon_custom", .x = kPlace.width - 48, .y = 4, .slot = kCommands, .width = 21, .height = 25});
    }

    const Names rows = numberedNames("mc_list_plate_", kSlots), tabs = tabNames(), commands = {"mc_custom_yajirusi"};
    // Three groups for the labels: list is what stays while tabs and commands change places, set
    // is what enters at the start, without the tabs, and shown is what stands still while the rows
    // roll.
    Names list = rows, set = rows, shown = tabs;
    list.push_back("mc_head");
    set.insert(set.end(), {"mc_head", "mc_custom_yajirusi"});
    shown.insert(shown.end(), {"mc_head", "mc_list_plate_1"});
    // Leaves out the first row, which keeps its place when the others scroll and is therefore in
    // shown.
    const Names rolling(rows.begin() + 1, rows.end());
    // The rows start shifted by from and end at 0. With 35 they come up from one row below, with
    // -35 down from one row above, so the list seems to move by a single item.
    const auto rolls = [&](const char *label, i32 from) {
        return MovieLabel{.name = label, .in = rolling, .roll = {0, from}, .isPage = true, .stay = shown};
    };
    std::vector<MovieBitmap> bitmaps = listBitmaps(pictures);
    // Sizes by hand for the four slots whose pictures are not in listPictures.
    bitmaps.insert(
        bitmaps.end(),
        {{kListBigNumbers, 256, 256}, {kListSmallNumbers, 128, 128}, {kListArrows, 64, 64}, {kPlates, 256, 32}});
    return writeMenuMovie(
        bitmaps, clips,
        {{.name = "fl_costum_list_in", .in = set, .isPage = true},
         {.name = "fl_costum_list_cansel", .out = set, .isPage = true},
         {.name = "fl_list_in", .signals = {{"trig", "0"}}, .in = tabs, .out = commands, .isPage = true, .stay = list},
         {.name = "fl_list_out", .signals = {{"trig", "0"}}, .in = commands, .out = tabs, .isPage = true, .stay = list},
         rolls("fl_list_up", kRow),
         rolls("fl_list_down", -kRow)});
}

const SampleFile background(1756, [] { return pack(TextureSet().addScreen(drawMenuBackground()).write()); });

} // namespace

Bytes writeEquipment()
{
    const SlotPictures main = mainPictures(), list = listPictures();
    // Both lists go to putPictures in one call, because they share entry 11: record 0 is the
    // list's panel and record 1 the main movie's. Two calls would leave only the records of the
    // second.
    SlotPictures all = main;
    all.insert(all.end(), list.begin(), list.end());
    // Every entry starts as a set of empty pictures, so places that nothing below fills still hold
    // something.
    std::vector<Bytes> entries(39, writeEmptyPictures(17));
    putPictures(&entries, all);
    const std::vector<Bytes> reel = writeReelPictures();
    // The indices count from 0 here, while the picture lists count entries from 1: entries[17] is
    // entry 18, right behind the name band in entry 17. There is room for five reel pictures,
    // since entries[22] is written over below.
    for (std::size_t i = 0; i < reel.size(); i++)
        entries[17 + i] = reel[i];
    entries[1] = writeItemHelp();
    entries[12] = writeMainMovie(main);
    entries[22] = writeReelMovie(0);
    entries[27] = writeListPlates();
    entries[30] = writeListMovie(list);
    entries[31] = writeDialogArchive();
    entries[32] = writeFighterGrid();
    entries[33] = writeFighterNames();
    entries[34] = writeFighterForms();
    entries[35] = writeFighterChips();
    entries[36] = writeItemNames();
    entries[37] = writePasswordWindow();
    // The questions are stored in the order purchase, then taking off all items.
    entries[38] = writeTextTable({u"Buy this experience?", u"Take off all items?"});
    return pack(writeArchive(entries));
}
