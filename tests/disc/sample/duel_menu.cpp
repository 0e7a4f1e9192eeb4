// The menu of duels: whom to fight at the top, below it how, and the rules on a page of their own.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"

namespace {

// Slots of the animation, as the duel menu binds them to the textures of its archive.
enum Slot : i32 {
    // The three looks of a plate, in the order in which writeDuelMenu adds them to entry 5.
    kPlain = 2, // entry 5
    kLit = 3,
    kChosen = 4, // by the side that the player isn't changing
    kKinds = 9,  // entry 8, as the next
    kPlates = 13,
    kPoints = 18,      // entry 12
    // From here on words take slots in pairs, plain and then lit. That is why the values in
    // kSettingRows lie two apart.
    kSettings = 20,    // entry 13
    kOnOff = 32,       // entry 17
    kSides = 34,       // entry 14
    kSecondGuide = 35, // entry 4: face, eyes, mouth
    kFirstGuide = 38,  // entry 3
    kClouds = 41,      // entry 9
    kListPanel = 47,   // entry 10
    kYesNoPanel = 48,
};

// The menu leaves to the left. The guides and the values of the settings leave to the right, the
// side on which they stand.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {520, 0};
constexpr i32 kRow = 40, kWindowTop = 325;
// The values end at x 504. Where a setting has one for each side, both share this width.
constexpr i32 kValueLeft = 268, kValueWidth = 236;

// One rule of the duels and the clips that show it, once as the value in force and once as a list
// to choose from.
struct Setting {
    std::vector<std::string> current; // clips: transformation has one for each side
    // Beginnings of names, to which addSettings appends the number of the value, counted from one.
    std::vector<std::string> listed;
    // The first slot of its words. A second side has its own two slots further on.
    i32 slot;
    // How many choices there are. Two also means yes or no, which puts the list on the smaller
    // panel's place.
    i32 values;
};
// A setting's index is its row, so the order must be that of the words in entry 13. The sixth word
// there, Defaults, has no value and so no line here. The number of values must match the words
// written for them, such as seven for the referee.
const std::vector<Setting> kSettingRows = {
    {{"mc_set_1"}, {"mc_set_1_"}, 22, 5},     {{"mc_set_2"}, {"mc_set_2_"}, 24, 5},
    {{"mc_set_3"}, {"mc_set_3_"}, 26, 7},     {{"mc_set_4as", "mc_set_4bs"}, {"mc_set_4a_", "mc_set_4b_"}, 28, 2},
    {{"mc_set_5"}, {"mc_set_5_"}, kOnOff, 2},
};

// Yes comes first, in the wide words and in the narrow ones, so value 1 is yes in both.
const std::vector<std::u16string_view> kYesNo = {u"Yes", u"No"};

using Names = std::vector<std::string>;

Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// Collects all clips when it is made and derives the labels in write. While adding the settings it
// also notes their names in three lists, and write moves whole groups by these. A clip that is
// missing from its list would stay where it began.
class DuelMovie {
public:
    DuelMovie()
    {
        clips_ = {{.name = "mc_kumo", .slot = kClouds, .width = 512, .height = 256},
                  guideClip(1, 350, 60, kFirstGuide, kFirstGuide + 1, kFirstGuide + 2),
                  guideClip(2, 420, 186, kSecondGuide, kSecondGuide + 1, kSecondGuide + 2)};
        // Goes by position: the clouds are first and the guides second and third. Another clip put
        // before them would have to change these numbers.
        clips_[1].outside = clips_[2].outside = kRightOut;
        addMenus();
        addSettings();
    }

