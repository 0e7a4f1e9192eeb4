/*
 * Drives the updater from the check for a release to the restarted game, with shell scripts as
 * programs in a test folder and a local service that publishes signed archives. The helpers offer,
 * fetch and install build on each other: each takes the updater one step further and waits until
 * its state settles. That state lives in the global gUpdater, so the fixture sets it up anew for
 * each test and lets go of the folder at the end. The later tests fork real installs, kill some of
 * them midway, and check what the next start makes of the files left behind.
 */
#include "online/update.h"

#include "core/above.h"
#include "online/digest.h"
#include "online/release_key.h"
#include "online/update/updater.h"
#include "tests/online/release_signer.h"
#include "tests/online/releases.h"
#include "tests/platform/threads.h"
#include "tests/run/installation.h"
#include "text/catalogues/text_table.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

using testing::HasSubstr;
using testing::StartsWith;
using namespace std::chrono_literals;
namespace fs = std::filesystem;

constexpr char kArchive[] = "update/Klexane-linux-x64.zip";

// One for all tests of a process, which looks its address up once.
ReleaseService &service()
{
    static ReleaseService one;
    // As the initializer of a static this runs once, and after the service above exists, so that
    // its address is known.
    [[maybe_unused]] static const i32 isKnown = setenv("KLW_UPDATE_API", one.url().c_str(), 1);
    return one;
}

// A player's copy of the game, with scripts as programs.
class Updates : public testing::Test {
protected:
    Updates()
    {
        // The signers' key, the folder and the state all have to be in place before a test makes
        // its first call to the updater.
        makers_.makeKnown();
        Updater_Folder() = folder_.path().string() + "/";
        gUpdater.state = kUpdateIdle;
        writeProgram("#!/bin/sh\n");
        folder_.write("Klexane.dat", "old");
    }
    ~Updates() override
    {
        // A fetched archive keeps the folder's lock until it is installed. gUpdater outlives the
        // fixture, so a test that ends earlier would hand that lock on to the next one.
        gUpdater.hold = {};
        unlockIdentities([] { return false; }); // a new version may have taken them
    }

    void writeProgram(const std::string &script) const
    {
        // The mode 0700 differs from the 0755 that files get from the archive, so a test can tell
        // whose permissions the installed program has.
        fs::permissions(folder_.write("Klexane", script), fs::perms(0700));
    }

    // The signature covers the archive as it is made here. A test that changes the archive
    // afterwards has to sign it again, unless the mismatch is what it wants.
    TestRelease release(const ReleaseFiles &files = {{"Klexane/Klexane", "#!/bin/sh\n"},
                                                     {"Klexane/Klexane.dat", "new"}}) const
    {
        const std::string archive = makeArchive(files);
        return {.archive = archive, .signature = makers_.sign(archive)};
    }

    // Until no thread of the updater works.
    UpdateStatus settled() const
    {
        UpdateStatus status;
        // Looks at status by reference, so each refresh in the loop below counts. A new working
        // state has to be added here, or settled() would return while a thread is still busy.
        const auto works = [&status] {
            return status.state == kUpdateChecking || status.state == kUpdateDownloading ||
                   status.state == kUpdateVerifying || status.state == kUpdateInstalling;
        };
        for (Update_Status(&status); works(); Update_Status(&status))
            std::this_thread::sleep_for(1ms);
        return status;
    }

    UpdateStatus offer(const TestRelease &release) const
    {
        service().publish(release);
        // A check that has ended is not repeated by Update_Check(), so without this the second
        // release offered in a test would get the answer to the first.
        gUpdater.state = kUpdateIdle;
        Update_Check();
        return settled();
    }

    UpdateStatus fetch(const TestRelease &release) const
    {
        // The result is dropped on purpose: if the release cannot be installed, the download does
        // not start and settled() returns the state of the check.
        offer(release);
        Update_Download();
        return settled();
    }

    UpdateStatus install(const ReleaseFiles &files) const
    {
        fetch(release(files));
        // After a failed download this starts nothing, and the failure of the download is what the
        // caller gets.
        Update_Install();
        return settled();
    }

