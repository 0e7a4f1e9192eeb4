// Reads ZIP archives.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

struct zip;
struct zip_source;

struct ArchiveEntry {
    std::string name; // as it stands there: it may lead anywhere. A folder's ends with a slash.
    bool isFolder;
    bool isLink;
    u32 permissions; // 0 when the archive doesn't say
    u64 size;
};

class Archive {
public:
    // It may begin behind a head of the file's own. The bytes must outlive it.
    static Archive inFile(const std::string &path, u64 start = 0);
    static Archive inMemory(std::string_view bytes);
    ~Archive();
    Archive(const Archive &) = delete;

    bool isOpen() const { return archive_; }
    u32 count() const;

    // Nothing when it can't be unpacked.
    std::optional<ArchiveEntry> entry(u32 number) const;

    std::optional<std::string> unpack(u32 number) const;

private:
    explicit Archive(zip_source *source);

    zip *archive_;
};
