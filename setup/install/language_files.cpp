/*
 * Builds one edition's data folder out of a pack and the other edition's folder. The pack's index
 * is read and checked as a whole first, into a table with one entry for each file of the edition.
 * Then four threads draw file numbers from a shared counter; a file is unpacked if the table has
 * it and otherwise shared or copied from the other edition. The first failure is kept, stops the
 * other threads before their next file, and is raised again in the calling thread once all are
 * joined.
 */
#include "setup/install/language_files.h"

#include "platform/file.h"
#include "platform/thread.h"
#include "setup/install/files.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"

#include <atomic>
#include <cstring>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>
#include <zlib.h>

namespace {

// Read from the pack as raw bytes, so the order and sizes of the fields are the file format.
struct PackHead {
    char magic[8];
    u32 version;
    u32 entries;
    u64 files; // of the whole edition
};
static_assert(sizeof(PackHead) == 24);

// Packed, because the pack stores these without gaps: with ordinary alignment "offset" would move
// from byte 4 to byte 8 and the entry would take 32 bytes, not 24.
struct [[gnu::packed]] LanguagePackEntry {
    u32 file; // its number in the edition
    u64 offset;
    u32 storedSize; // 0: it isn't in the pack
    u32 size;
    u32 crc;
};
static_assert(sizeof(LanguagePackEntry) == 24);

File open(const std::string &path, const char *problem)
{
    File file(File_Open(path.c_str(), "rb"), std::fclose);
    if (!file)
        throw Stop{problem};
    return file;
}

bool read(std::FILE *file, void *to, std::size_t size)
{
    return std::fread(to, 1, size, file) == size;
}

PackHead readHead(std::FILE *pack, const Edition &edition)
{
    PackHead head;
    if (!read(pack, &head, sizeof(head)) ||
        std::memcmp(head.magic, edition.isEnglish ? "KLXENP01" : "KLXESP01", sizeof(head.magic)) || head.version != 1 ||
        head.files != edition.verify.size())
        throw Stop{"Invalid bundled English pack. Extract the complete ZIP again."};
    return head;
}

bool isRight(const LanguagePackEntry &entry, const VerifyEntry &expected, u64 firstOffset, u64 packSize)
{
    constexpr u64 kMostOverhead = 1 << 20;
    // The offset is compared with the pack's size before the subtraction, which could wrap
    // otherwise. In a pack of 1000 bytes, an entry at 900 may have 100 stored bytes but not 101. A
    // stored size of 0 is refused, since in the table it means that the file isn't in the pack.
    return entry.size == expected.size && entry.crc == expected.crc && entry.storedSize &&
           entry.storedSize <= entry.size + kMostOverhead && entry.offset >= firstOffset && entry.offset <= packSize &&
           entry.storedSize <= packSize - entry.offset;
}

// By file number.
std::vector<LanguagePackEntry> readEntries(const std::string &path, const Edition &edition)
{
    const File pack = open(path, "The bundled English language pack is missing.");
    const u64 size = File_Length(pack.get());
    std::rewind(pack.get());
    const PackHead head = readHead(pack.get(), edition);
    // Data begins behind the index: with 2 entries at 24 + 2 * 24 = 72. An entry that points
    // before that is refused.
    const u64 firstOffset = sizeof(head) + sizeof(LanguagePackEntry) * u64{head.entries};
    if (head.entries > edition.verify.size() || size < firstOffset)
        throw Stop{"Invalid English pack index."};

    // These start out zeroed, so a file that the index doesn't name keeps storedSize 0 and is
    // taken from the other edition.
    std::vector<LanguagePackEntry> entries(edition.verify.size());
    u64 next = 0;
    for (u32 i = 0; i < head.entries; i++) {
        LanguagePackEntry entry;
        if (!read(pack.get(), &entry, sizeof(entry)))
            throw Stop{"Incomplete English pack index."};
        // File numbers must rise, which rules out duplicates: after files 3 and 7 "next" is 8, and
        // another 7 fails. The range is tested before the number is used as an index.
        if (entry.file < next || entry.file >= entries.size() ||
            !isRight(entry, edition.verify[entry.file], firstOffset, size))
            throw Stop{"English pack does not match KLX W93 Rev2."};
        entries[entry.file] = entry;
        next = u64{entry.file} + 1;
    }
    return entries;
}

std::string unpack(std::FILE *pack, const LanguagePackEntry &entry, const std::string &name)
{
    std::string stored(entry.storedSize, 0), content(entry.size, 0);
    if (std::fseek(pack, static_cast<long>(entry.offset), SEEK_SET) || !read(pack, stored.data(), stored.size()))
        throw Stop{"English pack is incomplete. Extract the complete ZIP again."};
    // Goes in as the room in "content" and comes back as the length unpacked. A shorter result is
    // an error too, even if zlib reports success.
    uLongf size = entry.size;
    auto *bytes = reinterpret_cast<Bytef *>(content.data());
    if (uncompress(bytes, &size, reinterpret_cast<const Bytef *>(stored.data()), stored.size()) != Z_OK ||
        size != entry.size || crc32(0, bytes, entry.size) != entry.crc)
        throw Stop{"Corrupt English pack entry: " + name};
    return content;
}

// Four threads share the work.
class LanguageFiles {
public:
    LanguageFiles(const std::string &pack, const Edition &edition, const std::string &base, const std::string &folder)
        : pack_(pack), edition_(edition), base_(base), folder_(folder), entries_(readEntries(pack, edition))
    {
    }

