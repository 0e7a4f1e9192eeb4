/*
 * Runs one piece of work at a time on sThread and ends it with lines that say how it went.
 * Native_Start hands install to Worker_Start, which joins the earlier thread and starts run; run
 * takes the folder's lock for as long as the work lasts. install gets a first edition from the
 * disc or from what is installed, adds languages and packs to it, and writes the game's state
 * files at the end. A Stop from any of these steps skips the rest and becomes the "@stopped" line.
 */
#include "setup/install/worker.h"

#include "core/settings_store.h"
#include "core/version.h"
#include "platform/file.h"
#include "platform/file_lock.h"
#include "setup/install/data_table.h"
#include "setup/install/downloads.h"
#include "setup/install/files.h"
#include "setup/install/game_data.h"
#include "setup/install/game_folder.h"
#include "setup/install/installed.h"
#include "setup/install/language_pack.h"
#include "setup/install/paths.h"
#include "setup/install/portuguese_pack.h"
#include "setup/install/progress.h"
#include "setup/install/self_test.h"
#include "setup/install/texture_pack.h"

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <system_error>
#include <thread>

namespace {

std::thread sThread;
std::atomic<bool> sRunning;

// An installation that ended before its test, or in it, isn't one yet.
bool needsTest(const InstallRequest &wanted)
{
    return wanted.image.empty() && !Is_Marked(wanted.root + "gamedata/");
}

// The total that Progress_BeginStep shows, so it has to follow what install really does. A disc
// with both languages, textures and Portuguese gives 4 + 2 + 1 + 1 = 8. Portuguese alone on marked
// data gives 3, and on unmarked data 4, because of the self-test.
i32 countSteps(const InstallRequest &wanted)
{
    const bool both = wanted.languages == kInstallBoth;
    const i32 disc = wanted.image.empty() ? needsTest(wanted) : 4;
    const i32 portuguese = wanted.portuguese.empty() ? 0 : both ? 1 : 3; // it needs the English edition
    return disc + (both ? 2 : 0) + !wanted.textures.empty() + portuguese;
}

// The language set that this disc begins.
i32 languagesWith(const Edition &disc, const InstallRequest &wanted)
{
    const i32 own = disc.isEnglish ? kInstallEnglish : kInstallSpanish;
    if (wanted.languages == kInstallDiscLanguage)
        return own;
    // A Spanish disc is accepted for an English request when Portuguese is wanted too, since
    // completeLanguages adds the English edition afterwards. Without Portuguese, the same request
    // ends in a mismatch.
    const bool englishFollows = wanted.languages == kInstallEnglish && !wanted.portuguese.empty();
    if (wanted.languages != own && wanted.languages != kInstallBoth && !englishFollows)
        throw Stop{"LANGUAGE_ISO_MISMATCH"};
    return wanted.languages;
}

void installDisc(const std::string &root, GameDisc &disc)
{
    const DataFolder folder = select_data_root(root, *disc.edition);
    step_data(disc, folder);
    check_cancel();
    step_tables(root, disc.programs);
    check_cancel();
    Finish_Data(root, folder.path, *disc.edition, "INSTALL_STATE_FAILED");
}

const Edition &useInstalled(const InstallRequest &wanted)
{
    if (!Native_Installed(wanted.root))
        throw Stop{"ISO_REQUIRED"};
    const Edition &edition = Edition_Of(base_english(wanted.root));
    if (needsTest(wanted))
        Finish_Data(wanted.root, wanted.root + "gamedata/", edition, "INSTALL_STATE_FAILED");
    return edition;
}

// What lies beside the first edition may need a repair, too, when the player gave a disc for that.
void completeLanguages(const InstallRequest &wanted, i32 languages, const Edition &first)
{
    // The last argument is true only when a disc was given and this is the other edition: with a
    // Spanish disc, add(true) passes true; with no disc, it passes false.
    const auto add = [&](bool isEnglish) {
        install_language(wanted.root, isEnglish, !wanted.image.empty() && isEnglish != first.isEnglish);
    };
    const auto need = [&](bool isEnglish) {
        if (!installed_language(wanted.root, isEnglish))
            throw Stop{"ISO_REQUIRED"};
    };
    // For both languages, the first edition must be there already and the other is added.
    // Portuguese adds the English edition, whichever came first. In the remaining case nothing is
    // added, and the edition asked for must be there.
    if (languages == kInstallBoth) {
        need(first.isEnglish);
        add(!first.isEnglish);
    } else if (!wanted.portuguese.empty()) {
        add(true);
    } else {
        need(languages == kInstallEnglish);
    }
}

void installPacks(const InstallRequest &wanted)
{
    if (!wanted.textures.empty())
        install_texture_pack(wanted.root, wanted.textures);
    if (!wanted.portuguese.empty())
        install_ptbr_pack(wanted.root, wanted.portuguese);
    // Reached only when the wanted packs are in. A Stop before this leaves the downloads alone.
    if (wanted.textures == kDownload)
        std::remove(Download_Path(wanted.root, kTexturePack.file).c_str());
    if (wanted.portuguese == kDownload)
        std::remove(Download_Path(wanted.root, kPortuguesePackage).c_str());
}

// A game that was last played in Portuguese would go on in it.
void leavePortuguese(const std::string &root, const char *language)
{
    const std::string path = root + "klw_settings.txt";
    // write wants a mutex. This one guards nothing else, as the settings are local to this call.
    std::mutex lock;
    PortSettingStore settings;
    settings.load(path.c_str());
    // Any other language stays as it is, and so does a file without this setting, which reads as
    // "".
    if (std::strcmp(settings.text("game_language", ""), "pt-BR"))
        return;
    settings.setText("game_language", language);
    settings.write(path.c_str(), lock);
}

// For the game, which reads these at its start.
void writeState(const InstallRequest &wanted, i32 languages)
{
    constexpr i32 kPortugueseBit = 4;
    constexpr char kChosen[] = "qvo/setup/selected-game-language";
    const std::string &root = wanted.root;
    const bool withPortuguese = !wanted.portuguese.empty();
    const auto write = [&root](const char *name, const std::string &content) {
        return File_Replace((root + name).c_str(), content);
    };
    Progress_Say("@activity finalize");
    ensure_directories(root + "qvo/setup");
    if (withPortuguese && !write(kChosen, "pt-BR"))
        throw Stop{"INSTALL_STATE_FAILED"};
    if (!withPortuguese && !wanted.keepsLanguage) {
        std::remove((root + kChosen).c_str()); // an earlier choice that the game hasn't seen yet
        if (languages != kInstallBoth)
            leavePortuguese(root, languages == kInstallEnglish ? "en" : "es");
    }
    // A Portuguese pack from an earlier run counts even if this one didn't ask for it: English (2)
    // with the mark present is written as 2 | 4 = 6.
    if (withPortuguese || File_Exists((root + kPortugueseMark).c_str()))
        languages |= kPortugueseBit;
    if (!write("qvo/languages.ini", std::to_string(languages) + "\n"))
        throw Stop{"INSTALL_STATE_FAILED"};
    write("KLX_VERSION.txt", kBuildName);
}

void install(const InstallRequest &wanted)
{
    Progress_Begin(countSteps(wanted));
    i32 languages = wanted.languages;
    const Edition *first;
    if (wanted.image.empty()) {
        first = &useInstalled(wanted);
    } else {
        GameDisc disc = Step_Disc(wanted.image);
        languages = languagesWith(*disc.edition, wanted);
        installDisc(wanted.root, disc);
        // disc ends with this block, but first is used after it, so the Edition it points to has
        // to live longer than the disc.
        first = disc.edition;
    }
    completeLanguages(wanted, languages, *first);
    installPacks(wanted);
    writeState(wanted, languages);
}

void stop(const std::string &root, const std::string &reason)
{
    std::error_code error;
    std::filesystem::create_directories(root + "qvo/setup", error);
    File_Replace((root + "qvo/setup/install.log").c_str(), reason);
    std::string line = "@stopped ";
    // A reason may have several lines, but a report is a single one. Each newline becomes a
    // backslash and an "n", so "a\nb" still arrives in one piece.
    for (const char letter : reason)
        line += letter == '\n' ? "\\n" : std::string(1, letter);
    Progress_Say("@fail");
    Progress_Say(line);
}

// Two installers would take each other's unfinished files away.
FileLock takeFolder(const std::string &root)
{
    const std::string path = root + "qvo/setup/lock";
    std::error_code error;
    std::filesystem::create_directories(root + "qvo/setup", error);
    // Shows whether the folder can be written to, which also covers the error ignored above, and
    // makes the file that the lock is taken on.
    if (!Files_Write(path, ""))
        throw Stop{"FOLDER_NOT_WRITABLE: " + path};
    FileLock folder(path.c_str());
    // errno still has to be the one from taking the lock, so no other call may come between. Only
    // a lock held by another ends the run; with other failures it goes on without one.
    if (!folder.isHeld() && errno == EWOULDBLOCK) // not every network drive has locks
        throw Stop{"INSTALL_BUSY"};
    return folder;
}

void run(const std::string &root, const std::function<void()> &work)
{
    try {
        const FileLock folder = takeFolder(root);
        work();
        Progress_Say("@done " + GameFolder_Program(root));
    } catch (const Stop &reason) {
        // The lock is already released here, as folder ended with the try block.
        stop(root, reason.text);
    } catch (const std::exception &) {
        Progress_Say("@fail");
        Progress_Say("@stopped INSTALL_FAILED");
    }
    // Must stay the last statement: whoever reads false from Native_Running takes the remaining
    // lines and then stops looking.
    sRunning = false;
}

} // namespace

