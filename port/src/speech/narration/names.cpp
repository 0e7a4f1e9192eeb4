// What fighters, songs and stages are called.
#include "core/files/content.h"
#include "speech/narration/narration.h"
#include "text/cut.h"
#include "text/disc_names.h"
#include "ui/accessibility.h"

#include <algorithm>

namespace {

// The names that a selection screen showed last.
constexpr i32 kCached = 512;
char sNameCache[kCached][64];

// Cells past the fighters get a word: 161 is Random and 164 is Empty. Others fall back to their
// number, such as Character 165.
std::string nameWithoutTable(i32 index)
{
    constexpr i32 kFirstCell = 161; // of those that are no fighters
    constexpr const char *kCells[] = {"Random", "Locked", "Custom characters", "Empty"};
    const std::string cell = word(kCells, index - kFirstCell);
    return cell.empty() ? phrase("Character %d", index) : cell;
}

// rows and names run in parallel, so the place where the row is found is also that of its name. A
// row that isn't listed gives an empty text.
std::string findName(const DiscNames &list, i32 row)
{
    const auto found = std::ranges::find(list.rows, row);
    return found == list.rows.end() ? "" : list.names[static_cast<std::size_t>(found - list.rows.begin())];
}

} // namespace

std::string chara_name(const TextTable *names, const TextTable *secondLines, i32 index)
{
    std::string name = text_line(names, index);
    if (name.empty())
        return nameWithoutTable(index);
    const std::string second = text_line(secondLines, index);
    if (!second.empty() && second != name)
        name += ", " + second;
    // A negative index can't get here: text_line finds nothing for it, and the fallback has
    // returned above.
    if (index < kCached)
        Text_Copy(sNameCache[index], sizeof(sNameCache[index]), name);
    return name;
}

std::string song_name(i32 song)
{
    constexpr i32 kDiscSongs = 20, kRandom = 24, kFirstAdded = 256;
    if (0 <= song && song < kDiscSongs) {
        const std::string name = findName(Disc_SongNames(), song);
        return name.empty() ? phrase("Song %d", song + 1) : name;
    }
    if (song == kRandom)
        return phraseOf("song", "Random");
    // A number below 256 that matched nothing so far, such as 21, goes negative here and is
    // Locked; 258 is entry 2 of the added songs.
    const i32 added = song - kFirstAdded;
    return 0 <= added && added < gPortSongCount ? gPortSongNames[added] : phraseOf("song", "Locked");
}

std::string Narration_StageName(i32 stage)
{
    constexpr i32 kRandom = 35, kFirstAdded = 99;
    if (0 <= stage && stage < kRandom) {
        const std::string name = findName(Disc_StageNames(), stage);
        return name.empty() ? phrase("Stage %d", stage + 1) : name;
    }
    if (stage == kRandom)
        return phrase("Random");
    // Stages 36 to 98 end as Locked, and 99 is the first added one.
    const i32 added = stage - kFirstAdded;
    return 0 <= added && added < gPortExtraStageCount ? gPortStageNames[added] : phrase("Locked");
}

void Port_CacheFighterNames(const TextTable *names, const TextTable *secondLines)
{
    // Cleared first, so that a shorter table leaves no names of the previous one behind.
    std::fill_n(&sNameCache[0][0], sizeof(sNameCache), 0);
    const i32 count = std::min(countLines(names), kCached);
    // The returned name isn't needed, as chara_name stores it in sNameCache on the way.
    for (i32 fighter = 0; fighter < count; fighter++)
        chara_name(names, secondLines, fighter);
}

// Returns 1 if the cache has a name for the character and 0 if not. A size of 0 or less leaves the
// buffer untouched.
i32 Port_CachedFighterName(u32 character, char *name, i32 size)
{
    if (size <= 0)
        return 0;
    const char *cached = character < kCached ? sNameCache[character] : "";
    Text_Copy(name, static_cast<std::size_t>(size), cached);
    return *cached != 0;
}