    // All files but the updater's own.
    std::map<std::string, std::string> files() const
    {
        std::map<std::string, std::string> all;
        for (const auto &entry : fs::recursive_directory_iterator(folder_.path())) {
            const std::string name = entry.path().lexically_relative(folder_.path());
            // Folders are listed with an empty text, so that one left behind by a failed install
            // shows up in a comparison. The test is for a prefix: a file of a test whose path
            // begins with "update" would be left out too.
            if (!name.starts_with("update"))
                all[name] = entry.is_directory() ? "" : folder_.read(name);
        }
        return all;
    }

    // Both members exist before the constructor's body uses them, and are still there when the
    // destructor's body lets go of the lock.
    const TestFolder folder_;
    const ReleaseSigner makers_;
};

TEST_F(Updates, ANewReleaseIsFoundFetchedInstalledAndStarted)
{
    // The script changes to its own folder and writes what it was given to "part". Renaming that
    // to "started" at the end means that the test cannot read a half-written file.
    const char *const start =
        "#!/bin/sh\ncd \"${0%/*}\" && echo \"$KLX_PROFILE_SKIP_ONCE $KLW_DATA\" > part && mv part started\n";
    TestRelease newest = release({{"Klexane/Klexane", start},
                                  {"Klexane/Klexane.dat", "new"},
                                  {"Klexane/tools/helper", "#!/bin/sh\n"},
                                  {"Klexane/saves/slot", "theirs"},
                                  {"Klexane/fonts/fonts.tsv", "sans.ttf\tSans\nserif.ttf\tSerif"}});
    folder_.write("saves/slot", "mine");
    // The release lists sans.ttf itself, so its line wins over the player's. Only own.ttf is
    // unknown to it and is carried over, without its carriage return.
    folder_.write("fonts/fonts.tsv", "# Fonts\nsans.ttf\tOld\r\nown.ttf\tOwn\r\n");
    newest.digest = "sha256:" + UpdSha256_Hex(newest.archive);
    UpdateStatus status = offer(newest);
    EXPECT_EQ(status.state, kUpdateFound);
    EXPECT_STREQ(status.offered, "9.0");
    EXPECT_TRUE(status.isInstallable) << status.note;
    EXPECT_EQ(status.total, static_cast<i64>(newest.archive.size()));

    // A call that comes too early returns the present state instead of 0 and changes nothing.
    EXPECT_EQ(Update_Install(), kUpdateFound) << "before it is here";
    EXPECT_EQ(Update_Download(), 0);
    status = settled();
    ASSERT_EQ(status.state, kUpdateReady) << status.message;
    // Nothing is installed yet, so there is nothing to start.
    EXPECT_EQ(Update_Relaunch(), 0);
    EXPECT_EQ(Update_Install(), 0);
    status = settled();
    ASSERT_EQ(status.state, kUpdateInstalled) << status.message;

    EXPECT_EQ(folder_.read("Klexane.dat"), "new");
    EXPECT_EQ(folder_.read("saves/slot"), "mine");
    EXPECT_EQ(folder_.read("fonts/fonts.tsv"), "sans.ttf\tSans\nserif.ttf\tSerif\n# Your own fonts (kept by the "
                                               "update):\nown.ttf\tOwn\n");
    EXPECT_EQ(fs::status(folder_ / "Klexane").permissions(), fs::perms(0700)) << "as the old one";
    EXPECT_EQ(fs::status(folder_ / "tools/helper").permissions(), fs::perms(0755)) << "as in the archive";

    // KLW_DATA has to be set when the tests run, as a string cannot be made from null. The new
    // program must get this value, and not the one set on the next line.
    const std::string given = std::getenv("KLW_DATA");
    setenv("KLW_DATA", "the old version's choice", 1);
    EXPECT_EQ(Update_Relaunch(), 1);
    EXPECT_TRUE(comesTrue([this] { return folder_.has("started"); }));
    EXPECT_EQ(folder_.read("started"), "1 " + given + "\n") << "else it starts in another language, or asks for one";

    char version[256];
    EXPECT_EQ(Update_LastResult(version), 1);
    EXPECT_STREQ(version, "9.0");
    std::vector<std::string> left;
    for (const auto &entry : fs::directory_iterator(folder_ / "update"))
        left.push_back(entry.path().filename());
    // The archive and the copies of replaced files must be gone by now. What stays is the lock
    // file and the result that has been read.
    EXPECT_THAT(left, testing::UnorderedElementsAre("lock", "result_seen.txt"));
}

