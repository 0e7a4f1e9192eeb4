/*
 * Installs the Portuguese pack over an English installation, from a download or a file of the
 * player's. archiveStart finds the archive in the file, and readContent checks the whole list of
 * entries before anything is written. installFiles then unpacks what has a target and writes it
 * through Replacements, which moves older files to a backup. Until keep is called after the mark
 * is written, leaving install_ptbr_pack by an exception puts the former files back.
 */
#include "setup/install/portuguese_pack.h"

#include "platform/archive.h"
#include "platform/file.h"
#include "setup/install/downloads.h"
#include "setup/install/files.h"
#include "setup/install/installed.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"
#include "setup/install/worker.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

constexpr char kInvalid[] = "PTBR_ARCHIVE_INVALID";

// A download begins with this; the archive follows. A file of the player's may be the archive alone.
struct PackHead {
    char magic[8];
    u32 version;
    u32 size;
    u64 archiveSize;
    u8 unused[40];
};
static_assert(sizeof(PackHead) == 64);

// What a whole pack has at least, by the beginnings of the names in small letters.
struct Minimum {
    // A file counts once if its name begins with any of these; the empty one fits every name.
    std::vector<std::string_view> starts;
    i64 files;
};
// The groups overlap: "ptbr/fonts/a.ttf" counts for the first, second and third line. All of them
// must be met.
const Minimum kMinima[] = {
    {{""}, 500},
    {{"ptbr/"}, 200},
    {{"fonts/", "ptbr/fonts/"}, 5},
    {{"gamedata/game-text/", "ptbr/game-text/"}, 1},
    {{"textures/ptbr/", "ptbr/textures/"}, 200},
};

// The entries keep the archive's own order and include folders, so that an index here is also the
// archive's index. The sums leave folders out.
struct Content {
    std::vector<ArchiveEntry> entries;
    u64 files = 0, bytes = 0;
};

std::string inSmallLetters(std::string name)
{
    std::ranges::transform(name, name.begin(), [](u8 letter) { return std::tolower(letter); });
    return name;
}

bool isAccepted(const ArchiveEntry &entry)
{
    const std::string name = inSmallLetters(entry.name);
    // The added "/" keeps "fonts2/a" from passing as part of "fonts".
    for (const std::string folder : {"ptbr", "fonts", "gamedata/game-text", "textures/ptbr"}) {
        if (name == folder || name.starts_with(folder + "/"))
            return true;
    }
    // Parents of accepted folders, which an archive may list as entries of their own.
    if (name == "gamedata" || name == "textures")
        return true;
    return !entry.isFolder &&
           (name == "jogar em portugues.cmd" || name == "escolher idioma.cmd" || name == "leia-me - portugues.txt");
}

bool isWhole(const Content &content)
{
    constexpr u64 kSmallest = 60'000'000;
    const auto has = [&content](const Minimum &minimum) {
        return std::ranges::count_if(content.entries, [&minimum](const ArchiveEntry &entry) {
                   const std::string name = inSmallLetters(entry.name);
                   return !entry.isFolder && std::ranges::any_of(minimum.starts, [&](std::string_view start) {
                       return name.starts_with(start);
                   });
               }) >= minimum.files;
    };
    return content.bytes >= kSmallest && std::ranges::all_of(kMinima, has);
}

// Where the archive begins in the file.
u64 archiveStart(const std::string &path)
{
    constexpr u64 kLargest = 120'000'000;
    std::error_code error;
    const u64 size = std::filesystem::file_size(path, error);
    std::ifstream file(path, std::ios::binary);
    if (error || size > kLargest || !file)
        throw Stop{kInvalid};
    PackHead head = {};
    file.read(reinterpret_cast<char *>(&head), sizeof(head)); // what is shorter fails below
    // Without the magic the file is taken as a bare archive that begins at 0, except under the
    // download's own ending, where the head is required.
    if (std::memcmp(head.magic, "KLXPTP01", sizeof(head.magic))) {
        if (path.ends_with(".klxlang"))
            throw Stop{kInvalid};
        return 0;
    }
    // The sizes are compared before the published pack is, so a head that doesn't fit the file
    // fails early. A file of 1064 bytes must name an archive of 1000.
    if (head.version != 1 || head.size != sizeof(head) || head.archiveSize != size - sizeof(head) ||
        !Download_IsPublished(path, kPortuguesePackage))
        throw Stop{kInvalid};
    return sizeof(head);
}

Content readContent(const Archive &archive)
{
    constexpr u32 kFewest = 500, kMost = 1000;
    constexpr u64 kLargestFile = 32'000'000, kLargest = 250'000'000;
    if (!archive.isOpen() || archive.count() < kFewest || archive.count() > kMost)
        throw Stop{kInvalid};
    Content content;
    for (u32 i = 0; i < archive.count(); i++) {
        std::optional<ArchiveEntry> entry = archive.entry(i);
        // The check also rewrites the name, with "/" only and a folder's last one cut off.
        // isAccepted and targetOf rely on that form, so it has to come first.
        if (!entry || !valid_zip_relative_path(&entry->name, entry->isFolder) || !isAccepted(*entry))
            throw Stop{kInvalid};
        // Added before folders are skipped: installFiles passes the position in this list to
        // archive.unpack.
        content.entries.push_back(*entry);
        if (entry->isFolder)
            continue;
        content.files++;
        // The order matters: a size is added to the sum only after it has passed the limit for one
        // file, so the sum can't overflow before it is compared.
        if (entry->isLink || entry->size > kLargestFile || (content.bytes += entry->size) > kLargest)
            throw Stop{kInvalid};
    }
    if (!isWhole(content))
        throw Stop{kInvalid};
    return content;
}

