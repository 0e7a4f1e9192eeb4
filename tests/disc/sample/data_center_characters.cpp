// Characters in the sample's data center: the list of those that are stored, and a page about one of them.
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample/data_center.h"
#include "tests/disc/sample/select_art.h"

namespace {

// Lays out two views for the data center's screens, the list of stored characters and the page
// about one of them, and draws their pictures. The clip functions place parts by slot, the name
// functions list the same parts for a movie's labels, and the bitmap and picture functions give
// sizes and contents for those slots. A change to a name, slot or size therefore has to be made in
// each of them. Slots from 8 on belong to a second set of pictures, which drawCharacterPictures
// numbers from 0.
enum Slot : i32 {
    kPlain = 0,
    kLit = 1,
    kArrows = 2,
    kKnob = 3,
    kTrack = 4,
    kPanel = 5,
    kMore = 8,
    kLess = 9,
    kAttribute = 10, // two
    kStatusNames = 12,
};

// Far enough to hide what they move: a row at x 178 starts at 698, and the title, at 14 and 250
// wide, ends at -256.
constexpr MovieShift kRightOut = {520, 0}, kLeftOut = {-520, 0};

// A part of its holder that shows something in a row of marks.
MovieClip markClip(const std::string &name, i32 x, i32 slot)
{
    return {.name = name, .x = x, .y = 3, .slot = slot, .width = 13, .height = 16};
}

MovieClip arrowClip(const std::string &direction, i32 y)
{
    // The shift belongs to the holder, and the icon inside moves with it. Both arrows share the
    // slot kArrows and differ only in name.
    return {.name = "mc_yajirusi_" + direction,
            .x = 330,
            .y = y,
            .children = {{.name = "mc_yajirusi_icon_" + direction, .slot = kArrows, .width = 22, .height = 18}},
            .outside = kRightOut};
}

} // namespace

// Makes four rows with marks to both sides of a middle, a fifth row for capacity and the class
// sign. Names of marks repeat from row to row; the clip that holds them tells them apart.
MovieClip statusClip(i32 x, i32 y, const StatusSlots &slots, const MovieShift &outside)
{
    // The middle is at 84 + 4 * 14 + 2 = 142, which leaves room for four marks of 14 between the
    // name and the middle.
    constexpr i32 kRow = 23, kNameWidth = 84, kMark = 14, kMiddle = kNameWidth + 4 * kMark + 2;
    const auto valueClip = [&](const std::string &name, i32 row) {
        return MovieClip{
            .name = name,
            .y = row * kRow,
            .children = {{.name = "mc_text_ability_1", .slot = slots.names, .width = kNameWidth, .height = 20}}};
    };
    MovieClip status = {.name = "mc_status", .x = x, .y = y, .outside = outside};
    for (i32 value = 1; value <= 4; value++) {
        MovieClip clip = valueClip("mc_status_ability_base1_" + std::to_string(value), value - 1);
        // Marks count outwards from the middle: for more at x 142, 156, 170 and 184, for less at
        // 128, 114, 100 and 86. The last one still clears the name, which is 84 wide.
        for (i32 i = 1; i <= 4; i++) {
            clip.children.push_back(
                markClip("mc_status_ability_plus_" + std::to_string(i), kMiddle + (i - 1) * kMark, slots.more));
            clip.children.push_back(
                markClip("mc_status_ability_minus_" + std::to_string(i), kMiddle - i * kMark, slots.less));
        }
        status.children.push_back(clip);
    }
    // Capacity has no marks for less, so its ten start right after the name, from x 84 to 210. Row
    // 4 puts it at y 92, below the four values.
    MovieClip capacity = valueClip("mc_status_ability_base2_1", 4);
    for (i32 i = 1; i <= 10; i++)
        capacity.children.push_back(
            markClip("mc_status_ability_plus_" + std::to_string(i), kNameWidth + (i - 1) * kMark, slots.more));
    status.children.push_back(capacity);
    // The negative y lifts the sign above the rows. On the character's page, with the status at
    // 26, 108, it comes to 222, 50, within the title panel.
    status.children.push_back(
        {.name = "mc_status_attribute", .x = 196, .y = -58, .slot = slots.attribute, .width = 32, .height = 38});
    return status;
}

Canvas drawStatusMark(bool more)
{
    // Drawn at full size without menuArt; markClip shows it at 13 x 16.
    Canvas art(64, 64);
    art.text(more ? 6 : 6, 54, 62, more ? u"▲" : u"▼", more ? Colour{255, 196, 64} : Colour{110, 170, 240}, true);
    return art;
}

Canvas drawStatusNames()
{
    constexpr i32 kRow = 20;
    // The position in this list sets the row in the picture: Attack is second and starts at y 20,
    // Capacity is eighth and starts at y 140. Taking an entry out would move all names after it.
    constexpr std::u16string_view kNames[] = {u"", u"Attack", u"Defence", u"Shots", u"Ki", u"", u"", u"Capacity"};
    Canvas strip(128, 256);
    i32 y = 0;
    for (const std::u16string_view name : kNames) {
        // Each name is drawn on a large canvas of its own and then brought down to 128 x 20, so it
        // can't run into its neighbours.
        Canvas art = menuArt(128, kRow);
        art.text(14, 47, 48, name, {255, 255, 255}, true);
        strip.draw(0, y, art.resized(128, kRow));
        y += kRow;
    }
    return strip;
}

