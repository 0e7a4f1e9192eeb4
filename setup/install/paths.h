// Paths of what downloads and packs install. Both "/" and "\" separate folders in what comes in.
#pragma once

#include <string>

// Creates every folder on the way that is missing. Raises Stop.
void ensure_directories(std::string path);

// Where the file of this name can be moved below root + "qvo/setup/" + kind without replacing an earlier backup.
// Creates the folders on the way. Raises Stop.
std::string unique_backup_path(const std::string &root, const std::string &name, const std::string &kind);

// Whether an archive's entry stays in the folder that it is unpacked into. Callers go on with the name as it is then:
// with "/" only, and a folder's without one at its end.
bool valid_zip_relative_path(std::string *name, bool isDirectory);

// For comparing: "/" only, small letters, none of the former at the end.
std::string normalized_path(std::string path);
