// The shop of the sample: a window to the sky, two who take turns in front of it, and lists of items.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/customise.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

using Names = std::vector<std::string>;
using Clips = std::vector<MovieClip>;

// Builds the shop's archive of 33 entries: pictures, the movies that lay them out, texts and
// tables. writeShop draws the pictures once, stores them with putPictures and gives the same lists
// to the movie writers. A slot number holds for one movie only; the goods and the collection
// number the same pictures differently. Several movies have labels of the same name: at fl_list_in
// the main parts leave, the guide stays and a list enters. The two shifts here say how far outside
// clips wait: with kAbove, the passer at y 250 starts at -170.
constexpr MovieShift kLeftOut = {-1100, 0}, kAbove = {0, -420};

// Takes the first list by value, so the caller's own stays as it is. Order and duplicates are
// kept.
Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

void add(Clips *clips, const Clips &more)
{
    // The added clips must come from another vector, since insert may move the storage that its
    // own range would point into.
    clips->insert(clips->end(), more.begin(), more.end());
}

// Ties mainPictures to writeMainMovie: a clip shows the picture that has its slot. The numbers 3,
// 6 and 10 to 12 have no name here.
enum MainSlot : i32 {
    kSky = 0,
    kFrame = 1,
    kPasser = 2,
    kPlain = 4,
    kWords = 5,
    kLit = 7,
    kLitWords = 8,
    kDigits = 9,
    kMoney = 13,
    kCollected = 14,
};

Canvas drawFrame()
{
    Canvas art = menuArt(256, 256);
    // The size is asked of the canvas, because menuArt's canvas is larger than the finished
    // picture. The shade then covers the box except for a border of 24 at the sides and 20 at top
    // and foot.
    const i32 right = static_cast<i32>(art.width()), foot = static_cast<i32>(art.height());
    art.box(0, 0, right, foot, 30, {196, 158, 108}, {150, 112, 70});
    art.shade(24, 20, right - 24, foot - 20, {70, 140, 220}, {206, 232, 240});
    return finishArt(art);
}

// Coordinates are those of the large canvas: the boxes reach 894 x 190 for a picture of 256 x 64,
// so finishArt has to come last. The second box lies 8 further in on every side and leaves the
// pale one as a rim.
Canvas drawFigurePanel(std::u16string_view word, std::u16string_view unit)
{
    Canvas art = menuArt(256, 64);
    art.box(2, 2, 894, 190, 40, {220, 236, 250, 235}, {220, 236, 250, 235});
    art.box(10, 10, 886, 182, 32, {74, 86, 116, 240}, {46, 56, 84, 240});
    art.text(40, 124, 84, word, {255, 255, 255}, true);
    art.text(780, 124, 84, unit, {255, 255, 255}, true);
    return finishArt(art);
}

// A row holds the slot in the movie, two numbers for the place where putPictures stores the
// picture, and the picture. That pair of numbers must be unique among the goods, the confirmation
// and the banner too, since writeShop puts them all into the same entries.
SlotPictures mainPictures()
{
    const std::vector<std::u16string_view> words = {u"Buy Items", u"My Collection"};
    const Canvas sky = drawClouds(4).stretched(0, 0, 512, 256, 512, 128);
    return {{kSky, 31, 0, sky},
            {kFrame, 31, 2, drawFrame()},
            {kPasser, 31, 1, drawGuideFace(3)},
            {kPlain, 2, 0, drawPlate(512, 64, kPlatePlain)},
            {kLit, 2, 1, drawPlate(512, 64, kPlateLit)},
            {kWords, 3, 0, drawWordStrip(words, 512, false)},
            {kLitWords, 3, 1, drawWordStrip(words, 512, true)},
            {kDigits, 4, 0, drawMenuDigits()},
            {kMoney, 4, 1, drawFigurePanel(u"", u"").draw(12, 12, drawCoin().resized(44, 40))},
            {kCollected, 4, 2, drawFigurePanel(u"Have", u"%")}};
}

// The digits are children of the panel, so their places count from its corner and they go where it
// goes.
MovieClip figureClip(const std::string &name, i32 x, u16 width, i32 slot, const DigitRow &digits)
{
    return {.name = name, .x = x, .y = 14, .slot = slot, .width = width, .height = 34, .children = digitClips(digits)};
}

