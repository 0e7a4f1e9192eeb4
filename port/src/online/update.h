// The updater: finds, fetches and installs new releases in the background.
#pragma once

#include "platform/types.h"

enum UpdateState : i32 {
    kUpdateIdle,
    kUpdateChecking,
    kUpdateNone,
    kUpdateFound,
    kUpdateDownloading,
    kUpdateVerifying,
    kUpdateReady,
    kUpdateInstalling,
    kUpdateInstalled,
    kUpdateFailed,
};

struct UpdateStatus {
    i32 state;
    const char *current; // versions as they are shown
    char offered[32];
    char page[256];
    char message[512]; // why it failed
    i32 isInstallable;
    char note[256]; // why it isn't
    i64 downloaded, total;
};

// Where players get releases by hand.
inline constexpr char kReleasePage[] = "https://releases.klexane.example/Quillan/klexane-tag-team/releases";

const char *Update_Version();
void Update_Status(UpdateStatus *out);
void Update_Check();
void Update_Recheck(); // also after an earlier answer
i32 Update_Download();
i32 Update_Install();
i32 Update_Relaunch();                // 1: the new version runs, this one is to end
i32 Update_LastResult(char *version); // 1 once after an update
void Update_NotesFor(const char *language, char *out, i32 size);
i32 Update_StartTextureMaintenance(const char *language); // 1: the game is to end

// Online play waits for an update. Any thread may ask.
i32 Update_OnlineRequired();
i32 Update_BlocksOnline();
const char *Update_OnlineNote(); // why, for the player
