/*
 * Builds a table of added stages once, and sizes the buffer for stages to match. PortStages_Init
 * takes the entries of maps.txt, then the folder's other .unk files; without a folder it takes
 * bare ids from KLW_EXTRA_STAGES. add_stage gives each map an id and a key with an alias to its
 * file, and notes the largest length, from which Port_StageBufSize works out the room that
 * Port_StageFits compares with. The arrays share one index, below gPortExtraStageCount.
 * PortStages_Alias only searches what is there, so PortStages_Init has to come before it.
 */
#include "core/above.h"
#include "core/files/content.h"
#include "core/files/extras.h"
#include "core/files/host_files.h"
#include "platform/file.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

i32 gPortExtraStageCount;
char gPortStageNames[kMaxStages][64];
i32 gPortExtraStages[kMaxStages];

namespace {

constexpr i32 kFirstStage = 99;
constexpr i32 kFirstIndex = 65536; // in the disc's partition 3
constexpr i32 kFirstSongIndex = 73000;
constexpr i32 kFirstDiscIndex = 1522;   // in partition 1: the disc's stages, then those for two views
constexpr i32 kDiscStageSize = 7124992; // holds every stage of the disc
constexpr i32 kMaxStageSize = 64 << 20;

bool sReady;
char sDir[256];
char sFiles[kMaxStages][kMaxFileName];
Alias sAliases[kMaxStages];
// Length in bytes of the largest map that was added; maps left out don't count.
i32 sLargest;

std::string inFolder(const std::string &file)
{
    return std::string(sDir) + "/" + file;
}

bool isAdded(const char *file)
{
    return std::any_of(sFiles, sFiles + gPortExtraStageCount, [=](const char *f) { return !std::strcmp(f, file); });
}

// 0 when there is no such file.
i64 lengthOf(const std::string &path)
{
    std::FILE *file = File_Open(path.c_str(), "rb");
    if (!file)
        return 0;
    const i64 length = File_Length(file);
    std::fclose(file);
    return length;
}

void add_stage(const char *file, const char *name)
{
    if (gPortExtraStageCount == kMaxStages) {
        std::fprintf(stderr, "klw: stages: more than %d added maps, the rest are ignored\n", kMaxStages);
        return;
    }
    // The first entry for a file wins, so the scan of the folder can pass over what maps.txt has
    // named.
    if (isAdded(file))
        return;
    const std::string path = inFolder(file);
    const i64 length = lengthOf(path);
    if (length <= 0) {
        std::fprintf(stderr, "klx: stages: missing or empty map ignored: %s\n", file);
        return;
    }
    // This limit also makes the later cast of the length to i32 lossless.
    if (length > kMaxStageSize) {
        std::fprintf(stderr, "klw: stages: %s is %ld bytes, more than the %d a stage can have here: left out\n", file,
                     length, kMaxStageSize);
        return;
    }
    if (std::strlen(file) >= kMaxFileName || path.size() >= sizeof(Alias::target)) {
        std::fprintf(stderr, "klw: stages: %s is left out: the folder and the name together are too long\n", file);
        return;
    }
    sLargest = std::max(sLargest, static_cast<i32>(length));
    // Stage 2 gets the id 101 and the key zuq4us3/65538.bin.
    const i32 stage = gPortExtraStageCount++;
    Extras_CopyName(sFiles[stage], file);
    Extras_CopyName(gPortStageNames[stage], name);
    gPortExtraStages[stage] = kFirstStage + stage;
    std::snprintf(sAliases[stage].key, sizeof(Alias::key), "zuq4us3/%05d.bin", kFirstIndex + stage);
    Extras_CopyName(sAliases[stage].target, path.c_str());
}

i32 scanMaps(const char *folder, char (*names)[kMaxFileName])
{
    return PortExtras_Scan(folder, ".unk", names, kMaxStages);
}

// Older installations keep their stages in a folder called maps.
bool findFolder()
{
    const bool found = PortExtras_Dir("stages", "KLW_STAGES", sDir, sizeof(sDir));
    char maps[sizeof(sDir)];
    // A set KLW_STAGES is final: the maps folder is then not considered, even if the other has no
    // maps in it.
    if (std::getenv("KLW_STAGES") || !PortExtras_Dir("maps", "KLW_MAPS", maps, sizeof(maps)))
        return found;
    char names[kMaxStages][kMaxFileName];
    // The older folder is used when there is no stages folder, or when that one has no .unk file
    // and the older one has.
    if (!found || (!scanMaps(sDir, names) && scanMaps(maps, names)))
        Extras_CopyName(sDir, maps);
    return true;
}

// Stages that other means have put into the game's data, by their ids.
void addListedIds()
{
    const char *ids = std::getenv("KLW_EXTRA_STAGES");
    while (ids && gPortExtraStageCount < kMaxStages) {
        ids += std::strspn(ids, ", ");
        char *end;
        const long id = std::strtol(ids, &end, 0);
        // No number here: the end of the text or something unreadable. "100, 0x65;7" gives 100 and
        // 101 and stops at the semicolon.
        if (end == ids)
            break;
        // Only the id is filled in. These stages have no name, and PortStages_Name gives an empty
        // text for them.
        gPortExtraStages[gPortExtraStageCount++] = static_cast<i32>(id);
        ids = end;
    }
    if (gPortExtraStageCount)
        std::fprintf(stderr, "klw: stages: %d from KLW_EXTRA_STAGES (no stages folder)\n", gPortExtraStageCount);
}

// -1 when the variable is unset. Base 0 also takes 0x for hexadecimal and a leading 0 for octal;
// text without a number gives 0.
i32 number(const char *variable)
{
    const char *value = std::getenv(variable);
    return value ? static_cast<i32>(std::strtol(value, nullptr, 0)) : -1;
}

} // namespace

