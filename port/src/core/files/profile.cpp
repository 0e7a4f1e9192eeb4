/*
 * Decides at the start which data set the game runs on and tells the rest through environment
 * variables. Port_GameProfileInit has to run before the queries: it remembers the variables as
 * given, looks for the sets, picks a language and publishes its folder. A later choice isn't
 * applied in place. It is saved in the settings, and Port_HandOver starts the program anew with
 * the published variables undone, so that the new process decides afresh. The picker's values are
 * only kept here for the code that draws it.
 */
#include "core/files/profile.h"

#include "core/above.h"
#include "core/settings.h"
#include "core/start/exit.h"
#include "platform/file.h"
#include "platform/process.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <strings.h>
#include <vector>

namespace {

// Indexed by kSpanish, kEnglish and kPortuguese. The codes serve as setting values and as folder
// names, so both depend on them.
constexpr const char *kCodes[] = {"es", "en", "pt-BR"};
constexpr const char *kInstalledMark = ".installed-klx-w93rev2";
// These two go to the next process, which removes them as it reads them, so they count for one
// start.
constexpr const char *kSkipOnce = "KLX_PROFILE_SKIP_ONCE";
constexpr const char *kChosenOnce = "KLX_PROFILE_LANGUAGE_ONCE";

// These tell the rest of the program of the chosen data set. What the player had given comes back with a restart.
struct Given {
    const char *name;
    const char *value;
};
constinit Given sGiven[] = {
    {"KLW_DATA", nullptr}, {"KLX_PTBR_ROOT", nullptr}, {"KLW_MENU_FONT", nullptr}, {"KLW_MENU_LANG", nullptr}};

constexpr i32 bit(i32 language)
{
    return 1 << language;
}

// Chosen before any constructor has run.
constinit bool sReady[3];
// One folder for each edition of the disc; Portuguese has none here, as it runs on the English
// one.
constinit char sRoots[2][1600];
constinit char sPortuguese[1800];
constinit char sProgram[1600], sProgramFolder[1600];
constinit i32 sLanguage;
// Also 1 for Portuguese, so it always picks the right entry of sRoots.
constinit i32 sEnglish;
// The player named the data folder himself with KLW_DATA.
constinit bool sExternal;
constinit bool sSkip;
constinit char sError[192];

i32 sMenuActive;
i32 sMenuChoice;
i32 sMenuAlpha;

template <std::size_t size, class... Arguments>
void format(char (&buffer)[size], const char *text, Arguments... arguments)
{
    std::snprintf(buffer, size, text, arguments...);
}

bool isSet(const char *variable)
{
    const char *value = std::getenv(variable);
    return value && *value;
}

std::string in(const std::string &folder, const char *name)
{
    return folder + "/" + name;
}

// The folder with its last slash; both are empty when they are unknown. Once an update has replaced the program's file,
// the system doesn't tell its place any more.
void findProgram()
{
    if (!Process_ProgramPath(sProgram, sizeof(sProgram)))
        *sProgram = 0;
    const std::string_view program = sProgram;
    // "/a/b/game" gives "/a/b/". Without a slash rfind returns npos, and adding 1 wraps to 0,
    // which gives an empty folder.
    format(sProgramFolder, "%s", std::string(program.substr(0, program.rfind('/') + 1)).c_str());
}

i32 languageOfRoot(const std::string &root)
{
    // The language file decides before the installed mark does. A folder with neither counts as
    // Spanish.
    if (const auto language = File_ReadWhole(in(root, ".klx-language").c_str()))
        return language->starts_with("en") ? kEnglish : kSpanish;
    const auto mark = File_ReadWhole(in(root, kInstalledMark).c_str());
    return mark && mark->find("ENG") != mark->npos ? kEnglish : kSpanish;
}

bool hasPrograms(const char *folder)
{
    return File_Exists(in(folder, "disc/SLUS_582.13").c_str()) && File_Exists(in(folder, "disc/BIN/QXRP.BIN").c_str());
}

i32 allowedLanguages()
{
    constexpr i32 usual = bit(kSpanish) | bit(kEnglish);
    const auto file = File_ReadWhole((std::string(sProgramFolder) + "qvo/languages.ini").c_str());
    // One bit for each language: 5 is 1 + 4, Spanish and Portuguese. Text that is no number reads
    // as 0 and falls back to the usual 3, Spanish and English.
    const i32 mask = file ? std::atoi(file->c_str()) : usual;
    return mask >= 1 && mask <= 7 ? mask : usual;
}

void findSets(const std::string &root, i32 rootLanguage)
{
    // Works because the root is only ever Spanish (0) or English (1).
    const i32 other = !rootLanguage;
    format(sRoots[rootLanguage], "%s", root.c_str());
    format(sRoots[other], "%s/languages/%s", root.c_str(), kCodes[other]);
    format(sPortuguese, "%sPTBR", sProgramFolder);

    sReady[rootLanguage] = hasPrograms(sRoots[rootLanguage]);
    // The second set must carry the installed mark as well; the root does without.
    sReady[other] = hasPrograms(sRoots[other]) && File_Exists(in(sRoots[other], kInstalledMark).c_str());

    i32 allowed = allowedLanguages();
    // This has to come before the mask is applied to English below: with a mask of 4, Portuguese
    // stays available on English data although English itself isn't offered.
    sReady[kPortuguese] = allowed & bit(kPortuguese) && sReady[kEnglish] &&
                          File_Exists(in(sPortuguese, "game-text/translations/labels/pt-BR.json").c_str());
    // A folder that the player named may be used whatever the list of languages says.
    if (sExternal)
        allowed |= bit(rootLanguage);
    for (const i32 language : {kSpanish, kEnglish})
        sReady[language] &= (allowed & bit(language)) != 0;
}

// The setup program leaves a file when the player chose Portuguese there. It counts once, and not for a start that
// can't keep the choice: the setup tests the game before the player starts it.
bool takeSetupChoice()
{
    const std::string path = std::string(sProgramFolder) + "qvo/setup/selected-game-language";
    // The file must hold the code and nothing else, not even a line end.
    if (!Port_SettingsAreKept() || !sReady[kPortuguese] || File_ReadWhole(path.c_str()) != kCodes[kPortuguese])
        return false;
    Port_SettingTextSave("game_language", kCodes[kPortuguese]);
    Port_SettingsWrite();
    // Removed only after the settings are written, so that the choice isn't lost in between.
    std::remove(path.c_str());
    return true;
}

i32 wantedLanguage(i32 rootLanguage)
{
    if (takeSetupChoice())
        return kPortuguese;
    char code[64];
    Port_SettingText("game_language", kCodes[rootLanguage], code, sizeof(code));
    // Only the beginning is compared for Portuguese. Any code that is neither this nor exactly
    // "en" means Spanish.
    if (!std::strncmp(code, kCodes[kPortuguese], std::strlen(kCodes[kPortuguese])))
        return kPortuguese;
    return std::strcmp(code, kCodes[kEnglish]) ? kSpanish : kEnglish;
}

// Without any usable set the other edition's folder is named, and the start reports what it lacks.
i32 chooseLanguage(i32 rootLanguage)
{
    const i32 wanted = wantedLanguage(rootLanguage);
    // With a folder named by the player the saved language doesn't count, only what the folder
    // holds.
    if (!sExternal && sReady[wanted])
        return wanted;
    return sReady[rootLanguage] ? rootLanguage : !rootLanguage;
}

void publish()
{
    setenv("KLW_DATA", sRoots[sEnglish], 1);
    if (sLanguage == kPortuguese) {
        setenv("KLX_PTBR_ROOT", sPortuguese, 1);
        setenv("KLW_MENU_FONT", in(sPortuguese, "game-text").c_str(), 1);
        setenv("KLW_MENU_LANG", kCodes[kPortuguese], 1);
    } else {
        // A value left from outside would otherwise bring the translation into another language.
        unsetenv("KLX_PTBR_ROOT");
    }
    // The last 0 keeps a value that is already there: the Portuguese one from above or the
    // player's own.
    setenv("KLW_MENU_LANG", kCodes[kEnglish], 0);
    std::fprintf(stderr, "klx: game profile=%s data=%s\n", sEnglish ? "English" : "Spanish", sRoots[sEnglish]);
}

// The music tool prepares the replacement music while the game runs.
void startMusicTool()
{
    const char *language = kCodes[sEnglish];
    std::string tool = std::string(sProgramFolder) + "qvo/tools/KLX-Music.exe";
    // It is enough that one of these exists, even with an empty value.
    for (const char *variable : {"KLX_RENDER_TEST", "KLW_NOSOUND", "KLX_MUSIC_NO_CACHE"})
        if (std::getenv(variable))
            return;
    // The mark is kept for each language, so a change of edition lets the tool run again.
    if (File_Exists((std::string("qvo/music/v1/.complete-") + language).c_str()) || !File_Exists(tool.c_str()))
        return;
    std::error_code error;
    std::filesystem::create_directories("qvo/music/v1", error);
    std::vector<std::string> command = {tool, "--library", sRoots[sEnglish], "qvo/music/v1", language};
    Process_StartInBackground(Process_List(command).data(), Process_Environment());
}

} // namespace

