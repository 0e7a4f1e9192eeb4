// The character reference: a list of the sample's fighters, and a page for each.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_digits.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"

#include <algorithm>
#include <string>

namespace {

// Slots of the animation, as the reference binds them to the textures of its archive.
enum Slot : i32 {
    kBigPicture = 2,
    kPlain = 7, // entry 9, as the next
    kLit = 10,
    kKnob = 16,
    kTrack = 20,
    kPanel = 19,
    kWords = 8,   // entry 8
    kArrows = 11, // entry 14
    kNumber = 13, // entry 7
    kPage = 28,   // entry 11: a colour for each kind of fighter
    kGuide = 32,
    kOtherEyes = 33, // entry 12
    kOtherMouth = 34,
    kEyes = 35,
    kMouth = 36,
};

constexpr i32 kEntries = 161, kComments = 2, kCommentLines = 6, kFirstComment = 9;
// Far enough to clear the screen: the scroll bar ends at x 336, and 520 further left that is -184.
// A clip that reaches further than the shift would stay partly in view.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {520, 0}, kDownOut = {0, 460};

using Names = std::vector<std::string>;

// Takes the first list by value, so the caller's own list stays as it was. Duplicates are kept.
Names joined(Names names, const Names &more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

// The constructor gathers all clips once; write only reads them and adds the labels. Labels refer
// to clips by name, so a clip renamed in one of the add methods must be renamed in write as well.
class ReferenceMovie {
public:
    ReferenceMovie()
    {
        addList();
        addDetails();
        addPanels();
    }

    Bytes write() const
    {
        const Names rows = numberedNames("mc_menu_plate2_", 5), plates = numberedNames("mc_menu_plate_", 4);
        const Names list = joined(rows, {"mc_scroll_bar", "mc_scroll_bar_point", "mc_guide_face"});
        const Names fighter = {"mc_ch_base_1", "mc_single_chara_l", "mc_name_text_plate", "mc_name_text_1",
                               "mc_form_text_1"};
        // Ten clips: five for the fighter, four plates and the arrow. The fifth plate and the
        // guide's face are left out, because labels of their own bring them in.
        const Names details = joined(fighter, joined(plates, {"mc_yajirusi_icon_right"}));
        std::vector<MovieLabel> labels;
        // Hides the member of the same name for the rest of this method: this one adds a label,
        // the member a clip.
        const auto add = [&labels](const std::string &name, const Names &in, const Names &out, const Names &stay) {
            labels.push_back({.name = name, .in = in, .out = out, .isPage = true, .stay = stay});
        };
        add("fl_chara_list_in", list, {}, {});
        // Moving through the list, as through the pages below, brings nothing in or out; the names
        // are only listed as staying.
        add("fl_chara_list_up", {}, {}, list);
        add("fl_chara_list_down", {}, {}, list);
        add("fl_chara_details_in", details, list, {});
        add("fl_chara_details_cancel", list, details, {});
        add("fl_page_up", {}, {}, details);
        add("fl_page_down", {}, {}, details);
        // Makes two labels that mirror each other: what _in brings, _out takes away, and what had
        // to go comes back. For fl_comment the four plates go, and the other six of the ten
        // details stay.
        const auto addPanel = [&](const std::string &name, const Names &panel, const Names &gone) {
            Names stay = details;
            // Otherwise a clip in `gone` would be listed in one label both as moving and as
            // staying.
            std::erase_if(stay,
                          [&gone](const std::string &clip) { return std::ranges::find(gone, clip) != gone.end(); });
            add(name + "_in", panel, gone, stay);
            add(name + "_out", gone, panel, stay);
        };
        addPanel("fl_chara_1", {"mc_panel", "mc_dammy_text", "mc_arrows"}, {});
        addPanel("fl_voise", {"mc_panel", "mc_voice"}, {});
        // The guide's face and the fifth plate lie where the four plates are, so these have to
        // make room for either.
        addPanel("fl_comment", {"mc_guide_face"}, plates);
        addPanel("fl_model_view", {"mc_menu_plate_5"}, plates);
        return writeMenuMovie(kBitmaps, clips_, labels);
    }

private:
    void add(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height, const MovieShift &outside)
    {
        clips_.push_back(
            {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside});
    }

    void addText(const std::string &name, i32 x, i32 y, const MovieShift &outside)
    {
        clips_.push_back({.name = name, .x = x, .y = y, .outside = outside});
    }

    void addList()
    {
        constexpr i32 kLeft = 24, kTop = 73, kRow = 59;
        // Names count from 1 to agree with the list of rows in write. The two texts are placed
        // relative to their row, so they move along with it.
        for (i32 row = 0; row < 5; row++)
            clips_.push_back(
                {.name = "mc_menu_plate2_" + std::to_string(row + 1),
                 .x = kLeft,
                 .y = kTop + kRow * row,
                 .slot = kPlain,
                 .width = 290,
                 .height = 55,
                 .labels = plateLabels(kPlain, kLit),
                 .children = {{.name = "mc_name_text", .x = 14, .y = 6}, {.name = "mc_form_text", .x = 30, .y = 29}},
                 .outside = kLeftOut});
        add("mc_scroll_bar", 322, kTop, kTrack, 14, 232, kLeftOut);
        add("mc_scroll_bar_point", 324, kTop + 2, kKnob, 10, 32, kLeftOut);
    }

    void addDetails()
    {
        constexpr i32 kLeft = 262, kTop = 130, kRow = 42;
        // The coloured ground and the fighter's picture cover the same area, so a change to one
        // rectangle belongs in the other too.
        add("mc_ch_base_1", 0, 0, kPage, 256, 448, kLeftOut);
        add("mc_single_chara_l", 0, 0, kBigPicture, 256, 448, kLeftOut);
        add("mc_name_text_plate", kLeft - 4, 50, kPanel, 250, 66, kRightOut);
        addText("mc_name_text_1", kLeft + 10, 58, kRightOut);
        addText("mc_form_text_1", kLeft + 10, 84, kRightOut);
        // Rows 42 apart with plates 38 high leave a gap of 4; the fourth plate starts at 130 + 42
        // * 3 = 256.
        for (i32 plate = 1; plate <= 4; plate++)
            clips_.push_back(plateClip(plate, kLeft, kTop + kRow * (plate - 1)));
        // Takes the place of the first plate. They don't collide, because fl_model_view sends the
        // four away as this one comes.
        clips_.push_back(plateClip(5, kLeft, kTop));
        // Relies on the fifth plate being the last clip added, so nothing may be put between these
        // two statements.
        clips_.back().children.push_back(
            {.name = "mc_num", .x = 180, .y = 4, .slot = kNumber, .width = 32, .height = 30});
        add("mc_yajirusi_icon_right", 488, 20, kArrows, 20, 20, kRightOut);
        MovieClip guide = {.name = "mc_guide_face",
                           .x = 372,
                           .y = 110,
                           .slot = kGuide,
                           .width = kFaceWidth,
                           .height = kFaceHeight,
                           .outside = kRightOut};
        // The patches go into the local `guide`, which is copied into clips_ at the end; one added
        // after that copy would be lost. Both guides have eyes and mouth at the same places and
        // differ only in their slots.
        const auto addPatch = [&guide](const std::string &name, i32 top, i32 slot) {
            guide.children.push_back(
                {.name = name, .x = kPatchLeft, .y = top, .slot = slot, .width = kPatchWidth, .height = kPatchHeight});
        };
        addPatch("mc_guide_1_eye", kEyesTop, kEyes);
        addPatch("mc_guide_1_mouth", kMouthTop, kMouth);
        addPatch("mc_guide_2_eye", kEyesTop, kOtherEyes);
        addPatch("mc_guide_2_mouth", kMouthTop, kOtherMouth);
        clips_.push_back(guide);
    }

    void addPanels()
    {
        add("mc_panel", 8, 286, kPanel, 496, 134, kDownOut);
        addText("mc_dammy_text", 28, 300, kDownOut);
        // By their own names, a wide picture would have these at its edge.
        const auto arrow = [](const std::string &name, i32 y) {
            return MovieClip{.name = name, .x = 476, .y = y, .slot = kArrows, .width = 20, .height = 20};
        };
        // This clip has no picture of its own. It carries the shift for its child, as mc_arrows
        // does for both arrows, which thus move together.
        clips_.push_back(
            {.name = "mc_voice", .children = {{.name = "mc_voice_text_1", .x = 28, .y = 330}}, .outside = kDownOut});
        clips_.push_back({.name = "mc_arrows",
                          .children = {arrow("mc_yajirusi_icon_up", 296), arrow("mc_yajirusi_icon_down", 388)},
                          .outside = kDownOut});
    }

    static MovieClip plateClip(i32 number, i32 x, i32 y)
    {
        return rowClip("mc_menu_plate_" + std::to_string(number), x, y, {kPlain, kLit, 240, 38},
                       {"mc_menu_text_off", kWords, 256, 12}, kRightOut);
    }

    static const std::vector<MovieBitmap> kBitmaps;
    std::vector<MovieClip> clips_;
};

// Each size must agree with the picture drawn for that slot: kPanel, for instance, is the 512 x
// 128 of drawPanel. Statics of one source file are initialised from top to bottom, so standing
// above `reference` this list is filled before that object is constructed.
const std::vector<MovieBitmap> ReferenceMovie::kBitmaps = {
    {kBigPicture, 256, 512}, {kPlain, 512, 64},  {kLit, 512, 64},
    {kKnob, 64, 64},         {kTrack, 64, 64},   {kPanel, 512, 128},
    {kWords, 256, 256},      {kArrows, 64, 64},  {kNumber, kDigitSheet, kDigitSheet},
    {kPage, 64, 64},         {kGuide, 128, 128}, {kOtherEyes, 64, 32},
    {kOtherMouth, 64, 32},   {kEyes, 64, 32},    {kMouth, 64, 32},
};

Canvas drawPanel()
{
    Canvas art = menuArt(512, 128);
    // Read from the canvas rather than written as 512 and 128, so that the frame follows the scale
    // menuArt works at. The darker box lies 12 further in on each side, which leaves the lighter
    // one as a rim.
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(4, 4, right - 4, bottom - 4, 50, {214, 230, 246, 235}, {214, 230, 246, 235});
    art.box(16, 16, right - 16, bottom - 16, 40, {32, 56, 104, 235}, {20, 36, 72, 235});
    return finishArt(art);
}

Canvas drawArrows()
{
    // One picture serves all three arrows: right in the upper right quarter, up and down in the
    // lower two. Places such as 130 and 170 lie outside 64 x 64 because menuArt works at a larger
    // scale, which finishArt brings back.
    Canvas art = menuArt(64, 64);
    const auto arrow = [&art](float x, float y, std::u16string_view sign) {
        art.title(x, y, 70, sign, {255, 255, 255}, {28, 60, 110}, 6);
    };
    arrow(130, 74, u"▶");
    arrow(18, 170, u"▲");
    arrow(130, 170, u"▼");
    return finishArt(art);
}

Bytes writePlates()
{
    // The order counts, as textures are added without a name: plain plate, lit plate, knob, track,
    // panel, and an empty one last. It is also the order of these slots in the enum above.
    TextureSet set;
    set.addPalette(drawPlate(512, 64, kPlatePlain)).addPalette(drawPlate(512, 64, kPlateLitDark));
    set.addPalette(Canvas(64, 64, {255, 196, 64})).addPalette(Canvas(64, 64, {24, 40, 76, 200}));
    return set.addPalette(drawPanel()).addEmpty().write();
}

Bytes writePages()
{
    TextureSet set;
    for (const Colour colour : {Colour{70, 110, 190, 150}, Colour{200, 110, 70, 150}})
        set.addPalette(Canvas(64, 64, colour));
    return set.addEmpty().write();
}

Bytes writeGuide()
{
    TextureSet set;
    // Each round adds five textures: the face, two states of the eyes and two of the mouth. The
    // second guide thus begins at index 5, and he looks the same as the first, since both rounds
    // draw with the same arguments.
    for (i32 face = 0; face < 2; face++) {
        set.addPalette(drawGuideFace(2));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideEyes(2, closed));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideMouth(2, closed));
    }
    return set.write();
}

