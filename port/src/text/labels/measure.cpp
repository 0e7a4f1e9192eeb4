/*
 * Measures where lettering stands on the menu textures and how large it is, and turns each
 * measured place into a label. Label_Measure lists the places of a sheet as cells or rows, and
 * measurePlace copies out the pixels of one, has ml_row_style find the ink, and lets the
 * catalogue's metrics override what was found. When all sheets are done, adjust evens out labels
 * that belong together, which needs the complete list. The texts are not set here.
 */
#include "text/labels/measure.h"

#include "text/lettering/colour_counter.h"
#include "text/pixel_hash.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr u32 kMostColours = 256;
constexpr u32 kSolidAlpha = 120, kInkAlpha = 100; // of the console's 128
constexpr i32 kInkLight = 100;                    // by how much letters are lighter than what is behind them
constexpr i32 kCentredMargin = 8;

// Labels of these groups, with whatever follows the name, stand side by side or in each other's place.
constexpr std::string_view kUniform[] = {
    "history-action",
    "ultimate-battle",
    "sim-zephra-actions",
    "world-tour-list",
    "world-tour-custom",
    "versus-settings",
    "versus-dp",
    "versus-onoff",
    "versus-time",
    "versus-com-level",
    "versus-referee",
    "versus-transform",
    "save-confirm",
    "item-shop-confirm",
    "battle-training",
    "sound-digits",
    "character-color",
    "character-reference",
    "character-preview-color",
    "customize-menu",
    "customize-slots",
};

// Where a label stands on its sheet.
struct Place {
    i32 texture;
    i32 row;
    MlCell area;
};

bool hasCells(const LabelSheet &sheet)
{
    return sheet.details.cells.count || sheet.details.cells.last.width;
}

std::vector<Place> findCells(const MlCells &cells)
{
    constexpr i32 kHeight = 32;
    std::vector<Place> places;
    // Cells fill the sheet line by line: with 3 columns of width 80, cell 5 stands at x 160 and y
    // 32. The columns are not divided by when the count is 0.
    for (i32 i = 0; i < cells.count; i++)
        places.push_back({0, i, {i % cells.columns * cells.width, i / cells.columns * kHeight, cells.width, kHeight}});
    // Has an area of its own and takes the number after the regular cells.
    if (cells.last.width)
        places.push_back({0, cells.count, cells.last});
    return places;
}

std::vector<Place> findRows(const MlCatalogEntry &entry)
{
    const i32 height = entry.sheet->details.rowHeight;
    std::vector<Place> places;
    auto text = entry.texts.begin();
    for (u32 i = 0; i < entry.textures.size(); i++) {
        // The texts run on across textures while the row number starts again: with 8 rows to a
        // texture, the ninth text is row 0 of texture 1. An empty text uses up its row without
        // making a place.
        for (i32 y = 0; y < entry.textures[i].height && text != entry.texts.end(); y += height, text++) {
            if (!text->empty())
                places.push_back({static_cast<i32>(i), y / height, {0, y, entry.sheet->width, height}});
        }
    }
    return places;
}

i32 lightOf(u32 colour)
{
    // A plain sum from 0 to 765, for which the order of the channels doesn't matter. Alpha is left
    // out.
    return static_cast<i32>((colour & 0xFF) + (colour >> 8 & 0xFF) + (colour >> 16 & 0xFF));
}

// Returns nothing when the colours are too many for a sheet of labels.
std::optional<u32> findBackground(std::span<const u32> pixels)
{
    ColourCounter colours(kMostColours);
    for (const u32 pixel : pixels) {
        // Pixels that are mostly transparent don't count, so they can't become the background.
        if (pixel >> 24 >= kSolidAlpha && !colours.add(pixel & 0xFFFFFF))
            return std::nullopt;
    }
    return colours.mostFrequent();
}

void apply(const LabelMetrics &metrics, MenuTextLabel *label)
{
    const auto set = [](i32 value, i32 *field) {
        if (value != kMeasured)
            *field = value;
    };
    set(metrics.capHeight, &label->cap_height);
    set(metrics.baseline, &label->baseline);
    set(metrics.margin, &label->margin);
    set(metrics.artWidth, &label->art_width);
    // Both change together, so the right edge stays where it was: with left at 12, a row from 0
    // with width 256 becomes one from 12 with width 244.
    label->x += metrics.left;
    label->row_width -= metrics.left;
}

bool measurePlace(const MlCatalogEntry &entry, const Place &place, MenuTextLabel *label)
{
    const LabelSheet::Details &details = entry.sheet->details;
    const MlTexture &texture = entry.textures[place.texture];
    const auto &[x, y, width, height] = place.area;
    std::vector<u32> pixels;
    // Stops at the texture's edge, so a row that is cut off gives fewer lines. ml_row_style works
    // out the height from the number of pixels.
    for (i32 i = y; i < std::min(y + height, texture.height); i++) {
        const u32 *line = texture.pixels + i * texture.width + x;
        pixels.insert(pixels.end(), line, line + width);
    }
    const bool isCell = hasCells(*entry.sheet);
    if (!ml_row_style(pixels, width, details.background, isCell || entry.sheet->centred, label))
        return false;

    label->hash = texture.hash;
    label->quick = PixelHash_OfSamples(texture.pixels, texture.width, texture.height);
    label->width = texture.width;
    label->height = texture.height;
    label->x = x;
    label->y = y;
    label->row_width = width;
    label->row_height = height;
    label->width_milli = 1000;
    // Set before the metrics are applied, so a margin given there still wins.
    if (isCell)
        label->margin = 0;
    // Chosen by the row alone, so the same entry serves that row in every texture of the sheet.
    // Rows beyond the list take the metrics of the whole entry.
    apply(static_cast<u32>(place.row) < details.each.size() ? details.each[place.row] : entry.metrics, label);
    return true;
}