Bytes writeMainMovie(const SlotPictures &pictures)
{
    Clips clips = {
        {.name = "mc_window", .x = 156, .y = 55, .slot = kFrame, .width = 301, .height = 252, .outside = kAbove},
        {.name = "mc_bg_cloud", .x = 160, .y = 70, .slot = kSky, .width = 290, .height = 150, .outside = kAbove},
        {.name = "mc_ch_passer", .x = 200, .y = 250, .slot = kPasser, .width = 96, .height = 96, .outside = kAbove},
        figureClip("mc_pay_num_panel", 12, 156, kMoney, {"mc_pay_num_%d", 0, 7, 146, 4, kDigits}),
        figureClip("mc_item_num_panel", 172, 148, kCollected, {"mc_item_num_%d", 0, 3, 124, 4, kDigits})};
    // Gives menu_plate_1 at y 170 and menu_plate_2 at y 226, one for each of the two words in
    // mainPictures.
    for (i32 i = 0; i < 2; i++)
        clips.push_back(rowClip("menu_plate_" + std::to_string(i + 1), 22, 170 + 56 * i, {kPlain, kLit, 280, 42},
                                {"mc_menu_text_off", kWords, 512, 21}, kLeftOut));
    // The names must equal those of the clips above. The two figure panels are left out on purpose
    // of the labels: none of them moves the money or the percentage when the list comes.
    const Names top = {"mc_window", "mc_bg_cloud", "mc_ch_passer", "menu_plate_1", "menu_plate_2"};
    // For the same label names, listLabels does the reverse: fl_list_in sends these parts out
    // while the list comes in, and fl_list_out brings them back.
    return writeMenuMovie(listBitmaps(pictures), clips,
                          {{.name = "", .in = top},
                           {.name = "fl_list_in", .out = top, .isPage = true},
                           {.name = "fl_list_out", .in = top, .isPage = true},
                           {.name = "fl_out", .isPage = true, .stay = top}});
}

// Both have the same place. Only one has pictures.
Bytes writeGuideMovie()
{
    enum Slot : i32 { kFace = 0, kSecondEyes = 1, kSecondMouth = 2, kFirstEyes = 3, kFirstMouth = 4 };
    MovieClip guide = guideClip(2, 370, 130, kFace, kSecondEyes, kSecondMouth);
    // The second call is made for its children alone. Its own name and its place 0, 0 are dropped,
    // and the parts count from the first guide's place, 370, 130.
    add(&guide.children, guideClip(1, 0, 0, kFace, kFirstEyes, kFirstMouth).children);
    guide.outside = {200, 0};
    const Names shown = {guide.name};
    // The list labels keep the guide in place and send trig with 1, where fl_in and fl_out move it
    // and send 0.
    return writeMenuMovie({{kFace, 128, 128}}, {guide},
                          {{.name = "", .in = shown},
                           {.name = "fl_in", .signals = {{"trig", "0"}}, .in = shown, .isPage = true},
                           {.name = "fl_out", .signals = {{"trig", "0"}}, .out = shown, .isPage = true},
                           {.name = "fl_list_in", .signals = {{"trig", "1"}}, .isPage = true, .stay = shown},
                           {.name = "fl_list_out", .signals = {{"trig", "1"}}, .isPage = true, .stay = shown}});
}

// Both lists, by the slots of their own animations.
struct ListMovie {
    ItemListSlots slots;
    ItemListPlace place;
    // Rows of the list at rest. One more is built for rolling, so 4 means mc_list_plate_1 to
    // mc_list_plate_5.
    i32 rows;
};

