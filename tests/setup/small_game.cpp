/*
 * Builds a tiny game in memory and writes it out as a disc image. The constructor joins the files
 * of each container, writes their lengths in sectors into one index, and gives each content to
 * expect(), which notes its size and CRC-32. The container files are noted first and the loose
 * ones after them, and open() makes an image of what was collected.
 */
#include "tests/setup/small_game.h"

#include <zlib.h>

namespace {

constexpr u32 kSector = TestDisc::kSector;

std::string number(u32 value, std::size_t size)
{
    return std::string(reinterpret_cast<const char *>(&value), size);
}

std::string indexRecord(i32 container, const std::vector<u32> &sectors)
{
    constexpr u32 kHeadSize = 282;
    const u32 count = static_cast<u32>(sectors.size());
    std::string record = number(0, 4) + number(kHeadSize + 2 * count, 4) + number(count, 4) + number(count, 4) +
                         "zuq4us" + std::to_string(container) + ".afs";
    // Fills the rest of the head with zeros, so that the sector counts begin at byte 282; with
    // three of them the record has 288 bytes.
    record.resize(kHeadSize);
    for (const u32 sector : sectors)
        record += number(sector, 2);
    return record;
}

} // namespace

SmallGame::SmallGame(Containers containers)
{
    std::string index;
    for (i32 i = 0; i < kContainers; i++) {
        std::string &container = files["DATA/ZUQ4US" + std::to_string(i) + ".AFS"];
        std::vector<u32> sectors;
        for (std::string &file : containers[i]) {
            sectors.push_back((static_cast<u32>(file.size()) + kSector - 1) / kSector);
            // The padding has to come before expect(), as size and checksum are taken of the
            // padded file.
            if (&file != &containers[i].back())
                file.resize(sectors.back() * kSector);
            expect(file);
            container += file;
        }
        index += indexRecord(i, sectors);
        edition.counts[i] = static_cast<u32>(sectors.size());
    }
    for (const std::string path : kVerifyLoose) {
        std::string &file = files[path.substr(path.find('/') + 1)];
        file = path == kVerifyLoose[kIndexFile] ? index : path;
        expect(file);
    }
    edition.index = sha1(index);
    edition.verify = verify;
}

void SmallGame::expect(const std::string &content)
{
    const u32 size = static_cast<u32>(content.size());
    verify.push_back({size, static_cast<u32>(crc32(0, reinterpret_cast<const u8 *>(content.data()), size))});
}

GameDisc SmallGame::open() const
{
    TestDisc disc;
    for (const auto &[path, content] : files)
        disc.add(path, content);
    return {Iso(folder.write("disc.iso", disc.write())), &edition, {}};
}
