/*
 * Lists the textures of packs, loose or in ZIP archives, and reads single ones later.
 * PackFiles_Find picks the root folder, and a Finder walks it in a fixed order, keeping the files
 * whose names parse as hashes. A listed file holds either a path or the index of an archive and of
 * a member in it, which PackFiles_Read uses to load the content. The archives in sZip are
 * therefore left open after the search.
 */
#include "gs/texture/packs/pack_files.h"

#include "core/environment.h"

#include <SDL3/SDL_filesystem.h>
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <strings.h>
#include <zip.h>

namespace fs = std::filesystem;

namespace {

constexpr const char *kLightPack = "KLX-HD-Light-v1.0.zip"; // complete in itself: nothing else beside it counts
constexpr const char *kBrazilianFolder = "PTBR";
// 128 MiB; checked when a member is listed and again when it is read.
constexpr u64 kLargestMember = 0x8000000;
constexpr i32 kMostArchives = 32;

zip_t *sZip[kMostArchives];
i32 sZipCount;

bool sameName(const std::string &a, const char *b)
{
    return strcasecmp(a.c_str(), b) == 0;
}

bool endsWith(std::string_view name, std::string_view ending)
{
    // The name has to be longer than the ending, so a file called just ".png" doesn't count.
    return name.size() > ending.size() &&
           strncasecmp(name.data() + name.size() - ending.size(), ending.data(), ending.size()) == 0;
}

bool parseHex(std::string_view text, u64 *value)
{
    // 64 bits hold 16 hex digits at most. from_chars stops at the first character that isn't a
    // digit, so the end is compared as well: "12x" is refused.
    if (text.empty() || text.size() > 16)
        return false;
    const char *end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, *value, 16);
    return result.ec == std::errc{} && result.ptr == end;
}

class Finder {
public:
    explicit Finder(const char *brazilianRoot) : brazilianRoot_(brazilianRoot)
    {
        if (brazilianRoot)
            readIgnored(std::string(brazilianRoot) + "/fontes-sem-conflito.txt");
    }

    std::vector<TexPackFile> files;

    // The folder must end in a slash, because names are appended to it as they are. Files are
    // added folder by folder in the order of sortedNames.
    void walk(const std::string &folder)
    {
        // Links can lead in circles.
        std::error_code error;
        const fs::path real = fs::canonical(folder, error);
        if (error || !visited_.insert(real.native()).second)
            return;
        for (const std::string &name : sortedNames(folder)) {
            if (!brazilianRoot_ && sameName(name, kBrazilianFolder))
                continue;
            const std::string path = folder + name;
            if (fs::is_directory(path, error))
                walk(path + "/");
            else if (endsWith(name, ".zip"))
                addArchive(path);
            else
                add(folder, name, -1, 0);
        }
    }

    // Forgets the folders seen so far, so that one which an earlier walk has reached is listed
    // again in its place in this walk.
    void walkAnew(const std::string &folder)
    {
        visited_.clear();
        walk(folder);
    }

    void addArchive(const std::string &path)
    {
        // Archives beyond the 32nd are left out, as are those that can't be opened.
        if (sZipCount == kMostArchives)
            return;
        zip_t *archive = zip_open(path.c_str(), ZIP_RDONLY, nullptr);
        if (!archive)
            return;
        sZip[sZipCount++] = archive;
        const std::size_t before = files.size();
        const zip_int64_t members = zip_get_num_entries(archive, 0);
        for (zip_int64_t i = 0; i < members; i++)
            addMember(path, archive, static_cast<u64>(i));
        std::fprintf(stderr, "klx: ZIP texture pack: %u textures in %s (read on demand)\n",
                     static_cast<u32>(files.size() - before), path.c_str());
    }

    // The names of a folder in the same order on every system.
    static std::vector<std::string> sortedNames(const std::string &folder)
    {
        std::vector<std::string> names;
        std::error_code error;
        for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
            names.push_back(entry->path().filename().native());
        std::sort(names.begin(), names.end(), [](const std::string &a, const std::string &b) {
            // Names that differ only in case are ordered by their bytes, so the result doesn't
            // depend on the order in which the system lists them.
            const int order = strcasecmp(a.c_str(), b.c_str());
            return order ? order < 0 : a < b;
        });
        return names;
    }

private:
    const char *brazilianRoot_;
    std::set<std::string> visited_;
    std::vector<u64> ignored_; // texture hashes

    void readIgnored(const std::string &path)
    {
        std::ifstream list(path);
        // Takes one hash from the start of each line, 1024 at most. strtoull stops at the first
        // character that isn't a hex digit, so other text may follow. A file that can't be opened
        // leaves the list empty.
        for (std::string line; ignored_.size() < 1024 && std::getline(list, line);)
            ignored_.push_back(std::strtoull(line.substr(0, 79).c_str(), nullptr, 16));
    }

    void addMember(const std::string &path, zip_t *archive, u64 member)
    {
        zip_stat_t stat;
        constexpr u64 kNeeded = ZIP_STAT_NAME | ZIP_STAT_SIZE;
        // Name and size may only be used when libzip has marked them as valid.
        if (zip_stat_index(archive, member, 0, &stat) != 0 || (stat.valid & kNeeded) != kNeeded)
            return;
        const bool encrypted = stat.valid & ZIP_STAT_ENCRYPTION_METHOD && stat.encryption_method != ZIP_EM_NONE;
        const std::string name = stat.name;
        if (encrypted || stat.size > kLargestMember || name.empty() || name.back() == '/')
            return;
        const std::size_t folder = name.rfind('/') + 1; // 0 without one
        // Member "x/1a-13.png" of "a.zip" gets the path "a.zip!/x/1a-13.png" and is parsed as
        // "1a-13.png". Its archive is the one added last, hence sZipCount - 1.
        add(path + "!/" + name.substr(0, folder), name.substr(folder), sZipCount - 1, member);
    }