// One number for each entry; the fighters come first.
template <class Number>
Bytes writeNumbers(Number number)
{
    Bytes list;
    // `number` is called for 0 to 160 in order, so a table has kEntries values even where there
    // are far fewer fighters.
    for (i32 i = 0; i < kEntries; i++)
        list.put(static_cast<i32>(number(i)));
    return list;
}

Bytes writeCharacters()
{
    // Collected first, so that the fighters stand together at the front whatever their character
    // numbers are. With three of them, entries 0 to 2 hold their numbers and 3 to 160 hold -1.
    std::vector<i32> characters;
    for (const Fighter &fighter : sampleFighters()) {
        if (fighter.character < kEntries)
            characters.push_back(fighter.character);
    }
    return writeNumbers([&characters](i32 i) {
        return i < static_cast<i32>(characters.size()) ? characters[static_cast<std::size_t>(i)] : -1;
    });
}

Bytes writeMessages()
{
    return writeTextTable({
        u"\uFEFFThese are all the fighters\nthat you have met.",
        u"\uFEFFWhom shall we look at next?",
        u"\uFEFFI know them all.\nSome even know me.",
        u"\uFEFFPick one!\nThey don't bite.",
        u"\uFEFFSome of them need two chairs.",
        u"\uFEFFI once fought, too.\nOnce.",
        u"\uFEFFThe sailor owes me a lunch.",
        u"\uFEFFHave you seen all costumes?",
        u"\uFEFFI could go on for hours.",
        u"\uFEFFStrong, fast,\nand always hungry.",
        u"\uFEFFI wouldn't want to meet\nthis one at night.",
        u"\uFEFFA kind soul.\nUntil the bell rings.",
        u"\uFEFFLook at these shoulders!",
        u"\uFEFFTrains every morning\nbefore I get up.",
        u"\uFEFFMy favourite.\nDon't tell the others.",
    });
}

