// Writes archives (ZIP).
#pragma once

#include "platform/types.h"

#include <string>
#include <vector>

struct ZipMember {
    std::string name; // a folder's ends with a slash
    std::string content = {};
    bool isLink = false;
};

void writeZip(const std::string &path, const std::vector<ZipMember> &members);

// Changes an archive that is there, which is much quicker than to write a large one. A member without a new name is
// removed.
struct ZipChange {
    std::string member, newName = {};
};
void changeZip(const std::string &path, const std::vector<ZipChange> &changes, const std::vector<ZipMember> &added);
