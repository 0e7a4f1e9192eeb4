// The options: pages of rows on the right, and in their place what a row leads to. The guide stands on the left.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"

namespace {

// Slots of the animation, as the options bind them to the textures of their archive.
enum Slot : i32 {
    kBars = 0,  // entry 34
    kPanel = 1, // and its first picture
    kPlain = 2, // entry 17
    // The second picture of entry 17: writePlates adds the plain plate first and the lit one after
    // it.
    kLit = 5,
    kRows = 3,        // entry 16
    kBottomWords = 8, // entry 27
    kChoices = 11,    // entry 14
    kDigits = 17,     // entry 11
    kSongs = 22,      // entry 5
    kArrows = 27,     // entry 4
    kGuide = 28,      // entry 23
    kEyes = 29,
    kMouth = 30,
    kLeftArrow = 33,   // entry 2
    kMarker = 34,      // entry 20
    kVolumePanel = 35, // entry 28
    kActions = 36,     // entry 13
    kButtons = 37,     // entry 9: those of the right column
    // Both columns in their lit form are the second picture of entry 13, behind the words of the
    // actions.
    kLitButtons = 38,
    kFrame = 39, // entry 19
    kScene = 40, // by the type of the screen, every second picture
    kTypeNames = 41,
    kTypes = 42,
    kLeftButtons = 43, // entry 24
};

// Far enough to take a clip out of a picture of 512 by 448: a plate at 148 with a width of 336
// ends at 148 - 520 + 336 = -36, and one moved to the right starts at 668.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {520, 0}, kDownOut = {0, 460};
// The four rows start at 50, 96, 142 and 188. Plates are 42 high, which leaves 4 between them.
constexpr i32 kLeft = 148, kTop = 50, kRow = 46;
constexpr u16 kPlateWidth = 336, kPlateHeight = 42;
// The signs of the two columns start at 148 and 328, and the words right behind them at 196 and
// 376. A sign and its word take 176 of the 180 from column to column.
constexpr i32 kButtonRow = 40, kButtonColumn = 180, kButtonsTop = 150;
constexpr u16 kButtonWidth = 48, kActionWidth = 128;

using Names = std::vector<std::string>;

// Puts the lists behind each other in the order given. A name that is in two of them appears
// twice.
Names joined(std::initializer_list<Names> lists)
{
    Names all;
    for (const Names &names : lists)
        all.insert(all.end(), names.begin(), names.end());
    return all;
}

// Describes the movie of the options. The constructor collects the clips and notes in lists which
// of them belong together; write() then turns these lists into labels that say what comes in, what
// goes out and what stays. A clip that is to take part in a change has to be in the lists of that
// label.
class OptionsMovie {
public:
    OptionsMovie()
    {
        addRows();
        addChoices();
        addVolumes();
        addScreenTypes();
        addLayout();
        addSongs();
        addArrows();
        // What reaches both edges is stretched in a wide picture, and here the player judges its shape.
        add("mc_layout_bg", 1, 0, kScene, 510, 448, kDownOut);
        // With x at 1 and a width of 510 it ends at 511, one short of the edge on either side.
        add("mc_layout_window", 1, 0, kFrame, 510, 448, kDownOut);
        clips_.push_back(guideClip(1, 8, 56, kGuide, kEyes, kMouth));
        // Set on the clip that was added last, so this has to follow the push_back directly.
        clips_.back().outside = kLeftOut;
    }

