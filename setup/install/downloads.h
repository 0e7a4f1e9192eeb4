// The packs of the release come from its makers' service. A download that was checked is kept until it is installed.
#pragma once

#include "setup/install/packs.h"

#include <string>

// These return the path of the checked file. Everything raises Stop.
std::string download_language(const std::string &root, bool isEnglish);
std::string download_optional(const std::string &root, bool isPortuguese); // else the textures

// Where a pack's download lies.
std::string Download_Path(const std::string &root, const PackFile &pack);

// What a part of the work is of a pack's installation, in percent.
struct PackShare {
    u64 start, length;
};
inline constexpr PackShare kPackCheck = {55, 10};

// Whether the file is the pack, to the last bit. Tells how far the check is.
bool Download_IsPublished(const std::string &path, const PackFile &pack, PackShare check = kPackCheck);
