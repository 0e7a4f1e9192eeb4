// Writes what the discs of the sample game's two editions hold: sample_discs SAMPLE FOLDER
//
// The sample data are the English edition. The Spanish one differs as little as the game's real ones do: in one voice,
// the programs and the number of files.
#include "tests/disc/adx.h"
#include "tests/disc/containers.h"
#include "tests/disc/tone.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace {

namespace fs = std::filesystem;

Bytes read(const fs::path &path)
{
    std::ifstream file(path, std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    return Bytes().add(reinterpret_cast<const u8 *>(content.data()), content.size());
}

// A file that was there may be linked to others.
void replace(const fs::path &path, const Bytes &content)
{
    fs::remove(path);
    std::ofstream file;
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    file.write(reinterpret_cast<const char *>(content.data()), content.size());
}

// Where a table of the sample's boot program lies in the program's file.
u32 placeOf(const std::string &table, const fs::path &sample)
{
    constexpr u32 kFirstAddress = 0x00100000, kHeads = 92;
    std::ifstream layout(sample / "tables.txt");
    u32 address, size;
    for (std::string name, source; layout >> name >> source >> std::hex >> address >> std::dec >> size;) {
        if (name == table)
            return kHeads + address - kFirstAddress;
    }
    throw std::runtime_error("the sample has no table " + table);
}

// Nobody sees the difference: the colour is clear.
Bytes spanishProgram(const fs::path &sample)
{
    Bytes program = read(sample / "disc/SLUS_582.13");
    return program.set(placeOf("gFadeColors", sample), u8{1});
}

void writeSpanishData(const fs::path &english, const fs::path &folder)
{
    constexpr i32 kRate = 16000;
    fs::copy(english, folder, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    replace(folder / "disc/SLUS_582.13", spanishProgram(english));
    replace(folder / "disc/BIN/QXRP.BIN", read(english / "disc/BIN/QXRP.BIN").put(u8{'!'}));
    replace(folder / containerPath(2, 32537), writeAdx(playNotes({{440, 0, 1}}, kRate), kRate, false).align(kSector));
    replace(folder / "disc/BIN/QXR4.BIN", writeContainerIndex(folder, kSpanishCounts));
}

void writeDisc(const fs::path &data, const ContainerCounts &counts, const fs::path &folder)
{
    fs::copy(data / "disc", folder, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    for (i32 i = 0; i < static_cast<i32>(counts.size()); i++)
        replace(folder / ("DATA/ZUQ4US" + std::to_string(i) + ".AFS"), writeContainer(data, i, counts[i]));
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 3) {
        std::fputs("usage: sample_discs SAMPLE FOLDER\n", stderr);
        return 1;
    }
    const fs::path english = argv[1], folder = argv[2], spanish = folder / "data";
    fs::create_directories(folder);
    writeSpanishData(english, spanish);
    writeDisc(english, kEnglishCounts, folder / "en");
    writeDisc(spanish, kSpanishCounts, folder / "es");
    return 0;
}
