// The password screen: a keyboard, and the character who belongs to a password.
#include "modes/data_center/keyboard.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

#include <cctype>
#include <cstdio>
#include <set>

namespace {

using Names = std::vector<std::string>;

// Slots of the keyboard, as the screen binds them to the textures of its archive.
enum Slot : i32 {
    // The plates of the bottom row, first plain and then lit. wordKey switches between these two
    // slots.
    kPlain = 0,
    kLit = 1,
    kLetters = 7,  // entry 1
    kKeyboard = 8, // entry 2: what stands on the keys
    // Slot numbers don't follow the records. Plain and lit words are the second and third records
    // of entry 2, while cursor and panel are the third and fourth of entry 1, as
    // writePasswordEntry lists them.
    kWords = 9,
    kLitWords = 11,
    kKeys = 10, // entry 1 again
    kCursor = 12,
    kPanel = 14,
    kGuide = 27,
};

// The keyboard's corner on the screen and the size of one place on it. A key's clip is placed by
// multiplying its row and column with this size.
constexpr i32 kLeft = 25, kTop = 124, kKeyWidth = 33, kKeyHeight = 36;
// The same size as the letters in passwordClips, so a letter looks equal on its key and in the
// password.
constexpr i32 kLetterWidth = 26, kLetterHeight = 32;
constexpr MovieShift kHidden = {2000, 0};

// A large key fills several places.
struct Key {
    // The upper left one of the key's places, because listKeys meets that one first.
    DcKeyCursor place;
    i32 columns, rows;
};

// Walks the grid row by row and returns a key once, at the first place where its clip turns up,
// then measures how far it reaches. If three places in a row, columns 3 to 5, share a code and a
// clip, the key starts at column 3 with a width of 3, and columns 4 and 5 are skipped. The clips,
// drawKeys and drawKeyboard all go by this list, so they agree on the keys' sizes.
std::vector<Key> listKeys()
{
    std::vector<Key> keys;
    std::set<std::pair<i32, i32>> seen;
    for (i32 row = 0; row < kKeyRows; row++) {
        for (i32 column = 0; column < kKeyColumns; column++) {
            const DcKeyCursor place = {0, row, column};
            const DcKeyClip clip = DcKey_GetClip(place);
            // insert reports false when the clip is known already, so this place is part of a key
            // that is in the list.
            if (!seen.insert({clip.group, clip.number}).second)
                continue;
            Key key = {place, 1, 1};
            // The bound is tested first, so no place beyond the last column is ever asked for. The
            // reach is measured by the key's code, whereas repeats are found by its clip.
            while (column + key.columns < kKeyColumns && DcKey_Get({0, row, column + key.columns}) == DcKey_Get(place))
                key.columns++;
            // Looks down the first column only, which is enough as long as a key is a rectangle.
            while (row + key.rows < kKeyRows && DcKey_Get({0, row + key.rows, column}) == DcKey_Get(place))
                key.rows++;
            keys.push_back(key);
        }
    }
    return keys;
}

// Group 1, number 5 gives mc_input_code_1_05. The name comes from the clip and not from the place,
// so a large key has a single name.
std::string nameKey(const Key &key)
{
    const DcKeyClip clip = DcKey_GetClip(key.place);
    char name[32];
    std::snprintf(name, sizeof name, "mc_input_code_%d_%02d", clip.group, clip.number);
    return name;
}

// Has no plain look of its own, since drawKeys and drawKeyboard paint that into two large
// pictures. The clip holds just a lit plate and a lit letter, both hidden at first, which cover
// the painted key while the cursor is on it.
MovieClip letterKey(const Key &key)
{
    const char code = DcKey_Get(key.place);
    // The letter's clip is named by the kind of key: d for the two arrows, e for delete, a for the
    // rest.
    const std::string kind = code == kKeyLeft || code == kKeyRight ? "d" : code == kKeyDelete ? "e" : "a";
    // A large key's plate covers all its places, and the letter is centred on it. For a single
    // place of 33 by 36 the letter of 26 by 32 starts at 3, 2, as the half pixel is dropped.
    const u16 width = static_cast<u16>(key.columns * kKeyWidth), height = static_cast<u16>(key.rows * kKeyHeight);
    const std::string letter = "mc_text_input_code_" + kind + "_on";
    const Names parts = {"mc_lit", letter};
    return {.name = nameKey(key),
            .x = key.place.column * kKeyWidth,
            .y = key.place.row * kKeyHeight,
            .labels = {{.name = "fl_off_start", .out = parts},
                       {.name = "fl_on_start", .in = parts},
                       {.name = "fl_ok", .in = parts}},
            .children = {{.name = "mc_lit", .slot = kLit, .width = width, .height = height, .outside = kHidden},
                         {.name = letter,
                          .x = (width - kLetterWidth) / 2,
                          .y = (height - kLetterHeight) / 2,
                          .slot = kLetters,
                          .width = kLetterWidth,
                          .height = kLetterHeight,
                          .outside = kHidden}}};
}

// A key of the bottom row, which the large pictures leave out. So it brings its own plate, whose
// slot the labels change, and a plain and a lit word, of which one is hidden. Its height is one
// row, because listKeys can't reach below the last one.
MovieClip wordKey(const Key &key)
{
    // The key that changes the case has a clip name of its own. The other keys of this row share
    // the second name.
    const std::string word = DcKey_Get(key.place) == kKeyCase ? "mc_text_input_code_c" : "mc_text_input_code_b";
    const u16 width = static_cast<u16>(key.columns * kKeyWidth);
    const Names off = {word + "_off"}, on = {word + "_on"};
    // The word is 132 wide, as wide as four places. A key of four columns gives 0 and one of six
    // gives 33. On a narrower key the result is negative and the word sticks out evenly on both
    // sides.
    const i32 left = (width - 132) / 2;
    return {.name = nameKey(key),
            .x = key.place.column * kKeyWidth,
            .y = key.place.row * kKeyHeight,
            .slot = kPlain,
            .width = width,
            .height = kKeyHeight,
            .labels = {{.name = "fl_off_start", .slot = kPlain, .in = off, .out = on},
                       {.name = "fl_on_start", .slot = kLit, .in = on, .out = off},
                       {.name = "fl_ok", .slot = kLit, .in = on, .out = off}},
            .children = {
                {.name = off[0], .x = left, .y = 2, .slot = kWords, .width = 132, .height = 32},
                {.name = on[0], .x = left, .y = 2, .slot = kLitWords, .width = 132, .height = 32, .outside = kHidden}}};
}

// Builds the password's panel, the keyboard and the guide as three clips that the labels move
// separately. This movie and that of writeCharacterMovie share the label names fl_new_character
// and fl_input_in: with the first the keyboard leaves here and the character enters there, and
// with the second the list leaves there and the keyboard enters here.
Bytes writeKeyboardMovie()
{
    // One row less than the grid has, as the bottom row isn't part of the large pictures.
    constexpr u16 kWidth = kKeyColumns * kKeyWidth, kHeight = (kKeyRows - 1) * kKeyHeight;
    // The keyboard leaves downwards, from y 124 to 584, and the guide to the right.
    constexpr MovieShift kBelow = {0, 460}, kRight = {520, 0};
    // Leaves upwards: 200 pixels higher the panel ends at y -80.
    MovieClip text = {.name = "mc_password", .y = 24, .slot = kPanel, .width = 512, .height = 96, .outside = {0, -200}};
    // The letters and the cursor are children, so they travel with the panel and their positions
    // count from its corner.
    text.children = passwordClips(35, 10, kLetters);
    text.children.push_back({.name = "mc_input_cursor", .slot = kCursor, .width = 26, .height = 32});
    MovieClip keyboard = {.name = "mc_keyboard", .x = kLeft, .y = kTop, .outside = kBelow};
    // First the plates, then what stands on them, and after these the single keys, so that a lit
    // key comes to lie over its painted one.
    keyboard.children = {{.name = "mc_keys", .slot = kKeys, .width = kWidth, .height = kHeight},
                         {.name = "mc_text_keyboard", .slot = kKeyboard, .width = kWidth, .height = kHeight}};
    // The row decides which sort of key is made. The test has to match those in drawKeys and
    // drawKeyboard, or a key would be painted twice or not at all.
    for (const Key &key : listKeys())
        keyboard.children.push_back(key.place.row == kKeyRows - 1 ? wordKey(key) : letterKey(key));
    MovieClip guide = guideClip(1, 362, 196, kGuide, kGuide + 1, kGuide + 2);
    guide.outside = kRight;

    // Panel and keyboard come and go together. The guide is kept apart because he enters when a
    // password fails, while the other two stay.
    const Names input = {"mc_password", "mc_keyboard"}, speaker = {"mc_guide_1"};
    return writeMenuMovie({{kPlain, 512, 64},
                           {kLit, 512, 64},
                           {kLetters, 512, 512},
                           {kKeyboard, 512, 256},
                           {kKeys, 512, 256},
                           {kWords, 256, 256},
                           {kLitWords, 256, 256},
                           {kCursor, 64, 64},
                           {kPanel, 512, 128},
                           {kGuide, 128, 128}},
                          {text, keyboard, guide},
                          {{.name = "fl_input_in", .in = input, .isPage = true},
                           {.name = "fl_input_out", .out = input, .isPage = true},
                           {.name = "fl_failure_in", .in = speaker, .isPage = true, .stay = input},
                           {.name = "fl_failure_out", .out = speaker, .isPage = true, .stay = input},
                           {.name = "fl_new_character", .signals = {{"trig", "0"}}, .out = input, .isPage = true}});
}

// Shows the character that a password gave, and the list in which a place is chosen for him. It
// uses the clips of the stored characters' screen again, but without the plates of that menu.
Bytes writeCharacterMovie()
{
    constexpr i32 kSpeaker = 34;
    std::vector<MovieClip> clips = characterClips();
    for (const MovieClip &clip : storedListClips())
        clips.push_back(clip);
    MovieClip guide = guideClip(1, 26, 150, kSpeaker, kSpeaker + 1, kSpeaker + 2);
    // The guide stands on the left here, so he leaves to the left, unlike the one beside the
    // keyboard.
    guide.outside = {-520, 0};
    clips.push_back(guide);
    std::vector<MovieBitmap> bitmaps = characterBitmaps();
    bitmaps.push_back({kSpeaker, 128, 128});

    const Names character = characterNames();
    Names list = storedListNames();
    // He comes and goes with the list and isn't there while the character is shown alone.
    list.push_back("mc_guide_1");
    // The character enters first, then the list takes his place. When the keyboard returns,
    // fl_input_in sends the list out and sets the same signal as fl_new_character does in the
    // other movie.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "fl_new_character", .in = character, .isPage = true},
                           {.name = "fl_chara_list_in", .in = list, .out = character, .isPage = true},
                           {.name = "fl_chara_list_up", .isPage = true, .stay = list},
                           {.name = "fl_chara_list_down", .isPage = true, .stay = list},
                           {.name = "fl_chara_list_out", .out = list, .isPage = true},
                           {.name = "fl_input_in", .signals = {{"trig", "0"}}, .out = list, .isPage = true}});
}

