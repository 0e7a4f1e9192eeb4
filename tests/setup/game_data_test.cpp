#include "setup/install/files.h"
#include "setup/install/game_data.h"
#include "tests/run/program.h"
#include "tests/setup/lines.h"
#include "tests/setup/raised.h"
#include "tests/setup/small_game.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// Returns the reason that it stops with, if any.
std::string unpack(const SmallGame &game, const std::string &shared = "")
{
    return reasonOf([&] {
        GameDisc disc = game.open();
        step_data(disc, {game.folder / "data/", shared});
    });
}

std::string inodeOf(const std::string &path)
{
    struct stat file;
    return stat(path.c_str(), &file) ? "missing" : std::to_string(file.st_ino);
}

TEST(GameData, ADiscIsUnpackedByNumber)
{
    beginRun();
    const SmallGame game;
    ASSERT_EQ(unpack(game), "");
    const TestFolder &folder = game.folder;
    EXPECT_EQ(folder.read("data/zuq4us0/00000.bin"), std::string(5000, 'a') + std::string(1144, '\0'));
    EXPECT_EQ(folder.read("data/zuq4us0/00001.bin"), "");
    EXPECT_EQ(folder.read("data/zuq4us0/00002.bin"), std::string(100, 'b'));
    EXPECT_EQ(folder.read("data/zuq4us3/00001.bin"), std::string(3000, 'd'));
    EXPECT_EQ(folder.read("data/disc/SLUS_582.13"), "disc/SLUS_582.13");

    const std::vector<std::string> lines = takeLines();
    u64 total = 0;
    for (const VerifyEntry &file : game.verify)
        total += file.size;
    const std::string size = std::to_string(total);
    ASSERT_GE(lines.size(), 5u); // a slow machine tells more of its progress in between
    EXPECT_THAT(std::vector(lines.begin(), lines.begin() + 3),
                ElementsAre(HasSubstr("Game data"), "@activity extract", "@progress 0 " + size + " 0 14"));
    EXPECT_THAT(std::vector(lines.end() - 2, lines.end()),
                ElementsAre("@progress " + size + " " + size + " 14 14",
                            "@ok 14 KLX files extracted and verified with CRC-32"));
}

TEST(GameData, WhatIsRightStaysAndTheRestIsMadeAnew)
{
    const SmallGame game;
    const TestFolder &folder = game.folder;
    ASSERT_EQ(unpack(game), "");
    const std::string kept = inodeOf(folder / "data/zuq4us1/00000.bin");
    folder.write("data/zuq4us0/00000.bin", "cut");
    folder.write("data/zuq4us0/00002.bin", std::string(100, 'x'));
    folder.write("data/zuq4us3/00001.bin.part", "left behind");
    std::filesystem::remove(folder / "data/zuq4us3/00001.bin");
    ASSERT_EQ(unpack(game), "");
    EXPECT_EQ(inodeOf(folder / "data/zuq4us1/00000.bin"), kept);
    EXPECT_EQ(folder.read("data/zuq4us0/00000.bin").size(), 6144u);
    EXPECT_EQ(folder.read("data/zuq4us0/00002.bin"), std::string(100, 'b'));
    EXPECT_EQ(folder.read("data/zuq4us3/00001.bin"), std::string(3000, 'd'));
    EXPECT_FALSE(folder.has("data/zuq4us3/00001.bin.part"));
}

// Its checksum looks like a failure.
TEST(GameData, AMissingFileIsNotTakenForOneOfAllOnes)
{
    const SmallGame game({{{"\xFF\xFF\xFF\xFF"}, {}, {}, {}}});
    ASSERT_EQ(game.verify[0].crc, 0xFFFFFFFF);
    ASSERT_EQ(unpack(game), "");
    EXPECT_EQ(game.folder.read("data/zuq4us0/00000.bin"), "\xFF\xFF\xFF\xFF");
}

TEST(GameData, EqualFilesOfTwoEditionsAreShared)
{
    const SmallGame game;
    const TestFolder &folder = game.folder;
    ASSERT_EQ(unpack(game), "");
    std::filesystem::rename(folder / "data", folder / "first");
    folder.write("first/zuq4us0/00002.bin", std::string(100, 'x'));

    // A run that was killed has left a link to the other edition's file: writing there would change that one.
    std::filesystem::create_directories(folder / "data/zuq4us0");
    ASSERT_TRUE(share_file(folder / "first/zuq4us0/00002.bin", folder / "data/zuq4us0/00002.bin.part"));

    ASSERT_EQ(unpack(game, folder / "first/"), "");
    EXPECT_EQ(inodeOf(folder / "data/zuq4us1/00000.bin"), inodeOf(folder / "first/zuq4us1/00000.bin"));
    EXPECT_EQ(folder.read("data/zuq4us0/00002.bin"), std::string(100, 'b'));
    EXPECT_EQ(folder.read("first/zuq4us0/00002.bin"), std::string(100, 'x'));
}

