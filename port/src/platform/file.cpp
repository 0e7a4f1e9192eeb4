/*
 * Opens, reads and safely replaces files. A replacement is written to a draft beside the target,
 * which File_Publish flushes to the disk and then renames over it, or removes on failure. The
 * private variant also fixes the draft's mode at its creation and syncs the folder.
 */
#include "platform/file.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace {

bool isRegular(const char *path)
{
    // With an error code the check answers false on failure instead of throwing.
    std::error_code error;
    return std::filesystem::is_regular_file(path, error);
}

// With fsync the folder alone, with syncfs its whole disk.
bool syncFolder(const std::filesystem::path &path, int (*sync)(int) = fsync)
{
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool isSynced = folder >= 0 && !sync(folder);
    if (folder >= 0)
        close(folder);
    return isSynced;
}

} // namespace

std::FILE *File_Open(const char *path, const char *mode)
{
    // Modes that begin with r, "r+" included, need an existing file.
    const bool creates = mode[0] != 'r';
    return creates || isRegular(path) ? std::fopen(path, mode) : nullptr;
}

bool File_Exists(const char *path)
{
    std::FILE *file = File_Open(path, "rb");
    if (file)
        std::fclose(file);
    return file;
}

bool File_IsTaken(const char *path)
{
    std::error_code error;
    // When the check itself fails the name counts as taken, so nobody mistakes it for a free one.
    return std::filesystem::exists(path, error) || error;
}

i64 File_Length(std::FILE *file)
{
    // Leaves the position at the end: who wants to read must seek back first.
    return std::fseek(file, 0, SEEK_END) ? -1 : std::ftell(file);
}

std::optional<std::string> File_ReadWhole(const char *path, i64 limit)
{
    std::FILE *file = File_Open(path, "rb");
    if (!file)
        return std::nullopt;
    std::string content;
    char block[65536];
    while (const std::size_t count = std::fread(block, 1, sizeof(block), file)) {
        content.append(block, count);
        // Checked after each block, so an endless file can't fill the memory. With a limit of 10,
        // a file of 10 bytes passes and one of 11 yields nothing.
        if (static_cast<i64>(content.size()) > limit)
            break;
    }
    const bool complete = !std::ferror(file) && static_cast<i64>(content.size()) <= limit;
    std::fclose(file);
    return complete ? std::optional(std::move(content)) : std::nullopt;
}

bool File_Finish(std::FILE *file)
{
    // First the program's buffer goes to the system, then the system's to the disk. ferror also
    // remembers earlier failed writes, which is why callers don't check fwrite.
    const bool isWritten = !std::fflush(file) && !std::ferror(file) && !fsync(fileno(file));
    // Closes first, so that the file is closed even when writing failed.
    return !std::fclose(file) && isWritten;
}

std::string File_Draft(const char *path)
{
    const std::filesystem::path file = path;
    // For "saves/a.dat" in process 42 this is "saves/.a.dat.42.draft". In the same folder a rename
    // stays within one file system and replaces the target in one step.
    return file.parent_path() / ("." + file.filename().string() + "." + std::to_string(getpid()) + ".draft");
}

bool File_Publish(std::FILE *draft, const char *path)
{
    const std::string draftPath = File_Draft(path);
    // The rename must wait for the sync, or a power cut could leave the new name with incomplete
    // content.
    if (File_Finish(draft) && !std::rename(draftPath.c_str(), path))
        return true;
    std::remove(draftPath.c_str());
    return false;
}

bool File_Replace(const char *path, std::string_view content)
{
    std::FILE *draft = std::fopen(File_Draft(path).c_str(), "wb");
    if (!draft)
        return false;
    std::fwrite(content.data(), 1, content.size(), draft);
    return File_Publish(draft, path);
}

bool File_SyncDisk(const char *folder)
{
    return syncFolder(folder, syncfs);
}

bool File_ReplacePrivate(const char *path, std::string_view content)
{
    const std::string draftPath = File_Draft(path);
    std::remove(draftPath.c_str()); // one that was left behind would keep its mode
    // The mode applies from the creation on, and O_EXCL refuses a file that already exists, whose
    // mode would stay.
    const int file = open(draftPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    std::FILE *draft = file < 0 ? nullptr : fdopen(file, "wb");
    if (!draft)
        return false;
    std::fwrite(content.data(), 1, content.size(), draft);
    // The rename is an entry in the folder, which needs a sync of its own to last.
    return File_Publish(draft, path) && syncFolder(std::filesystem::path(path).parent_path());
}

bool File_MakePrivateFolder(const char *path)
{
    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
    // Fails when the folder is already there, so the check below decides instead.
    mkdir(path, S_IRWXU);
    return std::filesystem::is_directory(path, error);
}