bool Port_HandOver(std::vector<std::string> command, const EnvironmentChanges &changes, const char *folder)
{
    Port_SettingsWrite(); // it reads them while this program ends
    std::map<std::string, std::string> variables;
    const auto change = [&](const std::string &name, const std::optional<std::string> &value) {
        // Names are compared without regard to case, so that "Path" and "PATH" don't both reach
        // the new program.
        std::erase_if(variables, [&](const auto &old) { return !strcasecmp(old.first.c_str(), name.c_str()); });
        if (value)
            variables[name] = *value;
    };
    for (char **entry = Process_Environment(); *entry; entry++) {
        // The first "=" ends the name; a value may hold more of them.
        if (char *mark = std::strchr(*entry, '='))
            variables[std::string(*entry, mark)] = mark + 1;
    }
    // Undoes what publish has set: a variable that the player hadn't given is taken out, not left
    // with our value.
    for (const Given &given : sGiven)
        change(given.name, given.value ? std::optional<std::string>(given.value) : std::nullopt);
    // The player goes on in his language, even if it can't be written down, and isn't asked for it again.
    char language[64];
    Port_SettingText("game_language", "", language, sizeof(language));
    change(kChosenOnce, language);
    change(kSkipOnce, "1");
    // These come last, so the caller's changes win over everything above.
    for (const auto &[name, value] : changes)
        change(name, value);

    std::vector<std::string> environment;
    for (const auto &[name, value] : variables)
        environment.push_back(name + "=" + value);
    return unlockIdentities(
        [&] { return Process_Start(Process_List(command).data(), Process_List(environment).data(), folder); });
}

