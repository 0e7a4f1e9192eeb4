// A small disc image of a test's own. Whoever wants a damaged one changes its bytes.
#pragma once

#include "platform/types.h"

#include <map>
#include <string>

class TestDisc {
public:
    static constexpr u32 kSector = 2048;
    static constexpr u32 kRoot = 18 * kSector; // where the root directory lies; each other one takes the next sector

    // "BIN/QXRP.BIN". Files lie in the image in the order in which they were added.
    TestDisc &add(const std::string &path, const std::string &content);

    std::string write() const;

private:
    std::map<std::string, std::string> directories_; // their records, by path
    std::string content_;
};

// A directory's record. The block is the number of a sector.
std::string discRecord(const std::string &name, u32 block, u32 size, bool isDirectory = false);
