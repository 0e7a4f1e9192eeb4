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

using UpdateTranslation = const char *(*)(const char *english); // of a sentence; null: it stays as it is

const char *Update_Version();
void Update_Status(UpdateStatus *out, UpdateTranslation translate = nullptr);
void Update_Check();
void Update_Recheck(); // also after an earlier answer
i32 Update_Download();
i32 Update_Install();
i32 Update_Relaunch();                // 1: the new version runs, this one is to end
i32 Update_LastResult(char *version); // 1 once after an update
void Update_NotesFor(const char *language, char *out, i32 size);
void Update_Cleanup();                            // removes what earlier updates left
i32 Update_StartTextureMaintenance(i32 language); // 0 Spanish, 1 English, 2 Portuguese. 1: the game is to end

// Online play waits for an update. Any thread may ask.
i32 Update_OnlineRequired();
void Update_SetOnlineRequired(i32 isRequired); // the service says so
i32 Update_BlocksOnline();
const char *Update_OnlineNote(); // why, for the player