// Serves both lists: the slots come from the argument, while the places in the archive are the
// same for either.
SlotPictures listPictures(const ItemListSlots &slots)
{
    return {{slots.tabIcons, 13, 0, drawTabIcons()},
            {slots.litTabIcons, 13, 1, drawTabIcons()},
            {slots.tab, 13, 2, drawPlate(64, 64, kPlatePlain)},
            {slots.litTab, 13, 3, drawPlate(64, 64, kPlateLit)},
            {slots.tabWords, 14, 0, drawTabWords()},
            {slots.fresh, 14, 1, drawNewSign()},
            {slots.kinds, 15, 0, drawItemKinds()},
            {slots.costs, 15, 1, drawItemCosts()},
            {slots.arrows, 11, 0, drawArrows()},
            {slots.track, 11, 1, Canvas(64, 64, {24, 40, 76, 200})},
            {slots.knob, 11, 2, Canvas(64, 64, {255, 196, 64})}};
}

Clips listClips(const ListMovie &movie)
{
    Clips clips = tabClips(movie.place, movie.slots);
    // The bound is inclusive. With 4 rows, i = 4 makes a fifth plate one row height below the
    // last, which fills the gap while the rows roll.
    for (i32 i = 0; i <= movie.rows; i++)
        clips.push_back(itemRowClip(i + 1, movie.place.rowsY + i * movie.place.rowHeight, movie.place, movie.slots));
    return clips;
}

// The others are clips that come and go with the list but hold still like the tabs while it rolls,
// such as the price.
std::vector<MovieLabel> listLabels(const ListMovie &movie, const Names &others)
{
    // The count must agree with the loop in listClips, which also makes one plate more than there
    // are rows.
    const Names rows = numberedNames("mc_list_plate_", movie.rows + 1), around = joined(tabNames(), others);
    const Names all = joined(rows, around);
    // The rows start at the shift given as from and roll to their places. fl_list_up starts them
    // one height lower, so that they move up; fl_list_down starts them one height higher.
    const auto rolls = [&](const char *label, i32 from) {
        return MovieLabel{.name = label, .in = rows, .roll = {0, from}, .isPage = true, .stay = around};
    };
    return {{.name = "fl_list_in", .in = all, .isPage = true},
            {.name = "fl_list_out", .out = all, .isPage = true},
            rolls("fl_list_up", movie.place.rowHeight),
            rolls("fl_list_down", -movie.place.rowHeight)};
}

// Size of the bitmap for slots.plates. listPictures has no row for that slot, so both list movies
// add it by hand.
constexpr u16 kPlateWidth = 256, kPlateHeight = 32;

constexpr ListMovie kGoods = {
    .slots = {13, 17, 16, 9, 8, 11, 7, 10, 12, 2, 3, 4}, .place = {16, 320, 98, 134, 36, 128, kLeftOut}, .rows = 4};
// These are numbers that kGoods.slots leaves free. A clash would give one slot two pictures.
enum GoodsSlot : i32 { kPrice = 5, kBought = 6, kPriceDigits = 1 };

SlotPictures goodsPictures()
{
    SlotPictures pictures = listPictures(kGoods.slots);
    pictures.push_back({kPriceDigits, 10, 0, drawMenuDigits()});
    pictures.push_back({kPrice, 12, 0, drawFigurePanel(u"Price", u"")});
    pictures.push_back({kBought, 12, 1, drawWindow(256, 128)});
    return pictures;
}

Bytes writeGoodsMovie(const SlotPictures &pictures)
{
    Clips clips = listClips(kGoods);
    clips.push_back({.name = "mc_price",
                     .x = 156,
                     .y = 281,
                     .slot = kPrice,
                     .width = 180,
                     .height = 34,
                     .children = digitClips({"mc_shop_num_%d", 0, 7, 172, 4, kPriceDigits}),
                     .outside = kLeftOut});
    clips.push_back(
        {.name = "mc_bought", .x = 16, .y = 150, .slot = kBought, .width = 320, .height = 110, .outside = kLeftOut});
    // The bought item's row lies inside mc_bought: 16 further in on both sides, hence 32 off the
    // width. Its number, 6, is the next after the 4 + 1 plates of the list, so a fifth row in
    // kGoods would need the same name.
    ItemListPlace place = kGoods.place;
    place.x += 16;
    place.width -= 32;
    clips.push_back(itemRowClip(6, 190, place, kGoods.slots));

    // Only the two fl_get labels name these clips. fl_get_in exchanges the whole list, tabs and
    // price included, for them, and fl_get_out changes back.
    const Names price = {"mc_price"}, bought = {"mc_bought", "mc_list_plate_6"};
    const Names list = joined(joined(numberedNames("mc_list_plate_", kGoods.rows + 1), tabNames()), price);
    std::vector<MovieLabel> labels = listLabels(kGoods, price);
    labels.push_back({.name = "fl_get_in", .in = bought, .out = list, .isPage = true});
    labels.push_back({.name = "fl_get_out", .signals = {{"trig", "0"}}, .in = list, .out = bought, .isPage = true});
    std::vector<MovieBitmap> bitmaps = listBitmaps(pictures);
    bitmaps.push_back({kGoods.slots.plates, kPlateWidth, kPlateHeight});
    return writeMenuMovie(bitmaps, clips, labels);
}

