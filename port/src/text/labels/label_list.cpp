/*
 * Loads the label rows and the name styles into one shared list on first request and answers
 * lookups from it. A row passes through its columns, its id, the translation and the soundness
 * check before it is added, and a row that fails is dropped while the rest go on. The texture
 * sizes are gathered from the finished list. LabelList_IsSize and LabelList_NameStyle load nothing
 * themselves, so their answers mean something only after LabelList_Get has loaded the list.
 */
#include "text/labels/label_list.h"

#include "text/catalogues/table_file.h"
#include "text/catalogues/translations.h"
#include "text/disc_names.h"
#include "text/fonts/menu_fonts.h"
#include "text/labels/label_format.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <system_error>
#include <utility>

namespace {

constexpr u32 kMostLabels = 640;
constexpr u32 kMostSizes = 32;
constexpr u32 kLongestText = 255;
constexpr u32 kWhite = 0xFFFFFF;

// Half of 18 is 9, from which addTwoLines can still make a cap height of 1, the least that the
// column allows. A row of 16 would end at 0.
constexpr i32 kLeastTwoLineRow = 18;

struct Size {
    i32 width, height;
    bool operator==(const Size &) const = default;
};

struct LabelList {
    bool loaded;
    std::vector<MenuTextLabel> labels;
    std::vector<Size> sizes;
    bool anySize; // there are too many to tell them apart
    MenuTextLabel nameStyles[kNameStyles];
};
// Allocated and not freed, so references handed out by LabelList_Get stay valid while other
// statics are destroyed at exit.
LabelList &sLabels = *new LabelList{};

bool readColumns(std::string_view *line, MenuTextLabel *label)
{
    // Every call takes the next piece off the line, so the hash has to come first and the columns
    // in table order. On success the line stands at the id.
    return TableFile_ReadNumber(TableFile_TakePiece(line, '\t'), 16, &label->hash) &&
           std::ranges::all_of(LabelFormat_Columns(), [=](const LabelColumn &column) {
               return TableFile_ReadNumber(TableFile_TakePiece(line, '\t'), column.base, &(label->*column.field));
           });
}

bool isText(std::string_view text)
{
    // The cast keeps bytes of UTF-8 above 127 from counting as negative and thus as control
    // characters. One line feed may stand inside the text but not at its ends, so addTwoLines gets
    // two halves that aren't empty. The length is in bytes.
    const auto isControl = [](char c) { return static_cast<u8>(c) < 32 && c != '\n'; };
    return !text.empty() && text.size() <= kLongestText && std::ranges::none_of(text, isControl) &&
           std::ranges::count(text, '\n') <= 1 && !text.starts_with('\n') && !text.ends_with('\n');
}

struct LabelText {
    const char *text, *original;
};

LabelText labelText(const std::string &id, bool native)
{
    // Labels of the native list may hold their English text themselves.
    if (native && id.starts_with('@')) {
        // For "@Back" the original is "Back", and so is the text when there is no translation. The
        // pointers may lead into id, which has to outlive the result.
        const char *english = id.c_str() + 1;
        const char *translated = MenuTranslation_Line(english);
        return {translated ? translated : english, english};
    }
    // Either pointer may be null, which makes addLabel drop the row.
    return {MenuTranslation_Text(id.c_str()), MenuTranslation_Original(id.c_str())};
}

void addTwoLines(const MenuTextLabel &label)
{
    // Room for both lines is checked before the first is added, so a full list doesn't end with
    // half a label.
    if (label.row_height < kLeastTwoLineRow || sLabels.labels.size() + 2 > kMostLabels)
        return;
    const i32 height = label.row_height / 2;
    const std::size_t end = label.text.find('\n');
    for (i32 i = 0; i < 2; i++) {
        MenuTextLabel line = label;
        line.text = i ? label.text.substr(end + 1) : label.text.substr(0, end);
        line.y += i * height;
        line.row_height = height;
        // A row of 32 gives lines of 16. A cap height of 20 shrinks to 8 and the baseline becomes
        // 12, which leaves 4 pixels above and below the capitals.
        if (line.cap_height >= height - 7)
            line.cap_height = height - 8;
        line.baseline = (height + line.cap_height) / 2;
        // The measured width was that of the whole row and fits neither line.
        line.art_width = 0;
        sLabels.labels.push_back(std::move(line));
    }
}

void addLabel(std::string_view line, bool native)
{
    MenuTextLabel label{};
    if (sLabels.labels.size() >= kMostLabels || !readColumns(&line, &label))
        return;
    // Has to be asked before the id is taken, which uses up the tab. Rows that end with the id are
    // accepted and keep a quick hash of 0.
    const bool hasQuick = line.find('\t') != line.npos;
    const std::string id(TableFile_TakePiece(&line, '\t'));
    if (id.empty() || id.size() > 63 || (hasQuick && !TableFile_ReadNumber(line, 16, &label.quick)))
        return;
    const auto [text, original] = labelText(id, native);
    if (!text || !original || !isText(text))
        return;
    label.text = text;
    // Comes after the text is set, because the check looks at it, and before a split, because the
    // limits apply to the whole row.
    if (!LabelFormat_IsSound(label))
        return;
    if (label.text.find('\n') != std::string::npos) {
        addTwoLines(label);
        return;
    }
    // The measured width describes the original lettering and says nothing about a translated
    // text.
    if (label.text != original)
        label.art_width = 0;
    sLabels.labels.push_back(std::move(label));
}

void addSizes()
{
    for (const MenuTextLabel &label : sLabels.labels) {
        const Size size = {label.width, label.height};
        if (std::ranges::find(sLabels.sizes, size) != sLabels.sizes.end())
            continue;
        // With a 33rd distinct size the list stops growing, and LabelList_IsSize then says yes to
        // every size rather than deny one that is in use.
        if (sLabels.sizes.size() == kMostSizes) {
            sLabels.anySize = true;
            return;
        }
        sLabels.sizes.push_back(size);
    }
}

struct NameStyleColumns {
    i32 capHeight, baseline, margin, widthMilli;
    u32 top, bottom, outline;
};

// For when no file says how names look.
constexpr NameStyleColumns kUsualNameStyles[kNameStyles] = {
    {16, 22, 4, 1000, 0xCBCBCB, 0xCBCBCB, 0x460059},
    {16, 22, 4, 1000, 0xF4EF89, 0xD2684B, 0x2C151B},
    {21, 44, 8, 1000, 0xF4EF89, 0xD2684B, 0x2C151B},
};

void setNameStyle(i32 style, const NameStyleColumns &columns)
{
    const bool stage = style == kStageName;
    // Starts from an empty label, so nothing of an earlier style remains. The row height set here
    // is also the limit that readNameStyle checks against.
    MenuTextLabel &label = sLabels.nameStyles[style] = {};
    label.width = label.row_width = 512;
    label.height = label.row_height = stage ? 64 : 32;
    label.cap_height = columns.capHeight;
    label.baseline = columns.baseline;
    label.center = stage;
    label.margin = columns.margin;
    label.width_milli = columns.widthMilli;
    label.top = static_cast<i32>(columns.top);
    label.bottom = static_cast<i32>(columns.bottom);
    label.outline = label.outline_bottom = static_cast<i32>(columns.outline);
    label.outline_milli = -1;
    label.shadow = kSoftShadow;
}

void readNameStyle(const std::string &line)
{
    i32 style;
    NameStyleColumns c;
    // All eight values have to be there, and the style is checked before it serves as an index. A
    // later line for the same style replaces an earlier one.
    if (std::sscanf(line.c_str(), "%d %d %d %d %d %x %x %x", &style, &c.capHeight, &c.baseline, &c.margin,
                    &c.widthMilli, &c.top, &c.bottom, &c.outline) != 8 ||
        style < 0 || style >= kNameStyles)
        return;
    // Comes from the style already in place. Without the usual styles set beforehand it would be
    // 0, and no cap height would pass.
    const i32 rowHeight = sLabels.nameStyles[style].row_height;
    const auto isWithin = [](i32 value, i32 least, i32 most) { return value >= least && value <= most; };
    if (isWithin(c.capHeight, 1, rowHeight) && isWithin(c.baseline, 0, rowHeight) && isWithin(c.margin, 0, 255) &&
        isWithin(c.widthMilli, 500, 2000) && std::max({c.top, c.bottom, c.outline}) <= kWhite)
        setNameStyle(style, c);
}

void menu_text_labels()
{
    const std::string &folder = sText.labelFolder;
    // Both lists share the limit of kMostLabels, so the native list gets the room that this one
    // leaves.
    TableFile_ForEachRow(folder + "/labels.tsv", [](std::string_view line) { addLabel(line, false); });
    if (char native[1024]; MenuTranslation_NativeLabelsPath(native, sizeof(native)))
        TableFile_ForEachRow(native, [](std::string_view line) { addLabel(line, true); });
    addSizes();

    for (i32 style = 0; style < kNameStyles; style++)
        setNameStyle(style, kUsualNameStyles[style]);
    const auto readStyle = [](std::string_view line) { readNameStyle(std::string(line)); };
    // The second name is tried only when reading the first reports failure.
    if (!TableFile_ForEachRow(folder + "/name-styles.tsv", readStyle))
        TableFile_ForEachRow(folder + "/song-styles.tsv", readStyle);
    std::fprintf(stderr, "klw: menu text: %d labels from %s\n", static_cast<i32>(sLabels.labels.size()),
                 folder.c_str());
}

// Labels whose names nobody had read yet are missing in the list.
bool namesAreNewer(const std::string &list)
{
    std::error_code missing;
    const auto named = std::filesystem::last_write_time(Disc_NamesPath(), missing);
    // The error of the first call has to be tested before the second call overwrites it. Without a
    // names file the list doesn't count as outdated.
    return !missing && named > std::filesystem::last_write_time(list, missing);
}

} // namespace

