/*
 * Runs the installation of the HD texture pack in a folder of its own, from a player's copy and
 * from a local service that plays the download. The tests compare the files left in the folder,
 * the reason of a refusal and the lines that were reported. Taking the lines also clears them, so
 * each check sees only what came since the last one.
 */
#include "online/digest.h"
#include "platform/file.h"
#include "setup/install/texture_pack.h"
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
using testing::IsSupersetOf;

constexpr char kInstalled[] = "textures/KLX-HD-Light-v1.0.zip";
constexpr char kBackup[] = "qvo/setup/texture-pack-v1.0-light-originals/KLX-HD-Light-v1.0.zip";
constexpr char kOldPack[] = "textures/qxr klx HD v1.07.zip";

class HdTextures : public testing::Test {
protected:
    HdTextures()
    {
        beginRun();
        folder.write("own.zip", pack);
    }

    // Gives the reason for which the installation was refused, or an empty string if it went
    // through.
    std::string install(const std::string &source)
    {
        return reasonOf([&] { install_texture_pack(root, source); });
    }

    std::vector<std::string> runAlone()
    {
        // The work goes on beside the test, so it has to be over and joined before its lines are
        // taken.
        Native_StartTextures(root);
        while (Native_Running())
            std::this_thread::yield();
        Native_Join();
        return takeLines();
    }

    // The order of these members matters, since they are initialised as they are declared: pack
    // needs release, and root needs folder.
    const std::string release = std::string(kReleaseFolder) + "/";
    const std::string pack = File_ReadWhole((release + kTexturePieces[0].name).c_str()).value() +
                             File_ReadWhole((release + kTexturePieces[1].name).c_str()).value();
    const TestFolder folder;
    // Joining with an empty name leaves a slash at the end, so that a file's name can be put right
    // behind it.
    const std::string root = folder.path() / "";
};

TEST_F(HdTextures, APlayersCopyIsInstalledAndTheOldPackGoes)
{
    folder.write(kOldPack, File_ReadWhole((release + "qxr klx HD v1.07.zip").c_str()).value());
    // It has the pack's length but not its content, so size alone can't pass it for installed. It
    // must turn up unchanged in the backup.
    folder.write(kInstalled, std::string(pack.size(), 'x'));
    ASSERT_EQ(install(folder / "own.zip"), "");
    EXPECT_EQ(folder.read(kInstalled), pack);
    EXPECT_EQ(folder.read(kBackup), std::string(pack.size(), 'x'));
    EXPECT_FALSE(folder.has(kOldPack));
    const std::string size = std::to_string(pack.size());
    const std::vector<std::string> lines = {"@activity texture-copy", "@progress " + size + " " + size + " 1 1",
                                            "@note Superseded HD pack removed after verifying the new installation",
                                            "@ok KLX HD v1.0 Light copied to textures"};
    EXPECT_THAT(takeLines(), IsSupersetOf(lines));

    // With the right pack in place nothing is copied. A file that merely bears the old pack's name
    // stays, and so does the player's own archive.
    folder.write(kOldPack, "another file");
    ASSERT_EQ(install(folder / "own.zip"), "");
    EXPECT_THAT(takeLines(), Contains("@skip KLX HD v1.0 Light is already installed"));
    EXPECT_TRUE(folder.has(kOldPack));
    EXPECT_TRUE(folder.has("own.zip"));
}

// On this system, Textures and textures are two folders.
TEST_F(HdTextures, TheInstalledFileIsKnownByItselfNotByItsName)
{
    folder.write("Textures/KLX-HD-Light-v1.0.zip", pack);
    ASSERT_EQ(install(folder / "Textures/KLX-HD-Light-v1.0.zip"), "");
    EXPECT_EQ(folder.read(kInstalled), pack);
    takeLines();
    // Another spelling of the installed file's own path. It must be seen as the same file, or the
    // pack would be copied onto itself.
    ASSERT_EQ(install(folder / "textures/../textures/KLX-HD-Light-v1.0.zip"), "");
    EXPECT_THAT(takeLines(), Contains("@ok HD texture pack is already in textures"));
}