TEST_F(Updates, OnlyWhatIsNewerAndCanBeInstalledIsFetched)
{
    const TestRelease good = release();
    TestRelease unsignedOne = good;
    unsignedOne.signature = "";
    // None of these tags may lead to an offer, whether it names no newer version or, like
    // "latest", no version at all.
    for (const char *tag : {"v0.1.39.6-R3", "0.1.39.5-R9", "latest", "v0.1.39"}) {
        TestRelease other = good;
        other.tag = tag;
        EXPECT_EQ(offer(other).state, kUpdateNone) << tag;
    }

    // Such a release is still reported as found, with a note that gives the reason, but asking for
    // the download leaves the state where it was.
    const auto refuses = [this](const TestRelease &release, const char *note) {
        const UpdateStatus status = offer(release);
        EXPECT_EQ(status.state, kUpdateFound);
        EXPECT_FALSE(status.isInstallable);
        EXPECT_THAT(status.note, HasSubstr(note));
        EXPECT_EQ(Update_Download(), 0);
        EXPECT_EQ(settled().state, kUpdateFound);
    };
    refuses(unsignedOne, "not signed");
    TestRelease endless = good;
    // Only the listed size grows, to 1,099,511,627,776 bytes. The archive stays small, so the
    // refusal comes from the listing and not from a download.
    endless.size = i64(1) << 40;
    refuses(endless, "too large");
    fs::remove(folder_ / "Klexane.dat");
    refuses(good, "not a release's folder (no Klexane.dat beside");
    // The data file is put back along with the renaming, so that the program's name is the one
    // thing left to complain about.
    fs::rename(folder_ / "Klexane", folder_ / "game");
    folder_.write("Klexane.dat", "");
    refuses(good, "not named Klexane:");
    const std::string none(64, '0');
    gReleaseKey = none.c_str();
    refuses(good, "no update key");
}

TEST_F(Updates, WithoutAnAnswerItSaysSoAndCanBeAskedAgain)
{
    // The last document is valid JSON, but its tag is a number. It has to end like those that
    // cannot be read at all.
    for (const char *document : {"", "<html>", "{\"tag_name\":1}"}) {
        service().say(document);
        gUpdater.state = kUpdateIdle;
        Update_Check();
        const UpdateStatus status = settled();
        EXPECT_EQ(status.state, kUpdateFailed) << document;
        EXPECT_STREQ(status.message, "Could not check for updates. Check your connection and try again.");
    }
    service().publish(release());
    // The state is left at failed here, unlike in offer(), to show that Update_Check() does not
    // ask again while Update_Recheck() does.
    Update_Check();
    EXPECT_EQ(settled().state, kUpdateFailed) << "only the first check comes by itself";
    Update_Recheck();
    EXPECT_EQ(settled().state, kUpdateFound);
}

