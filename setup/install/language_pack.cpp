/*
 * Adds the second language, or leaves it alone if it is there and passes its checks.
 * install_language chooses: the quick check of installed_language, for a repair also the checksums
 * of all files, and install when either fails. install downloads the pack, completes the folder
 * from it and the other edition, marks the language and finishes the data, in that order. Problems
 * are raised as Stop.
 */
#include "setup/install/language_pack.h"

#include "platform/file.h"
#include "setup/install/downloads.h"
#include "setup/install/files.h"
#include "setup/install/installed.h"
#include "setup/install/language_files.h"
#include "setup/install/progress.h"
#include "setup/install/self_test.h"

namespace {

bool hasAllFiles(const std::string &folder, const Edition &edition)
{
    const std::size_t total = edition.verify.size();
    Progress_Say("@activity extract");
    for (std::size_t i = 0; i < total; i++) {
        const VerifyEntry &expected = edition.verify[i];
        if (file_crc(folder + edition.path(static_cast<u32>(i)), expected.size, [](u64) { check_cancel(); }) !=
            expected.crc)
            return false;
        // Speaks only when the whole percentage changes: of 200 files the 1st gives 0 as before,
        // the 2nd gives 1.
        const std::size_t percent = (i + 1) * 100 / total;
        if (percent == i * 100 / total)
            continue;
        Progress_Say("@package " + std::to_string(percent));
        Progress_Say("@files " + std::to_string(i + 1) + " " + std::to_string(total));
    }
    return true;
}

void install(const std::string &root, const Edition &edition)
{
    const std::string pack = download_language(root, edition.isEnglish);
    // One of the two is "gamedata/" itself and the other a folder below it, whichever language
    // came first. Both are settled before anything is installed.
    const std::string other = Installed_DataFolder(root, !edition.isEnglish),
                      folder = Installed_DataFolder(root, edition.isEnglish);
    for (const i32 program : {kBootProgram, kMenuProgram}) {
        if (!File_Exists((other + kVerifyLoose[program]).c_str()))
            throw Stop{"Install your Spanish KLX W93 Rev2 ISO first. The included English pack adds a language to that "
                       "installation."};
    }
    LanguageFiles_Install(pack, edition, other, folder);
    if (!Installed_MarkLanguage(folder, edition.isEnglish))
        throw Stop{"Could not save the English language selection."};
    Progress_Say("@ok English text and voices installed and verified");
    Finish_Data(root, folder, edition, "Could not complete English installation.");
    // Removed only after all else has succeeded; a failure before this leaves the download where
    // it is.
    std::remove(pack.c_str());
    Progress_Say("@package 100");
}

} // namespace

void install_language(const std::string &root, bool isEnglish, bool repairs)
{
    constexpr const char *kStep = "Language package";
    const Edition &edition = Edition_Of(isEnglish);
    Progress_BeginStep(kStep);
    if (!installed_language(root, isEnglish))
        return install(root, edition);
    // installed_language looks at the index file and two programs only, so damage in other files
    // shows up just here.
    if (repairs && !hasAllFiles(Installed_DataFolder(root, isEnglish), edition)) {
        Progress_RepeatStep(kStep);
        return install(root, edition);
    }
    Progress_Say("@package 100");
    Progress_Say("@skip verified language is installed");
    Progress_BeginStep("Self-test");
    Progress_Say("@skip verified language needs no additional self-test");
}
