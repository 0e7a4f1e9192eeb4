#include "setup/install/language_pack.h"

#include "platform/file.h"
#include "setup/install/downloads.h"
#include "setup/install/installed.h"
#include "setup/install/language_files.h"
#include "setup/install/progress.h"
#include "setup/install/self_test.h"

void install_language(const std::string &root, bool isEnglish)
{
    const std::string pack = download_language(root, isEnglish);
    const std::string base = root + "gamedata/", folder = data_folder(root, isEnglish);
    for (const i32 program : {kBootProgram, kMenuProgram}) {
        if (!File_Exists((base + kVerifyLoose[program]).c_str()))
            throw Stop{"Install your Spanish KLX W93 Rev2 ISO first. The included English pack adds a language to that "
                       "installation."};
    }
    const Edition &edition = edition_of(isEnglish);
    install_language_files(pack, edition, base, folder);
    if (!mark_language(folder, isEnglish))
        throw Stop{"Could not save the English language selection."};
    say("@ok English text and voices installed and verified");
    step_test(root, folder);
    if (!mark_installed(folder, edition))
        throw Stop{"Could not complete English installation."};
    std::remove(pack.c_str());
    say("@package 100");
}