// A key for each of the upper four rows.
Canvas drawKeys()
{
    Canvas art = menuArt(512, 256);
    // Measured on the canvas itself and kept as fractions, because the width needn't divide evenly
    // by the number of columns.
    const float unitX = static_cast<float>(art.width()) / kKeyColumns, unitY = static_cast<float>(art.height()) / 4;
    for (const Key &key : listKeys()) {
        // The plates of the bottom row belong to the clips of wordKey.
        if (key.place.row == kKeyRows - 1)
            continue;
        // Each edge is worked out from the column and not from the key before it, so rounding
        // doesn't add up along the row.
        const i32 left = static_cast<i32>(static_cast<float>(key.place.column) * unitX);
        const i32 top = static_cast<i32>(static_cast<float>(key.place.row) * unitY);
        const i32 right = left + static_cast<i32>(static_cast<float>(key.columns) * unitX);
        const i32 bottom = top + static_cast<i32>(static_cast<float>(key.rows) * unitY);
        // A pale box with a blue one inside, which leaves a pale edge of 7 pixels at the sides and
        // 9 above and below. The outer margins of 4 and 6 keep neighbouring keys apart.
        art.box(left + 4, top + 6, right - 4, bottom - 6, 22, {220, 236, 250, 230}, {220, 236, 250, 230});
        art.box(left + 11, top + 15, right - 11, bottom - 15, 16, {56, 104, 168, 235}, {34, 70, 128, 235});
    }
    return finishArt(art);
}

