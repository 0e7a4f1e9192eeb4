/*
 * Serves the game's disc file calls from files on the host. A name or a partition and index become
 * a key, and the key is looked up among added content, translations, mods and the disc's own
 * files. An AdxFile holds only the key and a position, while the open host files live in a small
 * cache of slots. Reads look the slot up again by key each time, so a slot may be closed and
 * reused while an AdxFile still refers to its file.
 */
#include "core/files/host_files.h"

#include "core/environment.h"
#include "core/files/content.h"
#include "core/host_state.h"
#include "core/memory_map.h"
#include "core/start/exit.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <mutex>
#include <string>

// The host path of the movie last opened through ADXF_Open.
char gPortMoviePath[512];

namespace {

constexpr i32 kPartitionLoaded = 3;
constexpr i32 kPartitionMissing = 1;

// A host file that stays open for the next read.
struct Slot {
    char key[sizeof(AdxFile::key)];
    std::FILE *file;
    i32 size;
    i32 stamp; // when it was last used
};

// The start asks for files before any constructor has run.
PORT_HOST_STATE constinit Slot sSlot[32];
PORT_HOST_STATE constinit i32 sClock;
// Guards the slots and sClock. A Slot pointer holds only while the lock is held, since another
// thread's lookup may reuse the slot.
PORT_HOST_STATE constinit std::mutex sLock;
// The folder of each partition. The last four are empty until ADXF_LoadPartitionNw names them.
PORT_HOST_STATE constinit char sPartDir[8][64] = {"zuq4us0", "zuq4us1", "zuq4us2", "zuq4us3"};

template <std::size_t size>
void copyKey(char (&to)[size], const char *key)
{
    std::snprintf(to, size, "%s", key);
}

std::FILE *openAt(char *path, i32 size, const std::string &candidate)
{
    // path is written even if the open fails, so after a failed search it holds the last place
    // tried, which slot_of reports.
    std::snprintf(path, size, "%s", candidate.c_str());
    return File_Open(path, "rb");
}

// Translations come before mods, and those before the disc's own files.
std::FILE *openInRoots(const std::string &key, char *path, i32 size)
{
    // The key "disc/DATA/A.BIN" is tried as mods/disc/DATA/A.BIN below the root before
    // disc/DATA/A.BIN.
    const std::string root = Port_FileRoot();
    const char *translation = std::getenv("KLX_PTBR_ROOT");
    std::FILE *file = translation ? openAt(path, size, translation + ("/gamedata/mods/" + key)) : nullptr;
    if (!file)
        file = openAt(path, size, root + "/mods/" + key);
    return file ? file : openAt(path, size, root + "/" + key);
}

bool addedContent(const char *key, char *path, i32 size)
{
    return PortStages_Alias(key, path, size) || PortSongs_Alias(key, path, size);
}

// The value of KEY=VALUE;KEY=VALUE... for the key.
bool listedAlias(const char *key, char *path, i32 size)
{
    const char *entry = std::getenv("KLW_FILE_ALIAS");
    while (entry && *entry) {
        const std::size_t length = std::strcspn(entry, ";");
        const std::string_view text(entry, length);
        const std::size_t equals = text.find('=');
        if (equals != text.npos && text.substr(0, equals) == key) {
            const std::string_view value = text.substr(equals + 1);
            std::snprintf(path, size, "%.*s", static_cast<int>(value.size()), value.data());
            return true;
        }
        // For the key C in "A=B;C=D", the first entry has length 3 and the step is 4, past the
        // semicolon. The last entry has none, so the step ends on the closing zero and the loop
        // stops.
        entry += length + (entry[length] == ';');
    }
    return false;
}

std::string keyByName(const char *name)
{
    constexpr std::size_t maxKey = 255;
    std::string key = "disc/DATA/";
    // "movie\op.pss;1" becomes "disc/DATA/MOVIE/OP.PSS": the version after the semicolon is
    // dropped. Only plain letters are raised, whatever the locale.
    for (; *name && *name != ';' && key.size() < maxKey; name++)
        key += *name == '\\' ? '/' : static_cast<char>(*name >= 'a' && *name <= 'z' ? *name - 'a' + 'A' : *name);
    return key;
}

std::string keyByIndex(u32 partition, i32 index)
{
    char key[sizeof(AdxFile::key)];
    // Partition 0 and index 7 give "zuq4us0/00007.bin" with the names set at the start. The mask
    // keeps the partition within the table's eight rows.
    std::snprintf(key, sizeof(key), "%s/%05d.bin", sPartDir[partition & 7], index);
    return key;
}

Slot *takeSlot()
{
    // A free slot is preferred. Otherwise the one unused for longest is closed, and its old
    // pointer stays in it until the caller overwrites all the fields.
    Slot *slot = std::ranges::find(sSlot, nullptr, &Slot::file);
    if (slot != std::end(sSlot))
        return slot;
    slot = std::ranges::min_element(sSlot, {}, &Slot::stamp);
    std::fclose(slot->file);
    return slot;
}

void requireFittingStage(const char *key, const char *path, i64 size)
{
    if (!Port_StageFits(key, static_cast<i32>(size)))
        Port_GiveUp(nullptr, "the stage file %s is %ld bytes; the game has room for %d. It cannot be loaded.", path,
                    size, Port_StageBufSize());
}

// Null when there is no such file. Called with the lock held.
Slot *slot_of(const char *key)
{
    for (Slot &slot : sSlot) {
        if (!slot.file || std::strcmp(slot.key, key))
            continue;
        // A hit renews the stamp, which keeps files in steady use from being closed.
        slot.stamp = ++sClock;
        return &slot;
    }
    char path[512];
    std::FILE *file = Port_FileOpenHost(key, path, sizeof(path));
    if (!file) {
        std::fprintf(stderr, "klw: file not found: %s\n", path);
        return nullptr;
    }
    // Limited before it is narrowed, so a huge file can't come out with a negative size, which
    // open_rel takes for a missing file.
    const i64 size = std::min<i64>(File_Length(file), std::numeric_limits<i32>::max());
    requireFittingStage(key, path, size);
    Slot *slot = takeSlot();
    copyKey(slot->key, key);
    slot->file = file;
    slot->size = static_cast<i32>(size);
    slot->stamp = ++sClock;
    return slot;
}

AdxFile *open_rel(const std::string &key)
{
    // Asking for the size also opens the file and leaves it in a slot, so the first read usually
    // finds it ready.
    const i32 size = Port_FileSize(key.c_str());
    if (std::getenv("KLX_FILE_TRACE"))
        std::fprintf(stderr, "klx: open %s bytes %ld\n", key.c_str(), static_cast<long>(size));
    if (size < 0)
        return nullptr;
    auto *file = static_cast<AdxFile *>(Port_LowAlloc(sizeof(AdxFile)));
    copyKey(file->key, key.c_str());
    // Rounded up: one byte more than a full sector makes two sectors, and an empty file has none.
    file->sectors = static_cast<i32>((i64{size} + kSectorSize - 1) / kSectorSize);
    file->status = AdxFile::kStopped;
    return file;
}

} // namespace