constexpr ListMovie kCollection = {
    .slots = {9, 13, 12, 5, 4, 7, 3, 6, 8, 14, 15, 16}, .place = {50, 380, 98, 134, 35, 233, kLeftOut}, .rows = 7};

Bytes writeCollectionMovie()
{
    // The pictures are drawn here only for the list of bitmaps. writeShop doesn't store them,
    // because goodsPictures already fills the same places in the archive.
    std::vector<MovieBitmap> bitmaps = listBitmaps(listPictures(kCollection.slots));
    bitmaps.push_back({kCollection.slots.plates, kPlateWidth, kPlateHeight});
    return writeMenuMovie(bitmaps, listClips(kCollection), listLabels(kCollection, {}));
}

// Numbered from 0 again, as the confirmation is a movie of its own.
enum ConfirmationSlot : i32 { kAskPanel = 0, kAskPlain = 2, kAskWords = 3, kAskLit = 4, kLitAskWords = 5 };

SlotPictures confirmationPictures()
{
    const std::vector<std::u16string_view> words = {u"Buy", u"Never Mind", u"What Is It?"};
    return {{kAskPanel, 27, 0, drawWindow(256, 256)},
            {kAskPlain, 27, 1, drawPlate(256, 32, kPlatePlain)},
            {kAskLit, 27, 2, drawPlate(256, 32, kPlateLit)},
            {kAskWords, 28, 0, drawWordStrip(words, 256, false, true)},
            {kLitAskWords, 28, 1, drawWordStrip(words, 256, true, true)}};
}

Bytes writeConfirmation(const SlotPictures &pictures)
{
    // The sizes depend on each other. Margins of 14 beside a plate of 220 make a window of 248,
    // and plates at y 14, 56 and 98, each 38 high, end at 136, which leaves 14 below them in a
    // height of 150.
    constexpr i32 kPlates = 3, kWidth = 220;
    MovieClip window = {.name = "mc_reconfir_window",
                        .x = 66,
                        .y = 130,
                        .slot = kAskPanel,
                        .width = kWidth + 28,
                        .height = 150,
                        .outside = kLeftOut};
    for (i32 i = 0; i < kPlates; i++) {
        // The words are 256 wide and the plate is 220. An x of 220 / 2 - 128 = -18 centres them,
        // with 18 over at either side.
        window.children.push_back(rowClip("mc_reconfir_plate_" + std::to_string(i + 1), 14, 14 + 42 * i,
                                          {kAskPlain, kAskLit, kWidth, 38},
                                          {"mc_reconfir_text_off", kAskWords, 256, kWidth / 2 - 128}));
        // Needs rowClip to give the plate at least one label, and the one for a chosen plate to be
        // the last.
        window.children.back().labels.back().slot = kAskPlain; // chosen ones go out, as the window closes
    }
    return writeMenuMovie(listBitmaps(pictures), {window},
                          {{.name = "fl_window_in", .in = {window.name}, .isPage = true},
                           {.name = "fl_window_out", .out = {window.name}, .isPage = true}});
}

SlotPictures bannerPictures()
{
    Canvas art = menuArt(512, 64);
    art.title(150, 140, 130, u"Collection complete!", {255, 240, 150}, {176, 74, 20}, 9);
    // Stored beside the tab words and the new sign, which have 14 with 0 and 1, so the 3 must stay
    // clear of those.
    return {{0, 14, 3, finishArt(art)}};
}