// Line 2 c is what stands below a fighter's voice, line 2 c + 1 his story.
Bytes writeDescriptions()
{
    std::vector<std::u16string> lines(2 * kEntries);
    for (const Fighter &fighter : sampleFighters()) {
        // A higher number would write past the end of `lines`. writeCharacters leaves out the same
        // fighters, so the list and the texts agree.
        if (fighter.character >= kEntries)
            continue;
        const std::size_t line = 2 * static_cast<std::size_t>(fighter.character);
        const std::u16string name(fighter.name), technique(fighter.technique);
        lines[line] = u"\uFEFFI am the " + name + u"!";
        lines[line + 1] = u"\uFEFFThe " + name + u" came to the harbour\nin search of a good fight, and stayed.\n" +
                          u"Everybody there knows the technique\ncalled " + technique +
                          u", and nobody\nwants to see it twice.\n\nOn quiet days you meet this fighter\n" +
                          u"on the mole, fishing and humming.";
    }
    return writeTextTable({lines.begin(), lines.end()});
}

Bytes writeReference()
{
    // All 28 entries start out as empty pictures, and those not set below (2, 3, 5, 6, 10, 13, 16
    // and 24) remain so. This keeps the later entries at their numbers.
    std::vector<Bytes> entries(28, writeEmptyPictures(9));
    // Entries are numbered from 1, as in the comments of Slot, so entry 1 goes to index 0. The
    // number must lie between 1 and 28; 0 would wrap round to a huge index.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    // In the order of the plates 1 to 5. Both strips are made from this one list, so a word has
    // the same row in each of them.
    const std::vector<std::u16string_view> words = {u"Profile", u"Voice", u"Comment", u"Model", u"Costume"};
    set(1, ReferenceMovie().write());
    set(4, writeIconWords(3));
    set(7, TextureSet().addPalette(drawMenuDigits()).write());
    set(8, TextureSet()
               .add(writeMenuTexture(drawWordStrip(words, 256, false)))
               .add(writeMenuTexture(drawWordStrip(words, 256, true)))
               .write());
    set(9, writePlates());
    set(11, writePages());
    set(12, writeGuide());
    set(14, TextureSet().addPalette(drawArrows()).write());
    set(15, TextureSet().addScreen(drawMenuBackground()).write());
    set(17, writeCharacters());
    set(18, writeMessageWindow());
    set(19, writeIconWindow());
    set(20, writeLipTable(kFirstComment + kCommentLines));
    set(21, writeMessages());
    set(22, writeFighterNames(168));
    set(23, writeFighterForms(168));
    set(25, writeDescriptions());
    set(26, writeNumbers([](i32 i) { return kComments * i % kCommentLines; }));
    set(27, writeNumbers([](i32 i) { return i + 1; }));
    set(28, writeNumbers([](i32) { return kComments; }));
    // Packed as a whole, after all entries are in place; `reference` then puts the result as the
    // single entry into an outer archive.
    return pack(writeArchive(entries));
}

const SampleFile reference(464, [] { return writeArchive({writeReference()}); });

} // namespace