const char *Port_FileRoot()
{
    const char *root = std::getenv("KLW_DATA");
    return root ? root : "gamedata";
}

std::FILE *Port_FileOpenHost(const char *key, char *path, i32 pathSize)
{
    char target[256];
    // An added file is tried as its path stands, then below the data root. If neither opens, the
    // search goes on with the original key.
    if (addedContent(key, target, sizeof(target))) {
        if (std::FILE *file = openAt(path, pathSize, target))
            return file;
        if (std::FILE *file = openAt(path, pathSize, std::string(Port_FileRoot()) + "/" + target))
            return file;
    }
    return openInRoots(key, path, pathSize);
}

i32 Port_FileSize(const char *key)
{
    const std::lock_guard lock(sLock);
    const Slot *slot = slot_of(key);
    return slot ? slot->size : -1;
}

u64 Port_FileReadAt(const char *key, i32 offset, void *buffer, u64 length)
{
    // The lock covers both the seek and the read, since all users of a key share one host file and
    // its position.
    const std::lock_guard lock(sLock);
    const Slot *slot = slot_of(key);
    if (!slot || std::fseek(slot->file, offset, SEEK_SET))
        return 0;
    // Fewer bytes than asked come back at the end of the file, and ADXF_ReadNw fills the rest.
    return std::fread(buffer, 1, length, slot->file);
}

