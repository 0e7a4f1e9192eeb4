/*
 * Tests install_ptbr_pack with the sample release's Portuguese pack, either downloaded from the
 * local PackService or read from a file. The fixture links the sample's disc into a fresh folder
 * and writes the pack's archive, without the download's head, as pack.zip. Tests change that
 * archive or the folder, install, and look at the reason for a stop and at the files. They expect
 * a pack to go in as a whole or leave the player's files as they were.
 */
#include "platform/file.h"
#include "setup/install/installed.h"
#include "setup/install/portuguese_pack.h"
#include "setup/install/worker.h"
#include "tests/places.h"
#include "tests/setup/lines.h"
#include "tests/setup/pack_service.h"
#include "tests/setup/raised.h"
#include "tests/setup/zip_file.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

namespace fs = std::filesystem;
using testing::Contains;
using testing::HasSubstr;

constexpr char kInvalid[] = "PTBR_ARCHIVE_INVALID";
constexpr std::size_t kHeadSize = 64; // of the download, before its archive
constexpr char kLabels[] = "PTBR/game-text/translations/labels/pt-BR.json";

class PortuguesePack : public testing::Test {
protected:
    PortuguesePack()
    {
        beginRun();
        folder.link(std::string(kSampleFolder) + "/disc", "gamedata/disc");
        folder.write("pack.zip", pack.substr(kHeadSize));
    }

    std::string install(const std::string &source)
    {
        return reasonOf([&] { install_ptbr_pack(root, source); });
    }

    const std::string pack =
        File_ReadWhole((std::string(kReleaseFolder) + "/portuguese-w93rev2.klxlang").c_str()).value();
    const TestFolder folder;
    const std::string root = folder.path() / "";
};

TEST_F(PortuguesePack, TheDownloadIsInstalledForTheGame)
{
    // Has to come before the install, since it points KLW_DOWNLOADS at the local server.
    PackService::start();
    ASSERT_EQ(install(kDownload), "");
    EXPECT_THAT(folder.read(kLabels), HasSubstr("\"locale\": \"pt-BR\""));
    EXPECT_TRUE(folder.has("PTBR/fonts/sample-0.ttf"));
    EXPECT_EQ(folder.read(kPortugueseMark).size(), 110u);
    const std::vector<std::string> lines = takeLines();
    EXPECT_THAT(lines, Contains("@activity ptbr-unpack").Times(2));
    EXPECT_EQ(lines.back(), "@ok Português (Brasil) v1.2 installed; select Portuguese in the game language settings");
}

TEST_F(PortuguesePack, FilesThatItReplacesAreKept)
{
    const std::string font = "PTBR/fonts/sample-0.ttf", backup = "qvo/setup/ptbr-v1.2-originals/" + font;
    folder.write(font, "the player's");
    // Neither added member belongs to the pack: one has its folder in the wrong letter case, the
    // other lies outside of it. They are left out without making the pack invalid.
    changeZip(folder / "pack.zip", {}, {{"ptbr/game-text/small.txt", "wrong letters"}, {"leia-me - portugues.txt"}});
    ASSERT_EQ(install(folder / "pack.zip"), "");
    EXPECT_EQ(folder.read(font).size(), 120'000u);
    EXPECT_EQ(folder.read(backup), "the player's");
    EXPECT_TRUE(folder.has("PTBR/textures/sample-494.dds"));
    EXPECT_FALSE(folder.has("ptbr"));
    EXPECT_FALSE(folder.has("leia-me - portugues.txt"));

    // The second run finds the font as the pack has it, so it neither writes it nor makes a
    // backup. Otherwise the pack's own font would be kept as ".backup-1" beside the player's.
    const auto written = fs::last_write_time(folder / font);
    ASSERT_EQ(install(folder / "pack.zip"), "");
    EXPECT_EQ(fs::last_write_time(folder / font), written);
    EXPECT_FALSE(folder.has(backup + ".backup-1"));
}

TEST_F(PortuguesePack, AFailureUndoesAll)
{
    folder.write("PTBR/fonts/sample-0.ttf", "the player's");
    // A folder where a file belongs stops the install midway, after the player's font has already
    // been replaced.
    fs::create_directories(folder / "PTBR/textures/sample-150.dds");
    EXPECT_EQ(install(folder / "pack.zip"),
              "A folder blocks Portuguese language data at " + root + "PTBR/textures/sample-150.dds.");
    EXPECT_EQ(folder.read("PTBR/fonts/sample-0.ttf"), "the player's");
    EXPECT_FALSE(folder.has("PTBR/fonts/sample-1.ttf"));
    EXPECT_FALSE(folder.has(kPortugueseMark));
    // The backup has moved back to its place. is_empty throws if the folder doesn't exist, so this
    // also shows that a backup folder had been made.
    EXPECT_TRUE(fs::is_empty(folder / "qvo/setup/ptbr-v1.2-originals/PTBR/fonts"));
}

TEST_F(PortuguesePack, OnlyAWholeAndSafePackIsTaken)
{
    const std::string texture = "PTBR/textures/sample-0.dds", other = "PTBR/textures/sample-1.dds";
    // All cases end with the same reason, so each should break one rule alone. The large member
    // makes up in bytes for removed textures, and the small one keeps the count while the size
    // shrinks. Renaming a font or the labels changes neither count nor size. The huge file has one
    // byte more than 32,000,000.
    const struct {
        const char *name;
        std::vector<ZipChange> changes;
        std::vector<ZipMember> added;
    } cases[] = {
        {"a file too few",
         {{texture}, {other}, {"PTBR/textures/sample-2.dds"}},
         {{"fonts/"}, {"PTBR/large", std::string(360'000, 'x')}}},
        {"too small", {{texture}}, {{"PTBR/small", "x"}}},
        {"a font too few", {{"fonts/sample-0.ttf", "PTBR/font.ttf"}}, {}},
        {"no texts", {{kLabels, "PTBR/pt-BR.json"}}, {}},
        {"another folder", {}, {{"qvo/file"}}},
        {"a way out", {}, {{"PTBR/../file"}}},
        {"a link", {}, {{"PTBR/fonts/link", "/etc", true}}},
        {"a huge file", {}, {{"PTBR/huge", std::string(32'000'001, 'x')}}},
    };
    for (const auto &c : cases) {
        // Written anew each time, so that no case inherits the changes of the one before.
        const std::string path = folder.write("changed.zip", pack.substr(kHeadSize));
        changeZip(path, c.changes, c.added);
        EXPECT_EQ(install(path), kInvalid) << c.name;
    }
    // Nothing may be written before the whole archive has been checked.
    EXPECT_FALSE(folder.has("PTBR"));
}

TEST_F(PortuguesePack, ADownloadMustBeThePublishedOne)
{
    std::string damaged = pack;
    // One changed bit in the archive is enough, though the head is intact.
    damaged.back() ^= 1;
    EXPECT_EQ(install(folder.write("damaged.klxlang", damaged)), kInvalid);
    // Under the download's file extension an archive without its head is refused, while the same
    // bytes as pack.zip are taken.
    EXPECT_EQ(install(folder.write("plain.klxlang", pack.substr(kHeadSize))), kInvalid);
    EXPECT_EQ(install(folder / "nothing.zip"), kInvalid);
    // remove_all doesn't follow symbolic links, so the sample's disc stays. The pack is a good one
    // here, and only the missing game data stops the install.
    fs::remove_all(folder / "gamedata");
    EXPECT_EQ(install(folder / "pack.zip"), "PTBR_REQUIRES_ENGLISH");
}

} // namespace
