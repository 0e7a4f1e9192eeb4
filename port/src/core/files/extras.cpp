/*
 * Finds the folders of added content and reads what is in them. PortExtras_Dir settles on a
 * folder, PortExtras_Scan lists its files in a fixed order, and Extras_ReadList reads a list that
 * gives files their names. Failures give an empty result or 0 instead of an error, so a missing
 * folder is the same as no content.
 */
#include "core/files/extras.h"

#include "core/files/host_files.h"
#include "platform/file.h"
#include "platform/text_mark.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <strings.h>

namespace {

bool isFolder(const char *path)
{
    std::error_code error;
    return std::filesystem::is_directory(path, error);
}

std::string trimmed(const std::string &text)
{
    const std::size_t start = text.find_first_not_of(" \t");
    const std::size_t end = text.find_last_not_of(" \t\r\n");
    // " My Song \r\n" gives "My Song". Text of blanks alone gives an empty string.
    return start == text.npos || end == text.npos || end < start ? "" : text.substr(start, end - start + 1);
}

// To whoever has written a list on Windows, names that differ only in the case of their letters are the same.
std::string realName(const std::filesystem::path &folder, const std::string &name)
{
    // An exact match saves the search through the folder. If nothing matches, the name comes back
    // as written.
    if (File_Exists((folder / name).c_str()))
        return name;
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator(folder, error)) {
        if (!strcasecmp(entry.path().filename().c_str(), name.c_str()))
            return entry.path().filename();
    }
    return name;
}

bool hasSuffix(const std::string &name, const char *suffix)
{
    const std::size_t length = std::strlen(suffix);
    // The name must be longer than the suffix, so a file called just ".adx" doesn't match ".adx".
    return name.size() > length && !strcasecmp(name.c_str() + name.size() - length, suffix);
}

} // namespace

i32 PortExtras_Dir(const char *name, const char *variable, char *path, i32 size)
{
    // A variable that is set decides alone: if its folder doesn't exist, the places below aren't
    // tried.
    if (const char *folder = std::getenv(variable); folder && *folder) {
        std::snprintf(path, size, "%s", folder);
        return isFolder(path);
    }
    if (const char *root = std::getenv("KLX_CONTENT_ROOT"); root && *root) {
        std::snprintf(path, size, "%s/%s", root, name);
        if (isFolder(path))
            return 1;
    }
    // Relative to the working directory first, then below the data root.
    std::snprintf(path, size, "%s", name);
    if (isFolder(path))
        return 1;
    std::snprintf(path, size, "%s/%s", Port_FileRoot(), name);
    return isFolder(path);
}

i32 PortExtras_Scan(const char *folder, const char *suffix, char (*names)[kMaxFileName], i32 capacity)
{
    std::vector<std::string> found;
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator(folder, error)) {
        const std::string name = entry.path().filename();
        // Longer names are left out, since a shortened one would no longer open the file. 127
        // characters and the closing zero just fit.
        if (name.size() < kMaxFileName && hasSuffix(name, suffix) && entry.is_regular_file(error))
            found.push_back(name);
    }
    // Sorted before the cut, so a full list keeps the first names in order and not whichever the
    // folder gave first.
    std::ranges::sort(found, Extras_NameLess);
    const i32 count = std::min(capacity, static_cast<i32>(found.size()));
    for (i32 i = 0; i < count; i++)
        Extras_CopyName(names[i], found[i].c_str());
    return count;
}

i32 PortExtras_NameFromFile(const char *file, char *name, i32 size)
{
    const char *end = std::strrchr(file, '.');
    // Only the last dot ends the name: "my_song.v2.adx" becomes "my song.v2". One byte stays free
    // for the closing zero.
    const i32 length = std::min<i32>(end ? end - file : std::strlen(file), size - 1);
    std::replace_copy(file, file + length, name, '_', ' ');
    name[length] = 0;
    return length;
}

bool Extras_NameLess(const std::string &a, const std::string &b)
{
    const int order = strcasecmp(a.c_str(), b.c_str());
    // Falling back to the bytes keeps the order the same on every run for names that differ only
    // in case.
    return order ? order < 0 : a < b;
}

std::vector<ListedFile> Extras_ReadList(const std::string &path)
{
    std::vector<ListedFile> files;
    std::FILE *list = File_Open(path.c_str(), "r");
    if (!list)
        return files;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    char line[256];
    while (std::fgets(line, sizeof(line), list)) {
        const char *start = Text_SkipMark(line).data();
        const char *bar = std::strchr(start, '|');
        // "a.adx | First" gives the file "a.adx" and the name "First". A line without a bar, or
        // one that starts with a tab or #, is skipped.
        if (!bar || std::strchr("\t\n\r#", *start))
            continue;
        files.push_back({realName(folder, trimmed({start, bar})), trimmed(bar + 1)});
    }
    std::fclose(list);
    return files;
}

i32 Extras_FindAlias(std::span<const Alias> aliases, const char *key, char *path, i32 size)
{
    // The first match wins, and path is untouched when there is none.
    for (const Alias &alias : aliases) {
        if (std::strcmp(alias.key, key))
            continue;
        std::snprintf(path, size, "%s", alias.target);
        return 1;
    }
    return 0;
}
