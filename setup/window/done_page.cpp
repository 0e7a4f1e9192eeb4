#include "setup/window/launcher.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/state.h"

namespace {

const char *installed_languages()
{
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

void page_done()
{
    gap(75);
    if (gSetup.updatesTextures)
        heading(setup_text("Textures updated"), "KLX HD v1.0 Light (2.54 GB)");
    else
        heading(setup_text("KLX is ready"), setup_text(installed_languages()));
    if (gSetup.installsPortuguese)
        ImGui::TextWrapped("%s", setup_text("Português (Brasil) installed and available under Game language."));
    if (gSetup.installsTextures)
        ImGui::TextWrapped("%s", setup_text("The HD pack is in the textures folder."));

    bottom_row(2);
    if (big_button(setup_text("Back"), false))
        show_page(kChoicePage);
    ImGui::SameLine();
    if (big_button(setup_text("Play"), true))
        play_game();
    first_focus();
}
