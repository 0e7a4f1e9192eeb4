/*
 * Creates folders, finds free backup names and checks or normalizes paths, on strings in which "\"
 * is turned into "/" first where it may occur. Creation problems are raised as Stop; a bad archive
 * name is answered with false.
 */
#include "setup/install/paths.h"

#include "platform/file.h"
#include "setup/install/progress.h"

#include <algorithm>
#include <cctype>
#include <filesystem>

namespace {

void useSlashes(std::string *path)
{
    std::replace(path->begin(), path->end(), '\\', '/');
}

void createFolder(const std::string &folder)
{
    std::error_code error;
    if (std::filesystem::is_directory(folder, error))
        return;
    if (File_IsTaken(folder.c_str()))
        throw Stop{"A file blocks the required directory " + folder + "."};
    // Another program may have created it in between.
    std::filesystem::create_directory(folder, error);
    // The folder's presence decides, not the error of the creation, which may have lost a race
    // against another program.
    if (!std::filesystem::is_directory(folder, error))
        throw Stop{"Could not create directory " + folder + ". Is the disk full or the folder read-only?"};
}

} // namespace

void ensure_directories(std::string path)
{
    useSlashes(&path);
    const bool hasDrive =
        path.size() >= 3 && std::isalpha(static_cast<u8>(path[0])) && path[1] == ':' && path[2] == '/';
    // Each round creates the path up to the next "/". "C:/a/b" starts at 2, behind the drive, and
    // gives "C:/a", then "C:/a/b"; "/a/b" starts at 0 and gives "/a" first. An empty path does
    // nothing.
    for (std::size_t end = hasDrive ? 2 : 0; end < path.size();) {
        end = std::min(path.find('/', end + 1), path.size());
        createFolder(path.substr(0, end));
    }
}

std::string unique_backup_path(const std::string &root, const std::string &name, const std::string &kind)
{
    constexpr i32 kMostBackups = 999;
    const std::string base = root + "qvo/setup/" + kind + "/" + name;
    ensure_directories(base.substr(0, base.rfind('/')));
    std::string path = base;
    // The plain name is tried first, then ".backup-1" to ".backup-999". The name is only found
    // free, not reserved.
    for (i32 i = 1; File_IsTaken(path.c_str()); i++) {
        if (i > kMostBackups)
            throw Stop{"Could not choose a safe backup path for " + name + "."};
        path = base + ".backup-" + std::to_string(i);
    }
    return path;
}

bool valid_zip_relative_path(std::string *name, bool isDirectory)
{
    constexpr std::size_t kLongest = 500;
    if (name->empty() || name->size() > kLongest)
        return false;
    useSlashes(name);
    // The colon would allow drives such as "C:x". The cast keeps bytes from 128 up, as in UTF-8
    // names, from counting as negative and thus as control characters.
    if (std::any_of(name->begin(), name->end(),
                    [](char letter) { return static_cast<u8>(letter) < 32 || letter == ':'; }))
        return false;
    if (name->front() == '/')
        return false;
    // This can't empty the name, since its first character isn't "/".
    while (isDirectory && name->ends_with('/'))
        name->pop_back();
    for (std::size_t start = 0, end = 0; end < name->size(); start = end + 1) {
        end = std::min(name->find('/', start), name->size());
        const std::string part = name->substr(start, end - start);
        // "a/../b" fails at its second part and "a//b" at its empty one.
        if (part.empty() || part == "." || part == "..")
            return false;
    }
    return !name->ends_with('/');
}

std::string normalized_path(std::string path)
{
    useSlashes(&path);
    for (char &letter : path)
        letter = static_cast<char>(std::tolower(static_cast<u8>(letter)));
    // A lone "/" stays, as it is the root.
    while (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    return path;
}
