// Measures the disc images of a release, for what is built into the programs:
//
//     measure_release editions EN.iso ES.iso      setup/install/known_editions.cpp
//     measure_release base-files EN.iso ES.iso    port/src/core/files/build_identity.cpp
//
// A release may have one of them. The other edition then counts as unknown, and no file passes for it.
#include "setup/install/containers.h"
#include "setup/install/disc_programs.h"
#include "setup/install/editions.h"
#include "setup/install/progress.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <optional>
#include <zlib.h>

namespace {

constexpr VerifyEntry kUnknown = {0, 1}; // no empty file has this checksum

std::optional<Iso> open_image(const char *path)
{
    return std::filesystem::exists(path) ? std::optional<Iso>(path) : std::nullopt;
}

VerifyEntry measure(Iso &iso, const IsoEntry &file)
{
    constexpr u64 kBlock = 1 << 20;
    VerifyEntry entry = {static_cast<u32>(file.size), 0};
    for (u64 done = 0; done < file.size; done += kBlock) {
        const std::string bytes = iso.read(file.offset + done, std::min(file.size - done, kBlock));
        entry.crc = static_cast<u32>(
            crc32(entry.crc, reinterpret_cast<const u8 *>(bytes.data()), static_cast<u32>(bytes.size())));
    }
    return entry;
}

VerifyEntry measure_loose(std::optional<Iso> &iso, i32 file)
{
    const std::string path = kVerifyLoose[file];
    return iso ? measure(*iso, disc_file(*iso, path.substr(path.find('/') + 1))) : kUnknown;
}

void print_edition(std::optional<Iso> iso, const char *suffix)
{
    std::array<std::size_t, kContainers> counts = {};
    std::array<std::string, 3> digests;
    std::printf("constexpr VerifyEntry kVerify%s[] = {\n", suffix);
    if (iso) {
        const std::string index = read_index(*iso);
        const GamePrograms programs = read_programs(*iso);
        digests = {sha1(programs.image), sha1(programs.menu), sha1(index)};
        for (i32 container = 0; container < kContainers; container++) {
            const std::vector<IsoEntry> files = container_files(*iso, index, container);
            counts[container] = files.size();
            for (const IsoEntry &file : files) {
                const VerifyEntry entry = measure(*iso, file);
                std::printf("{%u,%u},\n", entry.size, entry.crc);
            }
        }
    }
    for (i32 file = 0; file < kLooseFiles; file++) {
        const VerifyEntry entry = measure_loose(iso, file);
        std::printf("{%u,%u},\n", entry.size, entry.crc);
    }
    std::printf("};\nconstexpr std::array<u32, kContainers> kVerify%sCount = {%zu, %zu, %zu, %zu};\n", suffix,
                counts[0], counts[1], counts[2], counts[3]);
    std::printf("constexpr const char *kDigests%s[] = {\"%s\", \"%s\", \"%s\"};\n", suffix, digests[0].c_str(),
                digests[1].c_str(), digests[2].c_str());
}

void print_base_files(std::optional<Iso> english, std::optional<Iso> spanish)
{
    for (const i32 file : {kBootProgram, kIndexFile, kMenuProgram}) {
        const VerifyEntry en = measure_loose(english, file), es = measure_loose(spanish, file);
        std::printf("{\"%s\", {%u, %u}, {%#010x, %#010x}},\n", kVerifyLoose[file], es.size, en.size, es.crc, en.crc);
    }
}

void run(const char *what, const char *english, const char *spanish)
{
    if (std::strcmp(what, "editions"))
        return print_base_files(open_image(english), open_image(spanish));
    print_edition(open_image(english), "Eng");
    print_edition(open_image(spanish), "");
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 4) {
        std::fputs("usage: measure_release editions|base-files EN.iso ES.iso\n", stderr);
        return 1;
    }
    try {
        run(argv[1], argv[2], argv[3]);
    } catch (const Stop &reason) {
        std::fprintf(stderr, "measure_release: %s\n", reason.text.c_str());
        return 1;
    }
    return 0;
}