LabelFile LabelList_FileState()
{
    const std::string path = sText.labelFolder + "/labels.tsv";
    const std::optional<std::string> content = File_ReadWhole(path.c_str());
    if (!content)
        return LabelFile::kNone;
    // Without a line feed the whole content is the first line. An empty file has no version in it
    // and so counts as old.
    const std::string_view firstLine = std::string_view(*content).substr(0, content->find('\n'));
    const bool isOld = firstLine.find(kLabelVersion) == firstLine.npos || namesAreNewer(path);
    return isOld ? LabelFile::kOld : LabelFile::kCurrent;
}

const std::vector<MenuTextLabel> &LabelList_Get()
{
    menu_text_fonts();
    // The flag is set only once labelsThere is true, so calls made while the list is still in the
    // making don't spoil the later load. After that nothing is read again.
    if (sText.labelsThere && !std::exchange(sLabels.loaded, true))
        menu_text_labels();
    return sLabels.labels;
}

bool LabelList_IsSize(i32 width, i32 height)
{
    return sLabels.anySize || std::ranges::find(sLabels.sizes, Size{width, height}) != sLabels.sizes.end();
}

const MenuTextLabel &LabelList_NameStyle(i32 style)
{
    // The style is used directly as an index and has to be below kNameStyles.
    return sLabels.nameStyles[style];
}