    // Describes the ways through the menu: from a plate to the kind of battle, from there to the
    // points, and from the fourth plate to the settings and their values. The first label has no
    // name and brings in the plates and the guides.
    Bytes write() const
    {
        const Names plates = numberedNames("mc_menu_plate_", 4), kinds = numberedNames("mc_mode_", 4);
        const Names points = numberedNames("mc_dp_", 3), guides = {"mc_guide_1", "mc_guide_2"};
        std::vector<MovieLabel> labels = {{.name = "", .in = joined(plates, guides)},
                                          {.name = "fl_exit", .isPage = true, .stay = joined(plates, guides)}};
        // Adds a way and its return at once. The return swaps what comes in and what leaves, so
        // the two can't drift apart. What stays is the same for both.
        const auto addWay = [&labels](const std::string &label, const Names &in, const Names &out, const Names &stay) {
            labels.push_back({.name = label, .in = in, .out = out, .isPage = true, .stay = stay});
            labels.push_back({.name = label + "_cansel", .in = out, .out = in, .isPage = true, .stay = stay});
        };
        // Three rounds for four plates, as the last one leads to the settings and gets its own way
        // below.
        for (i32 plate = 0; plate < 3; plate++) {
            const std::string number = std::to_string(plate + 1);
            Names others = plates;
            // Leaves the other plates in the list. For plate 1 these are numbers 1, 3 and 4, while
            // mc_menu_plate_2 stays with the guides and shows what was chosen.
            others.erase(others.begin() + plate);
            const Names stay = joined(guides, {plates[static_cast<std::size_t>(plate)]});
            addWay("fl_mode_" + number, kinds, others, stay);
            addWay("fl_dp_" + number, points, kinds, stay);
        }
        // The settings need the whole page, so the plates and the guides leave and nothing stays.
        addWay("fl_mode_4", joined(settings_, current_), joined(plates, guides), {});
        // The values in force give way to the lists, while the names of the settings stay beside
        // them.
        addWay("fl_value", values_, current_, settings_);
        return writeMenuMovie(kBitmaps, clips_, labels);
    }

private:
    // Adds the plates, the kinds of battle and the points. They all begin on the left outside and
    // come in by the labels of write.
    void addMenus()
    {
        constexpr RowPlate kPlate = {kPlain, kLit, 300, 36};
        // Four plates with a step of 40 from y 12 take up the space to 172, so the kinds start
        // right below at 173.
        constexpr i32 kLeft = 22, kPlateTop = 12, kKindTop = 173, kWordLeft = 21;
        for (i32 i = 0; i < 4; i++)
            clips_.push_back(rowClip("mc_menu_plate_" + std::to_string(i + 1), kLeft, kPlateTop + kRow * i, kPlate,
                                     {"mc_menu_text_off", kPlates, 512, kWordLeft}, kLeftOut));
        // Kinds and points share their heights, at y 173, 213 and 253. They don't get in each
        // other's way, because fl_dp sends the kinds out as the points come in. The points are set
        // in by 20 pixels.
        for (i32 i = 0; i < 3; i++) {
            const std::string number = std::to_string(i + 1);
            clips_.push_back(rowClip("mc_mode_" + number, kLeft, kKindTop + kRow * i, kPlate,
                                     {"mc_mode_text_off", kKinds, 512, kWordLeft}, kLeftOut));
            clips_.push_back(rowClip("mc_dp_" + number, kLeft + 20, kKindTop + kRow * i, {kPlain, kLit, 256, 36},
                                     {"mc_dp_text_off", kPoints, 256}, kLeftOut));
        }
        // The port writes its own kind of battle on it, right above the message window.
        clips_.push_back({.name = "mc_mode_4",
                          .x = kLeft,
                          .y = 296,
                          .slot = kPlain,
                          .width = kPlate.width,
                          .height = 35,
                          .labels = plateLabels(kPlain, kLit),
                          .outside = kLeftOut});
    }