    Bytes write() const
    {
        // The rows that are in place first. The names in others belong to the second set, which
        // lies at the same positions and takes turns with this one.
        const Names rows = joined({numberedNames("mc_menu_plate_", 4), {"mc_bottom_plate_1"}});
        const Names others = {"mc_menu_plate_5", "mc_menu_plate_6", "mc_menu_plate_7", "mc_menu_plate_8",
                              "mc_bottom_plate_2"};
        const Names guide = {"mc_guide_1"}, arrows = {"mc_yajirusi_left", "mc_yajirusi_right"};
        const Names images = {"mc_type_image_1", "mc_type_text_1"}, before = {"mc_type_image_2", "mc_type_text_2"};
        // The arrows and the panel are part of opening and closing the page of types, but stay
        // where they are while its picture and text roll.
        const Names typePanel = joined({arrows, {"mc_type_panel"}}), types = joined({typePanel, images});
        const Names values = joined({choices_, volumes_, arrows});
        // The button setup brings its own layout and the four choice plates, which are also part
        // of the values.
        const Names layout = joined({choices_, layout_}), picture = {"mc_layout_bg", "mc_layout_window"};
        std::vector<MovieLabel> labels = {
            {.name = "", .in = joined({rows, guide})},
            {.name = "fl_menu_change", .in = rows, .out = others, .isPage = true, .stay = guide},
        };
        // The roll of 360 is wider than the picture's 324, so the old picture and the new one do
        // not overlap on their way.
        for (const bool left : {true, false})
            labels.push_back({.name = left ? "fl_type_left" : "fl_type_right",
                              .in = images,
                              .out = before,
                              .roll = {left ? 360 : -360, 0},
                              .isPage = true,
                              .stay = joined({typePanel, guide})});
        // Adds a pair of labels that mirror each other: what comes in with the first goes out with
        // the second. For the songs these are fl_bgm_in and fl_bgm_cansel.
        const auto addWay = [&](const std::string &name, const std::string &back, const Names &editor) {
            // Moving the picture takes the whole screen, so there the guide leaves together with
            // the rows. In the other editors it stays.
            const bool isWhole = editor == picture;
            const Names gone = isWhole ? joined({rows, guide}) : rows, stay = isWhole ? Names{} : guide;
            labels.push_back({.name = name + "_in", .in = editor, .out = gone, .isPage = true, .stay = stay});
            labels.push_back({.name = name + back, .in = gone, .out = editor, .isPage = true, .stay = stay});
        };
        addWay("fl_value", "_out", values);
        addWay("fl_type", "_out", types);
        addWay("fl_layout", "_out", picture);
        addWay("fl_ctrl", "_out", layout);
        addWay("fl_bgm", "_cansel", songs_);
        const Names plates = numberedNames("mc_bgm_plate_", 6);
        Names list = songs_;
        // What is left of the copy is the track, the bar and the two arrows, which stand still
        // while the plates roll. songs_ itself keeps its plates.
        std::erase_if(list, [](const std::string &name) { return name.starts_with("mc_bgm_plate_"); });
        for (const bool up : {true, false})
            labels.push_back({.name = up ? "fl_bgm_up" : "fl_bgm_down",
                              .in = plates,
                              .roll = {0, up ? kSongRow : -kSongRow},
                              .isPage = true,
                              .stay = joined({list, guide})});
        return writeMenuMovie(kBitmaps, clips_, labels);
    }

private:
    // Both the distance between two song plates and the length of a roll. They have to agree, or
    // the list would not come to rest where a plate was.
    static constexpr i32 kSongRow = 50;

    void add(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height, const MovieShift &outside)
    {
        clips_.push_back(
            {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside});
    }

    void addRows()
    {
        constexpr RowPlate kPlate = {kPlain, kLit, kPlateWidth, kPlateHeight}, kBottom = {kPlain, kLit, 124, 40};
        // Plates 5 to 8 lie where 1 to 4 do: mc_menu_plate_6 has the index 5, and 5 % 4 = 1 puts
        // it at 50 + 46 = 96, like mc_menu_plate_2. They differ in where they wait, below the
        // picture instead of to the right of it.
        for (i32 plate = 0; plate < 8; plate++)
            clips_.push_back(rowClip("mc_menu_plate_" + std::to_string(plate + 1), kLeft, kTop + plate % 4 * kRow,
                                     kPlate, {"mc_menu_text_off", kRows, 512, 20}, plate < 4 ? kRightOut : kDownOut));
        // Both lie at 50 + 4 * 46 + 8 = 242, under the four rows and to the left of them.
        for (i32 plate = 0; plate < 2; plate++)
            clips_.push_back(rowClip("mc_bottom_plate_" + std::to_string(plate + 1), 12, kTop + 4 * kRow + 8, kBottom,
                                     {"mc_bottom_text_off", kBottomWords, 256, 20}, plate ? kDownOut : kLeftOut));
    }

    // Two beside each other, and two below them.
    void addChoices()
    {
        // Index 3 lands at 148 + 172 = 320 and 50 + 46 = 96. With a width of 164 the right plate
        // ends at 484, flush with the wide plates of the rows.
        for (i32 plate = 0; plate < 4; plate++) {
            const std::string name = "mc_select_plate_" + std::to_string(plate + 1);
            clips_.push_back(rowClip(name, kLeft + plate % 2 * 172, kTop + plate / 2 * kRow, {kPlain, kLit, 164, 40},
                                     {"mc_select_text_off", kChoices, 256, -46}, kRightOut));
            choices_.push_back(name);
        }
    }