// What stands on them, with capital letters and below that with small ones.
Canvas drawKeyboard()
{
    // The first three repeat the layout of drawPasswordLetters and must change together with it,
    // or the letters would be cut at the wrong places.
    constexpr i32 kSheetWidth = 32, kSheetHeight = 40, kSmallLetters = 160, kPage = 128;
    constexpr u32 kWidth = 28, kHeight = 28;
    const Canvas letters = drawPasswordLetters();
    Canvas sheet(512, 256);
    for (const Key &key : listKeys()) {
        if (key.place.row == kKeyRows - 1)
            continue;
        const DcKeyClip clip = DcKey_GetClip(key.place);
        // The middle of a key is its column plus half its width. Doubling both keeps this in whole
        // numbers, and multiplying before dividing loses less.
        const i32 x = (2 * key.place.column + key.columns) * 512 / (2 * kKeyColumns) - static_cast<i32>(kWidth) / 2;
        // Four rows share a page of 128. A key in row 1 that is one row high gives 3 * 128 / 8 =
        // 48 as its middle, so the letter starts at y 34, and the small one on the second page at
        // 162.
        const i32 y = (2 * key.place.row + key.rows) * kPage / 8 - static_cast<i32>(kHeight) / 2;
        for (i32 page = 0; page < 2; page++) {
            // Finds the letter by its clip, which counts from one: for group 2 the capital starts
            // at 40 and the small letter at 200.
            const u32 top = static_cast<u32>((clip.group - 1) * kSheetHeight + page * kSmallLetters);
            const u32 left = static_cast<u32>((clip.number - 1) * kSheetWidth);
            sheet.draw(x, y + page * kPage, letters.stretched(left, top, kSheetWidth, kSheetHeight, kWidth, kHeight));
        }
    }
    return sheet;
}

