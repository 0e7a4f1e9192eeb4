/*
 * Reads a release's zip from memory with libzip. The constructor opens it read-only, and the other
 * methods take an entry's index, counted from 0 and below count(). They need an archive that
 * isOpen() reports as open. Failure shows in the result, as nothing or 0.
 */
#include "online/update/archive.h"

#include <zip.h>

ReleaseArchive::ReleaseArchive(std::string_view bytes) : archive_(nullptr)
{
    zip_source_t *const source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, nullptr);
    // A successful open takes the source over, so it is freed here only when the open fails.
    if (source && !(archive_ = zip_open_from_source(source, ZIP_RDONLY, nullptr)))
        zip_source_free(source);
}

ReleaseArchive::~ReleaseArchive()
{
    if (archive_)
        zip_discard(archive_);
}

i64 ReleaseArchive::count() const
{
    return zip_get_num_entries(archive_, 0);
}

std::optional<std::string> ReleaseArchive::name(i64 index) const
{
    const char *const name = zip_get_name(archive_, index, 0);
    return name ? std::optional<std::string>(name) : std::nullopt;
}

u32 ReleaseArchive::permissions(i64 index) const
{
    constexpr u32 kModeShift = 16, kPermissions = 0777;
    zip_uint8_t system;
    zip_uint32_t attributes;
    if (zip_file_get_external_attributes(archive_, index, 0, &system, &attributes) || system != ZIP_OPSYS_UNIX)
        return 0;
    // The Unix mode lies in the upper 16 bits: 0x81ED0000 gives 0100755, and the mask leaves 0755.
    return attributes >> kModeShift & kPermissions;
}

std::optional<std::string> ReleaseArchive::unpack(i64 index) const
{
    zip_stat_t facts;
    zip_file_t *const file = zip_stat_index(archive_, index, 0, &facts) ? nullptr : zip_fopen_index(archive_, index, 0);
    if (!file)
        return std::nullopt;
    std::string content(facts.size, 0);
    char beyond; // only behind the end does the library compare the checksum
    const bool isWhole = zip_fread(file, content.data(), content.size()) == static_cast<i64>(content.size()) &&
                         zip_fread(file, &beyond, 1) == 0;
    zip_fclose(file);
    return isWhole ? std::optional(std::move(content)) : std::nullopt;
}
