#include "setup/install/containers.h"
#include "setup/install/disc.h"
#include "tests/hostile/outside.h"
#include "tests/places.h"
#include "tests/run/folder.h"
#include "tests/setup/disc_image.h"
#include "tests/setup/lines.h"
#include "tests/setup/raised.h"
#include "tests/setup/small_game.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

constexpr u32 kSector = TestDisc::kSector, kRoot = TestDisc::kRoot;

std::vector<std::string> listFiles(const std::string &image)
{
    const TestFolder folder;
    const Iso iso(folder.write("disc", image));
    std::vector<std::string> files;
    for (const IsoEntry &entry : iso.entries())
        files.push_back(entry.path + " " + std::to_string(entry.offset / kSector) + " " + std::to_string(entry.size));
    return files;
}

TEST(DiscImage, FilesAreListedAsTheDiscHasThem)
{
    std::string image = TestDisc().add("BIN/A.BIN", "menu").write();
    EXPECT_THAT(listFiles(image), ElementsAre("BIN/A.BIN 40 4"));

    // A file in two pieces, a name that ends with a point, and one that says it is longer than the directory.
    const std::string records = discRecord(std::string(1, '\0'), 18, kSector, true) + discRecord("BIG;1", 40, 2048) +
                                discRecord("BIG;1", 41, 5) + discRecord("PLAIN.;1", 42, 6);
    image.replace(kRoot, records.size(), records);
    std::string last = discRecord("END", 43, 7);
    last[32] = '\xFF';
    image.replace(kRoot + kSector - last.size(), last.size(), last);
    const std::vector<std::string> files = listFiles(image);
    EXPECT_THAT(files, ElementsAre("BIG 40 2053", "PLAIN 42 6"));
}

TEST(DiscImage, RecordsGoOnInTheNextSector)
{
    std::string image = TestDisc().add("A", "1").write();
    const u32 size = 2 * kSector;
    image.replace(16 * kSector + 166, 4, reinterpret_cast<const char *>(&size), 4);
    const std::string record = discRecord("B", 41, 2);
    image.replace(kRoot + kSector, record.size(), record);
    EXPECT_THAT(listFiles(image), ElementsAre("A 40 1", "B 41 2"));
}

TEST(DiscImage, DirectoriesThatListThemselvesEnd)
{
    std::string image = TestDisc().add("A", "1").write();
    std::string records;
    for (i32 i = 0; i < 50; i++)
        records += discRecord("D" + std::to_string(i), i % 2 ? 18 : 19, kSector, true);
    image.replace(kRoot, records.size(), records);
    image.replace(kRoot + kSector, records.size(), records);
    EXPECT_THAT(listFiles(image), ElementsAre());
}

TEST(DiscImage, EightDirectoriesDeepIsTheEnd)
{
    std::string image = TestDisc().add("A", "1").write();
    for (u32 i = 0; i < 10; i++) {
        const std::string records = discRecord("F" + std::to_string(i), 40, 1) + discRecord("D", 19 + i, kSector, true);
        image.replace(kRoot + i * kSector, records.size(), records);
    }
    const std::vector<std::string> files = listFiles(image);
    ASSERT_EQ(files.size(), 9u);
    EXPECT_EQ(files.back(), "D/D/D/D/D/D/D/D/F8 40 1");
}

const std::string kIncomplete = "The disc image could not be read to its end. It may be incomplete.";

TEST(DiscImage, WhatIsNoImageOrCutIsRefused)
{
    const std::string image = TestDisc().add("A", "1").write();
    std::string supplementary = image, farRoot = image, hugeRoot = image;
    supplementary[16 * kSector] = 2;
    farRoot.replace(16 * kSector + 158, 4, "\xFF\xFF\xFF\xFF");
    hugeRoot.replace(16 * kSector + 166, 4, "\xFF\xFF\xFF\xFF");
    const struct {
        const char *name;
        std::string image, reason;
    } cases[] = {
        {"empty", "", "This file is not a disc image (.iso)."},
        {"short", image.substr(0, 17 * kSector - 1), "This file is not a disc image (.iso)."},
        {"another descriptor", supplementary, "This file is not a disc image (.iso)."},
        {"cut", image.substr(0, 17 * kSector), kIncomplete},
        {"a directory beyond the end", farRoot, kIncomplete},
        {"a directory longer than the image", hugeRoot, kIncomplete},
    };
    for (const auto &c : cases)
        EXPECT_THAT(reasonOf([&c] { listFiles(c.image); }), StartsWith(c.reason)) << c.name;
    EXPECT_EQ(reasonOf([] { Iso("/missing.iso"); }), "The disc image could not be opened: /missing.iso");
}

