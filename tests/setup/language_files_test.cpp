/*
 * Tests LanguageFiles_Install, which makes an English edition out of an installed Spanish one and
 * a pack of the files that differ. The fixture unpacks two small games, compares them file by file
 * and packs the differences, so the folder with the unpacked English game is what an install is
 * measured against. A test changes the pack, the base or the installed folder and calls install(),
 * which writes the pack out anew and returns the reason for a stop, or "" for success.
 */
#include "setup/install/files.h"
#include "setup/install/game_data.h"
#include "setup/install/language_files.h"
#include "tests/hostile/outside.h"
#include "tests/setup/language_pack_file.h"
#include "tests/setup/lines.h"
#include "tests/setup/raised.h"
#include "tests/setup/small_game.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;
using testing::StartsWith;

void unpack(const SmallGame &game, const std::string &folder)
{
    GameDisc disc = game.open();
    step_data(disc, {folder});
}

// A Spanish edition is installed, and the English one comes as a pack.
class LanguageFiles : public testing::Test {
protected:
    LanguageFiles()
    {
        beginRun();
        english.edition.isEnglish = true;
        unpack(spanish, base);
        unpack(english, wanted);
        std::vector<PackedFile> differences;
        // A file goes into the pack when its bytes aren't those of the Spanish file at the same
        // path, and i is the number that the pack stores for it. "hello" against "hola" goes in;
        // the 5000 letters that both have don't.
        for (u32 i = 0; i < english.verify.size(); i++) {
            const std::string content = folder.read("wanted/" + english.edition.path(i));
            if (content != folder.read("base/" + english.edition.path(i)))
                differences.push_back({i, content});
        }
        pack = makeLanguagePack("KLXENP01", english.verify.size(), differences);
        // Drops what unpacking the two games has said, so that a test's first line comes from its
        // own install.
        takeLines();
    }

    std::string install()
    {
        const std::string path = folder.write("pack", pack);
        return reasonOf([&] { LanguageFiles_Install(path, english.edition, base, installed); });
    }

    void expectTheWholeEdition() const
    {
        for (u32 i = 0; i < english.verify.size(); i++) {
            const std::string name = english.edition.path(i);
            EXPECT_TRUE(fs::exists(installed + name)) << name;
            EXPECT_EQ(folder.read("installed/" + name), folder.read("wanted/" + name)) << name;
        }
    }

    const TestFolder folder;
    // Not const, since one test moves the base elsewhere. The paths are made from folder, which
    // therefore has to be declared first.
    std::string base = folder / "base/";
    const std::string wanted = folder / "wanted/", installed = folder / "installed/";
    const SmallGame spanish{{{{std::string(5000, 'a'), ""}, {"hola"}, {"same", "si"}, {}}}};
    SmallGame english{{{{std::string(5000, 'a'), ""}, {"hello"}, {"same", "si", "one more"}, {}}}};
    std::string pack;
};

TEST_F(LanguageFiles, WhatIsTheSameIsShared)
{
    ASSERT_EQ(install(), "");
    expectTheWholeEdition();
    // Asks for one file under two names; a copy with the same bytes would not do.
    EXPECT_TRUE(fs::equivalent(base + "zuq4us0/00000.bin", installed + "zuq4us0/00000.bin"));
    const std::vector<std::string> lines = takeLines();
    EXPECT_EQ(lines.front(), "@activity unpack");
    EXPECT_EQ(lines[lines.size() - 2], "@package 100");
    EXPECT_EQ(lines.back(), "@files 14 14");
}

TEST_F(LanguageFiles, AnotherRunMendsWithoutHarmToTheOtherEdition)
{
    ASSERT_EQ(install(), "");
    const auto written = fs::last_write_time(installed + "zuq4us2/00002.bin");
    fs::remove(installed + "zuq4us1/00000.bin");
    // The Spanish file now lies where the English one belongs, and under the .part name too.
    // Writing into either in place would change the base through the link, so the install has to
    // put a new file there.
    ASSERT_TRUE(share_file(base + "zuq4us1/00000.bin", installed + "zuq4us1/00000.bin"));
    ASSERT_TRUE(share_file(base + "zuq4us1/00000.bin", installed + "zuq4us1/00000.bin.part"));
    ASSERT_EQ(install(), "");
    expectTheWholeEdition();
    // A file that was right already isn't written again.
    EXPECT_EQ(fs::last_write_time(installed + "zuq4us2/00002.bin"), written);
    EXPECT_THAT(folder.read("base/zuq4us1/00000.bin"), StartsWith("hola"));
    EXPECT_FALSE(folder.has("installed/zuq4us1/00000.bin.part"));
}