    // Adds the names of the settings, their present values, the panels and last the lists on them.
    // Values come after the panels so that they lie on top.
    void addSettings()
    {
        constexpr i32 kLeft = 14, kTop = 60;
        constexpr i32 kYesNoTop = kTop + 100; // beside the two settings that ask so
        // One row more than kSettingRows has, for the defaults, which are an action and have no
        // value.
        for (i32 i = 0; i < 6; i++) {
            const std::string name = "mc_battle_set_text_" + std::to_string(i + 1);
            // Wide pictures show these rows larger, by a quarter.
            clips_.push_back(rowClip(name, kLeft, kTop + 2 + kRow * i, {kPlain, kLit, 196, 30},
                                     {"mc_set_text_off", kSettings, 256, 8}, kLeftOut));
            settings_.push_back(name);
        }
        // A value stands at the same middle as its name: it is 34 high, the name 30, and the name
        // starts two pixels lower.
        for (i32 i = 0; i < static_cast<i32>(kSettingRows.size()); i++) {
            const Setting &setting = kSettingRows[static_cast<std::size_t>(i)];
            addValues(setting.current, setting, kValueLeft, kTop + kRow * i);
            current_.insert(current_.end(), setting.current.begin(), setting.current.end());
        }
        // The list's panel reaches from y 50 to 306, and the longest list, seven values of 34 from
        // y 60, ends at 298. The other one reaches from 150 to 278 and holds the heading and two
        // values.
        addPanel("mc_panel_list", kListPanel, kTop - 10, 256);
        addPanel("mc_panel_yes_no", kYesNoPanel, kYesNoTop - 10, 128);
        clips_.push_back({.name = "set_4_1p2p",
                          .x = kValueLeft,
                          .y = kYesNoTop,
                          .slot = kSides,
                          .width = 256,
                          .height = 64,
                          .outside = kRightOut});
        values_.push_back("set_4_1p2p");
        // The lists lie over one another, and fl_value brings them in together, so which of them
        // is seen isn't decided here.
        for (const Setting &setting : kSettingRows) {
            // Yes and no start 32 pixels lower, to leave room for the heading with the two sides.
            const i32 top = setting.values == 2 ? kYesNoTop + 32 : kTop;
            for (i32 value = 0; value < setting.values; value++) {
                Names names = setting.listed;
                // For the second value of the transformation this gives mc_set_4a_2 and
                // mc_set_4b_2, both at y 226.
                for (std::string &name : names)
                    name += std::to_string(value + 1);
                addValues(names, setting, kValueLeft, top + 34 * value);
                values_.insert(values_.end(), names.begin(), names.end());
            }
        }
    }

    // One beside the other when there are two.
    void addValues(const Names &names, const Setting &setting, i32 x, i32 y)
    {
        // The full 236 for one name, 118 for each of two. The list must not be empty, as its size
        // is the divisor.
        const u16 width = static_cast<u16>(kValueWidth / names.size());
        for (i32 side = 0; side < static_cast<i32>(names.size()); side++) {
            // Has to match the width of the pictures: writeYesNo draws narrow words of 128 for the
            // sides and wide ones of 256.
            const u16 wordWidth = names.size() == 2 ? 128 : 256;
            // The last number centres the word on its plate and is negative, as the picture is
            // wider: -10 for one value and -5 for two. The second side takes the next pair of
            // slots.
            const RowWord word = {"mc_set_text_off", setting.slot + 2 * side, wordWidth, (width - wordWidth) / 2};
            MovieClip row = rowClip(names[static_cast<std::size_t>(side)], x + side * width, y,
                                    {kPlain, kLit, width, 34}, word, kRightOut);
            // Changes the plate of the row's last label, so a value can stay marked while the
            // other side is being changed.
            if (names.size() == 2)
                row.labels.back().slot = kChosen;
            clips_.push_back(row);
        }
    }

    // Its name goes into the values, so a panel comes and leaves with the lists. It starts 10
    // pixels to the left of them.
    void addPanel(const std::string &name, i32 slot, i32 y, u16 height)
    {
        clips_.push_back(
            {.name = name, .x = 258, .y = y, .slot = slot, .width = 256, .height = height, .outside = kRightOut});
        values_.push_back(name);
    }