Canvas drawAttribute(i32 attribute)
{
    Canvas art(64, 64);
    // The smaller disc leaves a white ring of 4. Attribute 0 gives the blue star, any other number
    // the red heart.
    art.disc(32, 32, 30, {255, 255, 255}).disc(32, 32, 26, attribute ? Colour{200, 90, 60} : Colour{70, 120, 200});
    art.text(attribute ? 14 : 12, 48, 44, attribute ? u"♥" : u"★", {255, 255, 255}, true);
    return art;
}

std::vector<MovieClip> storedListClips()
{
    // Rows come to y 108, 176 and 244. The last is 62 high and ends at 306, which is also where
    // the scroll bar ends, 108 + 198.
    constexpr i32 kLeft = 178, kTop = 108, kRow = 68;
    std::vector<MovieClip> clips;
    for (i32 row = 0; row < 3; row++)
        clips.push_back({.name = "mc_menu_plate2_" + std::to_string(row + 1),
                         .x = kLeft,
                         .y = kTop + kRow * row,
                         .slot = kPlain,
                         .width = 300,
                         .height = 62,
                         .labels = plateLabels(kPlain, kLit),
                         .children = {{.name = "mc_menu_text1_on", .x = 16, .y = 8},
                                      {.name = "mc_menu_text2_on", .x = 34, .y = 33}},
                         .outside = kRightOut});
    clips.push_back({.name = "mc_scroll_bar",
                     .x = 486,
                     .y = kTop,
                     .slot = kTrack,
                     .width = 14,
                     .height = 198,
                     .outside = kRightOut});
    clips.push_back({.name = "mc_scroll_bar_point",
                     .x = 488,
                     .y = kTop + 2,
                     .slot = kKnob,
                     .width = 10,
                     .height = 43,
                     .outside = kRightOut});
    // The arrows frame the rows: the upper one ends at 84 + 18 = 102, before the first row, and
    // the lower one starts at 308, after the last.
    clips.push_back(arrowClip("up", 84));
    clips.push_back(arrowClip("down", 308));
    return clips;
}

std::vector<std::string> storedListNames()
{
    // Must name just what storedListClips makes, with the same count of 3 plates.
    std::vector<std::string> names = numberedNames("mc_menu_plate2_", 3);
    names.insert(names.end(), {"mc_scroll_bar", "mc_scroll_bar_point", "mc_yajirusi_up", "mc_yajirusi_down"});
    return names;
}

std::vector<MovieClip> characterClips()
{
    const MovieClip picture = {.name = "mc_single_chara_r",
                               .x = 256,
                               .slot = kListPortrait,
                               .width = 256,
                               .height = 448,
                               .outside = kRightOut};
    const MovieClip title = {
        .name = "mc_character",
        .x = 14,
        .y = 44,
        .slot = kPanel,
        .width = 250,
        .height = 184,
        .children = {{.name = "mc_name_text_l", .x = 14, .y = 8}, {.name = "mc_form_text_l", .x = 14, .y = 33}},
        .outside = kLeftOut};
    // Status and title share one shift, so they move as one. StatusSlots wants the names before
    // the attribute, against the order of the slot numbers, and a swap would still compile, as all
    // four are plain numbers.
    return {picture, title, statusClip(26, 108, {kMore, kLess, kStatusNames, kAttribute}, kLeftOut)};
}

std::vector<std::string> characterNames()
{
    // The holders are enough here, since marks and texts move with the clip that they belong to.
    return {"mc_single_chara_r", "mc_character", "mc_status"};
}

std::vector<MovieBitmap> characterBitmaps()
{
    // Covers the list's slots as well as the page's. The sizes repeat those of the drawing
    // functions by hand, such as 256 x 128 for kPanel and its window.
    return {{kPlain, 512, 64}, {kLit, 512, 64},      {kArrows, 64, 64},         {kKnob, 64, 64},
            {kTrack, 64, 64},  {kPanel, 256, 128},   {kListPortrait, 256, 512}, {kMore, 64, 64},
            {kLess, 64, 64},   {kAttribute, 64, 64}, {kStatusNames, 128, 256}};
}

std::map<i32, Canvas> drawListPictures()
{
    return {{kPlain, drawPlate(512, 64, kPlatePlain)},
            {kLit, drawPlate(512, 64, kPlateLit)},
            {kArrows, drawArrows()},
            {kKnob, Canvas(64, 64, {255, 196, 64})},
            {kTrack, Canvas(64, 64, {24, 40, 76, 200})},
            {kPanel, drawWindow(256, 128)}};
}

std::map<i32, Canvas> drawCharacterPictures()
{
    // Keys count within the second set: 0 is slot kMore, 8, and 3 is slot 11, the second sign
    // after kAttribute. In drawListPictures key and slot are the same, as that set starts at slot
    // 0.
    return {{0, drawStatusMark(true)}, {1, drawStatusMark(false)}, {2, drawAttribute(0)}, {3, drawAttribute(1)}};
}
