/*
 * Puts the HD texture pack into the textures folder, from a download or from a file of the
 * player's. A file counts as the pack when it passes Download_IsPublished and its archive has the
 * published number of files and bytes. A source must pass this before install looks at the
 * destination, where the pack may already be. Otherwise a download is renamed into place, while a
 * player's file is first copied to a ".part" file. Success ends in finish, which reports full
 * progress and retires the older pack.
 */
#include "setup/install/texture_pack.h"

#include "platform/archive.h"
#include "platform/file.h"
#include "setup/install/downloads.h"
#include "setup/install/files.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"
#include "setup/install/worker.h"

#include <cstdio>
#include <filesystem>
#include <strings.h>

namespace {

namespace fs = std::filesystem;

constexpr char kBackups[] = "texture-pack-v1.0-light-originals";
constexpr char kIsInstalled[] = "@skip KLX HD v1.0 Light is already installed";
constexpr char kNotFinished[] = "Could not finish installing the texture pack. Check available disk space.";

bool isTexture(const ArchiveEntry &entry)
{
    constexpr u64 kLargest = 50'000'000;
    const std::size_t dot = entry.name.rfind('.');
    // A name without a dot fails, ".DDS" passes as well as ".dds", and the size that the archive
    // states may be 50,000,000 bytes at most.
    return dot != entry.name.npos && !strcasecmp(entry.name.c_str() + dot, ".dds") && entry.size <= kLargest;
}

bool hasItsTextures(const Archive &archive, const TexturePack &pack)
{
    constexpr u32 kMostFolders = 1024;
    const std::string folder = pack.folder;
    // Settled by the count before an entry is read. For a pack of 500 files, 500 to 1524 entries
    // pass, which leaves room for 1024 folder entries.
    if (!archive.isOpen() || archive.count() < pack.files || archive.count() > pack.files + kMostFolders)
        return false;
    u64 files = 0, bytes = 0;
    for (u32 i = 0; i < archive.count(); i++) {
        std::optional<ArchiveEntry> entry = archive.entry(i);
        // An entry is the pack's folder itself or lies below it. The added slash matters: with the
        // folder "HD", "HD/a.dds" passes and "HD2/a.dds" doesn't. Folder entries must be empty, so
        // that they add nothing to the byte sum.
        if (!entry || !valid_zip_relative_path(&entry->name, entry->isFolder) ||
            (entry->name != folder && !entry->name.starts_with(folder + "/")) ||
            !(entry->isFolder ? entry->size == 0 : isTexture(*entry)))
            return false;
        files += !entry->isFolder;
        bytes += entry->size;
    }
    return files == pack.files && bytes == pack.bytes;
}

// A file that can't be read isn't it, either.
bool isFile(const std::string &path, const PackFile &pack)
{
    try {
        return Download_IsPublished(path, pack);
    } catch (const Stop &) {
        // The Stop may have come from the player's cancelling. Then this raises it again; without
        // it, a cancelled check would pass for "not the pack" and the run would go on to replace
        // the file.
        check_cancel();
        return false;
    }
}

bool isPack(const std::string &path, const TexturePack &pack)
{
    // The archive is opened only once the file itself has passed.
    return isFile(path, pack.file) && hasItsTextures(Archive::inFile(path), pack);
}

void sayProgress(u64 bytes, u64 total)
{
    Progress_Say("@progress " + std::to_string(bytes) + " " + std::to_string(total) + " 1 1");
}

void retire_legacy_texture_pack(const std::string &root)
{
    const std::string path = root + "textures/" + kOldTexturePack.name;
    try {
        // Only a file that is the published old pack is removed. Anything else under that name
        // stays.
        if (isFile(path, kOldTexturePack) && !std::remove(path.c_str()))
            Progress_Say("@note Superseded HD pack removed after verifying the new installation");
    } catch (const Stop &) { // cancelled, but the new pack is already there
    }
}

void finish(const std::string &root, const std::string &line)
{
    sayProgress(kTexturePack.file.size, kTexturePack.file.size);
    retire_legacy_texture_pack(root);
    Progress_Say(line);
}

void copy(const std::string &source, const std::string &part)
{
    u64 last = 0;
    const CopyResult result = Files_Append(source, part, [&last](u64 bytes) {
        // Reports when the whole percent changes, not for each block. As last starts at 0, the
        // first report comes at 1 percent or more. Cancelling is looked at on each call, and the
        // Stop then leaves through Files_Append.
        const u64 percent = bytes * 100 / kTexturePack.file.size;
        if (percent != last)
            sayProgress(bytes, kTexturePack.file.size);
        last = percent;
        check_cancel();
    });
    if (result == CopyResult::kNotOpened)
        throw Stop{"Could not open the texture pack or create its destination. Check disk space and permissions."};
    if (result == CopyResult::kIncomplete)
        throw Stop{"Could not copy the HD texture pack. Check available disk space."};
}

// What was there is kept as a backup of this name.
void moveIntoPlace(const std::string &root, const std::string &file, const std::string &destination,
                   const std::string &backupName, const char *notKept)
{
    std::string backup;
    if (File_IsTaken(destination.c_str())) {
        backup = unique_backup_path(root, backupName, kBackups);
        if (std::rename(destination.c_str(), backup.c_str()))
            throw Stop{notKept};
    }
    if (!std::rename(file.c_str(), destination.c_str()))
        return;
    // The new file didn't get there, so the earlier one goes back to its own name before the Stop.
    // If nothing was there, backup is empty and there is nothing to undo.
    if (!backup.empty())
        std::rename(backup.c_str(), destination.c_str());
    throw Stop{kNotFinished};
}

std::string installedPath(const std::string &root)
{
    return root + "textures/" + kTexturePack.file.name;
}

void install(const std::string &root, const std::string &source, bool isDownload)
{
    const std::string name = kTexturePack.file.name, destination = installedPath(root);
    std::error_code error;
    // Compares the files, not the spelling of the paths. Native_StartTextures ends up here when
    // the pack is installed, since it then passes the installed file as the source.
    if (fs::equivalent(source, destination, error))
        return finish(root, "@ok HD texture pack is already in textures");
    if (File_IsTaken(destination.c_str()) && !fs::is_regular_file(destination, error))
        throw Stop{"A non-file already exists at the HD texture pack destination."};
    if (isPack(destination, kTexturePack))
        return finish(root, kIsInstalled);
    ensure_directories(root + "textures");
    if (isDownload) {
        moveIntoPlace(root, source, destination, "textures/" + name, "Could not preserve the existing HD pack.");
        return finish(root, "@ok KLX HD v1.0 Light installed");
    }
    // The copy grows beside the destination under another name, so a run that ends halfway leaves
    // no partial pack under the final name, and the last rename stays within one folder.
    const PartFile part(destination + ".part");
    copy(source, part.path());
    moveIntoPlace(root, part.path(), destination, name,
                  "Could not preserve the existing texture pack before replacing it.");
    finish(root, "@ok KLX HD v1.0 Light copied to textures");
}

} // namespace

void validate_texture_archive(const std::string &path, const TexturePack &published)
{
    if (!isPack(path, published))
        throw Stop{"TEXTURE_PACK_INVALID"};
}

void install_texture_pack(const std::string &root, const std::string &source)
{
    Progress_BeginStep("Texture pack");
    const bool isDownload = source == kDownload;
    if (isDownload && isPack(installedPath(root), kTexturePack)) // it is large
        return finish(root, kIsInstalled);
    const std::string path = isDownload ? download_optional(root, false) : source;
    Progress_Say("@activity texture-copy");
    validate_texture_archive(path);
    install(root, path, isDownload);
}

void Native_StartTextures(const std::string &root)
{
    // Must come before Worker_Start: later, it could throw away lines of the new run.
    Progress_Clear();
    Worker_Start(root, [root] {
        Progress_Begin(1);
        const std::string installed = installedPath(root);
        install_texture_pack(root, isPack(installed, kTexturePack) ? installed : kDownload);
    });
}
