/*
 * Looks beside the program, then in the working folder, then in its "port/" folder. The first file
 * that can be read wins, and path names the last one tried.
 */
#include "core/files/program_files.h"

#include "platform/file.h"

#include <SDL3/SDL_filesystem.h>

std::optional<std::string> ProgramFile_Read(const std::string &name, std::string *path)
{
    const char *program = SDL_GetBasePath();
    for (const char *folder : {program ? program : "", "", "port/"}) {
        *path = folder + name;
        if (std::optional<std::string> content = File_ReadWhole(path->c_str()))
            return content;
    }
    return {};
}