    static const std::vector<MovieBitmap> kBitmaps;
    std::vector<MovieClip> clips_;
    // Filled by addSettings and read by write, so the constructor must have run through before the
    // labels are made.
    Names settings_, current_, values_;
};

// The size of the picture in each slot that the clips name. The bare numbers are the values' slots
// from kSettingRows, and 28 and 30 are half as wide because two of them share a row. A new setting
// needs its line here too.
const std::vector<MovieBitmap> DuelMovie::kBitmaps = {
    {kPlain, 512, 64},
    {kLit, 512, 64},
    {kChosen, 512, 64},
    {kKinds, 512, 128},
    {kPlates, 512, 128},
    {kPoints, 256, 128},
    {kSettings, 256, 256},
    {22, 256, 256},
    {24, 256, 256},
    {26, 256, 256},
    {28, 128, 64},
    {30, 128, 64},
    {kOnOff, 256, 64},
    {kSides, 256, 64},
    {kSecondGuide, 128, 128},
    {kSecondGuide + 1, 64, 32},
    {kSecondGuide + 2, 64, 32},
    {kFirstGuide, 128, 128},
    {kFirstGuide + 1, 64, 32},
    {kFirstGuide + 2, 64, 32},
    {kClouds, 512, 256},
    {kListPanel, 256, 256},
    {kYesNoPanel, 256, 128},
};

// A pale box with a dark one 12 pixels further in, which leaves a frame. The height differs for
// the long lists and for yes and no.
Canvas drawPanel(u32 height)
{
    Canvas art = menuArt(256, height);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(4, 4, right - 4, bottom - 4, 50, {214, 230, 246, 240}, {214, 230, 246, 240});
    art.box(16, 16, right - 16, bottom - 16, 40, {32, 56, 104, 245}, {20, 36, 72, 245});
    return finishArt(art);
}

// Above the middles of their columns.
Canvas drawSides()
{
    // Half the values' width, 118, so the words are centred at 59 and 177. The clip starts at
    // kValueLeft like the values, which puts each word over its column.
    constexpr i32 kColumn = kValueWidth / 2;
    Canvas sides(256, 64);
    sides.draw(0, 0, drawPlateWord(u"1P", false, kColumn / 2));
    sides.draw(0, 0, drawPlateWord(u"2P", false, kColumn / 2 + kColumn));
    return sides;
}

// The same words plain and lit, as two records.
void addWords(TextureSet *set, const std::vector<std::u16string_view> &words, u32 width, bool centred)
{
    // Plain must come first and lit right after it, since the slots count on such pairs.
    for (const bool lit : {false, true})
        set->add(writeMenuTexture(drawWordStrip(words, width, lit, centred)));
}

Bytes writeWords(const std::vector<std::u16string_view> &words, bool centred)
{
    TextureSet set;
    addWords(&set, words, 256, centred);
    return set.write();
}

// Makes four records in one entry: the plates' words plain and lit, then the kinds' words in the
// same way.
Bytes writeMenuWords()
{
    TextureSet set;
    addWords(&set, {u"1P vs COM", u"1P vs 2P", u"COM vs COM", u"Battle Settings"}, 512, false);
    addWords(&set, {u"Single Battle", u"Team Battle", u"DP Battle"}, 512, false);
    return set.write();
}

// Six records: a wide pair for the destruction, then a narrow pair for each side of the
// transformation.
Bytes writeYesNo()
{
    TextureSet set;
    addWords(&set, kYesNo, 256, true);
    for (i32 side = 0; side < 2; side++)
        addWords(&set, kYesNo, 128, true);
    return set.write();
}

// The place in the table is what counts, and it follows the menu: the greeting, the four plates,
// the three kinds, a line for waiting, and an answer to each kind.
Bytes writeMessages()
{
    return writeTextTable({
        u"\uFEFFWelcome to the duels!",
        u"\uFEFFFight against the computer.\nThe settings make it weaker.",
        u"\uFEFFTwo players fight each other.\nF1, Controls: who plays with what.",
        u"\uFEFFSit back and watch\ntwo computers fight.",
        u"\uFEFFChange the rules\nof all duels.",
        u"\uFEFFOne fighter\non each side.",
        u"\uFEFFTeams of up to five\nfight one after another.",
        u"\uFEFFTeams whose fighters may\ncost so many points.",
        u"\uFEFFTake your time.\nWe are in no hurry.",
        u"\uFEFFA single battle it is!",
        u"\uFEFFTeams, get ready!",
        u"\uFEFFMind your points!",
    });
}

// The last six follow the rows of the settings, from place 5, counted from zero: the time is 5 and
// the defaults are 10. The question before them belongs to the defaults as well.
Bytes writeSettingMessages()
{
    return writeTextTable({
        u"",
        u"\uFEFFSet all rules back\nto what they were at first?",
        u"",
        u"",
        u"",
        u"\uFEFFHow long a battle may last.",
        u"\uFEFFHow strong the computer is.",
        u"\uFEFFWho announces the battle.",
        u"\uFEFFWhether fighters may\ntransform in battle.",
        u"\uFEFFWhether the stage\ncan be destroyed.",
        u"\uFEFFSet all rules back.",
    });
}

} // namespace

