// Whom and what players choose from: up to as many fighters as a disc has, alone or as forms of others, and stages and
// songs in any order.
#include "menus/select/grids.h"
#include "tests/disc/archive.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/themes/entries.h"

#include <algorithm>
#include <numeric>
#include <string>

namespace {

// Other themes have added some.
std::vector<i32> findFighters(OtherDisc &disc)
{
    constexpr i32 kCharacters = 250, kPacks = 4150;
    std::vector<i32> fighters;
    for (i32 character = 0; character < kCharacters; character++) {
        // A character exists if his pack isn't empty. The numbers come out in ascending order.
        if (disc.file(kPacks + character).size())
            fighters.push_back(character);
    }
    return fighters;
}

GridCell makeCell(std::span<const i32> fighters)
{
    // Expects at least one fighter and no more than forms has room for. A lone one leaves the
    // forms empty and formCount unset; 7 and 9 together give a cell led by 7, with a formCount of
    // 2 and both of them among the forms.
    GridCell cell = {fighters[0], 0, {}};
    std::ranges::fill(cell.forms, GridCell::kEmpty);
    if (fighters.size() == 1)
        return cell;
    cell.formCount = static_cast<i32>(fighters.size());
    std::ranges::copy(fighters, cell.forms);
    return cell;
}

// With somebody whom new players have, too.
Bytes drawGrid(ThemeDraw &draw, std::vector<i32> fighters)
{
    constexpr i32 kMostCells = 97, kMostGaps = 7, kFirstFighter = 0;
    shuffle(draw, fighters);
    // Brings character 0 to the front, where the loop below, which makes at least one cell, is
    // bound to take him. The list has to contain him, since what find() returns is used at once.
    std::swap(fighters[0], *std::ranges::find(fighters, kFirstFighter));

    // Up to 7 gaps, then one random and one custom cell. With the 97 cells of fighters that makes
    // 106 at most.
    std::vector<i32> others(static_cast<std::size_t>(draw.between(0, kMostGaps)), GridCell::kEmpty);
    others.insert(others.end(), {GridCell::kRandom, GridCell::kCustom});
    std::vector<GridCell> cells;
    for (const i32 &other : others)
        cells.push_back(makeCell({&other, 1}));
    std::span<const i32> rest = fighters;
    // Counts cells, not fighters, and also ends when nobody is left. Whoever isn't reached stays
    // out of the grid.
    for (i32 left = draw.between(1, kMostCells); left > 0 && !rest.empty(); left--) {
        const i32 forms = draw.chance(60) ? 1 : draw.between(2, GridCell::kMaxForms);
        // The last cell takes what there is: if 5 forms are drawn and 3 fighters remain, it gets
        // 3.
        const std::size_t count = std::min(static_cast<std::size_t>(forms), rest.size());
        cells.push_back(makeCell(rest.first(count)));
        rest = rest.subspan(count);
    }
    // Until here the gaps and special cells stand in front; this spreads them among the fighters.
    shuffle(draw, cells);

    // The count and 12 zero bytes make a header of 16 bytes before the cells.
    Bytes grid = Bytes().put(static_cast<i32>(cells.size())).zeros(12);
    for (const GridCell &cell : cells)
        grid.put(cell);
    return grid;
}

Bytes drawStages(ThemeDraw &draw)
{
    // Stages change their order but none is dropped, unlike songs.
    std::vector<i32> stages = listStages();
    shuffle(draw, stages);
    return writeNumberList(stages);
}

// Behind them are the random one and what the screens drop.
Bytes drawSongs(ThemeDraw &draw)
{
    constexpr i32 kSongs = 20;
    std::vector<i32> songs(kSongs);
    std::iota(songs.begin(), songs.end(), 0);
    shuffle(draw, songs);
    // Cut before the fixed entries are added, so that those four are there however few songs
    // remain.
    songs.resize(static_cast<std::size_t>(draw.between(1, kSongs)));
    songs.insert(songs.end(), {kRandomMusic, kRandomMusic + 1, kRandomMusic + 1, kRandomMusic + 1});
    return writeNumberList(songs);
}

// Those whom the sample lacks have a name, too, but for cells that are nobody.
Bytes nameEverybody(const Bytes &names)
{
    std::vector<Bytes> texts = readArchive(names);
    for (std::size_t character = 0; character < texts.size(); character++) {
        const std::string number = std::to_string(character);
        const bool isCell = GridCell::kRandom <= character && character <= GridCell::kEmpty;
        // A first byte of zero means there is no name. Names written here begin with U+FEFF, whose
        // bytes are both other than zero, so they don't look missing. Number 200 without a name
        // becomes "Number 200".
        if (!isCell && texts[character].data()[0] == 0)
            texts[character] = writeText(u"\xFEFFNumber " + std::u16string(number.begin(), number.end()));
    }
    return writeArchive(texts);
}

// The sample's bytes serve as the key by which an entry is recognised, the drawn ones take its
// place.
struct List {
    Bytes sample, drawn;
};

std::optional<Bytes> replaceList(const std::vector<List> &lists, std::span<const u8> entry)
{
    const auto isSample = [entry](const List &list) {
        // Compares the beginning alone, so an entry with padding behind its list still matches.
        // The size is checked first to keep the comparison inside the entry.
        return entry.size() >= list.sample.size() && !std::memcmp(entry.data(), list.sample.data(), list.sample.size());
    };
    const auto list = std::ranges::find_if(lists, isSample);
    return list == lists.end() ? std::nullopt : std::optional(list->drawn);
}

// All screens have the same fighters in the same places.
void drawSelection(OtherDisc &disc, ThemeDraw &draw)
{
    constexpr i32 kNames[] = {168, 250};
    // Drawn once, before the archives are visited, so that the same bytes go into all of them.
    std::vector<List> lists = {{writeFighterGrid(), drawGrid(draw, findFighters(disc))},
                               {writeNumberList(listStages()), drawStages(draw)},
                               {writeNumberList(listSongs()), drawSongs(draw)}};
    for (const i32 count : kNames)
        lists.push_back({writeFighterNames(count), nameEverybody(writeFighterNames(count))});
    for (List &list : lists) {
        // Starts from the sample, so that a list which set() leaves alone is replaced by itself.
        Bytes wanted = list.sample;
        draw.set(&wanted, list.drawn);
        list.drawn = wanted;
    }
    for (const i32 id : menuArchives())
        changeEntries(&disc.file(id), [&lists](std::span<const u8> entry) { return replaceList(lists, entry); });
}

// Made known by its constructor alone, as with the other themes.
const DiscTheme selection("selection", drawSelection);

} // namespace