void PortStages_Init()
{
    if (sReady)
        return;
    // Set before the work, so that the folder is searched for once, found or not.
    sReady = true;
    if (!findFolder()) {
        *sDir = 0;
        addListedIds();
        return;
    }
    for (const ListedFile &listed : Extras_ReadList(inFolder("maps.txt")))
        add_stage(listed.file.c_str(), listed.name.c_str());
    char files[kMaxStages][kMaxFileName];
    const i32 count = scanMaps(sDir, files);
    for (i32 i = 0; i < count; i++) {
        char name[sizeof(gPortStageNames[0])];
        PortExtras_NameFromFile(files[i], name, sizeof(name));
        add_stage(files[i], name);
    }
    if (gPortExtraStageCount)
        std::fprintf(stderr, "klw: stages: %d added from %s\n", gPortExtraStageCount, sDir);
}

const char *PortStages_Dir()
{
    PortStages_Init();
    return sDir;
}

i32 PortStages_Count()
{
    PortStages_Init();
    return gPortExtraStageCount;
}

const char *PortStages_Name(i32 index)
{
    return index >= 0 && index < PortStages_Count() ? gPortStageNames[index] : "";
}

// The picture lies beside the map and differs from it only after the last dot: arena.v2.unk has
// arena.v2.png. Doesn't check that the picture exists.
i32 PortStages_ImagePath(i32 index, char *path, i32 size)
{
    if (index < 0 || index >= PortStages_Count() || !path || size <= 0)
        return 0;
    const char *file = sFiles[index];
    const char *end = std::strrchr(file, '.');
    const i32 length = static_cast<i32>(end ? end - file : std::strlen(file));
    // snprintf returns the length that the whole path needs, so the result is 0 when it was cut to
    // fit.
    return std::snprintf(path, size, "%s/%.*s.png", sDir, length, file) < size;
}

i32 PortStages_Alias(const char *key, char *path, i32 size)
{
    return Extras_FindAlias({sAliases, static_cast<u32>(gPortExtraStageCount)}, key, path, size);
}

// At least the disc's size, at most kMaxStageSize, rounded up to whole sectors. The answer depends
// on whether a session is on, so it can differ between two calls.
i32 Port_StageBufSize()
{
    PortStages_Init();
    i64 size = kDiscStageSize;
    // Online, both players' games need the same room.
    if (const char *wanted = std::getenv("KLW_STAGE_BUF"))
        size = std::max<i64>(size, std::strtoll(wanted, nullptr, 0));
    else if (!Port_NetSession())
        size = std::max<i64>(size, sLargest);
    size = std::min<i64>(size, kMaxStageSize);
    return static_cast<i32>((size + kSectorSize - 1) / kSectorSize * kSectorSize);
}

// Judges stages only; for another key the answer is yes at any length. Stages are 65536 to 72999
// in partition 3, where songs begin at 73000, and 1522 to 1719 in partition 1, which is twice 99
// files.
i32 Port_StageFits(const char *key, i32 length)
{
    i32 index = -1;
    bool isStage = false;
    if (std::sscanf(key, "zuq4us3/%d", &index) == 1)
        isStage = index >= kFirstIndex && index < kFirstSongIndex;
    else if (std::sscanf(key, "zuq4us1/%d", &index) == 1)
        isStage = index >= kFirstDiscIndex && index < kFirstDiscIndex + 2 * kFirstStage;
    return !isStage || Port_StageBufSize() >= length;
}

i32 Port_TestStage()
{
    return number("KLW_TEST_STAGE");
}

i32 Port_TestScreen()
{
    return number("KLW_TEST_SCREEN");
}

i32 Port_TestBgm()
{
    // An empty value would be read as 0, so here it counts as unset.
    const char *value = std::getenv("KLW_TEST_BGM");
    return value && *value ? number("KLW_TEST_BGM") : -1;
}