TEST_F(Updates, ABadArchiveIsNeverKept)
{
    const TestRelease good = release();
    const auto files = this->files();
    // Each case changes a copy of the good release and names the start of the message it must lead
    // to. "damaged" flips one bit and keeps the length, so the size cannot give it away. With an
    // archive of N bytes, "cut" lists N and sends N - 1, while "longer than listed" lists N - 1
    // and sends N.
    const struct {
        const char *name;
        std::function<void(TestRelease *)> spoil;
        std::string message;
    } cases[] = {
        {"damaged", [](TestRelease *r) { r->archive[r->archive.size() / 2] ^= 1; }, "The archive's signature is NOT"},
        {"another digest", [](TestRelease *r) { r->digest = "sha256:" + std::string(64, 'a'); },
         "The download is damaged"},
        {"cut", [](TestRelease *r) { r->size = r->archive.size(), r->archive.pop_back(); },
         "The download is incomplete (" + std::to_string(good.archive.size() - 1) + " of " +
             std::to_string(good.archive.size()) + " bytes)."},
        {"longer than listed", [](TestRelease *r) { r->size = r->archive.size() - 1; }, "The download failed"},
        {"signed by others", [](TestRelease *r) { r->signature = ReleaseSigner(8).sign(r->archive); },
         "The archive's signature is NOT"},
        {"signature of another release", [this](TestRelease *r) { r->signature = makers_.sign("old"); },
         "The archive's signature is NOT"},
        {"no signature in the file", [](TestRelease *r) { r->signature = "<html>"; }, "The release's signature"},
        {"a signature that goes on", [](TestRelease *r) { r->signature += "0"; }, "The release's signature"},
    };
    for (const auto &bad : cases) {
        TestRelease spoilt = good;
        bad.spoil(&spoilt);
        const UpdateStatus status = fetch(spoilt);
        EXPECT_EQ(status.state, kUpdateFailed) << bad.name;
        EXPECT_THAT(status.message, StartsWith(bad.message));
        EXPECT_EQ(Update_Install(), kUpdateFailed);
        // Neither the finished archive nor the partial download may stay, or a later install could
        // find it.
        EXPECT_FALSE(folder_.has(kArchive) || folder_.has(std::string(kArchive) + ".part")) << bad.name;
    }
    EXPECT_EQ(this->files(), files);

    // What comes after that is taken again.
    service().publish(good);
    // No new check is made: a download may follow directly on one that failed.
    Update_Download();
    EXPECT_EQ(settled().state, kUpdateReady);
    // This archive is well formed and has the program in it. What stops it is that it differs from
    // the one verified before.
    folder_.write(kArchive, makeArchive({{"Klexane/Klexane", "forged"}}));
    Update_Install();
    EXPECT_THAT(settled().message, HasSubstr("it changed since it was checked"));
    EXPECT_EQ(this->files(), files);
}

TEST_F(Updates, AnInstallThatFailsPutsEverythingBack)
{
    // Two obstacles for the cases below: "folder" is a folder where an archive brings a file, and
    // "here/file" is a file where an archive needs a folder.
    folder_.write("here/file", "old");
    folder_.write("folder/file", "old");
    const auto files = this->files();
    const std::pair<std::string, std::string> program = {"Klexane/Klexane", "#!/bin/sh\n"};
    // The first five archives are refused for their names or for lacking the program. The last two
    // also bring a/new/one, whose new folders would show in files() if they were not removed
    // again.
    const struct {
        ReleaseFiles files;
        const char *message;
    } cases[] = {
        {{program, {"Klexane/../outside", ""}}, "outside the game's folder: Klexane/../outside"},
        {{program, {"Klexane//etc/file", ""}}, "outside the game's folder"},
        {{program, {"Klexane/C:\\file", ""}}, "outside the game's folder"},
        {{program, {"Other/file", ""}}, "not a release of the game"},
        {{{"Klexane/Klexane.exe", ""}}, "not a release for this system (it has no Klexane)"},
        {{program, {"Klexane/a/new/one", ""}, {"Klexane/folder", ""}}, "A folder is in the place of a file"},
        {{program, {"Klexane/a/new/one", ""}, {"Klexane/here/file/new", ""}}, "The folder of here/file/new could not"},
    };
    for (const auto &bad : cases) {
        const UpdateStatus status = install(bad.files);
        EXPECT_EQ(status.state, kUpdateFailed);
        EXPECT_THAT(status.message, HasSubstr(bad.message));
        EXPECT_THAT(status.message, HasSubstr("Everything was put back"));
        EXPECT_EQ(this->files(), files);
    }

    // Makes one replacement fail on purpose, here that of here/file. It has to be unset again, or
    // later installs in this process would fail too; install() has settled by then, so no updater
    // thread is still at work.
    setenv("KLW_UPDATE_FAIL_AT", "2", 1);
    const UpdateStatus status =
        install({program, {"Klexane/Klexane.dat", "new"}, {"Klexane/here/file", "new"}, {"Klexane/new/file", "new"}});
    unsetenv("KLW_UPDATE_FAIL_AT");
    EXPECT_THAT(status.message, StartsWith("here/file could not be replaced"));
    UpdateStatus inSpanish;
    // The status can be asked for again in another language. The sentences go through the given
    // function, while the file's name is filled in unchanged.
    Update_Status(&inSpanish, [](const char *english) { return Texts_Find(kOverlayTexts, english, 0); });
    EXPECT_STREQ(inSpanish.message, "No se pudo reemplazar here/file (KLW_UPDATE_FAIL_AT, una prueba). "
                                    "Todo volvió a su lugar: esta versión sigue como estaba.");
    EXPECT_EQ(this->files(), files);
    Update_Download();
    EXPECT_EQ(settled().state, kUpdateReady) << "it can be tried again at once";
}