    void addVolumes()
    {
        constexpr i32 kStep = 35, kBetween = 112, kDigitsTop = kTop + 46;
        add("mc_vol_window", kLeft - 8, kTop - 6, kVolumePanel, 364, 236, kRightOut);
        // This assignment replaces the list, so it has to come before the loop that appends the
        // plates. It already names the two markers that are added further down.
        volumes_ = {"mc_vol_window", "mc_vol_now_bgm", "mc_vol_now_se"};
        for (i32 row = 0; row < 2; row++) {
            const i32 y = kDigitsTop + row * kBetween;
            const std::string kind = row ? "se" : "bgm";
            // Levels 0 to 9 stand 35 apart, so the last plate covers 463 to 496.
            for (i32 level = 0; level < 10; level++) {
                const std::string name = "mc_vol_plate_" + kind + "_" + std::to_string(level);
                clips_.push_back(rowClip(name, kLeft + level * kStep, y, {kPlain, kLit, 33, 36},
                                         {"mc_vol_num_off", kDigits, 32}, kRightOut));
                volumes_.push_back(name);
            }
            // Lies around the plate of level 0, two wider on each side, and reaches 18 below it,
            // which leaves room for the arrow. The other levels are 35 apart from there.
            add("mc_vol_now_" + kind, kLeft - 2, y + 2, kMarker, 37, 52, kRightOut);
        }
    }

    void addScreenTypes()
    {
        add("mc_type_panel", kLeft - 8, kTop - 6, kPanel, 352, 252, kRightOut);
        // Two of each at the same place: one pair can roll in while the other rolls out.
        for (i32 i = 1; i <= 2; i++) {
            add("mc_type_image_" + std::to_string(i), kLeft + 4, kTop + 44, kTypes, 324, 192, kRightOut);
            add("mc_type_text_" + std::to_string(i), kLeft + 8, kTop, kTypeNames, 512, 40, kRightOut);
        }
    }

    void addLayout()
    {
        // The numbers of the word clips, down the left column and then down the right one. The
        // sixth, i = 5, is mc_button_text_3 at x = 148 + 48 + 180 = 376 and y = 150 + 40 = 190.
        constexpr i32 kClips[] = {0, 1, 4, 5, 2, 3, 6, 7};
        const u16 height = 4 * kButtonRow;
        const auto addPart = [this](const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 clipHeight) {
            add(name, x, y, slot, width, clipHeight, kRightOut);
            layout_.push_back(name);
        };
        // Six more than the columns above and below, and on the right it ends at 504, just where
        // the words of the second column do.
        addPart("mc_button_panel", kLeft - 8, kButtonsTop - 6, kPanel, 364, height + 12);
        addPart("mc_button_mark_left", kLeft, kButtonsTop, kLeftButtons, kButtonWidth, height);
        addPart("mc_button_mark_off", kLeft + kButtonColumn, kButtonsTop, kButtons, kButtonWidth, height);
        // One row high, unlike the two columns: it covers a single sign, here the upper left one.
        addPart("mc_button_mark_on", kLeft, kButtonsTop, kLitButtons, kButtonWidth, kButtonRow);
        for (i32 i = 0; i < 8; i++)
            addPart("mc_button_text_" + std::to_string(kClips[i]), kLeft + kButtonWidth + i / 4 * kButtonColumn,
                    kButtonsTop + i % 4 * kButtonRow, kActions, kActionWidth, kButtonRow);
    }

