// Opening and reading host files. A folder opens like a file here but isn't one, so everybody opens files through this.
#pragma once

#include "platform/types.h"

#include <cstdio>
#include <optional>
#include <string>
#include <string_view>

// Null when there is no regular file at path, unless the mode creates one.
std::FILE *File_Open(const char *path, const char *mode);

bool File_Exists(const char *path);
bool File_IsTaken(const char *path); // by a file that can't be opened or by anything else
i64 File_Length(std::FILE *file);

// Nothing when the file can't be read or is longer than the limit.
std::optional<std::string> File_ReadWhole(const char *path, i64 limit = INT64_MAX);

// Closes a file that was written. Returns false unless all of it is on the disk.
bool File_Finish(std::FILE *file);

// A file that is to be replaced is written beside it first, under this name, so that neither a full disk nor a kill
// harms what is there. Each process has a name of its own, so several copies of the program may replace the same file.
std::string File_Draft(const char *path);

// Closes the draft and puts it in place of path. Returns false, with the old file untouched, when that can't be done.
bool File_Publish(std::FILE *draft, const char *path);

bool File_Replace(const char *path, std::string_view content);

// Waits until everything that was written so far to the disk that holds this folder outlasts a power cut.
bool File_SyncDisk(const char *folder);

// For secrets: nobody but the player can read the file at any moment, and once this returns it outlasts a power cut.
bool File_ReplacePrivate(const char *path, std::string_view content);

// Makes the folder for them, and those that it lies in. Returns false when there is none then.
bool File_MakePrivateFolder(const char *path);
