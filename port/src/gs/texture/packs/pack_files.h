// The files of the texture packs: where they are, and which texture each of them replaces.
#pragma once

#include "platform/types.h"

#include <string>
#include <vector>

// What a file's name says about the texture that it replaces.
struct TexPackName {
    u64 texHash;
    u64 palHash; // 0 without a palette
    u32 key;     // pixel format, size and whether alpha counts
    bool hasPalette;

    bool operator==(const TexPackName &) const = default;
};

struct TexPackFile {
    TexPackName name;
    std::string path; // of a ZIP member: archive!/member
    i32 zip;          // of the open archives, -1 for a file of its own
    u64 member;
};

bool PackFiles_ParseName(std::string_view file, TexPackName *name);

// Finds all files in the order in which they count: of two for the same texture the first one wins.
std::vector<TexPackFile> PackFiles_Find(std::string *root);

// The file's bytes, the caller's to free; null when it can't be read.
u8 *PackFiles_Read(const TexPackFile &file, u64 *bytes);
