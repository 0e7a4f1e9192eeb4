/*
 * Lays the boot program's sections out as they lie in the console's memory, keeps the menu program
 * as the plain file, and hands out byte ranges of either. load fills both strings, and
 * DataTable_Select then returns views into them. Sizes and offsets come from files, so they are
 * checked in 64 bits, where their sums can't wrap.
 */
#include "core/start/game_programs.h"

#include "platform/file.h"

#include <cstring>

namespace {

constexpr std::size_t kElfHeadSize = 52;

// The beginning of a section's head.
struct ElfSection {
    static constexpr u32 kWithoutBytes = 8;
    static constexpr u32 kLoaded = 2;

    u32 name;
    u32 type;
    u32 flags;
    u32 address;
    u32 offset;
    u32 size;
};
static_assert(sizeof(ElfSection) == 24);

// The size check also covers the head fields that setBootProgram reads. The text is in two pieces
// because \x7FE would be taken as one escape.
bool isElf(const std::string &file)
{
    return file.size() > kElfHeadSize && file.starts_with("\x7F"
                                                          "ELF");
}

template <class T>
T read(const std::string &file, u64 offset)
{
    T value;
    std::memcpy(&value, file.data() + offset, sizeof(value));
    return value;
}

void place(const std::string &file, const ElfSection &section, std::string *image)
{
    const u64 first = section.address;
    const u64 last = first + section.size;
    const bool loaded = section.flags & ElfSection::kLoaded && section.type != ElfSection::kWithoutBytes;
    // A section that doesn't fit is skipped whole. The check against the file matters for the
    // image's size too: replace would insert fewer bytes than it removes and shift all that
    // follows. A section at 0x00100080 lands at offset 0x80.
    if (loaded && section.size && first >= GamePrograms::kFirstAddress &&
        last <= GamePrograms::kFirstAddress + GamePrograms::kImageSize &&
        u64{section.offset} + section.size <= file.size())
        image->replace(first - GamePrograms::kFirstAddress, section.size, file, section.offset, section.size);
}

} // namespace

bool GamePrograms::setBootProgram(const std::string &file)
{
    image.assign(kImageSize, '\0');
    if (!isElf(file))
        return true;
    const u64 table = read<u32>(file, 32);
    const u32 entrySize = read<u16>(file, 46);
    const u32 count = read<u16>(file, 48);
    if (entrySize < sizeof(ElfSection))
        return false;
    // Entries are read up to the first that passes the file's end. With a table at 1000, entries
    // of 40 bytes and a file of 1090, two are placed, and a count of 3 makes the result false.
    for (u32 i = 0; i < count && table + u64{i + 1} * entrySize <= file.size(); i++)
        place(file, read<ElfSection>(file, table + u64{i} * entrySize), &image);
    return table + u64{count} * entrySize <= file.size();
}

const char *GamePrograms::load(const char *dataFolder, std::string *path)
{
    *path = std::string(dataFolder) + "/disc/SLUS_582.13";
    const auto program = File_ReadWhole(path->c_str());
    if (!program || !isElf(*program))
        return "the game's program was not found";
    setBootProgram(*program); // a damaged one has other tables, which the game finds out from their checksum

    *path = std::string(dataFolder) + "/disc/BIN/QXRP.BIN";
    auto menuProgram = File_ReadWhole(path->c_str());
    if (!menuProgram)
        return "the game's menu program was not found";
    menu = std::move(*menuProgram);
    return nullptr;
}

bool DataTable_Select(const GamePrograms &programs, const PortDataTableRow &row, std::string_view *bytes)
{
    if (row.source > PortDataTableRow::kMenu)
        return false;
    const std::string &source = row.source == PortDataTableRow::kImage ? programs.image : programs.menu;
    // The view points into the program's string, so it holds only while programs lives and is
    // unchanged.
    if (u64{row.offset} + row.length > source.size())
        return false;
    *bytes = std::string_view(source).substr(row.offset, row.length);
    return true;
}
