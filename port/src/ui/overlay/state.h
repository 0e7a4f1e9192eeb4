// What the overlay's windows and pieces share. It belongs to the thread that presents: nobody else touches it.
#pragma once

#include "ui/overlay.h"

#include <imgui.h>

class ID3D11DeviceContext;
struct SDL_GPUDevice;

enum UiCapture : i32 { kNoCapture, kCaptureKey, kCaptureButton };

// What can be bound beside the pads' actions, which count from 0.
constexpr i32 kBindOverlay = 24, kBindChat = 25, kBindTalk = 26;

enum SettingsTab : i32 {
    kVideoTab,
    kEffectsTab,
    kAudioTab,
    kInterfaceTab,
    kControlsTab,
    kCheatsTab,
    kMiscTab,
    kOnlineTab,
    kSpectatorTab,
    kModsTab,
    kTechTab,
    kUpdatesTab,
    kSettingsTabs,
};

struct UiState {
    bool isReady;       // without it every entry point does nothing
    bool isOpen, isNet; // a window is open: the settings, or with `isNet` the online window
    bool isQuitAsked;   // the question whether to close the game is up
    bool isUpdateAsked; // so is the update's: it owns input like an open window

    bool isChatOpen, focusesChat, isChatKeyHeld, isChatTooSoon;

    UiCapture capture; // a binding waits for its key or button
    i32 captureAction, capturePlayer;
    u64 captureUntil;  // in milliseconds, for a button
    bool waitsForPads; // no navigation until all buttons are up
    bool wasBusy;      // an item was held or a list open before this picture's input

    i32 tab;
    i32 forcedTab = -1;
    bool isTabFromPad;
    bool focusesTab; // once its items are there

    float scale = 1; // of everything but the pieces that are tied to the game's picture

    SDL_GPUDevice *device; // null: OpenGL, or Direct3D 11 over it
    ID3D11DeviceContext *direct3d;
    char gpuName[256];
};

extern UiState gUi;

void set_open(bool open);
void input_owner();             // after a change of who owns the input
bool pad_pressed(ImGuiKey key); // a button pressed now, for what a whole window does with it

// The panel font, 48 pixels high, or null: then the usual one does.
ImFont *Ui_FontBold();

// The overlay's text in the player's language; `english` itself when there is no translation. Only these are formats:
// texts of mods, servers and devices go through "%s".
const char *f1_text(const char *english);
i32 f1_language(); // as in core/files/profile.h
void F1_LanguageSet(i32 language);
