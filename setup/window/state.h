// What the window's pages share. It belongs to the main thread.
#pragma once

#include "core/files/profile.h"
#include "setup/install/game_folder.h"
#include "setup/install/worker.h"

#include <string_view>

enum SetupPage : i32 { kChoicePage, kProgressPage, kDonePage, kStoppedPage };

struct SetupState {
    GameFolder folder;
    SetupPage page = kChoicePage;
    u64 pageOpened; // by the clock
    bool isQuitting;

    // The player's choices.
    i32 uiLanguage = kSpanish; // the window's own, as in core/files/profile.h
    i32 languages = kInstallSpanish;
    bool choseLanguage; // else these are what is installed
    bool installsPortuguese, installsTextures;
    char image[1024], secondImage[1024]; // of discs; only a source checkout's script takes a second one

    // The game has started the setup because its texture pack is old.
    bool updatesTextures;

    struct {
        bool any, spanish, english;
    } installed; // when the choice page was opened: looking takes too long for every frame
};

extern SetupState gSetup;

// Byte by byte, since a file's name needn't be proper text.
template <std::size_t kSize>
void copyPath(char (&field)[kSize], std::string_view path)
{
    field[path.copy(field, kSize - 1)] = 0;
}

void Setup_ShowPage(SetupPage page);

// The window's text in the player's language.
const char *Setup_Text(const char *english);
