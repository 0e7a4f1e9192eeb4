/*
 * Draws the textures of a made-up disc and packs them into archives that the label code can read
 * like real ones. The constructor of LabelDisc fills two things side by side: the labels with
 * their original texts, and a tree of DiscFile nodes with the textures showing these texts.
 * fileOf() finds or makes the node of a sheet, and write() turns the tree into files, each
 * DiscFile writing its members first. Names and rows must stay in step between labels and
 * pictures, since the tests look for one by means of the other.
 */
#include "tests/text/labels/label_disc.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "text/archives/menu_work.h"
#include "text/labels/sheets.h"

#include <algorithm>

namespace {

// Eight names fill two textures of four rows, and so repeat evenly over the 36 stages. Tests refer
// to them by their place here.
const std::vector<std::string> kStages = {"Haven", "Iron Gate", "Elm", "Mill", "Tide", "Dune", "Olive Shore", "Peak"};
const std::vector<std::string> kSongs = {"Home", "Jump", "Time", "Dream", "Fire", "Lake", "Night", "Winter"};
const std::vector<std::string> kEntries = {"History",  "Versus", "World Tour", "Duel",    "Net Battle", "Equipment",
                                           "Training", "Data",   "Characters", "Options", "Wish"};

// A texture of 256 pixels holds four rows of stages or eight of the others, which the
// constructor's labels count on with i / 4 and i / 8.
constexpr i32 kStageRow = 64, kRow = 32;

std::vector<std::string> slice(const std::vector<std::string> &names, std::size_t first, std::size_t count)
{
    // The last sheet may have fewer names than rows, so the end is cut to what there is; first
    // itself must not lie past the end.
    const std::size_t end = std::min(first + count, names.size());
    return {names.begin() + static_cast<i64>(first), names.begin() + static_cast<i64>(end)};
}

// Digits in cells, as many as there is room for.
Texture writeCells(u32 width)
{
    constexpr i32 kCell = 32;
    // Four cells of 32 pixels need a width of 128, which writeSheet() sees to. The sixteen cells
    // show 0 to 9 and then 0 to 5.
    Canvas sheet(width, 128);
    for (i32 i = 0; i < 16; i++) {
        const char16_t digit = static_cast<char16_t>(u'0' + i % 10);
        drawLettering(&sheet, static_cast<float>(i % 4 * kCell + 8), static_cast<float>(i / 4 * kCell + 24),
                      {&digit, 1}, kPlainNames);
    }
    return writeMenuTexture(sheet);
}

Texture writeSheet(const LabelSheet &sheet)
{
    static std::map<std::pair<i32, i32>, Texture> known;
    // Sheets with cells look alike at the same width, so they share the row height 0 as their key.
    const bool hasCells = sheet.details.cells.count || sheet.details.cells.last.width;
    const i32 rowHeight = hasCells ? 0 : sheet.details.rowHeight;
    Texture &texture = known[{sheet.width, rowHeight}];
    // An entry that operator[] has just made has no image yet; one with an image was drawn for an
    // earlier sheet.
    if (texture.image.size())
        return texture;
    const u32 width = std::max<u32>(static_cast<u32>(sheet.width), 128);
    texture = hasCells ? writeCells(width) : writeNames(width, 64, rowHeight, {"Left", "Right"}, kPlainNames);
    // Bits 26 to 29 of TEX0 hold the width as a power of two. The picture is 128 wide (7), and one
    // less declares it as 64 (6).
    if (sheet.width == 64)
        texture.record.tex0 -= 1ull << 26;
    return texture;
}

} // namespace

Texture writeNames(u32 width, u32 height, i32 rowHeight, const std::vector<std::string> &names,
                   const LetteringStyle &style)
{
    Canvas sheet(width, height);
    for (i32 row = 0; row < static_cast<i32>(names.size()) && row * rowHeight < static_cast<i32>(height); row++) {
        // Each byte becomes one character, so the names must be ASCII.
        const std::u16string text(names[static_cast<u32>(row)].begin(), names[static_cast<u32>(row)].end());
        const float x = rowHeight == kStageRow ? (static_cast<float>(width) - letteringWidth(text, style)) / 2 : 8;
        // The text stands 11/16 down its row: at 22 in a row of 32, at 44 in a row of 64.
        drawLettering(&sheet, x, static_cast<float>(row * rowHeight + rowHeight * 11 / 16), text, style);
    }
    return writeMenuTexture(sheet);
}

Bytes DiscFile::write() const
{
    if (!textures.empty()) {
        TextureSet set;
        // Textures are found by number, so gaps up to the highest one are filled with empty
        // places.
        for (i32 i = 0; i <= textures.rbegin()->first; i++)
            textures.contains(i) ? set.add(textures.at(i)) : set.addEmpty();
        return set.write();
    }
    // Members count from 1 and gaps stay empty. A file without textures needs at least one member,
    // as rbegin() has nothing to give otherwise.
    std::vector<Bytes> entries(static_cast<u32>(members.rbegin()->first));
    for (const auto &[number, member] : members)
        entries[static_cast<u32>(number) - 1] = member.write();
    return writeArchive(entries);
}

