/*
 * Clears away what earlier updates have left in the program's folder and tells which version the
 * last one brought. Leftovers_Add appends names to a list on disk; Update_Cleanup, while it holds
 * the lock on the folder for updates, deletes the partial archive and works through that list.
 * Update_LastResult runs the cleanup itself on its first call, before it reads the result file.
 */
#include "online/update/leftovers.h"

#include "online/update/updater.h"
#include "online/version.h"
#include "platform/file.h"
#include "text/cut.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

namespace {

constexpr std::string_view kOldFile = ".old", kCopyStart = "update/rollback-", kCopyEnd = ".bak";

std::string listFile()
{
    return Updater_File("cleanup.txt");
}

// Nothing else of the player's may be removed because of a line in a file.
bool isLeftover(std::string_view name)
{
    return Updater_IsInFolder(name) &&
           (name.ends_with(kOldFile) || (name.starts_with(kCopyStart) && name.ends_with(kCopyEnd)));
}

std::string readResult()
{
    constexpr std::string_view kGood = "ok ";
    Update_Cleanup();
    const std::string file = Updater_File("result.txt"), result = File_ReadWhole(file.c_str()).value_or("");
    // Moved aside so that the next start doesn't report the same update again.
    std::rename(file.c_str(), Updater_File("result_seen.txt").c_str());
    if (!result.starts_with(kGood))
        return "";
    const std::size_t end = result.find_first_of("\r\n ", kGood.size());
    const std::string version = UpdateVer_Display(std::string_view(result).substr(0, end).substr(kGood.size()));
    std::fprintf(stderr, "klw: update: updated to %s (this is %s)\n", version.c_str(), kOwnVersion);
    return version;
}

} // namespace

void Leftovers_Add(const std::vector<std::string> &names)
{
    std::FILE *const file = File_Open(listFile().c_str(), "ab");
    if (!file)
        return;
    for (const std::string &name : names)
        std::fprintf(file, "%s\n", name.c_str());
    File_Finish(file);
}

void Leftovers_Remove()
{
    std::istringstream lines(File_ReadWhole(listFile().c_str()).value_or(""));
    std::string kept;
    for (std::string line; std::getline(lines, line);) {
        line.erase(line.find_last_not_of("\r ") + 1);
        const std::string path = Updater_Folder() + line;
        // The check stands first because remove acts at once. A name stays on the list only if its
        // removal fails and the file is still there; one that is already gone is dropped.
        if (isLeftover(line) && std::remove(path.c_str()) && File_Exists(path.c_str()))
            kept += line + "\n";
    }
    if (kept.empty())
        std::remove(listFile().c_str());
    else
        File_Replace(listFile().c_str(), kept);
}

void Update_Cleanup()
{
    const FileLock hold = Updater_TakeFolder();
    if (!hold.isHeld())
        return; // another copy of the game is updating
    std::remove(Updater_PartFile().c_str());
    Leftovers_Remove();
}

i32 Update_LastResult(char *version)
{
    // Read once per run: later calls get the same answer although the file has been renamed.
    static const std::string &result = *new std::string(readResult());
    Text_Copy(version, 32, result);
    return !result.empty();
}