// At rest the banner is at y 170. Shifted by -300 it starts at -130 and, being 64 high, ends at
// -66, wholly above the top.
Bytes writeBanner(const SlotPictures &pictures)
{
    const Names banner = {"mc_font_complete"};
    return writeMenuMovie(
        listBitmaps(pictures),
        {{.name = banner[0], .y = 170, .slot = 0, .width = 512, .height = 64, .outside = {0, -300}}},
        {{.name = "fl_font_complete_in", .signals = {{"trig", "1"}}, .in = banner, .isPage = true},
         {.name = "fl_font_complete_out", .signals = {{"trig", "1"}}, .out = banner, .isPage = true}});
}

// Two speakers have 15 texts each, in the same order of occasions: the farewells are the 15th and
// the 30th. Texts have no names, only positions, so one put in the middle moves all that follow
// and breaks the pairs. Each begins with U+FEFF, the byte order mark.
Bytes writeTexts()
{
    return writeTextTable({
        u"\uFEFFWelcome! All of it fresh,\nsome of it dry.",
        u"\uFEFFWould you like to buy something?",
        u"\uFEFFWelcome! New goods have come in.\nYou lack only one thing, I hear.",
        u"\uFEFFLook at all that you own.",
        u"\uFEFFAnything else?",
        u"\uFEFFTake your time.\nLooking costs nothing.",
        u"\uFEFFA good choice. Shall I wrap it?",
        u"\uFEFFThank you! It will serve you well.",
        u"\uFEFFYour purse is too light for that.",
        u"\uFEFFYou have everything!\nI have never seen that before.",
        u"\uFEFFYou have bought all that I have.",
        u"\uFEFFThat one isn't for sale to you.\nYou have it already.",
        u"\uFEFFYour collection is complete.\nSit down and have some tea.",
        u"\uFEFFMy watch is over.",
        u"\uFEFFFair winds!",
        u"\uFEFFHello. I am the night watch.",
        u"\uFEFFBuy something.\nIt keeps me awake.",
        u"\uFEFFThere is something new.\nThe last thing that you lack.",
        u"\uFEFFYour things. I counted them.\nTwice.",
        u"\uFEFFStill here?",
        u"\uFEFFDon't touch what you won't buy.",
        u"\uFEFFThis one? Really?",
        u"\uFEFFThanks. No returns.",
        u"\uFEFFCome back with more money.",
        u"\uFEFFThat was the last one.\nNow what do I do?",
        u"\uFEFFSold out. Your fault.",
        u"\uFEFFNo.\nYou have that already.",
        u"\uFEFFYou have everything.\nI have a chair, at least.",
        u"\uFEFFFinally. Good night.",
        u"\uFEFFBye.",
    });
}

} // namespace

Bytes writeShop()
{
    // Kept in variables because each list is used twice, for putPictures and for the movie that
    // shows it. Both have to see the same slots.
    const SlotPictures main = mainPictures(), goods = goodsPictures(), confirmation = confirmationPictures(),
                       banner = bannerPictures();
    SlotPictures all = main;
    for (const SlotPictures &more : {goods, confirmation, banner})
        all.insert(all.end(), more.begin(), more.end());
    // All entries start as the same empty set of pictures, so one that nothing below fills still
    // has content.
    std::vector<Bytes> entries(33, writeEmptyPictures(17));
    putPictures(&entries, all);
    entries[0] = TextureSet().addScreen(drawMenuBackground()).write();
    entries[5] = writeMainMovie(main);
    entries[6] = drawGuide(1).write();
    entries[7] = drawGuide(0).write();
    entries[8] = writeGuideMovie();
    entries[15] = writeListPlates();
    entries[16] = writeGoodsMovie(goods);
    entries[18] = writeCollectionMovie();
    entries[19] = writeIconWords();
    entries[20] = writeMessageWindow();
    entries[21] = writeIconWindow();
    entries[24] = writeItemHelp();
    // One for each text of writeTexts; the two counts have to change together.
    entries[25] = writeLipTable(30);
    entries[28] = writeConfirmation(confirmation);
    entries[29] = writeItemNames();
    entries[31] = writeTexts();
    entries[32] = writeBanner(banner);
    return pack(writeArchive(entries));
}