// Fills the archive by number and not by order, so the numbers here can be compared with the
// comments on the slots.
Bytes writeDuelMenu()
{
    std::vector<Bytes> entries(27);
    // Gives entries 2 to 18 empty pictures first, and the calls below replace most of them.
    // Numbers 2, 6, 7 and 11 keep theirs. Entry 20 is outside this range and stays without
    // content.
    for (i32 entry = 2; entry <= 18; entry++)
        entries[static_cast<std::size_t>(entry - 1)] = writeEmptyPictures(6);
    // Counts from one like the comments on the slots. Zero isn't allowed, as it would wrap around
    // to a huge index.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, TextureSet().addScreen(drawMenuBackground()).write());
    set(3, drawGuide(0).write());
    set(4, drawGuide(1).write());
    // The order of the looks is that of kPlain, kLit and kChosen.
    TextureSet plates;
    for (const i32 look : {kPlatePlain, kPlateLit, kPlateLitDark})
        plates.addPalette(drawPlate(512, 64, look));
    // Fills the set up to six records, the same number that the empty entries have.
    for (i32 i = 0; i < 3; i++)
        plates.addEmpty();
    set(5, plates.write());
    set(8, writeMenuWords());
    set(9, TextureSet().addPalette(drawClouds(11)).write());
    set(10, TextureSet().addEmpty().addPalette(drawPanel(256)).addPalette(drawPanel(128)).write());
    // The first record stays empty, so the words begin with the second one. Entry 10 does the same
    // before its panels.
    TextureSet points;
    points.addEmpty();
    addWords(&points, {u"10 Points", u"15 Points", u"20 Points"}, 256, true);
    set(12, points.write());
    set(13, writeWords({u"Time", u"COM Level", u"Referee", u"Transformation", u"Destruction", u"Defaults"}, false));
    set(14, TextureSet().addPalette(drawSides()).addEmpty().write());
    set(15, writeWords({u"60 Seconds", u"90 Seconds", u"180 Seconds", u"240 Seconds", u"No Limit"}, true));
    set(16, writeWords({u"Very Weak", u"Weak", u"Normal", u"Strong", u"Very Strong"}, true));
    set(17, writeYesNo());
    set(18, writeWords({u"Bell", u"Horn", u"Flute", u"Drum", u"Radio 1", u"Radio 2", u"Radio 3"}, true));
    set(19, DuelMovie().write());
    set(21, writeMessages());
    set(22, writeMessageWindow(kWindowTop));
    set(23, writeIconWindow());
    set(24, writeIconWords());
    set(25, writeDialogArchive());
    set(26, writeLipTable(12));
    set(27, writeSettingMessages());
    // Comes last, since the archive takes the entries as they are at this moment.
    return pack(writeArchive(entries));
}