TEST_F(Updates, OldFilesGoEvenWhenNothingMoreCanBeWritten)
{
    // A folder in the place of cleanup.txt keeps that list from being written, whatever rights the
    // tests run with. The copies of replaced files must then go without its help.
    fs::create_directories(folder_ / "update/cleanup.txt");
    EXPECT_EQ(install({{"Klexane/Klexane", "#!/bin/sh\n"}}).state, kUpdateInstalled);
    for (const auto &entry : fs::directory_iterator(folder_ / "update"))
        EXPECT_NE(entry.path().extension(), ".bak");
}

TEST_F(Updates, CopiesOfTheGameDoNotDisturbEachOther)
{
    // The comma puts the offer first, and only then does the test take the lock to play the other
    // copy. This works within one process because a second taking of the folder fails there as
    // well.
    FileLock other = (offer(release()), Updater_TakeFolder());
    folder_.write(std::string(kArchive) + ".part", "the other's");
    Update_Download();
    EXPECT_THAT(settled().message, StartsWith("Another copy of the game is updating"));
    Update_Cleanup();
    EXPECT_EQ(folder_.read(std::string(kArchive) + ".part"), "the other's");

    // Letting go of the lock turns the partial file into a leftover, which the same cleanup now
    // removes.
    other = {};
    Update_Cleanup();
    EXPECT_FALSE(folder_.has(std::string(kArchive) + ".part"));
    Update_Download();
    EXPECT_EQ(settled().state, kUpdateReady);
    EXPECT_FALSE(Updater_TakeFolder().isHeld()) << "what is ready must stay until it is installed";
    Update_Install();
    EXPECT_EQ(settled().state, kUpdateInstalled);
}

TEST_F(Updates, OnlyLeftoversAreCleanedUp)
{
    const std::string copy = "update/rollback-0123456789abcdef-0001.bak";
    for (const std::string &name : {copy, std::string("tool.old"), std::string("saves/slot")})
        folder_.write(name, "");
    // Being listed is not enough to be removed. The rollback copy and tool.old go, the first
    // despite its carriage return; saves/slot does not have the name of a leftover, and the last
    // entry takes a way through "..", so both files stay.
    folder_.write("update/cleanup.txt", copy + "\r\ntool.old\nsaves/slot\nsaves/../Klexane.old\n");
    folder_.write("Klexane.old", "");
    Update_Cleanup();
    EXPECT_FALSE(folder_.has(copy) || folder_.has("tool.old") || folder_.has("update/cleanup.txt"));
    EXPECT_TRUE(folder_.has("saves/slot") && folder_.has("Klexane.old"));
}

TEST_F(Updates, NotesAreShownInThePlayersLanguage)
{
    TestRelease newest = release();
    // The literal is split because "d" is a hexadecimal digit: written in one piece, the escape
    // before it would take it in.
    newest.notes = "For all.\n\n<!-- klx-update:es\r\nPara t\xC3\xB3"
                   "dos.\r\n-->\n<!-- klx-update:en -->";
    offer(newest);
    const auto notes = [](const char *language, i32 size = 100) {
        std::string text(size, 0);
        Update_NotesFor(language, text.data(), size);
        return std::string(text.c_str());
    };
    EXPECT_EQ(notes("es"), "Para t\xC3\xB3"
                           "dos.");
    // Eight bytes leave room for seven and the terminator. "Para t" takes six, and the seventh
    // would be the first half of a two-byte letter, so the text ends before that letter.
    EXPECT_EQ(notes("es", 8), "Para t");
    // The English block is empty and there is no Portuguese one. Both fall back to the text
    // outside the blocks.
    EXPECT_EQ(notes("en"), "For all.");
    EXPECT_EQ(notes("pt"), "For all.");
}

