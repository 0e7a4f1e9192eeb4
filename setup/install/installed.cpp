#include "setup/install/installed.h"

#include "platform/file.h"
#include "setup/install/files.h"

namespace {

constexpr char kLanguageMark[] = ".klx-language";
constexpr char kInstalledMark[] = ".installed-klx-w93rev2";

bool is_right(const std::string &folder, const Edition &edition, i32 looseFile)
{
    const VerifyEntry &expected = edition.loose(looseFile);
    return file_crc(folder + kVerifyLoose[looseFile], expected.size) == expected.crc;
}

bool has_programs(const std::string &folder, const Edition &edition)
{
    return is_right(folder, edition, kBootProgram) && is_right(folder, edition, kMenuProgram);
}

} // namespace

bool Native_Installed(const std::string &root)
{
    const std::string folder = root + "gamedata/";
    return File_Exists((folder + kVerifyLoose[kBootProgram]).c_str()) &&
           (is_marked(folder) || has_programs(folder, kSpanishEdition) || has_programs(folder, kEnglishEdition));
}

bool Native_SpanishInstalled(const std::string &root)
{
    return installed_language(root, false);
}

bool Native_EnglishInstalled(const std::string &root)
{
    const std::string folder = data_folder(root, true);
    return is_marked(folder) && File_Exists((folder + kVerifyLoose[kBootProgram]).c_str()) &&
           File_Exists((folder + kVerifyLoose[kMenuProgram]).c_str());
}

bool installed_language(const std::string &root, bool isEnglish)
{
    const std::string folder = data_folder(root, isEnglish);
    const bool isBase = folder == root + "gamedata/";
    if (!isBase && !is_marked(folder))
        return false;
    const Edition &edition = edition_of(isEnglish);
    return is_right(folder, edition, kIndexFile) && has_programs(folder, edition);
}

bool base_english(const std::string &root)
{
    const std::string folder = root + "gamedata/";
    const std::optional<bool> marked = marked_language(folder);
    return marked ? *marked : is_right(folder, kEnglishEdition, kBootProgram);
}

std::string language_folder(const std::string &root, bool isEnglish)
{
    return root + "gamedata/languages/" + (isEnglish ? "en/" : "es/");
}

std::string data_folder(const std::string &root, bool isEnglish)
{
    return isEnglish == base_english(root) ? root + "gamedata/" : language_folder(root, isEnglish);
}

std::optional<bool> marked_language(const std::string &folder)
{
    if (const auto language = File_ReadWhole((folder + kLanguageMark).c_str()))
        return language->starts_with("en");
    if (const auto marker = File_ReadWhole((folder + kInstalledMark).c_str()))
        return marker->find("ENG") != marker->npos;
    return std::nullopt;
}

bool mark_language(const std::string &folder, bool isEnglish)
{
    return File_Replace((folder + kLanguageMark).c_str(), isEnglish ? "en\n" : "es\n");
}

bool mark_installed(const std::string &folder, const Edition &edition)
{
    // A power cut must not leave empty files behind the mark.
    return File_SyncDisk(folder.c_str()) && File_Replace((folder + kInstalledMark).c_str(), edition.marker);
}

void unmark_installed(const std::string &folder)
{
    std::remove((folder + kInstalledMark).c_str());
}

bool is_marked(const std::string &folder)
{
    return File_Exists((folder + kInstalledMark).c_str());
}
