// Files that come with the program.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>

// From beside the program, else the working folder, and when that is the sources' top, theirs. Nothing when the file is
// in none of them; `path` is the last that was tried.
std::optional<std::string> ProgramFile_Read(const std::string &name, std::string *path);
