/*
 * Maps the console's card calls onto host files under "card1" in the card folder. Each handle
 * indexes two arrays side by side: sMc is what the game knows and a saved state may bring back,
 * sHost is the host file that is really open. Seek, read and write go through host_file, which
 * makes the two agree first. The first write moves a handle to a draft copy, and closeHost puts
 * the draft in the old file's place. Results wait in sLastCmd and sLastResult for Port_CardSync.
 */
#include "core/files/memory_card.h"

#include "core/host_state.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <utility>

namespace {

constexpr i32 kCardType = 2;
constexpr i32 kFreeClusters = 8000;

constexpr i32 kNew = -1; // a card that the game hears of for the first time
constexpr i32 kFailed = -4;
constexpr i32 kNoHandle = -7;
constexpr i32 kNoCard = -10;

enum Command {
    kCardInfo = 1,
    kOpen = 2,
    kClose = 3,
    kSeek = 4,
    kRead = 5,
    kWrite = 6,
    kMakeFolder = 11,
    kDirectory = 13,
    kFormat = 16,
};

// A free slot has used at 0. The path is the full host path, so a handle can be opened again from
// this alone.
struct CardFile {
    i32 used;
    i32 mode;
    i32 position;
    char path[600];
};

// The host's side of a handle. A changed file is a draft until it is closed.
struct HostFile {
    std::FILE *file;
    char path[sizeof(CardFile::path)];
    bool changed;
    bool failed;
};

// 0 means that no result is waiting; the command numbers start at 1.
PORT_GAME_STATE i32 sLastCmd;
PORT_GAME_STATE i32 sLastResult;
// Becomes 1 with the first Port_CardInfo that finds the card, so kNew is answered once.
PORT_GAME_STATE u8 sSeen;
PORT_GAME_STATE CardFile sMc[8];
HostFile sHost[8];
std::string sSessionFolder;

// The 0 returned here says nothing about success: failures too are told only through
// Port_CardSync.
i32 finish(Command command, i32 result)
{
    sLastCmd = command;
    sLastResult = result;
    return 0;
}

// Returns false for other ports and for paths that lead out of the card.
bool host_path(i32 port, const char *consolePath, char (&path)[600])
{
    // Any two dots in a row are refused, so a name such as "a..b" is refused too.
    if (port || std::strstr(consolePath, ".."))
        return false;
    const std::string card = std::string(Port_CardFolder()) + "/card1";
    std::error_code error;
    std::filesystem::create_directories(card, error);
    // "/A/B" and "A/B" name the same file. An empty path gives the card's own folder.
    const char *name = consolePath + std::strspn(consolePath, "/");
    // snprintf returns the length that it needed, so a path that would be cut off is refused
    // instead of naming another file.
    return std::snprintf(path, sizeof(path), "%s/%s", card.c_str(), name) < static_cast<int>(sizeof(path));
}

// Returns false when what was written could not be kept.
bool closeHost(HostFile &host)
{
    // The slot is emptied first, so that no way out leaves a closed file in it.
    std::FILE *file = std::exchange(host.file, nullptr);
    if (!file)
        return true;
    if (!host.changed) {
        std::fclose(file);
        return true;
    }
    if (!host.failed)
        return File_Publish(file, host.path);
    // After a failed write the draft is thrown away and the old file stays as it was.
    std::fclose(file);
    std::remove(File_Draft(host.path).c_str());
    return false;
}

void keepHost(HostFile &host, std::FILE *file, const char *path)
{
    host = {.file = file, .path = {}, .changed = false, .failed = false};
    std::snprintf(host.path, sizeof(host.path), "%s", path);
}

CardFile *cardFile(i32 handle)
{
    return handle >= 0 && handle < static_cast<i32>(std::size(sMc)) && sMc[handle].used ? &sMc[handle] : nullptr;
}

// A restored state may hold a handle whose file has been closed since or another file by now.
HostFile *host_file(i32 handle)
{
    const CardFile *card = cardFile(handle);
    if (!card)
        return nullptr;
    HostFile &host = sHost[handle];
    // The paths differ when a restored state gives this handle to another file. Reopening never
    // creates, so a file that is gone by now gives null.
    if (!host.file || std::strcmp(host.path, card->path)) {
        closeHost(host);
        keepHost(host, File_Open(card->path, card->mode & kCardWrite ? "r+b" : "rb"), card->path);
    }
    return host.file ? &host : nullptr;
}

// The draft starts as a full copy, because a write may change just a part of the file. On failure
// the handle stays on the original and can still be read.
bool startDraft(HostFile &host)
{
    const std::string draft = File_Draft(host.path);
    std::error_code error;
    std::filesystem::copy_file(host.path, draft, std::filesystem::copy_options::overwrite_existing, error);
    std::FILE *file = error ? nullptr : File_Open(draft.c_str(), "r+b");
    if (!file) {
        std::remove(draft.c_str());
        return false;
    }
    // The file position isn't carried over: seek, read and write all start by going to the
    // position in sMc.
    std::fclose(host.file);
    host.file = file;
    host.changed = true;
    return true;
}

bool writeWhole(HostFile &host, i32 position, const void *buffer, i32 length)
{
    if (!host.changed && !startDraft(host))
        return false;
    // The flush makes a full disk show up here, while the game can still be told, and not later at
    // the close.
    const bool written = !std::fseek(host.file, position, SEEK_SET) &&
                         std::fwrite(buffer, 1, length, host.file) == static_cast<std::size_t>(length) &&
                         !std::fflush(host.file);
    // One failed write spoils the draft for good, even if later writes succeed.
    host.failed |= !written;
    return written;
}

i32 openCardFile(const char *path, i32 mode)
{
    CardFile *card = std::ranges::find(sMc, 0, &CardFile::used);
    if (card == std::end(sMc))
        return kNoHandle;
    std::FILE *file = File_Open(path, mode & kCardWrite ? "r+b" : "rb");
    // "w+b" empties a file that exists, so it is used only when the name is free. A file that is
    // there but can't be opened gives kFailed and keeps its content.
    if (!file && mode & kCardCreate && !File_IsTaken(path))
        file = File_Open(path, "w+b");
    if (!file)
        return kFailed;
    const i32 handle = static_cast<i32>(card - sMc);
    // The slot is free for the game but may still hold a host file after a restored state.
    closeHost(sHost[handle]);
    keepHost(sHost[handle], file, path);
    *card = {.used = 1, .mode = mode, .position = 0, .path = {}};
    std::snprintf(card->path, sizeof(card->path), "%s", path);
    return handle;
}

i32 countEntries(const char *folder)
{
    std::error_code error;
    i32 count = 0;
    // A folder that can't be read counts as empty. Names that begin with a dot are left out.
    for (const auto &entry : std::filesystem::directory_iterator(folder, error))
        count += !entry.path().filename().string().starts_with('.');
    return count;
}

} // namespace

