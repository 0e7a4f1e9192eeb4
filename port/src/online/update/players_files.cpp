/*
 * Decides by name which files an update must leave alone, and carries the player's own fonts over
 * into a new list. PlayersFiles_Has lowers the name and compares it with folder beginnings, whole
 * names and patterns; PlayersFiles_MergeFonts works on the text of both lists and opens no file.
 */
#include "online/update/players_files.h"

#include <algorithm>
#include <set>
#include <sstream>

namespace {

// All in small letters.
constexpr std::string_view kFolders[] = {"saves/",       "gamedata/",    "mods/",    "update/", "bars/",
                                         "net_session/", "screenshots/", "replays/", "shots/"};
constexpr std::string_view kFiles[] = {"klw_settings.txt", "klw_mods.txt", "klw_pipelines.txt",
                                       "online_name.txt",  "zdump.bin",    "a11y_log.txt",
                                       "prism.dll",        "libprism.so",  "a11y_untranslated.txt"};
constexpr std::string_view kLogs[] = {"klw_log", "klw_crash"};
constexpr std::string_view kPackFolders[] = {"textures/", "songs/", "stages/"}; // a release only explains them

std::string inSmallLetters(std::string_view name)
{
    std::string text(name);
    // Only A to Z change, whatever the locale; the bytes of other letters in UTF-8 stay as they
    // are.
    std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; });
    return text;
}

} // namespace

bool PlayersFiles_Has(std::string_view name)
{
    const std::string file = inSmallLetters(name);
    const auto beginsFile = [&file](std::string_view start) { return file.starts_with(start); };
    // "Textures/README.txt" counts as the release's, but "textures/mine/readme.txt" as the
    // player's.
    const auto isPack = [&](std::string_view folder) {
        return file.starts_with(folder) && file != std::string(folder) + "readme.txt";
    };
    if (std::ranges::any_of(kFolders, beginsFile) || std::ranges::any_of(kPackFolders, isPack) ||
        std::ranges::find(kFiles, file) != std::end(kFiles))
        return true;
    const bool isOwnTranslation = file.starts_with("a11y_") && file.ends_with("_own.txt");
    // Logs match by their beginning, so "klw_log_2.txt" counts too, but not inside another folder.
    return file.find('/') == file.npos && (std::ranges::any_of(kLogs, beginsFile) || isOwnTranslation);
}

std::string PlayersFiles_MergeFonts(const std::string &released, const std::string &old)
{
    std::set<std::string> known;
    std::istringstream newLines(released), oldLines(old);
    for (std::string line; std::getline(newLines, line);)
        known.insert(line.substr(0, line.find('\t')));

    std::string added;
    for (std::string line; std::getline(oldLines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        const std::string font = line.substr(0, line.find('\t'));
        // Inserting also marks the font as known, so the first of two old lines for one font wins,
        // and a font that the release lists keeps the release's line.
        if (!font.empty() && !line.starts_with('#') && known.insert(font).second)
            added += line + "\n";
    }
    if (added.empty())
        return released;
    // The heading begins with '#', so the next merge skips it instead of copying it again.
    return released + (released.ends_with('\n') ? "" : "\n") + "# Your own fonts (kept by the update):\n" + added;
}