i32 Port_FilePath(u32 partition, i32 index, const char *name, char *path, i32 pathSize)
{
    // A name takes precedence, and partition and index are then ignored.
    std::string key = name ? keyByName(name) : keyByIndex(partition, index);
    char target[512];
    std::FILE *file = nullptr;
    if (addedContent(key.c_str(), target, sizeof(target)) || listedAlias(key.c_str(), target, sizeof(target))) {
        // The alias replaces the key for good: if it doesn't open as it stands, the roots are
        // searched for the alias and not for the original key.
        key = target;
        file = openAt(path, pathSize, key);
    }
    if (!file)
        file = openInRoots(key, path, pathSize);
    if (!file)
        return 0;
    // Opened only to learn that it exists; the caller wants the path.
    std::fclose(file);
    return 1;
}

i32 ADXF_LoadPartitionNw(i32 partition, const char *fileName, void *, void *)
{
    const char *slash = std::strrchr(fileName, '/');
    const char *backslash = std::strrchr(fileName, '\\');
    // The later of the two separators wins, so "DATA\ZUQ4US1.AFS" leaves "ZUQ4US1.AFS", which is
    // then cut at the first dot and lowered to "zuq4us1".
    const char *start = std::max({fileName, slash ? slash + 1 : fileName, backslash ? backslash + 1 : fileName});
    std::string folder(start, std::strcspn(start, "."));
    std::ranges::transform(folder, folder.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; });
    copyKey(sPartDir[partition & 7], folder.c_str());
    return 0;
}

i32 ADXF_GetPtStat(i32 partition)
{
    // Nothing is loaded in the background, so a partition counts as loaded once it has a folder
    // name.
    return *sPartDir[partition & 7] ? kPartitionLoaded : kPartitionMissing;
}

AdxFile *ADXF_OpenAfs(i32 partition, i32 index)
{
    return open_rel(keyByIndex(partition, index));
}

AdxFile *ADXF_Open(const char *name, void *)
{
    const std::string key = keyByName(name);
    // keyByName has raised the letters, so ".pss" matches too. The movie's host path is noted in
    // addition to the normal open.
    if (key.ends_with(".PSS"))
        Port_FilePath(0, 0, name, gPortMoviePath, sizeof(gPortMoviePath));
    return open_rel(key);
}

void ADXF_Close(AdxFile *file)
{
    // The host file stays open in its slot for the next use.
    Port_LowFree(file);
}

i32 ADXF_GetFsizeSct(AdxFile *file)
{
    return file->sectors;
}

i32 ADXF_ReadNw(AdxFile *file, i32 sectors, void *buffer)
{
    Port_TestSlow(kSlowRead);
    // With 10 sectors in the file and the position at 8, a request for 5 gives 2. A negative
    // request gives 0.
    const i32 count = std::clamp(sectors, 0, file->sectors - file->position);
    const u64 length = u64(count) * kSectorSize;
    const u64 read = Port_FileReadAt(file->key, file->position * kSectorSize, buffer, length);
    // The last sector is seldom full, and a failed read gives nothing. Zeros fill the gap so the
    // game never sees old bytes in its buffer.
    if (read < length)
        std::memset(static_cast<u8 *>(buffer) + read, 0, length - read);
    file->position += count;
    // The whole read is done before the call returns, so the first ADXF_GetStat after it already
    // reports the end.
    file->status = AdxFile::kReadEnded;
    return count;
}

i32 ADXF_Stop(AdxFile *file)
{
    // No read can be under way to cancel. The position stays, so a later read goes on from there.
    file->status = AdxFile::kStopped;
    return 0;
}

i32 ADXF_GetStat(AdxFile *file)
{
    return file->status;
}

i32 ADXF_Tell(AdxFile *file)
{
    return file->position;
}

void ADXPS2_ExecVint(i32) {}
void ADXPS2_SetupDvdFs(void *) {}
void ADXPS2_LoadFcacheDvd(void *) {}
void ADXPS2_SetupThrd(void *) {}
void ADXM_ExecMain() {}
void ADXERR_EntryErrFunc(void (*)(void *, const char *), void *) {}

i32 sceCdGetDiskTypeSafe()
{
    return 20;
}

i32 sceCdStatus()
{
    return 10;
}