void Port_CardFolderSet(const char *folder)
{
    sSessionFolder = folder;
}

const char *Port_CardFolder()
{
    // The session's folder comes first, then KLW_SAVES unless it is empty, then "saves" in the
    // working folder.
    if (!sSessionFolder.empty())
        return sSessionFolder.c_str();
    const char *own = std::getenv("KLW_SAVES");
    return own && *own ? own : "saves";
}

i32 Port_CardInit()
{
    return 0;
}

i32 Port_CardInfo(i32 port, i32 slot, i32 *type, i32 *free, i32 *format)
{
    char path[600];
    const bool present = !slot && host_path(port, "", path);
    if (type)
        *type = present ? kCardType : 0;
    if (free)
        *free = present ? kFreeClusters : 0;
    if (format)
        *format = present;
    if (!present)
        return finish(kCardInfo, kNoCard);
    return finish(kCardInfo, std::exchange(sSeen, 1) ? 0 : kNew);
}

i32 Port_CardOpen(i32 port, i32 slot, const char *consolePath, i32 mode)
{
    char path[600];
    const bool present = !slot && host_path(port, consolePath, path);
    return finish(kOpen, present ? openCardFile(path, mode) : kNoCard);
}

i32 Port_CardMakeFolder(i32 port, i32 slot, const char *consolePath)
{
    char path[600];
    if (slot || !host_path(port, consolePath, path))
        return finish(kMakeFolder, kNoCard);
    std::error_code error;
    // create_directory also returns false for a folder that is already there, so that gives
    // kFailed too.
    return finish(kMakeFolder, std::filesystem::create_directory(path, error) ? 0 : kFailed);
}

