/*
 * Finds the folder that the game or its installer lies in, starting from where the running program
 * is, and names the game's program there. Folders are passed with "/" at their end, as names are
 * simply appended.
 */
#include "setup/install/game_folder.h"

#include "platform/file.h"
#include "platform/process.h"

namespace {

bool has(const std::string &folder, const char *name)
{
    return File_Exists((folder + name).c_str());
}

std::string ownFolder()
{
    char path[4096];
    if (!Process_ProgramPath(path, sizeof(path)))
        return "./";
    const std::string program = path;
    // Keeps the slash: "/a/b/prog" gives "/a/b/".
    return program.substr(0, program.rfind('/') + 1);
}

} // namespace

GameFolder find_root()
{
    constexpr i32 kFolders = 4;
    std::string folder = ownFolder();
    if (has(folder, "Klexane") && has(folder, "Klexane.dat"))
        return {folder, true};
    // Looks in the program's own folder and the three above it; the nearest match wins.
    for (i32 i = 0; i < kFolders; i++, folder += "../") {
        if (has(folder, "Klexane.exe") && has(folder, "Klexane.dat"))
            return {folder, true};
        if (has(folder, "install.py"))
            return {folder, false};
    }
    return {"", false};
}

std::string GameFolder_Program(const std::string &root)
{
    return root + (has(root, "Klexane.exe") ? "Klexane.exe" : "Klexane");
}
