// Files that are checked against an edition's tables.
#pragma once

#include "setup/install/editions.h"

#include <cstdio>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

using File = std::unique_ptr<std::FILE, int (*)(std::FILE *)>;

// Called after each block with the bytes done so far. The installer's steps look there whether the player has
// cancelled.
using FileProgress = std::function<void(u64 bytes)>;

// The CRC-32 of a file that has exactly this size. Nothing when it hasn't, or can't be read to its end.
std::optional<u32> file_crc(const std::string &path, u64 size, const FileProgress &progress = nullptr);

// Returns false when something is there. It is the shortest way, since the sample's discs have more than a hundred
// thousand empty files.
bool Files_CreateEmpty(const std::string &path);

// Gives a file a second name. Returns false where the file system can't.
bool share_file(const std::string &existing, const std::string &link);

// Unlike File_Replace it doesn't wait for the disk, which takes long for many files.
bool Files_Write(const std::string &path, std::string_view content);

// Makes a file of an edition unless it is there and right. `make` writes it, whole and checked, under the name that it
// gets, and returns what to say if it can't have its own then. Raises Stop.
void Files_Complete(const std::string &path, const VerifyEntry &expected, const FileProgress &progress,
                    const std::function<std::string(const std::string &part)> &make);

// Writes a copy behind what is already in the target.
enum class CopyResult { kDone, kNotOpened, kIncomplete };
CopyResult Files_Append(const std::string &source, const std::string &target, const FileProgress &progress);

// A file that isn't complete. It is gone in the end unless it has got its final name by then.
class PartFile {
public:
    explicit PartFile(std::string path) : path_(std::move(path)) { std::remove(path_.c_str()); }
    ~PartFile() { std::remove(path_.c_str()); }
    PartFile(const PartFile &) = delete;

    const std::string &path() const { return path_; }

private:
    const std::string path_;
};
