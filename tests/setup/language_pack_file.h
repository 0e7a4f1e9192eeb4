// Writes language packs.
#pragma once

#include "platform/types.h"

#include <string>
#include <string_view>
#include <vector>

struct PackedFile {
    u32 number; // in the edition
    std::string content;
};

// The magic is the edition's; it has so many files in all.
std::string makeLanguagePack(std::string_view magic, u64 editionFiles, const std::vector<PackedFile> &files);