// A boot program with one section at this address.
std::string bootProgram(u32 sections = 1)
{
    std::string program(200, '\0');
    program.replace(0, 4,
                    "\x7F"
                    "ELF");
    program[32] = 52;
    program[46] = 40;
    program[48] = static_cast<char>(sections);
    return program;
}

TEST(DiscCheck, OtherDiscsAreRefused)
{
    const std::string large((16 << 20) + 1, '\0');
    const struct {
        const char *name;
        TestDisc disc;
        std::string reason;
    } cases[] = {
        {"no boot program", TestDisc().add("BIN/QXRP.BIN", "menu"), "(falta SLUS_582.13).\nOther regions"},
        {"in another place", TestDisc().add("BIN/QXRP.BIN", "menu").add("BIN/SLUS_582.13", bootProgram()), "(falta"},
        {"no menu program", TestDisc().add("SLUS_582.13", bootProgram()), "(falta SLUS_582.13)"},
        {"51 bytes", TestDisc().add("SLUS_582.13", bootProgram().substr(0, 51)).add("BIN/QXRP.BIN", "menu"),
         "Unsupported KLX executable size."},
        {"a large menu program", TestDisc().add("SLUS_582.13", bootProgram()).add("BIN/QXRP.BIN", large),
         "Unsupported KLX executable size."},
        {"52 bytes", TestDisc().add("slus_582.13", bootProgram().substr(0, 52)).add("bin/qxrp.bin", "menu"),
         "Unsupported KLX disc profile."},
        {"sections past the end", TestDisc().add("SLUS_582.13", bootProgram(4)).add("BIN/QXRP.BIN", "menu"),
         "Invalid KLX executable section table."},
        {"an unknown program", TestDisc().add("SLUS_582.13", bootProgram()).add("BIN/QXRP.BIN", "menu"),
         "Unsupported KLX disc profile."},
    };
    const TestFolder folder;
    for (const auto &c : cases) {
        const std::string image = folder.write("disc", c.disc.write());
        EXPECT_THAT(reasonOf([&image] { Step_Disc(image); }), HasSubstr(c.reason)) << c.name;
    }
}

TEST(DiscCheck, BothEditionsAreKnownAndNoMixture)
{
    EXPECT_EQ(Step_Disc(kEnglishDisc).edition, &kEnglishEdition);
    EXPECT_EQ(Step_Disc(kSpanishDisc).edition, &kSpanishEdition);

    Iso english(kEnglishDisc), spanish(kSpanishDisc);
    const TestFolder folder;
    const std::string mixed = folder.write("disc", TestDisc()
                                                       .add("SLUS_582.13", english.read(*english.find("SLUS_582.13")))
                                                       .add("BIN/QXRP.BIN", spanish.read(*spanish.find("BIN/QXRP.BIN")))
                                                       .write());
    EXPECT_THAT(reasonOf([&mixed] { Step_Disc(mixed); }), StartsWith("Unsupported KLX disc profile."));
}

// Of each part of the image something else is changed, and the rest stays in its place.
TEST(DiscCheck, SurvivesAnyImage)
{
    SmallGame game;
    game.files["SLUS_582.13"] = bootProgram();
    TestDisc disc;
    for (const auto &[path, content] : game.files)
        disc.add(path, content);
    const std::string whole = disc.write();
    const std::size_t index = whole.find("zuq4us0.afs"), program = whole.find(bootProgram().substr(0, 4));
    const std::size_t parts[] = {16 * kSector + 156, kRoot, kRoot + kSector, kRoot + 2 * kSector, index - 16, program};
    Outside outside;
    std::size_t files = 0;
    tryHostile(1'000, [&] {
        std::string image = whole;
        for (const std::size_t part : parts) {
            const std::string changed = outside.below(2) ? outside.change(image.substr(part, 300)) : "";
            image.replace(part, changed.size(), changed);
        }
        reasonOf([&] {
            Iso iso(game.folder.write("disc.iso", image));
            const std::string index = Container_ReadIndex(iso);
            for (i32 container = 0; container < kContainers; container++)
                for (const IsoEntry &file : Container_Files(iso, index, container))
                    files += iso.read(file).size() == file.size;
            DiscPrograms_Read(iso);
        });
        takeLines();
    });
    EXPECT_GT(files, 0u);
}

} // namespace
