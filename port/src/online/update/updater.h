// What the updater's threads share. Only one of them runs at a time: each starts from a state that the one before has
// left.
#pragma once

#include "online/update.h"
#include "online/update/release_files.h"
#include "platform/file_lock.h"

#include <atomic>
#include <mutex>

// The names that a release has on this system.
inline constexpr char kReleaseArchive[] = "Klexane-linux-x64.zip";
inline constexpr char kProgram[] = "Klexane";
inline constexpr char kSetupProgram[] = "Klexane-setup";

// For the player: its sentences can be translated, since their values only come in afterwards.
struct UpdateText {
    UpdateText() = default;
    explicit UpdateText(const char *sentence, std::string first = "", std::string second = "");

    bool empty() const { return !*sentence; }
    std::string read(UpdateTranslation translate = nullptr) const;

    const char *sentence = ""; // with "%s" for each value
    std::string first, second;
    const char *next = ""; // another sentence
};

struct ReleaseOffer {
    std::string version;      // empty: there is none
    std::string page, notes;  // for players
    UpdateText obstacle = {}; // why the game can't install it by itself, if it can't
    UpdateAsset archive, signature;
};

struct Updater {
    std::atomic<i32> state; // an UpdateState

    std::mutex lock; // guards what follows
    ReleaseOffer offer;
    UpdateText message;
    std::string verified; // the SHA-256 of the archive that may be installed
    FileLock hold;        // on the folder for updates, from the download to the end of the install
};

extern Updater &gUpdater;

ReleaseOffer Updater_Offer();

void Updater_Fail(const UpdateText &message); // the update goes no further

std::string &Updater_Folder();                  // the program's, with the final slash. Tests give another.
bool Updater_IsInFolder(std::string_view name); // whether a file of this name would lie below the program's folder
std::string Updater_File(const char *name);     // in its folder for updates
std::string Updater_PartFile();                 // the archive while it comes
FileLock Updater_TakeFolder();                  // several copies of the game share the folder for updates
