/*
 * Reads a catalogue of labels, checks it, and answers questions about it by label id or group
 * name. Ids have the form group/texture/row. LabelCatalog::read parses the file into labels_, and
 * then derives the groups, the name tables and the main menu from it, stopping at the first step
 * that fails with the reason in fault. The pointers that it hands out lead into its own strings,
 * so they last only while those stay unchanged. LabelCatalog::name may fill in unread originals
 * later.
 */
#include "text/labels/label_catalog.h"

#include "text/catalogues/catalog_reader.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr u32 kMaxLabels = 640;
constexpr u32 kMaxGroups = 160;
constexpr u32 kMaxTextLength = 255;
constexpr i32 kMaxLinks = 8; // from a label to the one whose text it shares, and on from there
constexpr i32 kMaxLine = 39;
constexpr u32 kMaxMenuLength = 1022;

// Between the labels of a list.
constexpr char kSeparator = '|';

constexpr i32 kStageRows = 4; // in a picture of stage names
constexpr i32 kSongRows = 8;
constexpr i32 kMainMenuRows = 8;
constexpr i32 kMainMenuEntries = 11;

std::string label_id(const std::string &group, i32 texture, i32 row)
{
    return group + "/" + std::to_string(texture) + "/" + std::to_string(row);
}

// The row of a label in the first texture of its group, -1 when it stands elsewhere.
i32 rowInFirstTexture(const std::string &id)
{
    // The %n doesn't count as a result, hence 3. It tells where the row's number ended, and
    // anything after that spoils the id: "song/0/3" gives 3, while "song/0/3x", "song/1/3" and
    // "song/0/40" give -1.
    char group[96];
    i32 texture, row, length = 0;
    if (std::sscanf(id.c_str(), "%95[^/]/%d/%d%n", group, &texture, &row, &length) != 3 || id[length])
        return -1;
    return texture == 0 && row <= kMaxLine ? row : -1;
}

// The length is in bytes, so a letter beyond ASCII takes more than one in UTF-8. A separator
// within a text would split it in two wherever it is part of a list.
bool fits(const std::string &text)
{
    return text.size() <= kMaxTextLength && text.find(kSeparator) == text.npos;
}

} // namespace

bool LabelCatalog::read(const std::string &path, const std::string &locale)
{
    const std::optional<std::string> content = Catalog_ReadFile(path, kMaxCatalogBytes);
    fault = content ? parse(*content, locale) : kUnreadableCatalog;
    // checkTexts has to come before findMainMenu: textOf relies on each label leading to a text.
    return fault.empty() && checkTexts() && collectGroups() && findNames() && findMainMenu();
}

std::string LabelCatalog::parse(const std::string &content, const std::string &locale)
{
    CatalogReader in(content, CatalogReader::Words::kLoose);
    return in.catalog(locale, [&](const std::string &id) {
        // Tested before the label is added, so the list never holds two labels of one id, nor more
        // than kMaxLabels.
        if (find(id) || labels_.size() == kMaxLabels)
            return in.refuse(find(id) ? id + " is there twice" : "there are too many labels");
        Label &label = labels_.emplace_back();
        label.id = id;
        const bool isRead = in.object([&](const std::string &name) {
            if (name == "original")
                return in.string(&label.original);
            // The emplace makes the text present even when it is "", which means that the original
            // stays. Only a label without the member at all is refused below.
            if (name == "text")
                return in.string(&label.text.emplace());
            if (name == "text_from")
                return in.string(&label.textFrom.emplace());
            return in.skip();
        });
        // Only after a good read, so that a fault of the reader isn't replaced by this one. An
        // original of "?" passes, as it isn't empty.
        if (isRead && (label.original.empty() || !label.text))
            return in.refuse(id + " needs \"original\" and \"text\"");
        return isRead;
    });
}

const LabelCatalog::Label *LabelCatalog::find(const std::string &id) const
{
    const auto label = std::ranges::find(labels_, id, &Label::id);
    return label == labels_.end() ? nullptr : &*label;
}

bool LabelCatalog::refuse(const std::string &reason)
{
    if (fault.empty())
        fault = reason;
    return false;
}

const LabelCatalog::Label *LabelCatalog::need(const std::string &id)
{
    const Label *label = find(id);
    if (!label)
        refuse("it lacks the label " + id);
    return label;
}

// The label whose text this one shows. Null when that doesn't exist, or is sought in a circle.
const LabelCatalog::Label *LabelCatalog::sourceOf(const Label &label) const
{
    // A label with a textFrom passes over its own text. Up to eight links are followed; a ninth
    // gives null, and this is also how a circle such as A to B to A ends.
    const Label *source = &label;
    for (i32 links = 0; source->textFrom; links++) {
        source = links < kMaxLinks ? find(*source->textFrom) : nullptr;
        if (!source)
            return nullptr;
    }
    return source;
}

const std::string &LabelCatalog::textOf(const Label &label) const
{
    // Needs a label that checkText has passed, since the source isn't tested for null here. An
    // empty text falls back to the original of the source, not to that of the label that was asked
    // for.
    const Label *source = sourceOf(label);
    return source->text->empty() ? source->original : *source->text;
}