TEST_F(HdTextures, ARunOfItsOwnLoadsWhatIsMissing)
{
    PackService &service = PackService::start();
    const std::vector<std::string> lines = runAlone();
    EXPECT_THAT(lines, Contains("@step 1 1 Texture pack"));
    EXPECT_THAT(lines, Contains("@ok KLX HD v1.0 Light installed"));
    EXPECT_EQ(lines.back(), "@done " + root + "Klexane");
    EXPECT_EQ(folder.read(kInstalled), pack);
    EXPECT_TRUE(fs::is_empty(folder / "qvo/setup/cache"));
    // The requests are taken out here, so that the check further down finds only those of the
    // repeated runs, which must need none.
    EXPECT_EQ(service.takeRequests().size(), 2u);

    EXPECT_THAT(runAlone(), Contains("@ok HD texture pack is already in textures"));
    beginRun();
    EXPECT_EQ(install(kDownload), "");
    EXPECT_THAT(takeLines(), Contains("@skip KLX HD v1.0 Light is already installed"));
    EXPECT_TRUE(service.takeRequests().empty());

    // A damaged file of the right length must be replaced, not skipped.
    folder.write(kInstalled, std::string(pack.size(), 'x'));
    EXPECT_EQ(install(kDownload), "");
    EXPECT_EQ(folder.read(kInstalled), pack);
}

TEST_F(HdTextures, OthersAreRefusedAndHarmNothing)
{
    folder.write(kInstalled, "the player's");
    // The length is right, so only a look at the content can refuse it.
    EXPECT_EQ(install(folder.write("other.zip", std::string(pack.size(), 'x'))), "TEXTURE_PACK_INVALID");
    EXPECT_EQ(install(folder / "none.zip"), "TEXTURE_PACK_INVALID");
    EXPECT_EQ(folder.read(kInstalled), "the player's");
    // A folder now stands where the file belongs. The archive is good this time, so the refusal
    // can only come from the destination.
    fs::remove(folder / kInstalled);
    fs::create_directories(folder / kInstalled);
    EXPECT_EQ(install(folder / "own.zip"), "A non-file already exists at the HD texture pack destination.");
}

// Its makers could have published something unsafe.
TEST_F(HdTextures, ThePublishedArchiveHoldsTexturesInOneFolder)
{
    // Two textures with 4 + 2 = 6 bytes, which is the size given below. The members added by the
    // cases are empty, so that the sum stays 6 and only name or count can be wrong.
    const std::vector<ZipMember> good = {{"Pack/"}, {"Pack/a.dds", "1234"}, {"Pack/more/b.DDS", "56"}};
    const struct {
        const char *name;
        ZipMember more;
        u32 files; // that its makers say it has
        bool isGood;
    } cases[] = {
        {"a folder", {"Pack/more/"}, 2, true},
        {"a texture", {"Pack/c.dds"}, 3, true},
        {"a picture", {"Pack/a.png"}, 3, false},
        {"no extension", {"Pack/dds"}, 3, false},
        {"outside", {"a.dds"}, 3, false},
        {"a similar folder", {"Pack2/a.dds"}, 3, false},
        {"a way out", {"Pack/../../a.dds"}, 3, false},
        {"a file too many", {"Pack/c.dds"}, 2, false},
    };
    for (const auto &c : cases) {
        std::vector<ZipMember> members = good;
        members.push_back(c.more);
        const std::string path = folder / "pack.zip";
        writeZip(path, members);
        // Size and digest are taken from the archive just written, so they fit in each case and
        // the refusal has to come from what is inside.
        const std::string digest = UpdSha256_File(path.c_str()).value();
        const TexturePack published = {{"pack.zip", fs::file_size(path), digest.c_str()}, "Pack", c.files, 6};
        EXPECT_EQ(reasonOf([&] { validate_texture_archive(path, published); }), c.isGood ? "" : "TEXTURE_PACK_INVALID")
            << c.name;
    }
}

} // namespace