TEST(GameData, DamagedDiscsAreRefused)
{
    using Files = std::map<std::string, std::string>;
    const auto changeIndex = [](std::size_t place, char value) {
        return [=](Files &files) { files["BIN/QXR4.BIN"][place] = value; };
    };
    const struct {
        const char *name;
        std::function<void(Files &)> damage;
        bool isKnown; // the index is that of the edition
        std::string reason;
    } cases[] = {
        {"no index", [](Files &files) { files.erase("BIN/QXR4.BIN"); }, false, "Falta el indice QXR4.BIN de KLX."},
        {"another index", changeIndex(300, 9), false, "QXR4.BIN does not match the selected KLX W93 Rev2 profile."},
        {"a container that isn't listed", changeIndex(16, 'x'), true, "Indice KLX incompleto."},
        {"another count", changeIndex(8, 4), true, "Tabla de sectores KLX incompatible."},
        {"a container too few", [](Files &files) { files.erase("DATA/ZUQ4US3.AFS"); }, false, "Falta DATA/ZUQ4US3.AFS"},
        {"a missing sector", [](Files &files) { files["DATA/ZUQ4US1.AFS"].clear(); }, false,
         "Contenedor KLX truncado."},
        {"a shorter file", [](Files &files) { files["DATA/ZUQ4US1.AFS"].resize(2000); }, false,
         "Tamano incompatible en "},
        {"another byte", [](Files &files) { files["DATA/ZUQ4US1.AFS"][0] = 'x'; }, false,
         "Los datos de la ISO no coinciden con KLX W93 Rev2: "},
        {"a loose file too few", [](Files &files) { files.erase("DATA/WQ4USED.PSS"); }, false,
         "Falta DATA/WQ4USED.PSS"},
    };
    for (const auto &c : cases) {
        SmallGame game;
        c.damage(game.files);
        if (c.isKnown)
            game.edition.index = sha1(game.files["BIN/QXR4.BIN"]);
        EXPECT_THAT(unpack(game), StartsWith(c.reason)) << c.name;
        EXPECT_FALSE(game.folder.has("data/disc/SLUS_582.13")) << c.name;
    }
}

TEST(GameData, ItCanBeCancelled)
{
    const SmallGame game;
    Progress_SetCancelled(true);
    EXPECT_EQ(unpack(game), "INSTALL_CANCELLED");
    EXPECT_TRUE(file_crc(game.folder / "disc.iso", std::filesystem::file_size(game.folder / "disc.iso")))
        << "questions go on";
    Progress_SetCancelled(false);
    EXPECT_EQ(unpack(game), "");
}

TEST(GameData, TheSecondEditionLiesWithinTheFirst)
{
    const TestFolder folder;
    const std::string root = folder.path() / "", data = root + "gamedata/";
    const struct {
        const char *name, *mark, *content; // what is there besides the boot program
        bool isEnglish;
        std::string path;
    } cases[] = {
        {"the same", ".klx-language", "en", true, data},
        {"the other", ".klx-language", "en", false, data + "languages/es/"},
        {"too short for English", ".klx-language", "e", true, data + "languages/en/"},
        {"by the other mark", ".installed-klx-w93rev2", "KLX W93 Rev2 ENG", true, data},
        {"without a mark", "", "", true, data + "languages/en/"},
    };
    EXPECT_EQ(select_data_root(root, kEnglishEdition).path, data) << "nothing there";
    for (const auto &c : cases) {
        std::filesystem::remove_all(data);
        folder.write("gamedata/disc/SLUS_582.13", "program");
        if (*c.mark)
            folder.write(std::string("gamedata/") + c.mark, c.content);
        const DataFolder chosen = select_data_root(root, Edition_Of(c.isEnglish));
        EXPECT_EQ(chosen.path, c.path) << c.name;
        EXPECT_EQ(chosen.shared, c.path == data ? "" : data) << c.name;
        EXPECT_EQ(folder.read(c.path.substr(root.size()) + ".klx-language"), c.isEnglish ? "en\n" : "es\n") << c.name;
    }

    // Unpacked by hand. The game knows a language only by its mark.
    std::filesystem::remove_all(data);
    folder.link(kSampleData + "/disc", "gamedata/disc");
    EXPECT_EQ(select_data_root(root, kSpanishEdition).path, data + "languages/es/");
    EXPECT_EQ(folder.read("gamedata/.klx-language"), "en\n");
}

} // namespace