TEST_F(Updates, AnOutdatedTexturePackIsRenewedBySetup)
{
    // Setting the length spares writing gigabytes. The file reads as zeros, so it can be judged by
    // its name and size alone.
    const auto writePack = [this](const char *name, i64 size) { fs::resize_file(folder_.write(name, ""), size); };
    const std::string outdated = "textures/qxr klx HD v1.07.zip";
    writePack(outdated.c_str(), 3'690'378'076);
    EXPECT_EQ(Update_StartTextureMaintenance(2), 0) << "without a setup program";
    // Records its arguments in the same way as the program above: the rename makes "asked" appear
    // complete.
    fs::permissions(folder_.write("Klexane-setup", "#!/bin/sh\necho \"$@\" > part && mv part asked\n"),
                    fs::perms(0700));
    EXPECT_EQ(Update_StartTextureMaintenance(2), 1);
    comesTrue([this] { return folder_.has("asked"); });
    EXPECT_EQ(folder_.read("asked"), "--update-textures --ui-language 2\n");

    writePack("textures/KLX-HD-Light-v1.0.zip", 2'537'577'424);
    // The outdated pack is still there, but beside the newest one it no longer calls for a
    // renewal.
    EXPECT_EQ(Update_StartTextureMaintenance(2), 0) << "with the newest pack";
}

// A program that ends with 0 if everything beside it is of its own version, and of no other.
std::string programOf(const std::string &version)
{
    // grep looks for a line in parts that is not exactly the version, and "!" turns its answer
    // round. For "new", a single part that says "old" is found, and the program ends with 1.
    return "#!/bin/sh\ncd \"${0%/*}\" && ! grep -rqxv " + version + " parts\n";
}

// Adds installs that run in a process of their own, and a start of the game that first settles
// what such an install left behind.
class KilledInstalls : public Updates {
protected:
    static constexpr i32 kParts = 12;

    KilledInstalls()
    {
        ReleaseFiles files = {{"Klexane/Klexane", programOf("new")}};
        for (i32 i = 0; i < kParts; i++)
            files["Klexane/parts/" + std::to_string(i)] = "new\n";
        archive_ = makeArchive(files);
    }

    // Another process, so that it can be killed.
    pid_t startInstall()
    {
        fs::remove_all(folder_ / "parts");
        // A result from the round before would end the wait for a sign at once.
        fs::remove(folder_ / "update/result.txt");
        // Even parts exist as old files and odd ones do not, so an install has six to replace and
        // six to add. Undoing it means restoring the former and removing the latter.
        for (i32 i = 0; i < kParts; i += 2)
            folder_.write("parts/" + std::to_string(i), "old\n");
        writeProgram(programOf("old"));
        folder_.write(kArchive, archive_);
        const pid_t process = fork();
        if (process)
            return process;
        // The child puts itself where a verified download would have left it. It takes the lock
        // after the fork, so the parent has no share in it when the child is killed.
        gUpdater.hold = Updater_TakeFolder();
        gUpdater.verified = UpdSha256_Hex(archive_);
        gUpdater.state = kUpdateReady;
        Update_Install();
        // Leaves without running the destructors and exit handlers that the child has copied from
        // the test process.
        _exit(settled().state != kUpdateInstalled);
    }

    // As the program does before anything else.
    i32 startGame() const
    {
        const std::string program = folder_ / "Klexane";
        const pid_t process = fork();
        if (!process) {
            Port_SettleUpdate();
            execl(program.c_str(), program.c_str(), nullptr);
            // Reached only if the program could not be started. The value differs from the 0 and 1
            // that the scripts end with.
            _exit(99);
        }
        return end(process);
    }

    static i32 end(pid_t process)
    {
        int status;
        waitpid(process, &status, 0);
        // This is the raw status of waitpid, not an exit code. On Linux an exit with 1 comes out
        // as 256 and a death by SIGKILL as 9, so 0 means a normal end with 0.
        return status;
    }

    std::string archive_;
};

TEST_F(KilledInstalls, LeaveAProgramThatStarts)
{
    // What is there at the moment of the kill. Parts with odd numbers are new.
    for (const char *sign : {"update/changes.txt", "Klexane.new", "parts/3.new", "parts/9.new", "parts/1", "parts/11",
                             "parts/3", "parts/5", "parts/9", "update/result.txt"}) {
        const pid_t process = startInstall();
        // The result counts as well, because a sign can come and go between two looks.
        while (!folder_.has(sign) && !folder_.has("update/result.txt"))
            std::this_thread::yield();
        kill(process, SIGKILL);
        // The dead process has to be collected before the game starts, so that nothing of the
        // install is still running.
        end(process);
        // Either version will do, as long as the program and all parts belong to the same one.
        EXPECT_EQ(startGame(), 0) << sign;
        EXPECT_FALSE(folder_.has("update/changes.txt"));
    }
}

TEST_F(KilledInstalls, OneThatGoesOnIsWaitedFor)
{
    const pid_t process = startInstall();
    while (!folder_.has("update/changes.txt"))
        std::this_thread::yield();
    // Nobody kills the install here, so the start has to wait for it. Undoing it instead would
    // bring the old parts back, which the last line would show.
    EXPECT_EQ(startGame(), 0);
    EXPECT_EQ(end(process), 0);
    EXPECT_EQ(folder_.read("parts/0"), "new\n");
}

TEST_F(KilledInstalls, NobodyWaitsForAFolderThatCannotBeTaken)
{
    folder_.write("update/changes.txt", "");
    // The list of changes speaks of an unfinished install, but a folder cannot be opened as a lock
    // file. Only the time matters here, so the result of the start is not looked at.
    fs::create_directory(folder_ / "update/lock");
    const auto begun = std::chrono::steady_clock::now();
    startGame();
    EXPECT_LT(std::chrono::steady_clock::now() - begun, 50s);
}

TEST_F(KilledInstalls, TheGameItselfPutsItsFilesBack)
{
    const Installation game;
    const std::string copy = "update/rollback-0123456789abcdef-0001.bak";
    // Builds what a cut-off install leaves: the old contents under the copy's name, a new file in
    // their place, and a line that pairs the two, with a tab between them.
    game.folder.link(game.folder / "Klexane.dat", copy);
    fs::remove(game.folder / "Klexane.dat");
    game.folder.write("Klexane.dat", "of the new version");
    game.folder.write("update/changes.txt", "Klexane.dat\t" + copy + "\n");
    const ProgramRun run = game.start();
    EXPECT_EQ(run.exitCode, Installation::kStarted) << run.errors;
    EXPECT_THAT(run.errors, HasSubstr("klw: update: the last install was cut off, everything put back\n"));
}

TEST_F(KilledInstalls, WhatIsInstalledAnewIsNotUndone)
{
    const std::string copy = "update/rollback-0123456789abcdef-0001.bak";
    folder_.write(copy, "old");
    folder_.write("update/changes.txt", "part\t" + copy + "\n");
    folder_.write("part/file", ""); // nothing can be put there
    // The folder "part" is not empty, so the copy cannot take its place and this start fails to
    // put it back.
    startGame();
    fs::remove_all(folder_ / "part");
    folder_.write("part", "anew");
    // By now "part" is a file of a later install. The old list must not bring the copy back over
    // it.
    startGame();
    EXPECT_EQ(folder_.read("part"), "anew");
}

TEST_F(KilledInstalls, AProgramThatWasReplacedWhileItStartedGivesWay)
{
    const Installation game;
    // The open descriptor keeps the first program reachable after its name goes to another file.
    // The path below leads through this process, so the file must stay open until the last start.
    const int file = open((game.folder / "Klexane").c_str(), O_RDONLY | O_CLOEXEC);
    const std::string begun = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file);
    fs::permissions(game.folder.write("Klexane", "#!/bin/sh\nexit 7\n"), fs::perms(0700));
    // The exit code 7 comes from the script, which shows that the old program handed over to the
    // one now in its place.
    EXPECT_EQ(game.start({}, begun).exitCode, 7);

    // Linux adds these words to the path of a running program whose file was removed. A program
    // that really has such a name must not be taken for a replaced one.
    const std::string name = "Klexane (deleted)";
    game.folder.link(kGame, name);
    game.folder.link(kGame + ".dat", name + ".dat");
    EXPECT_EQ(game.start({}, name).exitCode, Installation::kStarted) << "it only bears that name";

    fs::remove(game.folder / "Klexane");
    game.folder.link(kGame, "Klexane");
    EXPECT_EQ(game.start({}, begun).exitCode, Installation::kStarted) << "it was put back";
    close(file);
}

} // namespace
