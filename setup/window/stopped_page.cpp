/*
 * Builds the page for a run that has stopped: a readable reason, a button for the log and two ways
 * to go on. The reason is found by how gRun.error begins, and the button opens the log or else
 * puts the raw error on the page. After a texture update the player can retry or play without it;
 * after an installation, go back or close.
 */
#include "platform/file.h"
#include "setup/window/launcher.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/run.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"
#include "setup/window/words.h"

#include <SDL3/SDL_misc.h>

#include <cctype>
#include <cstdio>
#include <cstring>
#include <string_view>

namespace {

const char *message()
{
    struct Reason {
        std::string_view code; // or how it begins
        const char *text;
    };
    // The first match wins, so a longer code has to stand above a shorter one that it begins with.
    // Below the plain PUBLIC_DOWNLOAD_FAILED, the row about disk space would not be reached.
    constexpr Reason kReasons[] = {
        {"GITHUB_HELPER_MISSING",
         "An installer file is missing. Extract the entire ZIP into a folder and open Klexane-setup.exe."},
        {"LANGUAGE_ISO_MISMATCH",
         "The ISO does not match the selected language. Choose the matching Spanish or English ISO."},
        {"PUBLIC_DOWNLOAD_TOOL_MISSING", "The secure download could not start. Check that curl is installed."},
        {"PUBLIC_DOWNLOAD_FAILED: curl: (23)", "There is not enough free disk space for the download."},
        {"PUBLIC_DOWNLOAD_FAILED", "The package could not be downloaded. Check your connection and try again."},
        {"ISO_REQUIRED", "Choose a KLX ISO in the language you want to install."},
        {"INSTALL_CANCELLED", "Installation cancelled."},
        {"INSTALL_BUSY", "Another setup is installing into this folder. Wait until it has finished."},
        {"FOLDER_NOT_WRITABLE",
         "Setup cannot write to the game's folder. Check its permissions and the available disk space."},
        {"LANGUAGE_VERIFY_FAILED", "The download could not be verified. Try again."},
        {"PTBR_REQUIRES_ENGLISH", "The Portuguese pack requires the English KLX data."},
        {"PTBR_ARCHIVE_INVALID", "The Português (Brasil) ZIP is incomplete or unsupported."},
        {"TEXTURE_PACK_INVALID", "The HD texture pack download is incomplete or damaged. Try again."},
    };
    for (const Reason &reason : kReasons) {
        if (gRun.error.starts_with(reason.code))
            return reason.text;
    }
    // Errors without a listed code end here, such as run.cpp's "Could not start python3"; their
    // own words are left to the log button.
    return "Installation could not complete. Check the ISO, your connection and available disk space.";
}

void openLog()
{
    const std::string log = gSetup.folder.root + "qvo/setup/install.log";
    std::string address = "file://";
    for (const char byte : log) {
        // Room for a percent sign, two digits and the closing zero: a blank becomes "%20".
        char code[4];
        // Without the cast a negative char would be widened to eight digits, and the buffer would
        // keep the wrong two.
        std::snprintf(code, sizeof(code), "%%%02X", static_cast<u8>(byte));
        // Bytes from 128 up are sorted out first, since isalnum isn't defined for negative values.
        const bool isPlain = (byte & 0x80) == 0 && (std::isalnum(byte) || std::strchr("/-_.~", byte));
        address += isPlain ? std::string(1, byte) : code;
    }
    // On a full disk there is no log, and not every system has a program that opens it.
    if (File_ReadWhole(log.c_str()) == gRun.error && SDL_OpenURL(address.c_str()))
        return;
    // Remains set until the next run clears gRun, so later frames go on showing the error, while
    // it is spoken once for each press.
    gRun.showsError = true;
    Words_Tell(gRun.error);
}

void updateButtons()
{
    if (big_button(Setup_Text("Retry"), true))
        start_texture_update();
    Look_FirstFocus();
    ImGui::SameLine();
    if (big_button(Setup_Text("Play without updating"), false)) {
        // An update that ends on this page has named no launcher, so it is taken from the folder
        // before the game is started.
        gRun.launcher = GameFolder_Program(gSetup.folder.root);
        play_game();
    }
}

void installButtons()
{
    if (big_button(Setup_Text("Back"), true))
        Setup_ShowPage(kChoicePage);
    Look_FirstFocus();
    ImGui::SameLine();
    if (big_button(Setup_Text("Close"), false))
        gSetup.isQuitting = true;
}

} // namespace

void Page_Stopped()
{
    gap(75);
    heading(Setup_Text("Installation stopped"), Setup_Text(message()));
    if (gRun.showsError)
        ImGui::TextWrapped("%s", gRun.error.c_str());
    // The log's button and two more, whichever pair follows; a button added to a pair changes this
    // number.
    bottom_row(3);
    if (big_button(Setup_Text("View log"), false))
        openLog();
    ImGui::SameLine();
    gSetup.updatesTextures ? updateButtons() : installButtons();
}
