// Files that are checked against an edition's tables.
#pragma once

#include "platform/types.h"

#include <functional>
#include <optional>
#include <string>

// Called after each block with the bytes done so far. The installer's steps look there whether the player has
// cancelled.
using FileProgress = std::function<void(u64 bytes)>;

// The CRC-32 of a file that has exactly this size. Nothing when it hasn't, or can't be read to its end.
std::optional<u32> file_crc(const std::string &path, u64 size, const FileProgress &progress = nullptr);

// Gives a file a second name. Returns false where the file system can't.
bool share_file(const std::string &existing, const std::string &link);
