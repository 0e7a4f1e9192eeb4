// Reads the image of a disc (ISO 9660).
#pragma once

#include "setup/install/files.h"

#include <set>
#include <string>
#include <vector>

struct IsoEntry {
    std::string path; // "BIN/QXRP.BIN"
    u64 offset;
    u64 size;
};

// Everything raises Stop when the image can't be read.
class Iso {
public:
    explicit Iso(const std::string &path);

    // Letters may be small or capital. Null when there is no such file.
    const IsoEntry *find(const std::string &path) const;

    std::string read(u64 offset, u64 size);
    std::string read(const IsoEntry &entry) { return read(entry.offset, entry.size); }

    const std::vector<IsoEntry> &entries() const { return entries_; }

private:
    void walk(u32 block, u32 size, const std::string &prefix, i32 depth);
    void add(const std::string &path, u32 block, u32 size);

    File file_;
    u64 length_ = 0;
    std::vector<IsoEntry> entries_;
    std::set<u32> directories_; // where those lie that were entered; one may list itself
    u64 directorySizes_ = 0;
};