    void install();

private:
    void work();
    void installAll(std::FILE *pack);
    void add(std::FILE *pack, u32 number);
    void share(const std::string &part, const std::string &name, const VerifyEntry &expected);
    void fileDone();
    void fail(const std::string &reason);

    // References to the caller's objects, which must outlive this one.
    const std::string &pack_;
    const Edition &edition_;
    const std::string &base_, &folder_;
    const std::vector<LanguagePackEntry> entries_;
    std::atomic<u32> next_ = 0;
    std::atomic<bool> hasFailed_ = false;

    std::mutex lock_; // guards what follows
    // The start value equals no percentage, so that 0 percent is reported as well.
    u64 filesDone_ = 0, lastPercent_ = UINT64_MAX;
    std::string reason_; // the first
};

void LanguageFiles::install()
{
    constexpr i32 kThreads = 4;
    std::vector<std::thread> threads;
    try {
        for (i32 i = 0; i < kThreads; i++)
            threads.emplace_back([this] { work(); });
    } catch (const std::system_error &) {
        // Threads that did start see the failure and stop. They still have to be joined below, as
        // destroying a joinable thread ends the program.
        fail("Could not start the language installation workers. Try Install.exe again.");
    }
    for (std::thread &thread : threads)
        thread.join();
    // No thread runs any more, so the reason can be read without the lock.
    if (hasFailed_)
        throw Stop{reason_};
}

void LanguageFiles::work()
{
    Thread_GiveWay();
    try {
        // Each thread opens the pack for itself, since a seek in a shared file would disturb the
        // others' reads. The file stays open until installAll returns. Exceptions are caught here
        // because one that leaves a thread's function ends the program.
        installAll(open(pack_, "Could not open the included English language pack.").get());
    } catch (const Stop &stop) {
        fail(stop.text);
    } catch (const std::exception &) {
        fail("Could not finish installing English. Check free space and run Install.exe again.");
    }
}

void LanguageFiles::installAll(std::FILE *pack)
{
    while (!hasFailed_) {
        // The atomic increment gives each number to one thread only. A thread that draws a number
        // past the end is done.
        const u32 number = next_++;
        if (number >= entries_.size())
            return;
        check_cancel();
        add(pack, number);
        fileDone();
    }
}

void LanguageFiles::add(std::FILE *pack, u32 number)
{
    const std::string name = edition_.path(number);
    const VerifyEntry &expected = edition_.verify[number];
    const auto goOn = [](u64) { check_cancel(); };
    Files_Complete(folder_ + name, expected, goOn, [&](const std::string &part) {
        if (!entries_[number].storedSize)
            share(part, name, expected);
        else if (!Files_Write(part, unpack(pack, entries_[number], name)))
            throw Stop{"Could not write the English language data. Check free space."};
        return "Could not finalize English file: " + name;
    });
}

void LanguageFiles::share(const std::string &part, const std::string &name, const VerifyEntry &expected)
{
    const auto goOn = [](u64) { check_cancel(); };
    const std::string source = base_ + name;
    // Checked before it is used, so that a damaged file of the other edition doesn't get into this
    // one.
    if (file_crc(source, expected.size, goOn) != expected.crc)
        throw Stop{"Spanish base data is missing or incompatible: " + name +
                   ". Repair it with your Spanish W93 Rev2 ISO."};
    if (share_file(source, part))
        return;
    const CopyResult copy = Files_Append(source, part, goOn);
    if (copy == CopyResult::kNotOpened)
        throw Stop{"Could not copy the common language files. Check free space."};
    if (copy == CopyResult::kIncomplete)
        throw Stop{"Could not finish copying the English language data."};
}

void LanguageFiles::fileDone()
{
    constexpr u64 kUnpacked = 65; // percent of the pack's installation when it begins here
    const std::lock_guard guard(lock_);
    // The total isn't 0 here, as a file was just done. Of 200 files, the 1st reports 0 percent,
    // the 2nd 1 percent, the 3rd nothing. After 100 files "@package" says 65 + 100 * 35 / 200 =
    // 82. Speaking under the lock keeps the numbers from going backwards.
    const u64 total = entries_.size(), percent = ++filesDone_ * 100 / total;
    if (percent == lastPercent_)
        return;
    lastPercent_ = percent;
    Progress_Say("@package " + std::to_string(kUnpacked + filesDone_ * (100 - kUnpacked) / total));
    Progress_Say("@files " + std::to_string(filesDone_) + " " + std::to_string(total));
}

void LanguageFiles::fail(const std::string &reason)
{
    const std::lock_guard guard(lock_);
    // Only the first caller finds false here; later failures, often mere consequences, don't
    // replace its reason.
    if (!hasFailed_.exchange(true))
        reason_ = reason;
}

} // namespace

void LanguageFiles_Install(const std::string &pack, const Edition &edition, const std::string &base,
                           const std::string &folder)
{
    // Reads and checks the whole index, so a bad pack is refused before a folder is created.
    LanguageFiles files(pack, edition, base, folder);
    for (i32 container = 0; container < kContainers; container++)
        ensure_directories(folder + "zuq4us" + std::to_string(container));
    ensure_directories(folder + "disc/BIN");
    ensure_directories(folder + "disc/DATA");
    Progress_Say("@activity unpack");
    files.install();
}
