/*
 * Packs the sample's numbered files into containers and writes the index of their sizes in
 * sectors. Both writers go through the numbers in the same order and ask sizeOf, which gives 0 for
 * a missing file, so index and container agree on what is there.
 */
#include "tests/disc/containers.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace {

u32 sizeOf(const std::filesystem::path &sample, i32 container, u32 number)
{
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(sample / containerPath(container, number), missing);
    return missing ? 0 : static_cast<u32>(size);
}

} // namespace

std::string containerPath(i32 container, u32 number)
{
    char path[32];
    std::snprintf(path, sizeof(path), "zuq4us%d/%05u.bin", container, number);
    return path;
}

std::string containerPath(i32 id)
{
    struct Range {
        i32 first, container;
    };
    // From the highest start down, so the first that is not above the id is the right one: 70000
    // gives container 0, number 1200. Ids begin at 1; a lower one would run past the end.
    constexpr Range ranges[] = {{131072, 3}, {68800, 0}, {3400, 2}, {1, 1}};
    const Range *range = ranges;
    while (id < range->first)
        range++;
    return containerPath(range->container, static_cast<u32>(id - range->first));
}

Bytes writeContainerIndex(const std::filesystem::path &sample, const ContainerCounts &counts)
{
    constexpr u32 kHeadSize = 282;
    Bytes index;
    for (i32 container = 0; container < static_cast<i32>(counts.size()); container++) {
        const u32 count = counts[container];
        Bytes record;
        record.u32s({0, kHeadSize + 2 * count, count, count});
        // The name is added before the size is taken, so the padding ends exactly at kHeadSize.
        record.text("zuq4us" + std::to_string(container) + ".afs").zeros(kHeadSize - record.size());
        // Files must be whole sectors long, as the division drops any rest.
        for (u32 number = 0; number < count; number++)
            record.put(static_cast<u16>(sizeOf(sample, container, number) / kSector));
        index.add(record);
    }
    return index;
}

Bytes writeContainer(const std::filesystem::path &sample, i32 container, u32 count)
{
    Bytes bytes;
    for (u32 number = 0; number < count; number++) {
        const u32 size = sizeOf(sample, container, number), start = bytes.size();
        if (!size)
            continue;
        bytes.zeros(size);
        std::ifstream file(sample / containerPath(container, number), std::ios::binary);
        // This throws at once if the file did not open.
        file.exceptions(std::ios::failbit | std::ios::badbit);
        file.read(reinterpret_cast<char *>(bytes.data()) + start, size);
    }
    return bytes;
}