// Files of the game's folder that were written anew. Unless all are kept, everything is as it was before.
class Replacements {
public:
    // Keeps a reference: root must live until the destructor has run.
    explicit Replacements(const std::string &root) : root_(root) {}
    ~Replacements();

    void write(const std::string &name, const std::string &content);
    // Forgets the records, which leaves the destructor nothing to undo. The backups stay on the
    // disk.
    void keep() { files_.clear(); }

private:
    struct Replaced {
        std::string path, backup; // empty: there was none
    };

    std::string backUp(const std::string &name);

    const std::string &root_;
    std::vector<Replaced> files_;
};

Replacements::~Replacements()
{
    // Last written, first undone. If a name was written twice, the second backup holds the first
    // new content, and the first backup, restored last, brings back the original.
    for (; !files_.empty(); files_.pop_back()) {
        const auto &[path, backup] = files_.back();
        if (backup.empty())
            std::remove(path.c_str());
        else
            std::rename(backup.c_str(), path.c_str());
    }
}

void Replacements::write(const std::string &name, const std::string &content)
{
    const std::string path = root_ + name;
    ensure_directories(path.substr(0, path.rfind('/')));
    // A file that is right already gets neither a backup nor a record, so installing the same pack
    // again doesn't pile up backups.
    if (File_ReadWhole(path.c_str(), static_cast<i64>(content.size())) == content)
        return;
    const PartFile part(path + ".ptbr-v1.2.part");
    // The new content is written in full beside the target before the old file is moved, so a full
    // disk shows up while the old file is still in place.
    if (!Files_Write(part.path(), content))
        throw Stop{"Could not write Portuguese language data. Check disk space and permissions."};
    // Recorded before the rename: if that fails, the old file has already been moved away, and the
    // destructor must bring it back.
    files_.push_back({path, backUp(name)});
    if (std::rename(part.path().c_str(), path.c_str()))
        throw Stop{"Could not finish writing Portuguese language data."};
}

std::string Replacements::backUp(const std::string &name)
{
    const std::string path = root_ + name;
    if (!File_IsTaken(path.c_str()))
        return "";
    if (!std::filesystem::is_regular_file(path))
        throw Stop{"A folder blocks Portuguese language data at " + path + "."};
    // The backup keeps the file's folders: "PTBR/fonts/a.ttf" goes to
    // "qvo/setup/ptbr-v1.2-originals/PTBR/fonts/a.ttf" if that name is free.
    const std::string backup = unique_backup_path(root_, name, "ptbr-v1.2-originals");
    if (std::rename(path.c_str(), backup.c_str()))
        throw Stop{"Could not preserve an existing file before installing Portuguese language data."};
    return backup;
}

// Below the game's folder; empty for what is not installed.
std::string targetOf(const std::string &name)
{
    constexpr std::string_view kTextures = "textures/PTBR/";
    if (name.starts_with("fonts/"))
        return "PTBR/" + name;
    if (name.starts_with(kTextures))
        return "PTBR/textures/" + name.substr(kTextures.size());
    for (const char *folder : {"PTBR/gamedata/mods/", "PTBR/game-text/", "PTBR/fonts/", "PTBR/textures/"}) {
        if (name.starts_with(folder))
            return name;
    }
    return name == "PTBR/fontes-sem-conflito.txt" ? name : "";
}

void sayProgress(u64 bytes, u64 files, const Content &content)
{
    std::string line = "@progress";
    for (const u64 number : {bytes, content.bytes, files, content.files})
        line += " " + std::to_string(number);
    Progress_Say(line);
}

void installFiles(const Archive &archive, const Content &content, const std::string &root, Replacements *files)
{
    u64 bytesDone = 0, filesDone = 0;
    for (u32 i = 0; i < content.entries.size(); i++) {
        const ArchiveEntry &entry = content.entries[i];
        if (entry.isFolder) {
            ensure_directories(root + entry.name);
            continue;
        }
        check_cancel();
        const std::string target = targetOf(entry.name);
        // Files without a target aren't counted as done, so the progress can end below the totals
        // here; install_ptbr_pack reports the full numbers at the end.
        if (target.empty())
            continue;
        const std::optional<std::string> file = archive.unpack(i);
        if (!file)
            throw Stop{kInvalid};
        files->write(target, *file);
        sayProgress(bytesDone += entry.size, ++filesDone, content);
    }
}

} // namespace

void install_ptbr_pack(const std::string &root, const std::string &source)
{
    Progress_BeginStep("Portuguese (Brazil) language pack");
    const std::string path = source == kDownload ? download_optional(root, true) : source;
    Progress_Say("@activity ptbr-unpack");
    // Tested before the archive is opened, since the pack only adds to the English data.
    if (!installed_language(root, true))
        throw Stop{"PTBR_REQUIRES_ENGLISH"};
    const Archive archive = Archive::inFile(path, archiveStart(path));
    const Content content = readContent(archive);
    Progress_Say("@activity ptbr-unpack");

    // Declared before the first write, so that any exception from here on undoes what was written.
    Replacements files(root);
    installFiles(archive, content, root, &files);
    ensure_directories(root + "qvo/setup");
    // The data must reach the disk before the mark does; otherwise a power cut could leave a mark
    // for files that aren't whole.
    if (!File_SyncDisk(root.c_str()) ||
        !File_Replace((root + kPortugueseMark).c_str(),
                      "Português (Brasil) v1.2\nRequires KLX W93 Rev2 English data. Select Portuguese in the game "
                      "language settings.\n"))
        throw Stop{"Could not save the Portuguese language pack installation marker."};
    // Only now is the installation final: a mark that can't be written still takes the files back.
    files.keep();
    sayProgress(content.bytes, content.files, content);
    Progress_Say("@ok Português (Brasil) v1.2 installed; select Portuguese in the game language settings");
}
