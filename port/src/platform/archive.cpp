#include "platform/archive.h"

#include <zip.h>

namespace {

// The kind of file and who may use it, as Unix has them in one number.
u32 modeOf(zip_t *archive, u32 number)
{
    constexpr u32 kModeShift = 16;
    zip_uint8_t system;
    zip_uint32_t attributes;
    if (zip_file_get_external_attributes(archive, number, 0, &system, &attributes) || system != ZIP_OPSYS_UNIX)
        return 0;
    return attributes >> kModeShift;
}

bool canBeUnpacked(const zip_stat_t &facts)
{
    constexpr u64 kNeeded = ZIP_STAT_SIZE | ZIP_STAT_COMP_SIZE | ZIP_STAT_COMP_METHOD | ZIP_STAT_ENCRYPTION_METHOD;
    constexpr u64 kMostPerByte = 1'032; // that this method can pack: a larger size is a lie, and may not fit the memory
    return (facts.valid & kNeeded) == kNeeded && facts.encryption_method == ZIP_EM_NONE &&
           (facts.comp_method == ZIP_CM_STORE || facts.comp_method == ZIP_CM_DEFLATE) &&
           facts.size / kMostPerByte <= facts.comp_size;
}

} // namespace

Archive Archive::inFile(const std::string &path, u64 start)
{
    constexpr i64 kToItsEnd = -1;
    return Archive(zip_source_file_create(path.c_str(), start, kToItsEnd, nullptr));
}

Archive Archive::inMemory(std::string_view bytes)
{
    return Archive(zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr));
}

Archive::Archive(zip_source *source) : archive_(source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr)
{
    if (source && !archive_)
        zip_source_free(source);
}

Archive::~Archive()
{
    if (archive_)
        zip_discard(archive_);
}

u32 Archive::count() const
{
    return static_cast<u32>(zip_get_num_entries(archive_, 0));
}

std::optional<ArchiveEntry> Archive::entry(u32 number) const
{
    const char *const name = zip_get_name(archive_, number, ZIP_FL_ENC_RAW);
    zip_stat_t facts;
    if (!name || zip_stat_index(archive_, number, 0, &facts) || !canBeUnpacked(facts))
        return std::nullopt;
    constexpr u32 kTypes = 0170000, kLink = 0120000, kPermissions = 0777;
    const u32 mode = modeOf(archive_, number);
    return ArchiveEntry{name, std::string_view(name).ends_with('/'), (mode & kTypes) == kLink, mode & kPermissions,
                        facts.size};
}

std::optional<std::string> Archive::unpack(u32 number) const
{
    zip_stat_t facts;
    const bool isKnown = !zip_stat_index(archive_, number, 0, &facts) && canBeUnpacked(facts);
    zip_file_t *const file = isKnown ? zip_fopen_index(archive_, number, 0) : nullptr;
    if (!file)
        return std::nullopt;
    std::string content; // grows with what is there: the size may be a lie
    char block[16'384];
    i64 count; // only at the end does the library compare the checksum
    while ((count = zip_fread(file, block, sizeof(block))) > 0 && content.size() <= facts.size)
        content.append(block, static_cast<std::size_t>(count));
    const bool isWhole = count == 0 && content.size() == facts.size;
    zip_fclose(file);
    return isWhole ? std::optional(std::move(content)) : std::nullopt;
}
