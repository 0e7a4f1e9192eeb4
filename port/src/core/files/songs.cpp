/*
 * Builds a table of added songs once, from a folder, and answers questions about it by index or by
 * path. PortSongs_Init takes the entries of songs.txt first, then the folder's other music files
 * in sorted order, and add_song gives each an offset and a key with an alias to its file. The
 * arrays share one index, below gPortSongCount. Count, name and offset build the table on demand;
 * PortSongs_Alias and PortSongs_IsFile only search what is there, so PortSongs_Init has to come
 * before them.
 */
#include "core/files/content.h"
#include "core/files/extras.h"
#include "platform/file.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <strings.h>

i32 gPortSongCount;
char gPortSongNames[kMaxSongs][64];
i32 gPortSongOffsets[kMaxSongs];

namespace {

constexpr i32 kFirstOffset = 256;
constexpr i32 kFirstIndex = 73000; // in the disc's partition 3
constexpr i32 kMaxListedFiles = 64;
constexpr i32 kMaxFiles = 160;

bool sReady;
char sDir[256];
char sFiles[kMaxSongs][kMaxFileName];
Alias sAliases[kMaxSongs];

std::string inFolder(const std::string &file)
{
    return std::string(sDir) + "/" + file;
}

// A song that the setup has converted for the disc's player leaves a marker of this form beside the original.
bool isMarker(const std::string &name)
{
    if (name.size() < 5 || name.size() >= kMaxFileName || strcasecmp(name.c_str() + name.size() - 4, ".adx"))
        return false;
    std::FILE *file = File_Open(inFolder(name).c_str(), "rb");
    if (!file)
        return false;
    // The zeros make a file shorter than this fail the second comparison.
    char head[56] = {};
    std::fread(head, 1, sizeof(head), file);
    std::fclose(file);
    // The first comparison takes in the literal's closing zero, so the file must begin with 0x80
    // and 0. The second covers bytes 48 to 55, the end of `head`.
    return !std::memcmp(head, "\x80", 2) && !std::memcmp(head + 48, "KLW:MP3\x01", 8);
}

// The original of a marker, if the file is one and the original is there.
std::optional<std::string> originalOf(const std::string &file)
{
    if (!isMarker(file))
        return std::nullopt;
    // File names may be case-sensitive, so each spelling is tried: Tune.adx finds Tune.MP3 as
    // well.
    for (const char *extension : {".mp3", ".mP3", ".Mp3", ".MP3"}) {
        const std::string original = file.substr(0, file.size() - 4) + extension;
        if (File_Exists(inFolder(original).c_str()))
            return original;
    }
    return std::nullopt;
}

bool isAdded(const char *file)
{
    return std::any_of(sFiles, sFiles + gPortSongCount, [=](const char *f) { return !std::strcmp(f, file); });
}

void add_song(const char *file, const char *name)
{
    // The first entry for a file wins, so a name from songs.txt outlasts the one made from the
    // file's name.
    if (isAdded(file))
        return;
    if (!File_Exists(inFolder(file).c_str())) {
        std::fprintf(stderr, "klw: songs: %s is left out: there is no such file\n", file);
        return;
    }
    if (gPortSongCount == kMaxSongs) {
        std::fprintf(stderr, "klw: songs: more than %d added, %s is left out\n", kMaxSongs, file);
        return;
    }
    // The 1 is for the slash, and >= keeps room for the closing zero.
    if (std::strlen(file) >= kMaxFileName || std::strlen(sDir) + std::strlen(file) + 1 >= sizeof(Alias::target)) {
        std::fprintf(stderr, "klw: songs: %s is left out: the folder and the name together are too long\n", file);
        return;
    }
    // Counted only after the checks, so that a song left out leaves no gap. Song 3 gets offset 259
    // and the key zuq4us3/73003.bin.
    const i32 song = gPortSongCount++;
    Extras_CopyName(sFiles[song], file);
    Extras_CopyName(gPortSongNames[song], name);
    gPortSongOffsets[song] = kFirstOffset + song;
    std::snprintf(sAliases[song].key, sizeof(Alias::key), "zuq4us3/%05d.bin", kFirstIndex + song);
    Extras_CopyName(sAliases[song].target, inFolder(file).c_str());
}

std::vector<std::string> musicFiles()
{
    std::vector<std::string> files;
    for (const char *suffix : {".adx", ".mp3", ".wav", ".flac"}) {
        char names[kMaxListedFiles][kMaxFileName];
        const i32 count = PortExtras_Scan(sDir, suffix, names, kMaxListedFiles);
        files.insert(files.end(), names, names + count);
    }
    // Cut before sorting, so the later suffixes lose: of 64 .adx, 64 .mp3 and 64 .wav files, 192
    // in all, 32 .wav files go.
    files.resize(std::min<std::size_t>(files.size(), kMaxFiles));
    std::ranges::sort(files, Extras_NameLess);
    return files;
}

} // namespace

void PortSongs_Init()
{
    if (sReady)
        return;
    // Set before the work, so that a missing folder is not looked for again.
    sReady = true;
    if (!PortExtras_Dir("songs", "KLW_SONGS", sDir, sizeof(sDir))) {
        *sDir = 0;
        return;
    }
    for (const ListedFile &listed : Extras_ReadList(inFolder("songs.txt")))
        add_song(originalOf(listed.file).value_or(listed.file).c_str(), listed.name.c_str());
    for (const std::string &file : musicFiles()) {
        // The original stands in the folder under its own name; its marker would be a second entry
        // for the same song.
        if (originalOf(file))
            continue;
        char name[sizeof(gPortSongNames[0])];
        PortExtras_NameFromFile(file.c_str(), name, sizeof(name));
        add_song(file.c_str(), name);
    }
    if (gPortSongCount)
        std::fprintf(stderr, "klw: songs: %d added from %s\n", gPortSongCount, sDir);
}

const char *PortSongs_Dir()
{
    PortSongs_Init();
    return sDir;
}

i32 PortSongs_Count()
{
    PortSongs_Init();
    return gPortSongCount;
}

const char *PortSongs_Name(i32 index)
{
    return index >= 0 && index < PortSongs_Count() ? gPortSongNames[index] : "";
}

i32 PortSongs_Offset(i32 index)
{
    return index >= 0 && index < PortSongs_Count() ? gPortSongOffsets[index] : 0;
}

i32 PortSongs_Alias(const char *key, char *path, i32 size)
{
    return Extras_FindAlias({sAliases, static_cast<u32>(gPortSongCount)}, key, path, size);
}

// Compares the ends, so `path` may have more in front of the folder. It must not be null.
i32 PortSongs_IsFile(const char *path)
{
    return std::any_of(sAliases, sAliases + gPortSongCount,
                       [=](const Alias &alias) { return std::string_view(path).ends_with(alias.target); });
}

void PortSongs_Refresh() {}