using Rows = std::vector<MenuTextLabel *>;

template <class Belongs>
Rows select(std::vector<MlLabel> &labels, Belongs belongs)
{
    Rows rows;
    for (MlLabel &label : labels) {
        // The pointers lead into the vector and hold only while no label is added or removed.
        if (belongs(label))
            rows.push_back(&label.row);
    }
    return rows;
}

Rows selectGroup(std::vector<MlLabel> &labels, std::string_view group)
{
    return select(labels, [=](const MlLabel &label) {
        // The next character keeps longer names out: "history-action" takes "history-action/0/0"
        // but not "history-actions/0/0". Reading it is allowed even when the id ends there, as a
        // std::string then gives a null character.
        return label.id.starts_with(group) && (label.id[group.size()] == '/' || label.id[group.size()] == '-');
    });
}

void ml_even(const Rows &rows)
{
    i32 capHeight = 0, baseline = 0;
    for (const MenuTextLabel *row : rows) {
        // The largest values win, so no label of the group gets smaller capitals or a higher
        // baseline than was measured.
        capHeight = std::max(capHeight, row->cap_height);
        baseline = std::max(baseline, row->baseline);
    }
    for (MenuTextLabel *row : rows) {
        row->cap_height = capHeight;
        row->baseline = baseline;
    }
}

// "Random" is to look like the songs around it.
void matchSongs(std::vector<MlLabel> &labels, std::string_view random, std::string_view song)
{
    const auto known = std::ranges::find(labels, song, &MlLabel::id);
    if (known == labels.end())
        return;
    for (MenuTextLabel *row : select(labels, [=](const MlLabel &label) { return label.id.starts_with(random); })) {
        row->cap_height = known->row.cap_height;
        row->baseline = known->row.baseline;
    }
}

void adjust(std::vector<MlLabel> &labels)
{
    // The slash at the end keeps the highlighted labels out of the first call; they follow their
    // own song in the second.
    matchSongs(labels, "song-random/", "song/0/0");
    matchSongs(labels, "song-random-highlighted/", "song-highlighted/0/0");
    for (const std::string_view group : kUniform)
        ml_even(selectGroup(labels, group));

    constexpr i32 kRestoreDefaults = 160; // below the settings
    for (MenuTextLabel *row : selectGroup(labels, "versus-settings")) {
        if (row->y == kRestoreDefaults) {
            row->center = 1;
            row->margin = kCentredMargin;
        }
    }
    const Rows actions = selectGroup(labels, "history-action");
    // The smallest margin of the group becomes that of all. With an empty group the starting value
    // is used nowhere.
    i32 margin = INT32_MAX;
    for (const MenuTextLabel *row : actions)
        margin = std::min(margin, row->margin);
    for (MenuTextLabel *row : actions)
        row->margin = margin;
}

} // namespace

i32 ml_row_style(std::span<const u32> pixels, i32 width, i32 background, i32 centred, MenuTextLabel *label)
{
    const std::optional<u32> usual = findBackground(pixels);
    if (!usual)
        return 0;
    // A background of 0 means that none is given, and the most frequent colour stands in for it.
    const i32 dark = lightOf(background ? static_cast<u32>(background) : *usual);
    const i32 height = static_cast<i32>(pixels.size()) / width;
    std::vector<i32> ink(height);
    i32 top = height, left = width, right = -1;
    for (i32 i = 0; i < width * height; i++) {
        // Against 0x202020, which sums to 96, a pixel has to sum to more than 196: 0x464646 with
        // 210 is ink, 0x404040 with 192 is not.
        if (pixels[i] >> 24 < kInkAlpha || lightOf(pixels[i]) <= dark + kInkLight)
            continue;
        ink[i / width]++;
        top = std::min(top, i / width);
        left = std::min(left, i % width);
        right = std::max(right, i % width);
    }
    // Without ink there is nothing to measure. From here on the fullest line has at least one
    // inked pixel.
    if (right < 0)
        return 0;

    // Tails of letters reach below the line on which most of them stand.
    const i32 fullest = *std::ranges::max_element(ink);
    i32 foot = height - 1;
    // Climbs to the lowest line with at least 35 percent of the fullest line's ink: with 40 pixels
    // in the fullest, 13 are passed over and 14 are enough. The fullest line itself ends the
    // search, so it can't run past the top.
    while (ink[foot] * 20 < fullest * 7)
        foot--;
    // With top at 6 and foot at 21, the capitals are 16 high and the baseline is 22, the line
    // below the foot.
    label->cap_height = foot - top + 1;
    label->baseline = foot + 1;
    label->center = centred;
    // Centred lettering gets a fixed margin, because its left edge depends on the length of the
    // text.
    label->margin = centred ? kCentredMargin : left;
    label->art_width = right - left + 1;
    return 1;
}

std::vector<MlLabel> Label_Measure(const std::vector<MlCatalogEntry> &entries)
{
    std::vector<MlLabel> labels;
    for (const MlCatalogEntry &entry : entries) {
        const bool isCell = hasCells(*entry.sheet);
        for (const Place &place : isCell ? findCells(entry.sheet->details.cells) : findRows(entry)) {
            MenuTextLabel row{};
            // Places that can't be measured are left out. The id of sheet, texture and row is what
            // addTexts later looks up, so its form has to match the catalogue of texts.
            if (measurePlace(entry, place, &row))
                labels.push_back({std::string(entry.sheet->name) + "/" + std::to_string(place.texture) + "/" +
                                      std::to_string(place.row),
                                  isCell, &kMlColors[entry.sheet->style], row});
        }
    }
    adjust(labels);
    return labels;
}