    void addSongs()
    {
        constexpr i32 kListTop = 72, kBarLeft = kLeft + kPlateWidth + 6;
        // Seven plates are made, but six go into songs_. The last one starts at 72 + 6 * 50 = 372,
        // below them, and is in none of the labels.
        for (i32 plate = 0; plate < 7; plate++) {
            const std::string name = "mc_bgm_plate_" + std::to_string(plate + 1);
            clips_.push_back(rowClip(name, kLeft, kListTop + plate * kSongRow, {kPlain, kLit, kPlateWidth, 46},
                                     {"mc_bgm_text_off", kSongs, 512, -88}, kRightOut));
            if (plate < 6)
                songs_.push_back(name);
        }
        const auto addPart = [this](const std::string &name, i32 y, i32 slot, u16 height) {
            add(name, kBarLeft, y, slot, 12, height, kRightOut);
            songs_.push_back(name);
        };
        addPart("mc_bgm_track", 92, kBars, 256);
        // Starts at the top of the track. With 35 of its 256 covered, 221 are left for it to move
        // down.
        addPart("mc_bgm_scroll_bar", 92, kLitBar, 35);
        // An arrow is 22 wide and the track 12, so 5 to the left centres it. The upper one ends at
        // 90, before the track begins at 92; the lower one starts at 352, after the track's end at
        // 348.
        for (const bool up : {true, false}) {
            const std::string name = up ? "up" : "down";
            clips_.push_back(
                {.name = "mc_yajirusi_" + name,
                 .x = kBarLeft - 5,
                 .y = up ? 68 : 352,
                 .children = {{.name = "mc_yajirusi_icon_" + name, .slot = kArrows, .width = 22, .height = 22}},
                 .outside = kRightOut});
            songs_.push_back(clips_.back().name);
        }
    }

    // Beside the value's name. For buttons they stay outside, which is beside the first button.
    void addArrows()
    {
        constexpr i32 kValueLeft = kLeft + 276, kValueTop = kTop + 8;
        constexpr i32 kButtonTop = kButtonsTop + 9;
        // Turns a target into a shift from the clip's own place. The left arrow rests at 424, 58
        // and has to wait at 196, 159, so its shift is -228, 101.
        const auto outside = [](i32 x, i32 place) { return MovieShift{x - place, kButtonTop - kValueTop}; };
        add("mc_yajirusi_left", kValueLeft, kValueTop, kLeftArrow, 22, 22, outside(kLeft + kButtonWidth, kValueLeft));
        constexpr i32 kRightLeft = kValueLeft + 30, kActionRight = kLeft + kButtonWidth + kActionWidth - 24;
        clips_.push_back({.name = "mc_yajirusi_right",
                          .x = kRightLeft,
                          .y = kValueTop,
                          .children = {{.name = "mc_yajirusi_icon_right", .slot = kArrows, .width = 22, .height = 22}},
                          .outside = outside(kActionRight, kRightLeft)});
    }

    static constexpr i32 kLitBar = 6; // entry 29
    static const std::vector<MovieBitmap> kBitmaps;
    std::vector<MovieClip> clips_;
    // Clips that come and go together, by name. The add functions fill these lists and write()
    // only reads them.
    Names choices_, volumes_, layout_, songs_;
};

// The size of the texture for each slot of the enum and for kLitBar; a new slot needs its size
// here too. It is defined before the options at the end, so it is ready when they are set up.
const std::vector<MovieBitmap> OptionsMovie::kBitmaps = {
    {kBars, 64, 64},          {kPanel, 512, 256},   {kPlain, 512, 64},       {kLit, 512, 64},
    {kRows, 512, 256},        {kLitBar, 64, 64},    {kBottomWords, 256, 64}, {kChoices, 256, 256},
    {kDigits, 128, 128},      {kSongs, 512, 256},   {kArrows, 64, 64},       {kGuide, 128, 128},
    {kEyes, 64, 32},          {kMouth, 64, 32},     {kLeftArrow, 64, 64},    {kMarker, 128, 128},
    {kVolumePanel, 512, 256}, {kActions, 256, 256}, {kButtons, 128, 256},    {kLitButtons, 128, 256},
    {kFrame, 512, 256},       {kScene, 256, 256},   {kTypeNames, 512, 128},  {kTypes, 256, 256},
    {kLeftButtons, 128, 256},
};

constexpr Colour kWhite = {255, 255, 255}, kInk = {28, 60, 110}, kGold = {255, 196, 64};

// Two fighters on a field, from nearer or farther behind the first one.
Canvas drawScene(i32 type)
{
    Canvas art = menuArt(256, 256);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height()), horizon = 330;
    art.shade(0, 0, right, horizon, {96, 160, 220}, {222, 238, 246});
    art.disc(200, 480, 260, {130, 186, 168}).disc(720, 500, 240, {114, 172, 152});
    art.shade(0, horizon, right, bottom, {142, 178, 112}, {92, 136, 84});
    // The measures are shares of size, counted up from the foot, so a fighter keeps its shape at
    // any distance. The body comes after the legs and covers their upper ends: it reaches down to
    // 0.4 of the size, they reach up to 0.5.
    const auto drawFighter = [&art](float x, float foot, float size, Colour suit) {
        const auto at = [=](float part) { return static_cast<i32>(part); };
        art.disc(x, foot, size * 0.4f, {30, 60, 40, 90});
        art.box(at(x - size * 0.26f), at(foot - size * 0.5f), at(x - size * 0.03f), at(foot), size * 0.08f, suit, kInk);
        art.box(at(x + size * 0.03f), at(foot - size * 0.5f), at(x + size * 0.26f), at(foot), size * 0.08f, suit, kInk);
        art.box(at(x - size * 0.34f), at(foot - size * 1.15f), at(x + size * 0.34f), at(foot - size * 0.4f),
                size * 0.16f, mix(suit, kWhite, 0.25f), suit);
        art.disc(x, foot - size * 1.4f, size * 0.27f, {240, 196, 160});
    };
    // Type 0 gives 300, type 1 gives 220 and type 2 gives 140. The foe is 0.42 of that and is
    // drawn first, so that the near fighter covers it where they meet.
    const float size = 300 - 80 * static_cast<float>(type);
    drawFighter(560, 430, size * 0.42f, {196, 84, 70});
    drawFighter(340, 470 + size * 0.7f, size, {66, 110, 190});
    return finishArt(art);
}

