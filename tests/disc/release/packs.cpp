// Writes the packs that the sample release offers: sample_packs ENGLISH SPANISH RELEASE
//
// The first two are the folders with the editions' data.
#include "tests/disc/containers.h"
#include "tests/setup/language_pack_file.h"
#include "tests/setup/zip_file.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <numeric>

namespace {

namespace fs = std::filesystem;

// A file that cannot be opened gives an empty string, not an error.
std::string read(const fs::path &path)
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void write(const fs::path &path, std::string_view content)
{
    std::ofstream file;
    // Set before the file is opened, so that a failed open throws as well as a failed write.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    file.write(content.data(), static_cast<std::streamsize>(content.size()));
}

// What the other edition has otherwise, or not at all.
std::vector<PackedFile> differences(const fs::path &edition, const ContainerCounts &counts)
{
    constexpr u32 kIndex = 0, kMenuProgram = 1, kBootProgram = 7;
    // A pack numbers its files through all containers: those of container 2 start behind the first
    // two, and the loose files behind all containers.
    const u32 voices = counts[0] + counts[1], loose = std::accumulate(counts.begin(), counts.end(), 0u);
    std::vector<PackedFile> files = {{voices + 32537, read(edition / containerPath(2, 32537))}};
    // Only the edition with more files has any here. If the counts were 100 and 103, the larger
    // would add 100, 101 and 102, and the smaller none.
    for (u32 number = std::min(kEnglishCounts[2], kSpanishCounts[2]); number < counts[2]; number++)
        files.push_back({voices + number, read(edition / containerPath(2, number))});
    files.push_back({loose + kIndex, read(edition / "disc/BIN/QXR4.BIN")});
    files.push_back({loose + kMenuProgram, read(edition / "disc/BIN/QXRP.BIN")});
    files.push_back({loose + kBootProgram, read(edition / "disc/SLUS_582.13")});
    return files;
}

void writeLanguagePack(const fs::path &edition, const ContainerCounts &counts, std::string_view magic,
                       const fs::path &path)
{
    // The loose files have the numbers 0 to 7 behind the containers, so the boot program is the
    // last. As the start value this also makes the sum 64 bits wide.
    constexpr u64 kLooseFiles = 8;
    write(path, makeLanguagePack(magic, std::accumulate(counts.begin(), counts.end(), kLooseFiles),
                                 differences(edition, counts)));
}

// The labels are real, so that the game offers Portuguese. The rest has the size that a whole pack must have.
void writePortuguesePack(const fs::path &path)
{
    constexpr u32 kVersion = 1, kHeadSize = 64;
    const std::string filler(120'000, '\0');
    // The path of the labels is relative, so the program has to run in the folder that contains
    // port.
    std::vector<ZipMember> members = {
        {"PTBR/game-text/translations/labels/pt-BR.json", read("port/translations/labels/pt-BR.json")}};
    // With the labels, the 5 fonts and 495 textures make 501 members, and the filler alone comes
    // to 60,000,000 bytes before it is packed.
    for (i32 i = 0; i < 5; i++)
        members.push_back({"fonts/sample-" + std::to_string(i) + ".ttf", filler});
    for (i32 i = 0; i < 495; i++)
        members.push_back({"PTBR/textures/sample-" + std::to_string(i) + ".dds", filler});
    // writeZip needs a file to write to, so the archive takes a detour through one beside the
    // pack, which is removed once it is read back.
    const fs::path archivePath = path.string() + ".zip";
    writeZip(archivePath, members);
    const std::string archive = read(archivePath);
    fs::remove(archivePath);
    // The fields must add up to kHeadSize: 8 for the magic, 4 each for version and head size, 8
    // for the archive's size and 40 zeros make 64. The archive follows directly.
    const Bytes head = Bytes()
                           .add(reinterpret_cast<const u8 *>("KLXPTP01"), 8)
                           .put(kVersion)
                           .put(kHeadSize)
                           .put(u64{archive.size()})
                           .zeros(40);
    write(path, std::string(head.data(), head.data() + head.size()) + archive);
}

// Cut in two for the download.
void writeTextures(const fs::path &release)
{
    const fs::path path = release / "KLX-HD-Light-v1.0.zip";
    // A name that ends in a slash is a folder in a zip file, so this member has no content.
    std::vector<ZipMember> members = {{"Sample textures/"}};
    for (const char *name : {"mill", "plaza", "sky"})
        members.push_back({std::string("Sample textures/") + name + ".dds", "DDS " + std::string(200, '\0')});
    writeZip(path, members);
    const std::string archive = read(path);
    fs::remove(path);
    // The second part begins where the first ends and takes the odd byte: 7 bytes become 3 and 4.
    // Joined in this order they are the archive again.
    write(path.string() + ".001", std::string_view(archive).substr(0, archive.size() / 2));
    write(path.string() + ".002", std::string_view(archive).substr(archive.size() / 2));
    write(release / "qxr klx HD v1.07.zip", "an older pack");
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 4) {
        std::fputs("usage: sample_packs ENGLISH SPANISH RELEASE\n", stderr);
        return 1;
    }
    // The release folder must exist already, since nothing here creates it and write throws
    // without it.
    const fs::path release = argv[3];
    writeLanguagePack(argv[1], kEnglishCounts, "KLXENP01", release / "english-w93rev2.klxlang");
    writeLanguagePack(argv[2], kSpanishCounts, "KLXESP01", release / "spanish-w93rev2.klxlang");
    writePortuguesePack(release / "portuguese-w93rev2.klxlang");
    writeTextures(release);
    return 0;
}
