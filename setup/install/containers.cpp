/*
 * Works out where each numbered file of a container lies in the disc image. Container_ReadIndex is
 * called first, and its bytes are handed to Container_Files for each container wanted. That finds
 * the container on the disc, takes the sector counts from the index and adds them up to offsets.
 * The entries returned have no names and only point into the image. Missing files and sizes that
 * don't agree raise Stop.
 */
#include "setup/install/containers.h"

#include "setup/install/progress.h"

#include <cstring>

namespace {

constexpr u64 kSector = 2048;

struct ContainerRecord {
    u32 zero;
    u32 length; // of the record, with the sectors of each file behind it
    u32 count;
    u32 sameCount;
    char name[266];
};
// The sector counts follow right behind the name. The struct's own size is no use for finding
// them, as it is rounded up to 284.
constexpr std::size_t kRecordSize = 282;
static_assert(offsetof(ContainerRecord, name) + sizeof(ContainerRecord::name) == kRecordSize);

// How many sectors each file has.
std::vector<u16> readSectors(const std::string &index, i32 container)
{
    constexpr std::size_t kNameOffset = offsetof(ContainerRecord, name);
    const std::string name = "zuq4us" + std::to_string(container) + ".afs";
    // The search includes the zero behind the name, so a longer name that merely begins alike
    // isn't taken.
    const std::size_t place = index.find(name.c_str(), 0, name.size() + 1);
    // The name stands 16 bytes into its record, so a match nearer to the start has no room for the
    // fields before it.
    if (place == index.npos || place < kNameOffset)
        throw Stop{"Indice KLX incompleto."};

    const std::string_view bytes = std::string_view(index).substr(place - kNameOffset);
    ContainerRecord record;
    std::memcpy(&record, bytes.data(), kNameOffset);
    // Three files make a length of 282 + 6 = 288. That the length lies within the index is checked
    // here because the copy below relies on it.
    if (record.zero || record.count != record.sameCount || record.length != kRecordSize + u64{2} * record.count ||
        record.length > bytes.size())
        throw Stop{"Tabla de sectores KLX incompatible."};
    std::vector<u16> sectors(record.count);
    std::memcpy(sectors.data(), bytes.data() + kRecordSize, record.count * sizeof(u16));
    return sectors;
}

} // namespace

const IsoEntry &Container_DiscFile(const Iso &iso, const std::string &path)
{
    const IsoEntry *file = iso.find(path);
    if (!file)
        throw Stop{"Falta " + path};
    return *file;
}

std::string Container_ReadIndex(Iso &iso)
{
    constexpr u64 kLargest = 16 << 20;
    const IsoEntry *index = iso.find("BIN/QXR4.BIN");
    if (!index || index->size > kLargest)
        throw Stop{"Falta el indice QXR4.BIN de KLX."};
    return iso.read(*index);
}

std::vector<IsoEntry> Container_Files(const Iso &iso, const std::string &index, i32 container)
{
    const IsoEntry &whole = Container_DiscFile(iso, "DATA/ZUQ4US" + std::to_string(container) + ".AFS");
    const std::vector<u16> sectors = readSectors(index, container);
    std::vector<IsoEntry> files;
    u64 start = 0;
    for (const u16 count : sectors) {
        u64 size = count * kSector;
        // The last file may end before its last sector does.
        const bool isLast = files.size() + 1 == sectors.size();
        // With 5000 bytes and counts of 2 and 1, the last file starts at 4096 and would end at
        // 6144. That is less than a sector too far, so its size becomes 904. Any larger excess
        // raises Stop below.
        if (isLast && start < whole.size && start + size > whole.size && start + size < whole.size + kSector)
            size = whole.size - start;
        if (start + size > whole.size)
            throw Stop{"Contenedor KLX truncado."};
        files.push_back({"", whole.offset + start, size});
        start += size;
    }
    return files;
}