// What the player has to know while no window is open.
Canvas drawFrame()
{
    // Drawn in the proportions of its clip, 448 high, and squeezed at the end into the 256 of its
    // texture. Showing it at full height undoes that, so the letters keep their shape.
    Canvas art = menuArt(512, 448);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    constexpr i32 kEdge = 16;
    art.fill(0, 0, right, kEdge, kGold).fill(0, bottom - kEdge, right, bottom, kGold);
    art.fill(0, 0, kEdge, bottom, kGold).fill(right - kEdge, 0, right, bottom, kGold);
    art.box(280, 480, right - 280, 860, 50, {32, 56, 104, 240}, {20, 36, 72, 240});
    // The width is measured with the same size and the same last argument as the text is drawn
    // with; otherwise the line would be off its centre.
    const auto centred = [&art, right](float y, float size, std::u16string_view text, Colour colour) {
        art.text((static_cast<float>(right) - Canvas::textWidth(size, text, true)) / 2, y, size, text, colour, true);
    };
    centred(590, 74, u"Move the picture", kGold);
    centred(700, 54, u"to where you like it best.", kWhite);
    centred(800, 54, u"✕ Keep    △ Undo    START Middle", kWhite);
    return finishArt(art).resized(512, 256);
}

Canvas drawArrow(std::u16string_view sign)
{
    Canvas art = menuArt(64, 64);
    art.title(30, 160, 190, sign, kWhite, kInk, 12);
    return finishArt(art);
}

// Right, up and down, in cells of 32.
Canvas drawArrows()
{
    Canvas art = menuArt(64, 64);
    const auto arrow = [&art](float x, float y, std::u16string_view sign) {
        art.title(x, y, 70, sign, kWhite, kInk, 6);
    };
    arrow(130, 74, u"▶");
    arrow(18, 170, u"▲");
    arrow(130, 170, u"▼");
    return finishArt(art);
}

// Points up to the volume that is in force.
Canvas drawMarker()
{
    Canvas art = menuArt(128, 128);
    art.title(38, 370, 150, u"▲", kGold, kInk, 8);
    return finishArt(art);
}

Canvas drawVolumePanel()
{
    Canvas panel = drawWindow(512, 256);
    // The panel is 512 wide but its clip 364, so the word is widened first: 360 * 364 / 512 is
    // about 256, its own width again.
    panel.draw(24, 14, drawPlateWord(u"Music", true).stretched(0, 0, 256, 32, 360, 32));
    panel.draw(24, 136, drawPlateWord(u"Effects", true).stretched(0, 0, 256, 32, 360, 32));
    return panel;
}

// Signs in the order of the console's own buttons: a column is as high as four rows of the layout.
Canvas drawButtons(const std::vector<std::u16string_view> &signs, bool lit)
{
    Canvas column = menuArt(kButtonWidth, 4 * kButtonRow);
    // Rows are 3 * 40 = 120 high on this canvas, so the signs are centred at 60, 180, 300 and 420.
    float y = 60;
    for (const std::u16string_view sign : signs) {
        column.disc(84, y, 54, lit ? kGold : kWhite).disc(84, y, 46, kInk);
        column.text(84 - Canvas::textWidth(56, sign, true) / 2, y + 20, 56, sign, lit ? kGold : kWhite, true);
        y += 3 * kButtonRow;
    }
    return finishArt(column);
}
const std::vector<std::u16string_view> kLeftSigns = {u"L2", u"L1", u"△", u"□"},
                                       kRightSigns = {u"R2", u"R1", u"○", u"✕"};