bool Port_Restart(const EnvironmentChanges &changes)
{
    // Without a known program path nothing is started and the answer is false.
    return *sProgram && Port_HandOver({sProgram}, changes);
}

void Port_GameProfileInit()
{
    // Has to happen before publish, which overwrites these variables.
    for (Given &given : sGiven)
        given.value = std::getenv(given.name);
    sExternal = isSet("KLW_DATA");
    sSkip = std::getenv(kSkipOnce);
    unsetenv(kSkipOnce);
    // An empty value, as handed over when no language was saved, is passed by.
    if (const char *language = std::getenv(kChosenOnce); language && *language)
        Port_SettingTextSave("game_language", language);
    unsetenv(kChosenOnce);
    findProgram();
    // A content folder that was given from outside is kept.
    if (*sProgramFolder)
        setenv("KLX_CONTENT_ROOT", sProgramFolder, 0);

    const std::string root = sExternal ? std::getenv("KLW_DATA") : "gamedata";
    const i32 rootLanguage = languageOfRoot(root);
    findSets(root, rootLanguage);
    sLanguage = chooseLanguage(rootLanguage);
    sEnglish = sLanguage != kSpanish;
    publish();
    startMusicTool();
}

i32 Port_GameProfileEnglish()
{
    return sEnglish;
}

i32 Port_GameProfileLanguage()
{
    return sLanguage;
}

i32 Port_GameProfilePortuguese()
{
    return sLanguage == kPortuguese;
}