void Native_Start(const InstallRequest &installation)
{
    InstallRequest wanted = installation;
    // A value outside 0 to 3 becomes Spanish, so a 7 is treated as 1.
    if (wanted.languages < kInstallDiscLanguage || wanted.languages > kInstallBoth)
        wanted.languages = kInstallSpanish;
    // The work has its own copy of the request, since the caller's may be gone while the thread
    // still runs.
    Worker_Start(wanted.root, [wanted] { install(wanted); });
}

bool Native_Poll(std::string *line)
{
    return Progress_Take(line);
}

bool Native_Running()
{
    return sRunning;
}

void Native_Cancel()
{
    Progress_SetCancelled(true);
}

void Native_Join()
{
    // Without this, the join would last until the installation is through. The flag stays set
    // until Worker_Start clears it.
    Native_Cancel();
    if (sThread.joinable())
        sThread.join();
}

void Worker_Start(const std::string &root, std::function<void()> work)
{
    // Comes before the flag is cleared, or a cancelled run that is still ending would go on. It is
    // also needed for the assignment below: assigning to a std::thread that is still joinable ends
    // the program.
    if (sThread.joinable())
        sThread.join();
    Progress_SetCancelled(false);
    // Set before the thread exists. If the thread set it, a caller who asks at once could read
    // false and stop polling.
    sRunning = true;
    try {
        sThread = std::thread(run, root, std::move(work));
    } catch (const std::system_error &) {
        // With no thread to be had, run is called right here with work that only throws. So the
        // caller still gets the usual last lines, and sRunning goes back to false.
        run(root, [] { throw std::runtime_error("no thread"); });
    }
}
