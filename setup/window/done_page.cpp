/*
 * Draws the closing page: a heading that says what was installed or updated, a line for each
 * extra, and buttons that go back to the choices or start the game.
 */
#include "setup/window/launcher.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/state.h"

namespace {

const char *installedLanguages()
{
    // Asked before languages, which is kInstallEnglish for a Portuguese install too and would name
    // the wrong language.
    if (gSetup.installsPortuguese)
        return "Portuguese (Brazil) installed.";
    switch (gSetup.languages) {
    case kInstallBoth:
        return "Spanish and English installed.";
    case kInstallEnglish:
        return "English installed.";
    default:
        return "Spanish installed.";
    }
}

} // namespace

void Page_Done()
{
    gap(75);
    if (gSetup.updatesTextures)
        heading(Setup_Text("Textures updated"), "KLX HD v1.0 Light (2.54 GB)");
    else
        heading(Setup_Text("KLX is ready"), Setup_Text(installedLanguages()));
    if (gSetup.installsPortuguese)
        ImGui::TextWrapped("%s", Setup_Text("Português (Brasil) installed and available under Game language."));
    if (gSetup.installsTextures)
        ImGui::TextWrapped("%s", Setup_Text("The HD pack is in the textures folder."));

    bottom_row(2);
    if (big_button(Setup_Text("Back"), false))
        Setup_ShowPage(kChoicePage);
    ImGui::SameLine();
    if (big_button(Setup_Text("Play"), true))
        play_game();
    // Has to come right after the Play button, since it gives the first focus to the last item.
    Look_FirstFocus();
}
