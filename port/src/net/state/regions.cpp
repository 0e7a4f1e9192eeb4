/*
 * Lists the memory that makes up the game's state. The first call of State_GetRegions fills
 * sRegion with the globals, read from a .mem file named after the program, then the heap and the
 * scratchpad; later calls return the same table. State_GetAllRegions copies it and adds the port's
 * own blocks. Without a fitting file the heap and the scratchpad are still listed, and
 * State_IsListed returns false.
 */
#include "net/state/regions.h"

#include "core/memory_map.h"
#include "core/pace.h"
#include "platform/file.h"
#include "platform/process.h"
#include "ui/overlay.h"

#include <cstdio>
#include <string>

namespace {

constexpr i32 kMaxRanges = 62;
constexpr u64 kScratchpad = 0x70000000;
constexpr u64 kScratchpadSize = 0x4000;
constexpr i32 kMaxExtra = 4;

// Two places more than readRanges may fill, for the heap and the scratchpad. With kMaxExtra that
// makes the 68 of StateRegionList.
StateRegion sRegion[kMaxRanges + 2];
// -1 until the first call has made the list.
i32 sRegions = -1;
bool sListed;

void append(u64 base, u64 size, const char *name, u64 room = 0)
{
    sRegion[sRegions++] = {base, size, name, room};
}

// Two lines of the file name addresses in the program that it was made for.
bool readRanges(std::FILE *file)
{
    i32 matches = 0;
    unsigned long long first;
    unsigned long long second;
    // A first number of 0 or 1 marks an address to compare instead of a range; both must match.
    // Ranges are appended before that is known, so the caller drops them if the file doesn't fit.
    while (sRegions < kMaxRanges && std::fscanf(file, "%llx %llx", &first, &second) == 2) {
        if (first == 0)
            matches += second == reinterpret_cast<u64>(&gPortResim);
        else if (first == 1)
            matches += second == reinterpret_cast<u64>(&gPortVBlanks);
        else
            append(first, second, "globals");
    }
    return matches == 2;
}

void listGlobals()
{
    char path[1023 + sizeof(".mem")];
    if (!Process_ProgramPath(path, 1023))
        return;
    const std::string name = std::string(path) + ".mem";
    std::FILE *file = File_Open(name.c_str(), "r");
    if (!file) {
        std::fprintf(stderr, "klw: state: %s is missing (written by port/tools/make_state at link time)\n",
                     name.c_str());
        return;
    }
    const bool isOwn = readRanges(file);
    std::fclose(file);
    // A fitting file without a single range doesn't count as a list either.
    sListed = isOwn && sRegions > 0;
    if (isOwn)
        return;
    // Addresses of another program must not stay in the table: they would name the wrong memory.
    sRegions = 0;
    std::fprintf(stderr,
                 "klw: state: %s is not this program's (it is from another release). Online play starts the slow way "
                 "and without rollback. Copy ALL the files of a release, not only the program.\n",
                 name.c_str());
    Port_UiNotice("Files of two different releases are mixed: copy all the files of the release, not only the "
                  "program.");
}

void regions_init()
{
    // append uses the count as its index, so the -1 has to go first.
    sRegions = 0;
    listGlobals();
    u64 heap;
    u32 heapSize;
    Port_HeapRegion(&heap, &heapSize);
    // A room other than 0 makes the heap a large region.
    append(heap, heapSize, "heap", heapSize);
    append(kScratchpad, kScratchpadSize, "scratchpad");
}

} // namespace

std::span<const StateRegion> State_GetRegions()
{
    if (sRegions < 0)
        regions_init();
    return {sRegion, static_cast<size_t>(sRegions)};
}

StateRegionList State_GetAllRegions()
{
    StateRegionList list = {};
    for (const StateRegion &region : State_GetRegions())
        list.regions[list.count++] = region;

    void *addresses[kMaxExtra];
    u64 sizes[kMaxExtra];
    const i32 extra = Port_StateExtra(addresses, sizes, kMaxExtra);
    // Only the last block gets a room, as it is the one that grows.
    for (i32 i = 0; i < extra; i++)
        list.regions[list.count++] = {reinterpret_cast<u64>(addresses[i]), sizes[i], "port",
                                      i == extra - 1 ? Port_LowRegionSize() : 0};
    return list;
}

bool State_IsListed()
{
    // Called for its effect: sListed means nothing before the list is made.
    State_GetRegions();
    return sListed;
}