Canvas drawBothColumns(bool lit)
{
    // The left signs take the columns from 0 to 48 and the right ones those from 48 to 96; the
    // rest of the sheet stays free.
    Canvas sheet(128, 256);
    return sheet.draw(0, 0, drawButtons(kLeftSigns, lit)).draw(kButtonWidth, 0, drawButtons(kRightSigns, lit));
}

Canvas drawActions()
{
    constexpr std::u16string_view kNames[2][4] = {{u"Burst", u"Charge", u"Rise", u"Sink"},
                                                  {u"Shoot", u"Attack", u"Guard", u"Dash"}};
    Canvas sheet(256, 256);
    for (i32 column = 0; column < 2; column++) {
        // Words are 32 high in rows of 40, so they start at 4, 44, 84 and 124, with 4 free above
        // and below. The rows thus match those of the signs.
        for (i32 row = 0; row < 4; row++) {
            const Canvas word = drawPlateWord(kNames[column][row], false, kActionWidth / 2);
            sheet.draw(column * kActionWidth, row * kButtonRow + 4,
                       word.stretched(0, 0, kActionWidth, 32, kActionWidth, 32));
        }
    }
    return sheet;
}

Canvas drawTypeNames()
{
    Canvas sheet(512, 128);
    // The names start at 4, 44 and 84, one step of 40 for each type.
    i32 y = 4;
    for (const std::u16string_view name : {u"Type 1: near", u"Type 2: normal", u"Type 3: far"}) {
        sheet.draw(0, y, drawPlateWord(name, true));
        y += kButtonRow;
    }
    return sheet;
}

Bytes writeRowWords()
{
    const std::vector<std::u16string_view> first = {u"Save / Load",     u"Screen",       u"Sound",
                                                    u"Controller",      u"Screen type",  u"Screen shake",
                                                    u"Screen position", u"Stereo / Mono"};
    const std::vector<std::u16string_view> second = {u"Volume", u"Sound test", u"Voices", u"Button setup",
                                                     u"Vibration"};
    TextureSet set;
    // The order is first plain, second plain, first lit, second lit: the two strips of one look
    // stay together. The choices are written the same way.
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip(first, 512, lit)))
            .add(writeMenuTexture(drawWordStrip(second, 512, lit)));
    return set.write();
}

Bytes writeChoiceWords()
{
    const std::vector<std::u16string_view> values = {u"On",     u"Off",  u"Save",    u"Load",
                                                     u"Stereo", u"Mono", u"English", u"Japanese"};
    const std::vector<std::u16string_view> players = {u"Player 1", u"Player 2", u"Default", u"Custom"};
    TextureSet set;
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip(values, 256, lit, true)))
            .add(writeMenuTexture(drawWordStrip(players, 256, lit, true)));
    return set.write();
}

Bytes writeBottomWords()
{
    TextureSet set;
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip({u"Exit", u"Default"}, 256, lit)));
    return set.write();
}

Bytes writeDigits()
{
    TextureSet set;
    // The same digits twice, so the second picture looks like the first.
    return set.add(writeMenuTexture(drawMenuDigits())).add(writeMenuTexture(drawMenuDigits())).write();
}

Bytes writePlates()
{
    TextureSet set;
    set.addPalette(drawPlate(512, 64, kPlatePlain)).addPalette(drawPlate(512, 64, kPlateLit));
    return set.addEmpty().write();
}

Bytes writeScenes()
{
    // Hides the slot of the same name: in this function it is the number of types.
    constexpr i32 kTypes = 3;
    TextureSet set;
    // The big scenes are the even pictures 0, 2 and 4, with the frame at 1 and empty ones at 3 and
    // 5 to keep that step. The scenes for the panel follow at 6 to 8, and the names of the types
    // at 9.
    for (i32 type = 0; type < kTypes; type++) {
        set.addPalette(drawScene(type));
        if (type == 0)
            set.addPalette(drawFrame());
        else
            set.addEmpty();
    }
    for (i32 type = 0; type < kTypes; type++)
        set.addPalette(drawScene(type));
    return set.addPalette(drawTypeNames()).write();
}

