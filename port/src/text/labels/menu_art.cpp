// The European disc has the menus' pictures in more languages. Those that differ take the place of the game's.
#include "core/environment.h"
#include "core/fnv_hash.h"
#include "platform/file.h"
#include "text/archives/menu_texture.h"
#include "text/archives/menu_work.h"
#include "text/labels/menu_labels.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstdio>
#include <cstring>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr u32 kArtKey = 0x41525431; // "ART1"
constexpr i32 kBanks = 4;
// File_ReadWhole gets the upper limit. A European file shorter than 12 bytes is treated like a
// missing one.
constexpr i64 kLongestFile = 64 << 20, kShortestFile = 12;
// A file that claims more is skipped whole. The work grows with the square of the count: 64
// textures in 64 palettes are up to 4096 decodings for each edition.
constexpr u32 kMostTextures = 64;
// A walk starts with two numbers, archive and member, and opens tables while the path has at most
// 5. A texture file can therefore still be compared at a path of 6.
constexpr u32 kDeepest = 4;
constexpr i32 kBattleArchive = 5; // its members aren't packed

// The main menu's sheets have the port's own entry in their last row, which the European disc doesn't know.
constexpr i32 kSheetWidth = 512, kSheetHeight = 128, kDiscRows = 96;

// A picture of the game that has a differing European counterpart. It holds no pixels, only where
// to decode them: file is an index into ArtTable::files, texture and palette choose the picture in
// that file.
struct MlArt {
    u64 key;    // of the game's pixels
    u64 middle; // of the row in their middle, which tells most others apart
    i32 width;
    i32 height;
    i32 file; // the European one
    i32 texture;
    i32 palette;
    bool partial; // the key is that of the disc's rows only
};

// The comparison fills records and files; publish then sorts and derives the rest, and lookups
// rely on that. middles and sizes only turn down pictures cheaply, records decides.
struct ArtTable {
    std::vector<MlArt> records; // by key
    std::vector<u64> middles;   // sorted
    bool sizes[10][10] = {};    // by logarithms
    std::vector<std::string> files;
};

// Never changes once it is there.
std::atomic<const ArtTable *> sArt;
std::mutex sArtLock; // one picture at a time: decoding one takes megabytes

using Path = std::vector<i32>;

// The view borrows the string's bytes, so the string must outlive it and stay unchanged.
MlView viewOf(const std::string &bytes)
{
    return {reinterpret_cast<const u8 *>(bytes.data()), bytes.size()};
}

// Hashes the single row at height / 2, with 4 bytes a pixel. For a sheet of 512 x 128 that is row
// 64, which lies within the 96 disc rows, so the port's own entry below doesn't change this hash.
u64 middleHash(const void *pixels, i32 width, i32 height)
{
    const u64 row = 4ull * static_cast<u32>(width);
    return FnvHash_Of(static_cast<const u8 *>(pixels) + row * static_cast<u32>(height / 2), row);
}

// Reads 4 * 512 * 96 = 196608 bytes whatever the picture's size, so callers check isSheet first.
u64 discRowsHash(const void *pixels)
{
    return FnvHash_Of(pixels, 4 * kSheetWidth * kDiscRows);
}

bool isSheet(i32 width, i32 height)
{
    return width == kSheetWidth && height == kSheetHeight;
}

// The same places as the sheets "main-5" and "main-6" of the label table.
bool isMainMenu(const Path &path)
{
    return path == Path{449, 2, 5} || path == Path{449, 2, 6};
}

void logRecord(const MlArt &art, const Path &path)
{
    if (!Port_GetEnv("KLW_ART_LOG"))
        return;
    std::string line = "klw: menu art: ";
    for (const i32 part : path) {
        char number[16];
        // Comparing addresses finds the first element even when a later number equals it. The path
        // {449, 2, 5} becomes 00449/2/5.
        std::snprintf(number, sizeof number, &part == &path.front() ? "%05d" : "/%d", part);
        line += number;
    }
    std::fprintf(stderr, "%s texture %d colours %d: %dx%d %016lx\n", line.c_str(), art.texture, art.palette, art.width,
                 art.height, art.key);
}

// Compares all textures of two files, in all colours that the files have.
class FileComparison {
public:
    FileComparison(MlView usa, MlView european, const Path &path, ArtTable *table)
        : usa_(usa), european_(european), path_(path), table_(*table)
    {
    }