LabelDisc::LabelDisc()
{
    const auto add = [this](const std::string &group, i32 texture, i32 row, const std::string &text) {
        labels[group + "/" + std::to_string(texture) + "/" + std::to_string(row)].original = text;
    };
    for (i32 i = 0; i < 36; i++)
        add("stage", i / 4, i % 4, kStages[static_cast<u32>(i) % kStages.size()]);
    for (i32 i = 0; i < 24; i++) {
        for (const char *group : {"song", "song-highlighted"})
            add(group, i / 8, i % 8, kSongs[static_cast<u32>(i) % kSongs.size()]);
    }
    for (i32 i = 0; i < 12; i++) {
        // The twelfth label has a text but no lettering, for kEntries ends after eleven names.
        for (const char *group : {"main-5", "main-6"})
            add(group, i / 8, i % 8, i < 11 ? kEntries[static_cast<u32>(i)] : "Mirovane Online");
    }

    for (const LabelSheet &sheet : Label_Sheets()) {
        // The sheets of names are drawn by strip() below.
        if (sheet.texture == kStrip)
            continue;
        const MlCells &cells = sheet.details.cells;
        const i32 rows = cells.count + (cells.last.width > 0);
        // Cells are labelled with their numbers; a sheet of plain rows has "Left" and, below it,
        // "Right".
        for (i32 row = 0; row < std::max(rows, 64 / sheet.details.rowHeight); row++)
            add(sheet.name, 0, row, rows ? std::to_string(row) : row ? "Right" : "Left");
        fileOf(sheet.name).textures[sheet.texture] = writeSheet(sheet);
    }
    for (const i32 palette : {1, 2})
        fileOf("timer-white").textures[palette] = fileOf("timer-white").textures[0];
    // Follows the loop above, which may have given row 10 its number as a text.
    for (const char *timer : {"timer-white", "timer-yellow", "timer-red"})
        add(timer, 0, 10, "∞");

    const auto strip = [this](const char *sheet, const LetteringStyle &style, const std::vector<std::string> &names,
                              i32 count, i32 rowHeight) {
        const u32 rows = 256 / static_cast<u32>(rowHeight);
        std::vector<Texture> sheets;
        // Eleven entries make a sheet of 256 with eight names and one of 128 with the other three,
        // since three need no more than half the rows.
        for (u32 first = 0; first < names.size(); first += rows)
            sheets.push_back(writeNames(512, names.size() - first > rows / 2 ? 256 : 128, rowHeight,
                                        slice(names, first, rows), style));
        // The sheets are used in turn: nine stage textures alternate between two, just as the
        // names of the labels repeat.
        for (i32 i = 0; i < count; i++)
            fileOf(sheet).textures[i] = sheets[static_cast<u32>(i) % sheets.size()];
    };
    strip("stage", kStageNames, kStages, 9, kStageRow);
    strip("song", kPlainNames, kSongs, 3, kRow);
    strip("song-highlighted", kLitNames, kSongs, 3, kRow);
    strip("main-5", kPlainNames, kEntries, 2, kRow);
    strip("main-6", kLitNames, kEntries, 2, kRow);
}

DiscFile &LabelDisc::fileOf(const std::string &name)
{
    // The name must be that of a known sheet, because the result of the search is used unchecked.
    const LabelSheet &sheet = *std::ranges::find(Label_Sheets(), name, &LabelSheet::name);
    DiscFile *file = &archives[sheet.archive].members[sheet.member];
    // A 0 means that there is no such level, so the file stands one step higher in the archive.
    for (const i32 member : {sheet.details.outer, sheet.inner})
        file = member ? &file->members[member] : file;
    return *file;
}

void LabelDisc::write(const TestFolder &data, i32 bank) const
{
    for (const MlFile &file : kMlFiles) {
        const bool isBattle = file.number == 5;
        const DiscFile &archive = archives.at(file.number);
        std::vector<Bytes> entries(static_cast<u32>(archive.members.rbegin()->first));
        // The battle archive holds its members bare, while the others expect them packed.
        for (const auto &[number, member] : archive.members)
            entries[static_cast<u32>(number) - 1] = isBattle ? member.write() : packAsItIs(member.write());
        const Bytes content = writeArchive(entries);
        // The numbers of the European release are shifted by language: with bank 1, archive 449
        // becomes 483 and the battle archive 6.
        const i32 european = isBattle ? bank + 5 : file.number + 31 * bank + 3;
        char name[24];
        std::snprintf(name, sizeof name, "zuq3%s1/%05d.bin", bank ? "eu" : "us", bank ? european : file.number);
        data.write(name, {reinterpret_cast<const char *>(content.data()), content.size()});
        // Fills the file up with zeros to its real length; the larger of the two sizes is taken so
        // that no content is cut off.
        std::filesystem::resize_file(data / name, std::max(file.size, content.size()));
    }
}