i32 Port_GameProfileAvailable(i32 language)
{
    return language >= 0 && language <= kPortuguese && sReady[language];
}

i32 Port_GameProfilePrompt()
{
    // There is nothing to choose with fewer than two sets. This holds for the picker test below
    // too.
    if (std::ranges::count(sReady, true) < 2 || Port_NetSession() || sSkip)
        return 0;
    if (std::getenv("KLX_PROFILE_PICKER_TEST"))
        return 1;
    const char *graphics = std::getenv("KLW_GS");
    if (sExternal || (graphics && !std::strcmp(graphics, "none")))
        return 0;
    // A run that is driven by one of these gets no question.
    for (const char *variable : {"KLW_DEMO", "KLW_PAD_PLAY", "KLW_PAD_TABLE", "KLW_SYNCTEST", "KLW_NET_SESSION"})
        if (std::getenv(variable))
            return 0;
    return 1;
}

// Nothing that was given may come before the player's choice.
static bool restartToChoose()
{
    // Port_HandOver applies these after the given values, so an empty entry removes what it has
    // just put back.
    EnvironmentChanges changes;
    for (const Given &given : sGiven)
        changes[given.name] = std::nullopt;
    return Port_Restart(changes);
}

i32 Port_GameProfileChoose(i32 language)
{
    if (language < 0 || language > kPortuguese)
        return 0;
    *sError = 0;
    if (!sReady[language]) {
        // Portuguese asks for the English disc, on which it is built.
        format(sError, "Install the %s ISO once using the launcher.", language == kSpanish ? "Spanish" : "English");
        return 0;
    }
    // Kept so that a failed restart can put the old choice back.
    char before[64];
    Port_SettingText("game_language", kCodes[sEnglish], before, sizeof(before));
    Port_SettingTextSave("game_language", kCodes[language]);
    Port_SettingTextSave("menu_lang", kCodes[kEnglish]);
    Port_SettingsWrite();
    // The choice is written down before this, because the language in use may not be the one that
    // was saved.
    if (language == sLanguage)
        return 1;
    if (std::getenv("KLX_PROFILE_NO_SPAWN_TEST"))
        return 2;
    if (restartToChoose())
        Port_Exit(0);

    // Otherwise the next start would use a language for which the player has just seen an error.
    Port_SettingTextSave("game_language", before);
    Port_SettingsWrite();
    format(sError, "Could not restart the game. Please close it and try again.");
    return 0;
}

const char *Port_GameProfileError()
{
    return sError;
}

void Port_GameProfileMenuSet(i32 active, i32 choice, i32 alpha)
{
    sMenuActive = active;
    sMenuChoice = choice;
    // A value of 200 becomes 128, a negative one 0.
    sMenuAlpha = std::clamp(alpha, 0, 128);
}

i32 Port_GameProfileMenuActive()
{
    return sMenuActive;
}

i32 Port_GameProfileMenuChoice()
{
    return sMenuChoice;
}

i32 Port_GameProfileMenuAlpha()
{
    return sMenuAlpha;
}

i32 Port_GameProfileAnimeMusicPath(i32 partition, i32 index, char *path, i32 size)
{
    constexpr i32 firstSong = 2069, lastSong = 2302;
    // Only for plain English, not for Portuguese, and only while the Spanish set is available to
    // take the songs from.
    if (sLanguage != kEnglish || !sReady[kSpanish] || partition != 1 || index < firstSong || index > lastSong ||
        !Port_Setting("anime_music", 0))
        return 0;
    // Index 2069 gives "zuq4us1/02069.bin". A path that doesn't fit is never opened.
    const i32 length = std::snprintf(path, size, "%s/zuq4us1/%05d.bin", sRoots[kSpanish], index);
    std::FILE *file = length < size ? File_Open(path, "rb") : nullptr;
    if (!file)
        return 0;
    // A file that begins otherwise, or is too short, is refused with 0, though path has been
    // filled by then. The caller must go by the result.
    const bool isStream = std::fgetc(file) == 0x80 && std::fgetc(file) == 0x00;
    std::fclose(file);
    return isStream;
}
