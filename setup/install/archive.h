// The archives (ZIP) that packs come in.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

struct zip;
struct zip_source;

struct ArchiveEntry {
    std::string name; // where it belongs, without a slash at its end. It stays in the folder that it is unpacked into.
    bool isFolder;
    bool isLink;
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

    // Nothing when it can't be unpacked, or not safely.
    std::optional<ArchiveEntry> entry(u32 number) const;

    std::optional<std::string> unpack(u32 number) const;

private:
    explicit Archive(zip_source *source);

    zip *archive_;
};