    void add(const std::string &folder, const std::string &name, i32 zip, u64 member)
    {
        // Loose files and members both end up here. zip is -1 for a loose file, which is how
        // PackFiles_Read tells them apart.
        TexPackFile file{{}, folder + name, zip, member};
        if (!PackFiles_ParseName(name, &file.name))
            return;
        if (std::find(ignored_.begin(), ignored_.end(), file.name.texHash) == ignored_.end())
            files.push_back(std::move(file));
    }
};

// The folder with the packs, ending in a slash; empty when there is none.
std::string findRoot(const char *brazilianRoot)
{
    std::error_code error;
    std::string root;
    // A chosen folder has no fallback: if it doesn't exist, there are no packs. Without a choice,
    // the folder beside the program comes first, then the one in the working directory, then the
    // one in the Brazilian data.
    if (const char *chosen = Port_GetEnv("KLW_TEXTURES")) {
        root = chosen;
    } else {
        const char *program = SDL_GetBasePath();
        root = std::string(program ? program : "") + "textures";
        if (!fs::is_directory(root, error))
            root = "textures";
        if (!fs::exists(root, error) && brazilianRoot)
            root = std::string(brazilianRoot) + "/textures";
    }
    if (root.empty() || !fs::is_directory(root, error))
        return {};
    if (root.back() != '/' && root.back() != '\\')
        root += '/';
    return root;
}

u8 *readMember(const TexPackFile &file, u64 *bytes)
{
    zip_t *archive = sZip[file.zip];
    zip_stat_t stat;
    if (zip_stat_index(archive, file.member, 0, &stat) != 0 || stat.size > kLargestMember)
        return nullptr;
    zip_file_t *member = zip_fopen_index(archive, file.member, 0);
    if (!member)
        return nullptr;
    // One byte more than needed, so that an empty member doesn't ask malloc for 0 bytes, for which
    // it may return null.
    u8 *content = static_cast<u8 *>(std::malloc(stat.size + 1));
    const bool complete = content && zip_fread(member, content, stat.size) == static_cast<zip_int64_t>(stat.size);
    zip_fclose(member);
    if (!complete) {
        std::free(content);
        return nullptr;
    }
    *bytes = stat.size;
    return content;
}

u8 *readLoose(const std::string &path, u64 *bytes)
{
    std::error_code error;
    // An empty file, or one whose size can't be found out, is treated like a missing one.
    const u64 size = fs::is_regular_file(path, error) ? fs::file_size(path, error) : 0;
    std::FILE *file = size && !error ? std::fopen(path.c_str(), "rb") : nullptr;
    if (!file)
        return nullptr;
    u8 *content = static_cast<u8 *>(std::malloc(size));
    // A short read counts as a failure, so the caller gets either the whole content or null.
    const bool complete = content && std::fread(content, 1, size, file) == size;
    std::fclose(file);
    if (!complete) {
        std::free(content);
        return nullptr;
    }
    *bytes = size;
    return content;
}

} // namespace

// Splits a name into two or three hex fields: "1a2b-3c-13.png" gives 0x1a2b, 0x3c and 0x13, while
// "1a2b-13.png" leaves the middle one at 0 and the last flag false. The last field is cut to 32
// bits.
bool PackFiles_ParseName(std::string_view file, TexPackName *name)
{
    if (file.size() <= 7 || (!endsWith(file, ".png") && !endsWith(file, ".dds")))
        return false;
    file.remove_suffix(4);
    u64 fields[3];
    u32 count = 0;
    for (;;) {
        const std::size_t end = file.find('-');
        // The count is checked first, so a fourth field is refused before it could be written past
        // the array. An empty field, as after a dash at the end, fails in parseHex.
        if (count == 3 || !parseHex(file.substr(0, end), &fields[count++]))
            return false;
        if (end == file.npos)
            break;
        file.remove_prefix(end + 1);
    }
    if (count < 2)
        return false;
    *name = {fields[0], count == 3 ? fields[1] : 0, static_cast<u32>(fields[count - 1]), count == 3};
    return true;
}

std::vector<TexPackFile> PackFiles_Find(std::string *root)
{
    const char *brazilianRoot = Port_GetEnv("KLX_PTBR_ROOT");
    *root = findRoot(brazilianRoot);
    if (root->empty())
        return {};
    Finder finder(brazilianRoot);
    // The Brazilian textures come first in the list, and they stay in it even when the light pack
    // is found below.
    if (brazilianRoot)
        finder.walkAnew(std::string(brazilianRoot) + "/textures/");
    for (const std::string &name : Finder::sortedNames(*root)) {
        if (sameName(name, kLightPack)) {
            finder.addArchive(*root + name);
            // A plain return would copy the list, since a member of a local object isn't moved by
            // itself.
            return std::move(finder.files);
        }
    }
    finder.walkAnew(*root);
    return std::move(finder.files);
}

// The content comes from malloc and belongs to the caller, who has to free it. On null, bytes is
// left untouched.
u8 *PackFiles_Read(const TexPackFile &file, u64 *bytes)
{
    return file.zip < 0 ? readLoose(file.path, bytes) : readMember(file, bytes);
}
