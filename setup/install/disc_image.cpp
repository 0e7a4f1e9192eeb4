/*
 * Lists the files of an ISO 9660 image and reads their bytes. The constructor opens the image,
 * checks its descriptor and walks the directory tree once from the root, which fills the list of
 * entries. After that a lookup needs only this list, and reading goes back to the open file. The
 * descriptor, the directories and the files' contents come through the same bounds check, so an
 * image that was cut short ends in Stop instead of giving fewer bytes.
 */
#include "setup/install/disc_image.h"

#include "platform/file.h"
#include "setup/install/progress.h"

#include <algorithm>
#include <cstring>
#include <strings.h>

namespace {

constexpr u32 kSector = 2048;
// ISO 9660 leaves the first 16 sectors to the system, so the first descriptor begins at byte
// 32768.
constexpr u64 kDescriptor = 16 * kSector;
constexpr i32 kDeepest = 8;

// Together. The game's disc has a few thousand bytes of them.
constexpr u64 kLargestDirectories = 4 << 20;

constexpr char kIncomplete[] = "The disc image could not be read to its end. It may be incomplete.";

struct DirectoryRecord {
    static constexpr u32 kHeadSize = 33; // up to the name
    static constexpr u8 kIsDirectory = 2;

    u8 length;
    u32 block;
    u32 size;
    u8 flags;
    std::string name;

    bool isSelfOrParent() const { return name.size() == 1 && (name[0] == 0 || name[0] == 1); }
};

// The format stores these numbers twice, little-endian first, so the first four bytes are right on
// a little-endian machine. They are copied because the offset needn't be aligned.
u32 number(const std::string &bytes, std::size_t offset)
{
    u32 value;
    std::memcpy(&value, bytes.data() + offset, sizeof(value));
    return value;
}

// The caller has seen that the head lies within the directory.
DirectoryRecord readRecord(const std::string &directory, std::size_t offset)
{
    DirectoryRecord record;
    record.length = static_cast<u8>(directory[offset]);
    record.block = number(directory, offset + 2);
    record.size = number(directory, offset + 10);
    record.flags = static_cast<u8>(directory[offset + 25]);
    // substr cuts off a name whose length would reach past the directory's end.
    record.name = directory.substr(offset + DirectoryRecord::kHeadSize, static_cast<u8>(directory[offset + 32]));
    return record;
}

std::string withoutVersion(const std::string &name)
{
    // "README.TXT;1" becomes "README.TXT", and "README.;1" becomes "README".
    std::string plain = name.substr(0, name.find(';'));
    if (plain.ends_with('.'))
        plain.pop_back();
    return plain;
}

} // namespace

Iso::Iso(const std::string &path) : file_(File_Open(path.c_str(), "rb"), std::fclose)
{
    if (!file_)
        throw Stop{"The disc image could not be opened: " + path};
    length_ = static_cast<u64>(std::max<i64>(File_Length(file_.get()), 0));

    constexpr char kPrimaryDescriptor[] = "\x01"
                                          "CD001";
    // A file too short for a descriptor gets an empty one, so the player hears that it is no disc
    // image and not that it is incomplete.
    const std::string descriptor = length_ < kDescriptor + kSector ? "" : read(kDescriptor, kSector);
    if (!descriptor.starts_with(kPrimaryDescriptor))
        throw Stop{"This file is not a disc image (.iso). Compressed images (.chd, .cso, .gz) have to be converted to "
                   ".iso first."};
    // The root directory's record lies at byte 156 of the descriptor, hence its block at 156 + 2
    // and its size at 156 + 10.
    walk(number(descriptor, 158), number(descriptor, 166), "", 0);
}

const IsoEntry *Iso::find(const std::string &path) const
{
    const auto entry = std::find_if(entries_.begin(), entries_.end(), [&path](const IsoEntry &candidate) {
        return !strcasecmp(candidate.path.c_str(), path.c_str());
    });
    return entry == entries_.end() ? nullptr : &*entry;
}

std::string Iso::read(u64 offset, u64 size)
{
    std::string bytes;
    // The offset is compared first so that the subtraction can't wrap, and both before the buffer
    // grows, so a wrong size can't ask for more memory than the image is long.
    if (offset <= length_ && size <= length_ - offset &&
        !std::fseek(file_.get(), static_cast<long>(offset), SEEK_SET)) {
        bytes.resize(size);
        if (std::fread(bytes.data(), 1, size, file_.get()) == size)
            return bytes;
    }
    throw Stop{kIncomplete};
}

void Iso::walk(u32 block, u32 size, const std::string &prefix, i32 depth)
{
    // Each block is entered once, so directories that list each other in a circle come to an end.
    if (!directories_.insert(block).second)
        return;
    directorySizes_ += size;
    if (directorySizes_ > kLargestDirectories)
        throw Stop{kIncomplete};
    const std::string directory = read(u64{block} * kSector, size);
    for (std::size_t offset = 0; offset + DirectoryRecord::kHeadSize < size;) {
        if (directory[offset] == 0) { // a record doesn't reach into another sector
            // From offset 2000 it goes on at 2048, from 2048 at 4096.
            offset = (offset / kSector + 1) * kSector;
            continue;
        }
        const DirectoryRecord record = readRecord(directory, offset);
        // The offset moves on before the record is judged, so that "continue" reaches the next
        // one. A record without a name or beyond the end finishes this directory, and what was
        // listed before stays.
        offset += record.length;
        if (record.length <= DirectoryRecord::kHeadSize || offset > size)
            return;
        if (record.isSelfOrParent())
            continue;
        const std::string path = prefix + withoutVersion(record.name);
        if (!(record.flags & DirectoryRecord::kIsDirectory))
            add(path, record.block, record.size);
        else if (depth < kDeepest)
            walk(record.block, record.size, path + "/", depth + 1);
    }
}

// Only the last entry is compared, so the records of one file have to follow each other. The
// offset stays that of the first.
void Iso::add(const std::string &path, u32 block, u32 size)
{
    // A large file has several records.
    if (!entries_.empty() && entries_.back().path == path)
        entries_.back().size += size;
    else
        entries_.push_back({path, u64{block} * kSector, size});
}
