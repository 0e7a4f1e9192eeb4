// Measures a release, for what is built into the programs:
//
//     measure_release editions EN.iso ES.iso      setup/install/known_editions.cpp
//     measure_release base-files EN.iso ES.iso    port/src/core/files/build_identity.cpp
//     measure_release packs FOLDER                setup/install/known_packs.cpp
//
// A release may have one of the images. The other edition then counts as unknown, and no file passes for it. So it is
// with packs.
#include "online/digest.h"
#include "platform/archive.h"
#include "platform/file.h"
#include "setup/install/containers.h"
#include "setup/install/disc_programs.h"
#include "setup/install/editions.h"
#include "setup/install/files.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"

#include <cinttypes>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <optional>
#include <zlib.h>

namespace {

constexpr VerifyEntry kUnknown = {0, 1}; // no empty file has this checksum

std::optional<Iso> openImage(const char *path)
{
    return std::filesystem::exists(path) ? std::optional<Iso>(path) : std::nullopt;
}

VerifyEntry measure(Iso &iso, const IsoEntry &file)
{
    constexpr u64 kBlock = 1 << 20;
    VerifyEntry entry = {static_cast<u32>(file.size), 0};
    // Reads at most 1 MiB at a time, so a large file needn't fit in memory: 2.5 MiB are read as 1,
    // 1 and 0.5. The checksum so far is the start value for the next block, which gives the same
    // result as one pass over the whole file.
    for (u64 done = 0; done < file.size; done += kBlock) {
        const std::string bytes = iso.read(file.offset + done, std::min(file.size - done, kBlock));
        entry.crc = static_cast<u32>(
            crc32(entry.crc, reinterpret_cast<const u8 *>(bytes.data()), static_cast<u32>(bytes.size())));
    }
    return entry;
}

VerifyEntry measureLoose(std::optional<Iso> &iso, i32 file)
{
    const std::string path = kVerifyLoose[file];
    // The names in kVerifyLoose begin with a folder that is cut off for the disc: "x/A.BIN" is
    // looked up as "A.BIN". A name without a slash stays whole, since npos + 1 is 0.
    return iso ? measure(*iso, Container_DiscFile(*iso, path.substr(path.find('/') + 1))) : kUnknown;
}

void printEdition(std::optional<Iso> iso, const char *suffix)
{
    // These stay zero and empty without an image. The declarations are printed all the same, so
    // the generated source keeps its names; the table then has just the loose files, each as
    // unknown.
    std::array<std::size_t, kContainers> counts = {};
    std::array<std::string, 3> digests;
    std::printf("constexpr VerifyEntry kVerify%s[] = {\n", suffix);
    if (iso) {
        const std::string index = Container_ReadIndex(*iso);
        const GamePrograms programs = DiscPrograms_Read(*iso);
        // The digests are printed in this order, so whoever reads kDigests has to expect program,
        // menu, index.
        digests = {sha1(programs.image), sha1(programs.menu), sha1(index)};
        for (i32 container = 0; container < kContainers; container++) {
            const std::vector<IsoEntry> files = Container_Files(*iso, index, container);
            // The table runs through all containers without a gap. These counts are what tells a
            // reader where one ends: with counts of 10 and 5, the second container has entries 10
            // to 14.
            counts[container] = files.size();
            for (const IsoEntry &file : files) {
                const VerifyEntry entry = measure(*iso, file);
                std::printf("{%u,%u},\n", entry.size, entry.crc);
            }
        }
    }
    // The loose files follow the last container, in the order of kVerifyLoose.
    for (i32 file = 0; file < kLooseFiles; file++) {
        const VerifyEntry entry = measureLoose(iso, file);
        std::printf("{%u,%u},\n", entry.size, entry.crc);
    }
    // Four places are written out here, so a change of kContainers needs a change of this line.
    std::printf("};\nconstexpr std::array<u32, kContainers> kVerify%sCount = {%zu, %zu, %zu, %zu};\n", suffix,
                counts[0], counts[1], counts[2], counts[3]);
    std::printf("constexpr const char *kDigests%s[] = {\"%s\", \"%s\", \"%s\"};\n", suffix, digests[0].c_str(),
                digests[1].c_str(), digests[2].c_str());
}

void printBaseFiles(std::optional<Iso> english, std::optional<Iso> spanish)
{
    for (const i32 file : {kBootProgram, kIndexFile, kMenuProgram}) {
        const VerifyEntry en = measureLoose(english, file), es = measureLoose(spanish, file);
        // Spanish comes first in both pairs, although the images are given as English, then
        // Spanish. The checksums are padded to eight hex digits: 255 becomes 0x000000ff.
        std::printf("{\"%s\", {%u, %u}, {%#010x, %#010x}},\n", kVerifyLoose[file], es.size, en.size, es.crc, en.crc);
    }
}

// As in setup/install/packs.h.
std::string describe(const std::string &name, const std::string &path)
{
    std::error_code missing;
    const u64 size = std::filesystem::file_size(path, missing);
    // An empty file counts as missing, too. Both get size 0 and an empty digest.
    const bool isThere = !missing && size;
    return "{\"" + name + "\", " + std::to_string(isThere ? size : 0) + ", \"" +
           (isThere ? UpdSha256_File(path.c_str()).value() : "") + "\"}";
}

void printTextures(const std::string &name, const std::string &path)
{
    const Archive archive = Archive::inFile(path);
    std::string folder;
    u64 files = 0, bytes = 0;
    // An archive that can't be opened skips the loop, and the pack is printed with an empty folder
    // name and zeros.
    for (u32 i = 0; archive.isOpen() && i < archive.count(); i++) {
        std::optional<ArchiveEntry> entry = archive.entry(i);
        // hasItsTextures refuses a pack with such an entry, so none is described here.
        if (!entry || !valid_zip_relative_path(&entry->name, entry->isFolder))
            throw Stop{name + " has an entry that can't be unpacked safely"};
        // Set anew by each entry: "HD/a.dds" gives "HD". The last one stands, which relies on a
        // single top folder, as hasItsTextures demands.
        folder = entry->name.substr(0, entry->name.find('/'));
        files += !entry->isFolder;
        bytes += entry->size;
    }
    std::printf("const TexturePack kTexturePack = {%s, \"%s\", %" PRIu64 ", %" PRIu64 "};\n",
                describe(name, path).c_str(), folder.c_str(), files, bytes);
}

void printPacks(const std::string &folder)
{
    const auto measured = [&folder](const std::string &name) { return describe(name, folder + "/" + name); };
    // The pieces are joined in this order, so ".001" has to come first.
    const std::string textures = "KLX-HD-Light-v1.0.zip", pieces[] = {textures + ".001", textures + ".002"};
    std::printf("const PackFile kLanguagePackages[2] = {%s, %s};\n", measured("spanish-w93rev2.klxlang").c_str(),
                measured("english-w93rev2.klxlang").c_str());
    std::printf("const PackFile kPortuguesePackage = %s;\n", measured("portuguese-w93rev2.klxlang").c_str());
    std::printf("const PackFile kTexturePieces[2] = {%s, %s};\n", measured(pieces[0]).c_str(),
                measured(pieces[1]).c_str());
    std::printf("const PackFile kOldTexturePack = %s;\n", measured("qxr klx HD v1.07.zip").c_str());

    // The pieces are only together an archive, and too large to have it in memory.
    const PartFile whole(textures + ".part");
    for (const std::string &piece : pieces) {
        // Only a copy that breaks off ends the run. A piece that can't be opened is passed over,
        // because a release may lack it.
        if (Files_Append(folder + "/" + piece, whole.path(), [](u64) {}) == CopyResult::kIncomplete)
            throw Stop{"the disk is full"};
    }
    // Described under the name of the zip, though it is read from the ".part" file.
    printTextures(textures, whole.path());
}

void run(const std::string &what, char **paths)
{
    if (what == "packs")
        return printPacks(paths[0]);
    if (what == "base-files")
        return printBaseFiles(openImage(paths[0]), openImage(paths[1]));
    // The suffix goes into the names of the tables: kVerifyEng for English, plain kVerify for
    // Spanish.
    printEdition(openImage(paths[0]), "Eng");
    printEdition(openImage(paths[1]), "");
}

} // namespace

int main(int argc, char **argv)
{
    // argc includes the program's name: "packs" takes one path and makes 3, the others take two
    // and make 4. The first test has to come first, as argv[1] may not be there.
    if (argc < 3 || argc != (std::strcmp(argv[1], "packs") ? 4 : 3)) {
        std::fputs("usage: measure_release editions|base-files EN.iso ES.iso\n"
                   "       measure_release packs FOLDER\n",
                   stderr);
        return 1;
    }
    try {
        run(argv[1], argv + 2);
    } catch (const Stop &reason) {
        std::fprintf(stderr, "measure_release: %s\n", reason.text.c_str());
        return 1;
    }
    return 0;
}