i32 Port_CardClose(i32 handle)
{
    CardFile *card = cardFile(handle);
    if (!card)
        return finish(kClose, kFailed);
    // The handle is given up even when the file can't be kept; the game learns of that from the
    // result.
    card->used = 0;
    return finish(kClose, closeHost(sHost[handle]) ? 0 : kFailed);
}

i32 Port_CardSeek(i32 handle, i32 offset, i32 origin)
{
    HostFile *host = host_file(handle);
    if (!host)
        return finish(kSeek, kFailed);
    const int from = origin == 0 ? SEEK_SET : origin == 1 ? SEEK_CUR : SEEK_END;
    // The first seek goes to the game's own position, from which origin 1 counts: at position 100,
    // offset 20 leads to 120. If either seek fails, the stored position stays.
    if (std::fseek(host->file, sMc[handle].position, SEEK_SET) || std::fseek(host->file, offset, from))
        return finish(kSeek, kFailed);
    sMc[handle].position = static_cast<i32>(std::ftell(host->file));
    return finish(kSeek, sMc[handle].position);
}

i32 Port_CardRead(i32 handle, void *buffer, i32 length)
{
    HostFile *host = host_file(handle);
    if (!host || length < 0 || std::fseek(host->file, sMc[handle].position, SEEK_SET))
        return finish(kRead, kFailed);
    // At the end of the file the count is short: 20 bytes asked at position 90 of 100 give 10, and
    // the position becomes 100.
    const i32 count = static_cast<i32>(std::fread(buffer, 1, length, host->file));
    sMc[handle].position += count;
    return finish(kRead, count);
}

i32 Port_CardWrite(i32 handle, const void *buffer, i32 length)
{
    HostFile *host = host_file(handle);
    if (!host || length < 0 || !(sMc[handle].mode & kCardWrite))
        return finish(kWrite, kFailed);
    // A write counts as a whole or not at all. One that fails on the host gives 0, not kFailed,
    // and leaves the position alone.
    const i32 count = writeWhole(*host, sMc[handle].position, buffer, length) ? length : 0;
    sMc[handle].position += count;
    return finish(kWrite, count);
}

i32 Port_CardQuery(i32 port, i32 slot, const char *consolePath)
{
    // "*" asks for the number of entries at the top of the card; another path asks only whether it
    // is taken.
    const bool all = !std::strcmp(consolePath, "*");
    char path[600];
    if (slot || !host_path(port, all ? "" : consolePath, path))
        return finish(kDirectory, kNoCard);
    return finish(kDirectory, all ? countEntries(path) : File_IsTaken(path));
}

// Touches no files: the folder needs no formatting, and the saves in it stay.
i32 Port_CardFormat(i32 port)
{
    return finish(kFormat, port ? kNoCard : 0);
}

i32 Port_CardSync(i32, i32 *command, i32 *result)
{
    if (!sLastCmd)
        return -1;
    if (command)
        *command = std::exchange(sLastCmd, 0);
    if (result)
        *result = sLastResult;
    // Clears the command for callers that pass no place for it, so a result is handed over once.
    sLastCmd = 0;
    return 1;
}