bool LabelCatalog::checkText(const Label &label)
{
    const Label *source = sourceOf(label);
    if (!source)
        return refuse(label.id + ": \"text_from\" leads to no text");
    // Blames the label for its own original, and the source for the text that it lends. Null means
    // that both fit.
    const Label *bad = !fits(label.original) ? &label : !fits(textOf(*source)) ? source : nullptr;
    return !bad || refuse(bad->id + ": a text is too long or has a \"|\"");
}

bool LabelCatalog::checkTexts()
{
    return std::ranges::all_of(labels_, [this](const Label &label) { return checkText(label); });
}

bool LabelCatalog::collectGroups()
{
    // The first pass collects the names, each once and in the order of the file. The second builds
    // the lines.
    for (const Label &label : labels_) {
        const std::size_t end = label.id.find('/');
        if (end == label.id.npos)
            return refuse(label.id + " has no \"/\"");
        const std::string name = label.id.substr(0, end);
        if (std::ranges::find(groups_, name, &Group::name) != groups_.end())
            continue;
        if (groups_.size() == kMaxGroups)
            return refuse("there are too many groups of labels");
        groups_.push_back({name, {}});
    }

    for (Group &group : groups_) {
        i32 last = -1;
        for (const Label &label : labels_) {
            // The "/" keeps "song" from taking in the labels of "song-highlighted".
            if (label.id.starts_with(group.name + "/"))
                last = std::max(last, rowInFirstTexture(label.id));
        }
        if (last < 0)
            return refuse("it lacks the label " + label_id(group.name, 0, 0));
        // A row that is missing or unread still gets its separator, so that a line's place remains
        // its row. Rows 0 and 2 with "Solo" and "Duo" give "Solo||Duo".
        for (i32 row = 0; row <= last; row++) {
            if (row > 0)
                group.lines += kSeparator;
            if (const char *text = original(label_id(group.name, 0, row)))
                group.lines += text;
        }
    }
    return true;
}

bool LabelCatalog::findNames()
{
    const auto name = [this](const char *group, i32 row, i32 rowsInTexture) {
        // Rows count on through the textures: with 8 to a texture, row 9 of "song" is "song/1/1";
        // with 4, row 9 of "stage" is "stage/2/1". An unread label gives "" and is no fault, but a
        // missing one is.
        const Label *label = need(label_id(group, row / rowsInTexture, row % rowsInTexture));
        return label && label->isRead() ? label->original.c_str() : "";
    };
    for (i32 i = 0; i < kStageLabels; i++)
        stages[i] = name("stage", i, kStageRows);
    for (i32 i = 0; i < kSongLabels; i++)
        songs[i] = name("song", i, kSongRows);
    // These only have to exist, so the result of need isn't used; a missing one shows in fault.
    for (const char *id : {"timer-white/0/10", "win-counter/0/0", "combo-hits/0/0"})
        need(id);
    return fault.empty();
}

bool LabelCatalog::findMainMenu()
{
    // An empty list means that this is the first entry. That holds because no entry is empty: the
    // parser refuses empty originals, and textOf falls back to them.
    const auto join = [](std::string *list, const std::string &entry) {
        if (!list->empty())
            *list += kSeparator;
        *list += entry;
        return list->size() <= kMaxMenuLength;
    };
    // One step more than there are entries: the last, "main-6/1/3", is kept apart as the added one
    // and doesn't count towards the length of the list.
    for (i32 i = 0; i <= kMainMenuEntries; i++) {
        const Label *label = need(label_id("main-6", i / kMainMenuRows, i % kMainMenuRows));
        if (!label)
            return false;
        if (i == kMainMenuEntries) {
            mainMenu.added = textOf(*label);
            mainMenuOriginal.added = label->original;
        } else if (!join(&mainMenu.entries, textOf(*label)) || !join(&mainMenuOriginal.entries, label->original)) {
            return refuse("the main menu's labels are too long together");
        }
    }
    return true;
}

void LabelCatalog::name(const DiscNames &stageNames, const DiscNames &songNames)
{
    nameRows("stage", kStageRows, stageNames);
    nameRows("song", kSongRows, songNames);
    nameRows("song-highlighted", kSongRows, songNames);
    // A new original may lie elsewhere in memory, so the pointers in stages and songs are fetched
    // again.
    findNames();
}

void LabelCatalog::nameRows(const std::string &group, i32 rowsInTexture, const DiscNames &names)
{
    for (u32 i = 0; i < names.names.size(); i++) {
        const std::string id = label_id(group, names.rows[i] / rowsInTexture, names.rows[i] % rowsInTexture);
        const auto label = std::ranges::find(labels_, id, &Label::id);
        // Only gaps are filled: an original that the catalogue gives is kept, and a name without a
        // label, or one that doesn't fit, is passed over.
        if (label != labels_.end() && !label->isRead() && fits(names.names[i]))
            label->original = names.names[i];
    }
}

const char *LabelCatalog::text(const std::string &id) const
{
    const Label *label = find(id);
    // It is the label's own original that decides, even when the text comes from another label.
    return label && label->isRead() ? textOf(*label).c_str() : nullptr;
}

const char *LabelCatalog::original(const std::string &id) const
{
    const Label *label = find(id);
    return label && label->isRead() ? label->original.c_str() : nullptr;
}

const char *LabelCatalog::group(const std::string &name) const
{
    const auto group = std::ranges::find(groups_, name, &Group::name);
    return group == groups_.end() ? nullptr : group->lines.c_str();
}
