// The overlay's side of the updater.
#pragma once

#include "online/update.h"

#include <string>

struct UpdatePanel {
    bool isAsked; // whether to check at the start has been decided
    i32 attempts; // of downloading what is offered now
    u64 retryAt;
    bool isPromptQueued, isPromptDismissed;
    bool isApplied; // the player wants the new version, and has read of no failure since
    bool showsNotes;
    char why[640];       // the overlay's own message, or why the last install failed
    char installed[256]; // the version that this start brought, or ""
};

extern UpdatePanel gUpdates;

void update_tick();        // once per picture
bool upd_menu();           // the player is where an update may happen
bool Updates_AreAllowed(); // and offline
void upd_apply();          // restarts with the new version
void upd_fill(char out[256], const char *english, const char *version, i32 number); // {version}, {percent}
std::string Updates_Failure(const UpdateStatus &status);                            // the whole sentence
void update_panel();                                                                // the end of the Updates tab
void update_prompt_draw();

const char *Updates_Language(); // of the notes

// What is new in the offered release, in a box of this height. `size` limits the text.
void UpdateNotes_Draw(const char *id, float height, i32 size);
void update_summary_draw();
