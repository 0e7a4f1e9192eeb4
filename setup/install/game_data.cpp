/*
 * Unpacks an edition's files from the disc image and makes sure that each has the size and CRC-32
 * of the edition's table. select_data_root chooses the folder, and step_data checks the
 * containers' index and starts the extraction. The files go through in the table's order, and the
 * count of finished files serves as the number of the current one, for its path as well as its
 * table entry. Each is kept if it is right, else linked from another edition's folder if it is
 * equal there, else copied from the image. Progress and cancelling are looked after in each block.
 */
#include "setup/install/game_data.h"

#include "platform/clock.h"
#include "platform/file.h"
#include "setup/install/containers.h"
#include "setup/install/files.h"
#include "setup/install/installed.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"

#include <algorithm>
#include <cstdio>
#include <zlib.h>

namespace {

// Tells how far all files are, ten times a second.
class DataProgress {
public:
    explicit DataProgress(std::span<const VerifyEntry> files) : files_(files.size())
    {
        for (const VerifyEntry &file : files)
            total_ += file.size;
        report();
    }

    // The current file counts in full only when it is in its place.
    void inFile(u64 bytes, u64 size)
    {
        // A file of 100 bytes shows 99 at most until fileDone. The larger value stays because a
        // file may be read more than once, as when an old one fails its check and is then copied,
        // and the bar shouldn't go back.
        current_ = std::max(current_, std::min(bytes, size - 1));
        reportNowAndThen();
    }

    void fileDone(u64 size)
    {
        done_ += size;
        current_ = 0;
        filesDone_++;
        // The last file is reported at once, or the final line could be held back by the interval
        // and never come.
        if (filesDone_ == files_)
            report();
        else
            reportNowAndThen();
    }

    std::size_t filesDone() const { return filesDone_; }

private:
    void reportNowAndThen()
    {
        constexpr u64 kInterval = 100'000'000;
        if (Clock_Now() - lastReport_ >= kInterval)
            report();
    }

    void report()
    {
        lastReport_ = Clock_Now();
        std::string line = "@progress";
        // Bytes done, bytes in all, files done, files in all.
        for (const u64 number : {done_ + current_, total_, u64{filesDone_}, u64{files_}})
            line += " " + std::to_string(number);
        Progress_Say(line);
    }

    u64 done_ = 0, total_ = 0, current_ = 0, lastReport_ = 0;
    std::size_t filesDone_ = 0, files_;
};

class Extraction {
public:
    Extraction(GameDisc &disc, const DataFolder &folder)
        : iso_(disc.iso), edition_(*disc.edition), folder_(folder), progress_(edition_.verify)
    {
    }

    void run(const std::string &index);

private:
    void add(const IsoEntry &source);
    void checked_out(const IsoEntry &source, const std::string &name, const VerifyEntry &expected);
    bool share(const std::string &name, const VerifyEntry &expected, const std::string &part);
    void copy(const IsoEntry &source, const std::string &part, const std::string &path, const VerifyEntry &expected);
    FileProgress progressOf(const VerifyEntry &file);

