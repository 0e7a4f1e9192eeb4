/*
 * Tells which edition lies in which folder by reading small mark files and, where these don't
 * settle it, by comparing checksums of a few files with the edition's known ones. Nothing is
 * remembered between calls, so an answer follows what is on the disk at that moment. base_english
 * decides which language "gamedata/" holds; Installed_DataFolder builds on that, and
 * installed_language on Installed_DataFolder.
 */
#include "setup/install/installed.h"

#include "platform/file.h"
#include "setup/install/files.h"

namespace {

constexpr char kLanguageMark[] = ".klx-language";
constexpr char kInstalledMark[] = ".installed-klx-w93rev2";

bool isRight(const std::string &folder, const Edition &edition, i32 looseFile)
{
    const VerifyEntry &expected = edition.loose(looseFile);
    return file_crc(folder + kVerifyLoose[looseFile], expected.size) == expected.crc;
}

bool hasPrograms(const std::string &folder, const Edition &edition)
{
    return isRight(folder, edition, kBootProgram) && isRight(folder, edition, kMenuProgram);
}

// What the folder's marks say: whether it is English.
std::optional<bool> markedLanguage(const std::string &folder)
{
    // The language mark goes first; the installed mark is read only when there is no answer from
    // that one. Its text tells the editions apart by "ENG", which the Spanish one, "... LATINO;
    // ...", lacks.
    if (const auto language = File_ReadWhole((folder + kLanguageMark).c_str()))
        return language->starts_with("en");
    if (const auto marker = File_ReadWhole((folder + kInstalledMark).c_str()))
        return marker->find("ENG") != marker->npos;
    return std::nullopt;
}

} // namespace

bool Native_Installed(const std::string &root)
{
    const std::string folder = root + "gamedata/";
    return File_Exists((folder + kVerifyLoose[kBootProgram]).c_str()) &&
           (Is_Marked(folder) || hasPrograms(folder, kSpanishEdition) || hasPrograms(folder, kEnglishEdition));
}

bool Native_SpanishInstalled(const std::string &root)
{
    return installed_language(root, false);
}

bool Native_EnglishInstalled(const std::string &root)
{
    return installed_language(root, true);
}

bool installed_language(const std::string &root, bool isEnglish)
{
    const std::string folder = Installed_DataFolder(root, isEnglish);
    const bool isBase = folder == root + "gamedata/";
    // Below "gamedata/languages/" the mark is required: it is written last, so data without it may
    // be unfinished. For "gamedata/" itself the checksums below decide alone.
    if (!isBase && !Is_Marked(folder))
        return false;
    const Edition &edition = Edition_Of(isEnglish);
    return isRight(folder, edition, kIndexFile) && hasPrograms(folder, edition);
}

bool base_english(const std::string &root)
{
    const std::string folder = root + "gamedata/";
    const std::optional<bool> marked = markedLanguage(folder);
    // Without marks, a boot program that isn't the English one counts as Spanish.
    return marked ? *marked : isRight(folder, kEnglishEdition, kBootProgram);
}

std::string Installed_LanguageFolder(const std::string &root, bool isEnglish)
{
    return root + "gamedata/languages/" + (isEnglish ? "en/" : "es/");
}

std::string Installed_DataFolder(const std::string &root, bool isEnglish)
{
    // With Spanish in "gamedata/", Spanish gives "gamedata/" and English gives
    // "gamedata/languages/en/", so the two editions don't share a folder.
    return isEnglish == base_english(root) ? root + "gamedata/" : Installed_LanguageFolder(root, isEnglish);
}

bool Installed_MarkLanguage(const std::string &folder, bool isEnglish)
{
    return File_Replace((folder + kLanguageMark).c_str(), isEnglish ? "en\n" : "es\n");
}

bool Installed_Mark(const std::string &folder, const Edition &edition)
{
    // A power cut must not leave empty files behind the mark.
    return File_SyncDisk(folder.c_str()) && File_Replace((folder + kInstalledMark).c_str(), edition.marker);
}

void Unmark_Installed(const std::string &folder)
{
    std::remove((folder + kInstalledMark).c_str());
}

bool Is_Marked(const std::string &folder)
{
    return File_Exists((folder + kInstalledMark).c_str());
}