    // Each texture is first compared in its own palette, and only one that differs there is tried
    // in the others. With three textures, a differing texture 1 is compared in the palettes 1, 0
    // and 2.
    void run()
    {
        u32 count = 0;
        ml_get32(usa_, 0, &count);
        if (count > kMostTextures)
            return;
        for (i32 texture = 0; texture < static_cast<i32>(count); texture++) {
            if (!compare(texture, texture))
                continue;
            for (i32 palette = 0; palette < static_cast<i32>(count); palette++) {
                if (palette != texture)
                    compare(texture, palette);
            }
        }
    }

private:
    // What was decoded before isn't needed any more, only the layout of the upload.
    static i32 decode(MlWork *work, MlView file, i32 texture, i32 palette, MlTexture *out)
    {
        if (work->blocks.size() > 1)
            work->blocks.resize(1);
        return ml_texture_palette(work, file, texture, palette, out);
    }

    bool compare(i32 texture, i32 palette)
    {
        MlTexture usa, european;
        // Textures that can't be decoded or have different sizes are passed over without an error.
        // Equal sizes are needed because the swap overwrites the game's pixels in place.
        if (decode(&usaWork_, usa_, texture, palette, &usa) != 1 ||
            decode(&europeanWork_, european_, texture, palette, &european) != 1 || usa.width != european.width ||
            usa.height != european.height || usa.hash == european.hash)
            return false;
        // The last file in the table is the one being compared, as ml_art_walk adds it before the
        // comparison runs.
        add({usa.hash, middleHash(usa.pixels, usa.width, usa.height), usa.width, usa.height,
             static_cast<i32>(table_.files.size()) - 1, texture, palette, false});
        if (isMainMenu(path_) && isSheet(usa.width, usa.height)) {
            // This must be a copy: add appends to the same vector, which may move its elements,
            // and the full record has to stay as it is beside the partial one.
            MlArt partial = table_.records.back();
            partial.key = discRowsHash(usa.pixels);
            partial.partial = true;
            add(partial);
        }
        return true;
    }

    void add(const MlArt &art)
    {
        table_.records.push_back(art);
        logRecord(art, path_);
    }

    // Each edition has its own work, as decoding drops what the same work decoded before and
    // compare needs both textures at once.
    MlView usa_, european_;
    const Path &path_;
    ArtTable &table_;
    MlWork usaWork_, europeanWork_;
};

bool isSame(MlView a, MlView b)
{
    return a.size == b.size && !std::memcmp(a.data, b.data, a.size);
}

// The path begins with the archive's number.
void ml_art_walk(MlView usa, MlView european, const Path &path, ArtTable *table)
{
    // Equal parts end here, which spares unpacking and decoding whole branches of the archives.
    if (isSame(usa, european))
        return;
    if (ml_is_texture_file(usa) && ml_is_texture_file(european)) {
        // The bytes are copied because the view points into an archive that is gone after the
        // comparison, while swaps decode from them later. The file is kept even if none of its
        // textures differ.
        table->files.emplace_back(reinterpret_cast<const char *>(european.data), european.size);
        FileComparison(usa, european, path, table).run();
        return;
    }
    const i32 members = ml_table_count(usa);
    // Members are paired by their number, so tables with different counts can't be matched and are
    // left out.
    if (path.size() > kDeepest + 1 || members != ml_table_count(european))
        return;
    for (i32 member = 1; member <= members; member++) {
        Path inner = path;
        inner.push_back(member);
        ml_art_walk(ml_part(usa, member), ml_part(european, member), inner, table);
    }
}

// Members of the battle archive are walked as they are, the others are unpacked first. A member
// that doesn't unpack in both editions is skipped, and the rest still count.
void compareArchives(i32 number, MlView usa, MlView european, ArtTable *table)
{
    const i32 members = ml_table_count(usa);
    if (members != ml_table_count(european))
        return;
    for (i32 member = 1; member <= members; member++) {
        const MlView part = ml_part(usa, member), europeanPart = ml_part(european, member);
        if (number == kBattleArchive) {
            ml_art_walk(part, europeanPart, {number, member}, table);
            continue;
        }
        // Both must live until the walk returns, since it works on views of them.
        const auto content = MenuArchive_Unpack(part), europeanContent = MenuArchive_Unpack(europeanPart);
        if (content && europeanContent)
            ml_art_walk({content->data(), content->size()}, {europeanContent->data(), europeanContent->size()},
                        {number, member}, table);
    }
}

// The banks lie 31 files apart, except for the battle archive, which has one file per bank. In
// bank 1, archive 449 is 449 + 31 + 3 = 00483.bin and archive 5 is 1 + 5 = 00006.bin.
std::string europeanPath(const char *dataFolder, i32 number, i32 bank)
{
    char name[32];
    std::snprintf(name, sizeof name, "/zuq3eu1/%05d.bin", number == kBattleArchive ? bank + 5 : number + 31 * bank + 3);
    return dataFolder + std::string(name);
}