// Rows of 64: OK, leave, capital letters, small letters.
Canvas drawWords(bool lit)
{
    // The order fixes the row a word gets on the strip, for the plain and the lit one alike.
    constexpr std::u16string_view kWord[] = {u"OK", u"Leave", u"ABC", u"abc"};
    Canvas strip(256, 256);
    // The word is centred at 64 in a piece of 128 by 32, and that piece is doubled to fill its row
    // of 256 by 64.
    for (i32 i = 0; i < 4; i++)
        strip.draw(0, 64 * i, drawPlateWord(kWord[i], lit, 64).stretched(0, 0, 128, 32, 256, 64));
    return strip;
}

// Under the letter that comes next.
Canvas drawCursor()
{
    // A bar 56 wide and 9 high in the lower half. The upper part stays clear, so it doesn't cover
    // the letter.
    Canvas art(64, 64);
    return art.fill(4, 36, 60, 45, {255, 196, 64});
}

} // namespace

// Puts two movies into one archive, the keyboard's and the character's, with the pictures for
// both. The pictures must stand in the order that the slots expect.
Bytes writePasswordEntry()
{
    // Nothing of the game before this one is known, so its passwords are refused.
    const Bytes oldTables = writeArchive(
        {Bytes().zeros(808), Bytes().zeros(1060), Bytes().zeros(504), Bytes().zeros(702), Bytes().zeros(808)});
    // Counted from one, the first two entries are those that the comments on the slots mean.
    // Within them the record numbers matter as well: letters, keys, cursor, panel, and then
    // keyboard, plain words, lit words.
    return pack(writeArchive({
        writeRecords(17, {{0, drawPasswordLetters()}, {1, drawKeys()}, {2, drawCursor()}, {3, drawTextPanel()}}),
        writeRecords(17, {{0, drawKeyboard()}, {1, drawWords(false)}, {2, drawWords(true)}}),
        writeRecords(17, drawCharacterPictures()),
        writeRecords(17, {{0, drawStatusNames()}}),
        writeRecords(17, {}),
        writeMessageWindow(),
        writeDialogArchive(),
        writeDataCenterTexts(),
        writeLipTable(28),
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(1).write(),
        writeItemTable(),
        writeFighterNames(),
        writeFighterForms(),
        writeRecords(7, drawListPictures()),
        writeRecords(17, {}),
        writeKeyboardMovie(),
        writeCharacterMovie(),
        oldTables,
        writeFighterGrid(),
        writeTextTable({u"Somebody lives here already.\nShall he make room?", u"Don't store this fighter?"}),
    }));
}
