// What the songs and the stages folder have in common: finding the folder, its files and the list with their names.
#pragma once

#include "platform/types.h"

#include <cstdio>
#include <span>
#include <string>
#include <vector>

inline constexpr i32 kMaxFileName = 128;

// Finds the folder that the variable names, or else the one of this name. Returns 0 when there is none.
i32 PortExtras_Dir(const char *name, const char *variable, char *path, i32 size);

// Lists the folder's files that end with the suffix, which is in lower case. Returns their number.
i32 PortExtras_Scan(const char *folder, const char *suffix, char (*names)[kMaxFileName], i32 capacity);

// Makes a name to show from a file name. Returns its length.
i32 PortExtras_NameFromFile(const char *file, char *name, i32 size);

// How names are ordered: by letter whatever the case, and names that differ in case only by their bytes.
bool Extras_NameLess(const std::string &a, const std::string &b);

struct ListedFile {
    std::string file;
    std::string name;
};

// The lines "file | name" of a list. Others are comments.
std::vector<ListedFile> Extras_ReadList(const std::string &path);

// A disc file's key and the added file that it stands for.
struct Alias {
    char key[48];
    char target[192];
};

// Returns 0 when the key stands for none.
i32 Extras_FindAlias(std::span<const Alias> aliases, const char *key, char *path, i32 size);

template <std::size_t size>
void Extras_CopyName(char (&to)[size], const char *from)
{
    std::snprintf(to, size, "%s", from);
}