TEST_F(LanguageFiles, WithoutLinksTheyAreCopied)
{
    // /dev/shm is a file system of its own, and hard links can't lead from one file system to
    // another.
    const fs::path elsewhere = "/dev/shm/klexane-test-" + std::to_string(getpid());
    fs::copy(base, elsewhere, fs::copy_options::recursive);
    base = elsewhere / "";
    EXPECT_EQ(install(), "");
    expectTheWholeEdition();
    fs::remove_all(elsewhere);
}

TEST_F(LanguageFiles, WhatDoesNotFitIsRefused)
{
    // Places in the pack: magic (8 bytes), version (4), count (4) and the edition's number of
    // files (8) make 24 bytes, and each entry takes 24 more. In an entry the stored size follows
    // the number (4) and the offset (8), hence 12.
    constexpr std::size_t kVersion = 8, kCount = 12, kFiles = 16, kFirst = 24, kSecond = 48, kStoredSize = 12;
    const auto set = [](std::size_t place, u32 value) {
        return [=](std::string *bytes) { std::memcpy(bytes->data() + place, &value, sizeof(value)); };
    };
    const auto cut = [](std::size_t size) { return [=](std::string *bytes) { bytes->resize(size); }; };
    const std::string badHead = "Invalid bundled English pack.", badEntry = "English pack does not match KLX W93 Rev2.";
    // Each case damages one thing. The edition's files count from 0 to 13, so 14 is one too far,
    // and 60 bytes end within the second entry, which runs from 48 to 72.
    const struct {
        std::function<void(std::string *)> damage;
        std::string reason;
    } cases[] = {
        {cut(10), badHead},
        {set(0, 0), badHead},
        {set(kVersion, 2), badHead},
        {set(kFiles, 13), badHead},
        {set(kCount, 15), "Invalid English pack index."},
        {cut(60), "Invalid English pack index."},
        {set(kFirst, 14), badEntry},
        {set(kSecond, 2), badEntry}, // the first one's number
        {set(kFirst + kStoredSize, 0), badEntry},
        {set(kFirst + kStoredSize, 5000), badEntry}, // behind the end
        {set(kFirst + 4, 20), badEntry},             // within the index
        {[](std::string *bytes) { bytes->back() ^= 1; }, "Corrupt English pack entry: disc/BIN/QXR4.BIN"},
    };
    const std::string whole = pack;
    for (const auto &c : cases) {
        pack = whole;
        c.damage(&pack);
        EXPECT_THAT(install(), StartsWith(c.reason));
    }
    pack = whole;
    // With nothing left in place, the shared file has to come from the base, which is damaged
    // next.
    fs::remove_all(installed);
    folder.write("base/zuq4us0/00000.bin", "damaged");
    EXPECT_EQ(install(), "Spanish base data is missing or incompatible: zuq4us0/00000.bin. Repair it with your Spanish "
                         "W93 Rev2 ISO.");
}

TEST_F(LanguageFiles, SurviveAnyPack)
{
    Outside outside;
    const std::string whole = pack;
    i32 installs = 0;
    tryHostile(40, [&] {
        // A changed pack may be refused or accepted, but an accepted one must give exactly the
        // right files.
        pack = outside.change(whole);
        if (install() == "") {
            expectTheWholeEdition();
            installs++;
        }
        // Files left from this round could make up for what the next pack lacks.
        fs::remove_all(installed);
        takeLines();
    });
    // If no pack were accepted, the check of the files above would never have run.
    EXPECT_GT(installs, 0);
}

} // namespace