Bytes writeMessages()
{
    constexpr i32 kLines = 41;
    // Lines without a text stay empty, so that the later ones keep their numbers. The lip table of
    // entry 36 is written for the same 41 lines.
    std::vector<std::u16string_view> lines(kLines);
    lines[0] = u"\uFEFFWelcome!\nMake yourself at home.";
    lines[1] = u"\uFEFFSave your progress\nor load it.";
    lines[2] = u"\uFEFFHow you see battles.";
    lines[3] = u"\uFEFFHow loud it is,\nand who speaks.";
    lines[4] = u"\uFEFFWhat your controllers do.";
    lines[5] = u"\uFEFFBack to the main menu.";
    lines[7] = u"\uFEFFHow far the camera stays\nbehind your fighter.";
    lines[8] = u"\uFEFFWhether the picture shakes\nwhen somebody is hit.";
    lines[9] = u"\uFEFFMove the picture\nto the middle of your display.";
    lines[10] = u"\uFEFFSet this page back\nto what it was at first.";
    lines[11] = u"\uFEFFSound from both sides,\nor the same from each.";
    lines[13] = u"\uFEFFHow loud music\nand effects are.";
    lines[17] = u"\uFEFFChoose the main menu's music.\nI like them all.";
    lines[18] = u"\uFEFFIn which language\neverybody speaks.";
    lines[23] = u"\uFEFFWhat each button does.\nHold cross, then left or right.";
    lines[24] = u"\uFEFFWhether your controller shakes\nwhen you are hit.";
    lines[30] = u"\uFEFFThe buttons as they were\nat first.";
    lines[31] = u"\uFEFFYour own buttons.\nPress cross to change them.";
    lines[39] = u"\uFEFFIt shakes.";
    lines[40] = u"\uFEFFIt keeps still.";
    return writeTextTable(lines);
}

Bytes writeAlbum()
{
    // This kSongs is the number of songs and hides the slot of that name.
    constexpr i32 kHeadWords = 5, kSongs = 8;
    Bytes album;
    // The head is 13, that is 8 songs and 5 more, and 12 zero bytes. The songs follow by number
    // from 0 to 7.
    album.put(kSongs + kHeadWords).zeros(12);
    for (i32 song = 0; song < kSongs; song++)
        album.put(song);
    return album;
}

Bytes writeOptions()
{
    // An entry that is not set below keeps these empty pictures, as the first one does. Entry
    // numbers start at 1, so set() takes one off for the index.
    std::vector<Bytes> entries(38, writeEmptyPictures(17));
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    // For entries with one picture of their own: an empty one is added behind it.
    const auto setPicture = [&set](std::size_t entry, const Canvas &picture) {
        set(entry, TextureSet().addPalette(picture).addEmpty().write());
    };
    setPicture(2, drawArrow(u"◀"));
    setPicture(4, drawArrows());
    set(5, writeSongNames(false));
    set(8, OptionsMovie().write());
    setPicture(9, drawBothColumns(false));
    set(11, writeDigits());
    set(13, TextureSet().addPalette(drawActions()).addPalette(drawBothColumns(true)).write());
    set(14, writeChoiceWords());
    set(16, writeRowWords());
    set(17, writePlates());
    set(18, writeIconWords(5));
    set(19, writeScenes());
    setPicture(20, drawMarker());
    set(23, drawGuide(3).write());
    // The left column alone, stretched over the whole texture, whereas entry 9 holds both columns
    // side by side.
    setPicture(24, drawButtons(kLeftSigns, false).resized(128, 256));
    set(27, writeBottomWords());
    setPicture(28, drawVolumePanel());
    setPicture(29, Canvas(64, 64, kGold));
    set(30, TextureSet().addScreen(drawMenuBackground()).write());
    set(31, writeMessageWindow());
    set(32, writeIconWindow());
    set(33, writeMessages());
    set(34, TextureSet().addPalette(drawWindow(512, 256)).addPalette(Canvas(64, 64, {24, 40, 76, 200})).write());
    set(35, writeDialogArchive(cardMessages()));
    set(36, writeLipTable(41));
    set(37, writeAlbum());
    set(38, writeTextTable({u"\uFEFFSet these options back\nto what they were at first?"}));
    return pack(writeArchive(entries));
}

// The file is an archive with a single member, which is itself a packed archive of 38 entries.
const SampleFile options(454, [] { return writeArchive({writeOptions()}); });

} // namespace
