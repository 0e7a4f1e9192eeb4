/*
 * Loads the menu archives from disk for one job, unpacks their members on demand and owns all the
 * memory this takes. An archive has to be loaded into its place before ml_screen can find a member
 * there; ml_screen then unpacks the member once and remembers it. Failures go through ml_fail,
 * which leaves the job's message for the caller.
 */
#include "text/archives/menu_work.h"

#include "platform/file.h"
#include "sys/files/bpe.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <new>
#include <zlib.h>

// Measured when the program is built, by port/tools/measure_menu_archives.
const MlFile kMlFiles[kMlFileCount] = {
#include "menu_archives.inc"
};

namespace {

constexpr i64 kLongestFile = 64 << 20;
constexpr u32 kLongestMember = 64 << 20;
constexpr u32 kOffsetFlags = 3; // in an offset's low bits

constexpr std::size_t kMembers = 32;
// Members of the archive with this number are handed out as they stand, without unpacking.
constexpr i32 kUnpackedArchive = 5;

i32 refuse(MlWork *work, const std::string &path)
{
    ml_fail(work, "%s is not the file of the USA release (SLUS-58203): its menu textures are numbered differently",
            path.c_str());
    return 1;
}

// Loads an open archive into its place in the job. Returns 0, 1 for a file that isn't the expected
// one, -1 when reading fails. The place is set only at the very end, so a refused file is never
// used.
i32 readArchive(MlWork *work, std::FILE *file, const std::string &path, i32 place, i32 unchecked)
{
    const MlFile &expected = kMlFiles[place];
    const i64 size = File_Length(file);
    // The longest size holds for unchecked files too: it bounds the allocation and lets the size
    // fit the checksum's 32 bits.
    if (size < 0 || size > kLongestFile || (!unchecked && size != expected.size))
        return refuse(work, path);
    std::rewind(file);
    u8 *content = ml_alloc(work, size);
    if (!content || std::fread(content, 1, size, file) != static_cast<u64>(size)) {
        ml_fail(work, "%s cannot be read", path.c_str());
        return -1;
    }
    if (!unchecked && expected.crc && crc32(0, content, static_cast<u32>(size)) != expected.crc)
        return refuse(work, path);
    work->archives[place] = {content, static_cast<u64>(size)};
    return 0;
}

i32 load(MlWork *work, const std::string &folder, i32 file, i32 unchecked)
{
    // Just enough for the ten digits an i32 can have: 1 + 10 + 4 characters and the end. Number 5
    // gives "/00005.bin".
    char name[16];
    std::snprintf(name, sizeof name, "/%05d.bin", kMlFiles[file].number);
    const std::string path = folder + name;
    std::FILE *source = File_Open(path.c_str(), "rb");
    if (!source) {
        ml_fail(work, "%s is missing (the game data of the USA release, SLUS-58203, is needed)", path.c_str());
        return 1;
    }
    const i32 result = readArchive(work, source, path, file, unchecked);
    std::fclose(source);
    return result;
}

// A member ends where its own head says: the rest of the archive follows.
i32 unpack(MlWork *work, MlView packed, MlView *out)
{
    u32 size, packedSize;
    if (!ml_get32(packed, 0, &size) || !ml_get32(packed, 4, &packedSize) || size > kLongestMember ||
        packedSize > packed.size - sizeof(BpeHeader))
        return ml_fail(work, "a menu archive's compressed part has a wrong header");
    u8 *content = ml_alloc(work, size);
    if (!content)
        return 0;
    const i32 written =
        Bpe_Unpack(packed.data + sizeof(BpeHeader), static_cast<i32>(packedSize), content, static_cast<i32>(size));
    // Anything but the promised length is damage. The caller's view is then left as it was.
    if (written != static_cast<i32>(size))
        return ml_fail(work, "a menu archive's compressed part is damaged");
    *out = {content, size};
    return 1;
}

} // namespace

u8 *ml_alloc(MlWork *work, u64 size)
{
    // At least one byte, so that an empty member still gets a pointer of its own. The parentheses
    // clear the block.
    std::unique_ptr<u8[]> block(new (std::nothrow) u8[std::max<u64>(size, 1)]());
    if (!block) {
        ml_fail(work, "out of memory");
        return nullptr;
    }
    // The list may grow and move its owners, but the blocks stay where they are, so views of them
    // remain valid.
    return work->blocks.emplace_back(std::move(block)).get();
}

i32 ml_fail(MlWork *work, const char *format, ...)
{
    if (!work->message.empty())
        return 0;
    // Longer messages are cut to 240 characters.
    char text[241];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    work->message = text;
    return 0;
}

i32 ml_read_one(MlWork *work, const char *dataFolder, i32 file, i32 unchecked)
{
    return load(work, std::string(dataFolder) + "/zuq3us1", file, unchecked);
}

// Fills the same place in the job as ml_read_one does, so of two loads of one archive the later
// counts.
i32 MenuWork_ReadOwn(MlWork *work, const char *dataFolder, i32 file)
{
    return load(work, std::string(dataFolder) + "/zuq4us1", file, 1);
}

i32 MenuWork_Rest(MlWork *work, MlView archive, i32 member, MlView *out)
{
    u32 offset;
    if (!ml_get32(archive, 4ull * static_cast<u32>(member), &offset))
        return ml_fail(work, "a menu archive is shorter than its table");
    // An offset beyond the archive gives an empty view instead of one that starts outside.
    const u64 start = std::min<u64>(offset & ~kOffsetFlags, archive.size);
    *out = {archive.data + start, archive.size - start};
    return 1;
}

i32 ml_screen(MlWork *work, i32 number, i32 member, MlView *out)
{
    const MlFile *file = std::ranges::find(kMlFiles, number, &MlFile::number);
    // Searched before the room is checked: what was unpacked earlier can still be had when the
    // list is full.
    const auto known = std::ranges::find_if(
        work->members, [=](const MlWork::Member &m) { return m.file == number && m.member == member; });
    if (known != work->members.end()) {
        *out = known->content;
        return 1;
    }
    if (file == std::end(kMlFiles) || work->members.size() == kMembers)
        return ml_fail(work, "the catalogue names more archives than there is room for");

    // An archive that was not loaded is an empty view, so MenuWork_Rest fails on its table. A
    // failure isn't remembered, and the next call tries again.
    MlView content;
    if (!MenuWork_Rest(work, work->archives[file - kMlFiles], member, &content) ||
        (number != kUnpackedArchive && !unpack(work, content, &content)))
        return 0;
    work->members.push_back({number, member, content});
    *out = content;
    return 1;
}
