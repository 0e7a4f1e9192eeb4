// The installer: a thread that puts a playable game into a folder. It tells all it does in lines (progress.h); the last
// one is "@done" with the game's path, or "@stopped" with the reason. What is finished then stays, and the next run
// goes on from there.
#pragma once

#include "platform/types.h"

#include <functional>
#include <string>

// The language sets that a player can ask for.
inline constexpr i32 kInstallDiscLanguage = 0;
inline constexpr i32 kInstallSpanish = 1;
inline constexpr i32 kInstallEnglish = 2;
inline constexpr i32 kInstallBoth = 3;

struct InstallRequest {
    std::string root;       // the game's folder, with "/" at its end
    std::string image = {}; // the disc image; empty adds to what is installed
    i32 languages = kInstallDiscLanguage;
    bool keepsLanguage = false; // the player hasn't chosen any, and plays on in his
    // Packs: empty when not wanted, kDownload, or a file of the player's.
    std::string textures = {};
    std::string portuguese = {};
};

inline const std::string kDownload = "@download";

// Waits for an earlier run to end. Its last lines should have been taken.
void Native_Start(const InstallRequest &installation);

bool Native_Poll(std::string *line);

// Ask this first and take the lines then: when it was false, none will follow.
bool Native_Running();

void Native_Cancel();
void Native_Join(); // cancels, too

// Runs other work as the installer does: on its thread, with its last lines.
void Worker_Start(const std::string &root, std::function<void()> work);