    Iso &iso_;
    const Edition &edition_;
    const DataFolder &folder_;
    // Stands after edition_ because members are initialised in this order and it is built from
    // that edition's table.
    DataProgress progress_;
};

// The containers come by number and the loose files last, as in the table. Another order would
// compare files with the wrong entries.
void Extraction::run(const std::string &index)
{
    for (i32 container = 0; container < kContainers; container++) {
        const std::vector<IsoEntry> files = Container_Files(iso_, index, container);
        // One file too many or too few would shift the number of every later file, so the count is
        // checked before anything of this container is written.
        if (files.size() != edition_.counts[container])
            throw Stop{"Tabla de sectores KLX incompatible."};
        ensure_directories(folder_.path + "zuq4us" + std::to_string(container));
        for (const IsoEntry &file : files)
            add(file);
    }
    ensure_directories(folder_.path + "disc/BIN");
    ensure_directories(folder_.path + "disc/DATA");
    // "disc/BIN/QXR4.BIN" is "BIN/QXR4.BIN" on the disc.
    for (const std::string path : kVerifyLoose)
        add(Container_DiscFile(iso_, path.substr(path.find('/') + 1)));
}

void Extraction::add(const IsoEntry &source)
{
    // Must be taken before fileDone raises the count. After 5 finished files this one is number 5,
    // counted from 0.
    const u32 number = static_cast<u32>(progress_.filesDone());
    checked_out(source, edition_.path(number), edition_.verify[number]);
    progress_.fileDone(source.size);
    check_cancel();
}

void Extraction::checked_out(const IsoEntry &source, const std::string &name, const VerifyEntry &expected)
{
    const std::string path = folder_.path + name;
    if (source.size != expected.size)
        throw Stop{"Tamano incompatible en " + path};
    // The function runs only if the file isn't already there and right. It links or copies, and
    // returns what to say should the rename fail.
    Files_Complete(path, expected, progressOf(expected), [&](const std::string &part) -> std::string {
        if (share(name, expected, part))
            return "Could not finalize the shared language asset.";
        copy(source, part, path, expected);
        return "No se pudo finalizar " + path;
    });
}

bool Extraction::share(const std::string &name, const VerifyEntry &expected, const std::string &part)
{
    // The other edition's file is compared with this edition's entry, so only equal content is
    // linked. Where linking fails, false leads to an ordinary copy.
    return !folder_.shared.empty() &&
           file_crc(folder_.shared + name, expected.size, progressOf(expected)) == expected.crc &&
           share_file(folder_.shared + name, part);
}

// The checksum is made from the bytes on their way to the part file, so the image is read only
// once. Stop may be raised at any block; the caller's PartFile then removes what was written.
void Extraction::copy(const IsoEntry &source, const std::string &part, const std::string &path,
                      const VerifyEntry &expected)
{
    constexpr u64 kBlock = 1 << 20;
    const FileProgress progress = progressOf(expected);
    File file(std::fopen(part.c_str(), "wb"), std::fclose);
    if (!file)
        throw Stop{"No se puede escribir en " + part};
    u32 crc = 0;
    for (u64 done = 0; done < source.size;) {
        const std::string bytes = iso_.read(source.offset + done, std::min(source.size - done, kBlock));
        crc = static_cast<u32>(crc32(crc, reinterpret_cast<const u8 *>(bytes.data()), static_cast<u32>(bytes.size())));
        if (std::fwrite(bytes.data(), 1, bytes.size(), file.get()) != bytes.size())
            throw Stop{"No se pudo guardar " + part};
        done += bytes.size();
        progress(done);
    }
    // Closed by hand, since the smart pointer would drop the result, and a full disk may show only
    // now.
    if (std::fclose(file.release()))
        throw Stop{"No se pudo cerrar " + part};
    // Still before the rename, so wrong data never gets the final name.
    if (crc != expected.crc)
        throw Stop{"Los datos de la ISO no coinciden con KLX W93 Rev2: " + path};
}

FileProgress Extraction::progressOf(const VerifyEntry &file)
{
    // The size is copied, but the Extraction is only pointed to and must outlive the function.
    // check_cancel raises Stop through whatever is reading or copying, so a large file needn't be
    // finished first.
    return [this, size = file.size](u64 bytes) {
        progress_.inFile(bytes, size);
        check_cancel();
    };
}

} // namespace

DataFolder select_data_root(const std::string &root, const Edition &edition)
{
    const auto mark = [](const std::string &folder, bool isEnglish) {
        if (!Installed_MarkLanguage(folder, isEnglish))
            throw Stop{"Could not save the language profile."};
    };
    DataFolder folder = {root + "gamedata/"};
    // The boot program is the last file to be unpacked, so a folder whose first installation
    // stopped earlier counts as free and is used again.
    const bool isTaken = File_Exists((folder.path + kVerifyLoose[kBootProgram]).c_str());
    // The same edition goes into the main folder again, where right files are kept. The other one
    // gets a folder of its own, with the main folder as the source for links.
    if (isTaken && base_english(root) != edition.isEnglish) {
        mark(folder.path, !edition.isEnglish); // one that was unpacked by hand has none, and counts as Spanish
        folder = {Installed_LanguageFolder(root, edition.isEnglish), folder.path};
    }
    ensure_directories(folder.path);
    mark(folder.path, edition.isEnglish);
    return folder;
}

void step_data(GameDisc &disc, const DataFolder &folder)
{
    Progress_BeginStep("Game data");
    const std::string index = Container_ReadIndex(disc.iso);
    // The index tells where the containers' files are, so it has to be right before any of them is
    // looked up.
    if (sha1(index) != disc.edition->index)
        throw Stop{"QXR4.BIN does not match the selected KLX W93 Rev2 profile."};
    ensure_directories(folder.path);
    Progress_Say("@activity extract");
    Extraction(disc, folder).run(index);
    Progress_Say("@ok " + std::to_string(disc.edition->verify.size()) +
                 " KLX files extracted and verified with CRC-32");
}
