// The packs of the release come from its makers' service. A download that was checked is kept until it is installed.
#pragma once

#include "setup/install/packs.h"

#include <string>

// These return the path of the checked file. Everything raises Stop.
std::string download_language(const std::string &root, bool isEnglish);
std::string download_optional(const std::string &root, bool isPortuguese); // else the textures

// Where a pack's download lies.
std::string download_path(const std::string &root, const PackFile &pack);

// As small hexadecimal digits. Tells how far it is.
std::string sha256_file(const std::string &path);

// Whether the file is the pack, to the last bit.
bool is_published(const std::string &path, const PackFile &pack);
