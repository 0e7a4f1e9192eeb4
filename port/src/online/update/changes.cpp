#include "online/update/changes.h"

#include "core/above.h"
#include "core/timing.h"
#include "online/update/leftovers.h"
#include "online/update/updater.h"
#include "platform/file.h"
#include "platform/process.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <ranges>
#include <sstream>

namespace {

std::string listFile()
{
    return Updater_File("changes.txt");
}

// Returns false when the old file can't be put back.
bool undo(const FolderChange &change)
{
    const std::string path = Updater_Folder() + change.name, copy = Updater_Folder() + change.copy;
    std::error_code error;
    std::filesystem::remove(path + kNewFile, error);
    if (change.copy.empty())
        return std::filesystem::remove(path, error), true; // a folder stays if others use it
    if (!File_IsTaken(copy.c_str()))
        return true; // its turn hadn't come
    std::filesystem::rename(copy, path, error);
    if (error) {
        std::fprintf(stderr, "klw: update: could NOT put back %s (backup at %s): %s\n", change.name.c_str(),
                     change.copy.c_str(), error.message().c_str());
        return false;
    }
    std::filesystem::remove(copy, error); // a renaming leaves two names of one file as they are
    return true;
}

FolderChanges readList()
{
    FolderChanges changes;
    std::istringstream lines(File_ReadWhole(listFile().c_str()).value_or(""));
    for (std::string line; std::getline(lines, line);) {
        const std::size_t tab = std::min(line.find('\t'), line.size());
        FolderChange change = {line.substr(0, tab), line.substr(std::min(tab + 1, line.size()))};
        if (Updater_IsInFolder(change.name) && (change.copy.empty() || Updater_IsInFolder(change.copy)))
            changes.push_back(change);
    }
    return changes;
}

// Another copy of the game may be installing right now. Another player's folder can't be taken at all.
FileLock waitForInstall()
{
    constexpr u64 kPatience = 60'000, kPause = 10;
    const Stopwatch waiting;
    FileLock hold = Updater_TakeFolder();
    while (!hold.isHeld() && errno == EWOULDBLOCK && File_Exists(listFile().c_str()) && !waiting.reached(kPatience)) {
        Clock_Sleep(kPause);
        hold = Updater_TakeFolder();
    }
    return hold;
}

void settle()
{
    const FileLock hold = waitForInstall();
    if (hold.isHeld() && File_Exists(listFile().c_str()) && Changes_Undo(readList()))
        std::fputs("klw: update: the last install was cut off, everything put back\n", stderr);
}

} // namespace

bool Changes_Begin(const FolderChanges &changes)
{
    std::string list;
    for (const FolderChange &change : changes)
        list += change.name + "\t" + change.copy + "\n";
    return File_Replace(listFile().c_str(), list);
}

bool Changes_Keep(const FolderChanges &changes)
{
    std::vector<std::string> copies;
    for (const FolderChange &change : changes) {
        if (!change.copy.empty())
            copies.push_back(change.copy);
    }
    Leftovers_Add(copies); // in case that this is cut off
    if (std::remove(listFile().c_str()))
        return false;
    for (const std::string &copy : copies)
        std::remove((Updater_Folder() + copy).c_str());
    Leftovers_Remove();
    return true;
}

bool Changes_Undo(const FolderChanges &changes)
{
    bool isDone = true;
    for (const FolderChange &change : changes | std::views::reverse)
        isDone &= undo(change);
    // In any case: a game that was installed anew must not be undone.
    std::remove(listFile().c_str());
    return isDone;
}

void Port_SettleUpdate()
{
    const bool isOpen = File_Exists(listFile().c_str());
    if (isOpen)
        settle();
    // Another copy may have settled it while this one, of the other version, was starting.
    if (!File_Exists(listFile().c_str()) && (isOpen || Process_IsReplaced()))
        Process_Become(Updater_Folder() + kProgram);
}