// Returns null, with the message set, when an archive is missing.
std::unique_ptr<ArtTable> compareEditions(const char *dataFolder, i32 bank, std::string *message)
{
    auto table = std::make_unique<ArtTable>();
    for (i32 file = 0; file < kMlFileCount; file++) {
        MlWork work;
        if (ml_read_one(&work, dataFolder, file, 0)) {
            *message = work.message;
            return nullptr;
        }
        const std::string path = europeanPath(dataFolder, kMlFiles[file].number, bank);
        const std::optional<std::string> european = File_ReadWhole(path.c_str(), kLongestFile);
        if (!european || std::ssize(*european) < kShortestFile) {
            *message = path + " is missing or cannot be read";
            return nullptr;
        }
        compareArchives(kMlFiles[file].number, work.archives[file], viewOf(*european), table.get());
    }
    return table;
}

// Sorting comes first and the pointer is stored last, so that a reader sees either null or a
// finished table. From then on the table isn't freed, and readers keep using it without a lock.
void publish(std::unique_ptr<ArtTable> table)
{
    std::ranges::sort(table->records, {}, &MlArt::key);
    for (const MlArt &art : table->records) {
        table->middles.push_back(art.middle);
        table->sizes[std::countr_zero(static_cast<u32>(art.width))][std::countr_zero(static_cast<u32>(art.height))] =
            true;
    }
    std::ranges::sort(table->middles);
    sArt = table.release();
}

// The range check must come before the lookup, as it keeps the logarithms within 0 to 9. 512 x 128
// is looked up at sizes[9][7].
bool hasSize(const ArtTable &table, i32 width, i32 height)
{
    const auto isSide = [](i32 side) {
        return side >= 1 && side <= 512 && std::has_single_bit(static_cast<u32>(side));
    };
    return isSide(width) && isSide(height) &&
           table.sizes[std::countr_zero(static_cast<u32>(width))][std::countr_zero(static_cast<u32>(height))];
}

// Full and partial keys share one sorted list, so the flag has to match too. Of several records
// with the same key and flag, the first found is taken.
const MlArt *findRecord(const ArtTable &table, u64 key, bool partial)
{
    for (const MlArt &art : std::ranges::equal_range(table.records, key, {}, &MlArt::key)) {
        if (art.partial == partial)
            return &art;
    }
    return nullptr;
}

const MlArt *find_picture(const ArtTable &table, const u8 *pixels, i32 width, i32 height)
{
    const u64 hash = FnvHash_Of(pixels, 4ull * static_cast<u32>(width * height));
    const MlArt *art = findRecord(table, hash, false);
    if (!art && isSheet(width, height))
        art = findRecord(table, discRowsHash(pixels), true);
    if (Port_GetEnv("KLW_ART_LOG"))
        std::fprintf(stderr, "klw: menu art: %dx%d %016lx %s\n", width, height, hash, art ? "swapped" : "not one");
    // The hash covers the bytes but not the shape: 256 x 128 and 128 x 256 have equally many, so
    // the sides are compared as well.
    return art && art->width == width && art->height == height ? art : nullptr;
}

} // namespace

i32 MenuLabels_Art(const char *dataFolder, i32 bank, char *message, i32 size)
try {
    if (bank < 1 || bank > kBanks)
        return -1;
    std::string text;
    std::unique_ptr<ArtTable> table = compareEditions(dataFolder, bank, &text);
    // The count and the text are taken before the table is moved into publish, after which it is
    // null here.
    const i32 count = table ? static_cast<i32>(table->records.size()) : -1;
    if (table) {
        text = std::to_string(count) + " textures in " + std::to_string(table->files.size()) + " texture files";
        publish(std::move(table));
    }
    std::snprintf(message, static_cast<u32>(size), "%s", text.c_str());
    return count;
} catch (const std::bad_alloc &) {
    std::snprintf(message, static_cast<u32>(size), "out of memory");
    return -1;
}

u32 MenuLabels_ArtKey()
{
    return sArt.load() ? kArtKey : 0;
}

// The tests go from cheap to dear: the size, the hash of one row, the hash of the whole picture,
// and only then the decoding under the lock. Until the final copy the pixels are untouched, so a
// return of 0 leaves the game's picture as it was.
i32 MenuLabels_ArtSwap(u8 *pixels, i32 width, i32 height)
{
    const ArtTable *table = sArt;
    if (!table || !pixels || !hasSize(*table, width, height) ||
        !std::ranges::binary_search(table->middles, middleHash(pixels, width, height)))
        return 0;
    const MlArt *art = find_picture(*table, pixels, width, height);
    if (!art)
        return 0;
    const std::lock_guard lock(sArtLock);
    MlWork work;
    MlTexture texture;
    if (ml_texture_palette(&work, viewOf(table->files[art->file]), art->texture, art->palette, &texture) != 1)
        return 0;
    // For a partial record only the first 96 rows are replaced, and rows 96 to 127 keep the port's
    // own entry.
    std::memcpy(pixels, texture.pixels, 4 * width * (art->partial ? kDiscRows : height));
    return 1;
}
