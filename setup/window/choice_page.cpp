/*
 * Draws the page where the player picks the game's language, the optional packs and a disc image,
 * and writes each choice straight into gSetup. page_pick builds an area with the fields, then a
 * fixed row with the Close and Install buttons. A path can be typed, dropped on the window or
 * picked in the system's dialog. The dialog answers through dialog_done, which leaves the path in
 * sDialog under its lock until ChoicePage_TakeChosen moves it into the field. Warnings drawn
 * during a frame gather in sHints and are spoken together when they have changed.
 */
#include "platform/file.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/renderer.h"
#include "setup/window/run.h"
#include "setup/window/words.h"
#include "speech/overlay_items.h"
#include "speech/speech.h"

#include <SDL3/SDL_dialog.h>

#include <algorithm>
#include <atomic>
#include <imgui_internal.h>
#include <mutex>
#include <utility>

namespace {

// The list of files answers on a thread of its own.
struct Dialog {
    std::atomic<bool> isOpen;
    std::atomic<bool> isMissing; // the system has no such list; until the player names a file otherwise
    // Guards path; the two flags are atomic and are used without it.
    std::mutex lock;
    std::string path; // that was chosen; empty when it has been taken
} sDialog;

std::string file_name(const std::string &path)
{
    // Without a separator find_last_of gives npos, and npos + 1 wraps to 0, so the whole path
    // comes back. "discs/klx.iso" gives "klx.iso".
    return path.substr(path.find_last_of("/\\") + 1);
}

void fillImage(const std::string &path)
{
    copyPath(gSetup.image, path);
    // While the player types there, the field has a copy of its own.
    if (ImGuiInputTextState *field = ImGui::GetInputTextState(ImGui::GetActiveID()))
        field->ReloadUserBufAndMoveToEnd();
    sDialog.isMissing = false;
}

// SDL passes null for files when the dialog failed, and a list that starts with null when the
// player cancelled. A cancel therefore leaves isMissing false and path as it was.
void dialog_done(void *, const char *const *files, int)
{
    sDialog.isOpen = false;
    sDialog.isMissing = !files;
    if (!files || !*files)
        return;
    const std::lock_guard lock(sDialog.lock);
    sDialog.path = *files;
}

void openDialog()
{
    // The exchange sets the flag and tells its old value in one step, so a second click opens no
    // second dialog. It also keeps the static filters below from being rewritten while a dialog
    // uses them.
    if (sDialog.isOpen.exchange(true)) // it may take seconds to appear
        return;
    static std::string sAllFiles; // the filters must live until the answer comes
    sAllFiles = Setup_Text("All files");
    static SDL_DialogFileFilter sFilters[] = {{"KLX ISO", "iso;bin;img;ISO;BIN;IMG"}, {"", "*"}};
    // Taken anew after each assignment, which may move the string's characters.
    sFilters[1].name = sAllFiles.c_str();
    SDL_ShowOpenFileDialog(dialog_done, nullptr, Renderer_Window(), sFilters, std::size(sFilters), nullptr, false);
}

// Why nothing can be installed, or what will be.
std::string sHints;

// Draws the line at once and also adds it to sHints, so that several hints of one frame are spoken
// as one text.
void hint(const char *english, const ImVec4 &colour)
{
    ImGui::TextColored(colour, "%s", Setup_Text(english));
    if (!sHints.empty())
        sHints += ' ';
    sHints += Setup_Text(english);
}

void sayNewHints(bool isTyping)
{
    static std::string sSaid;
    static u64 sPageOpened;
    // A new opening time means that the page was entered again, so its hints count as unsaid.
    if (std::exchange(sPageOpened, gSetup.pageOpened) != gSetup.pageOpened)
        sSaid.clear();
    if (isTyping) // a path is judged when it is whole, each time
        sHints.clear();
    if (sHints != sSaid)
        Words_Tell(sHints);
    // Empties sHints for the next frame. While the player types, an empty text is stored as said,
    // so even an unchanged warning counts as new afterwards.
    sSaid = std::exchange(sHints, {});
}

void interfaceLanguage(float top)
{
    constexpr float kWidth = 230;
    // Combo stores the index of the picked name in gSetup.uiLanguage, so this order gives the
    // numbers their meaning: 1 is English.
    constexpr const char *kNames[] = {"Español", "English", "Português (Brasil)"};
    const float right = ImGui::GetCursorPosX() + ImGui::GetContentRegionAvail().x, left = right - scaled(kWidth);
    const float line = ImGui::GetTextLineHeightWithSpacing();
    ImGui::SetCursorPos({left, top + line});
    ImGui::SetNextItemWidth(scaled(kWidth));
    ImGui::Combo("##interface-language", &gSetup.uiLanguage, kNames, std::size(kNames));
    // Speech takes for a list's label what is drawn right after it.
    const ImVec2 corner = ImGui::GetItemRectMin();
    ImGui::GetWindowDrawList()->AddText({corner.x, corner.y - line}, ImGui::ColorConvertFloat4ToU32(kDim),
                                        Setup_Text("Installer language"));
}

void languageCards()
{
    struct Choice {
        const char *id, *title, *text;
        i32 languages;
        bool isPortuguese;
    };
    constexpr Choice kChoices[] = {
        {"spanish", "Spanish", "Spanish text and audio.", kInstallSpanish, false},
        {"english", "English", "English text and audio.", kInstallEnglish, false},
        {"both", "Spanish + English", "Installs both language profiles.", kInstallBoth, false},
        {"ptbr", "Português (Brasil)", "Brazilian Portuguese text.", kInstallEnglish, true},
    };
    // Half of what remains after one gap, so that two cards fill a line.
    const float width = (ImGui::GetContentRegionAvail().x - ImGui::GetStyle().ItemSpacing.x) / 2;
    for (const Choice &choice : kChoices) {
        // The Portuguese card also sets kInstallEnglish, so comparing languages alone would mark
        // two cards. The flag must match first, and languages counts only for the other three.
        const bool isSelected = gSetup.installsPortuguese == choice.isPortuguese &&
                                (choice.isPortuguese || gSetup.languages == choice.languages);
        if (language_choice(choice.id, Setup_Text(choice.title), Setup_Text(choice.text), isSelected, width)) {
            gSetup.choseLanguage = true;
            gSetup.languages = choice.languages;
            gSetup.installsPortuguese = choice.isPortuguese;
        }
        // Cards 0 and 2 keep the next one on their line, which makes two rows of two.
        if ((&choice - kChoices) % 2 == 0)
            ImGui::SameLine();
    }
}

void explainLanguages()
{
    if (gSetup.installsPortuguese) {
        Look_DimText(
            Setup_Text("The PT-BR pack downloads and verifies automatically. If you select a Spanish ISO, setup "
                       "adds the required English data."));
        Look_DimText("Português (Brasil) v1.2  •  59.1 MB");
    } else if (gSetup.languages == kInstallBoth) {
        Look_DimText(Setup_Text("The additional profile downloads and verifies automatically."));
    } else {
        Look_DimText(Setup_Text("Installs one language; the game starts directly in it."));
    }
}

void packs()
{
    gap(4);
    ImGui::Separator();
    ImGui::TextUnformatted(Setup_Text("Additional packs"));
    ImGui::Checkbox(Setup_Text("KLX HD v1.0 Light (2.54 GB)"), &gSetup.installsTextures);
    Look_DimText(Setup_Text("Downloads and installs automatically from GitHub."));
}

// Returns whether the player is typing there.
bool imageField()
{
    const char *label = Setup_Text("Your KLX W93 Rev2 ISO"), *button = Setup_Text("Choose ISO");
    const float buttonWidth = ImGui::CalcTextSize(button).x + scaled(24);
    ImGui::TextUnformatted(label);
    // A negative width leaves that much free at the right, here for the button and the gap before
    // it.
    ImGui::SetNextItemWidth(-buttonWidth - ImGui::GetStyle().ItemSpacing.x);
    if (ImGui::InputTextWithHint("##iso", Setup_Text("Select file…"), gSetup.image, sizeof(gSetup.image)))
        sDialog.isMissing = false;
    UiA11y_Field(label, gSetup.image);
    // Asked before the button is drawn, since it answers for the last item.
    const bool isTyping = ImGui::IsItemActive();
    ImGui::SameLine();
    if (ImGui::Button(button, {buttonWidth, 0}))
        openDialog();
    return isTyping;
}

// Without an image, only what is installed can be completed.
bool isReady(bool hasImage)
{
    const auto &installed = gSetup.installed;
    // A path that was given has to exist, even when an installation could serve without it.
    if (*gSetup.image)
        return hasImage;
    if (!installed.any || gSetup.installsPortuguese || gSetup.languages == kInstallBoth)
        return installed.any;
    // A single language needs itself installed. With only English there and no image, Spanish
    // gives false, while Portuguese has already returned true above.
    return gSetup.languages == kInstallEnglish ? installed.english : installed.spanish;
}

void explainImage(bool hasImage)
{
    ImGui::SetCursorPosY(ImGui::GetCursorPosY() - scaled(6)); // else the longest choices need a scroll bar
    // The first case that holds wins, so a dialog that failed to open hides the message about a
    // file that is not there.
    if (sDialog.isMissing)
        hint("No file list could be opened. Drop the ISO on this window, or type its path.", kRed);
    else if (*gSetup.image && !hasImage)
        hint("That file could not be found.", kRed);
    else if (!*gSetup.image && gSetup.installed.any)
        hint("Your existing installation will be used.", kDim);
    else
        ImGui::NewLine(); // so that nothing moves when there is something to say
}

} // namespace

void page_pick()
{
    constexpr float kButtons = 58;
    // The negative height keeps 58 scaled pixels free below for the buttons. NavFlattened lets the
    // keyboard move between this area and them.
    ImGui::BeginChild("installation-options", {0, -scaled(kButtons)}, ImGuiChildFlags_NavFlattened);
    const float top = ImGui::GetCursorPosY();
    heading("KLEXANE", Setup_Text("Installation"));
    const float headingEnd = ImGui::GetCursorPosY();
    interfaceLanguage(top);
    // The combo moved the cursor, so the page goes on below whichever reaches further down.
    ImGui::SetCursorPosY(std::max(headingEnd, ImGui::GetCursorPosY()));
    Look_SizedText(22, Setup_Text("Choose the game language"));
    languageCards();
    explainLanguages();
    if (gSetup.folder.isRelease)
        packs();
    // Asked once, so that the hints and the Install button agree within a frame. A path edited in
    // imageField below is judged in the next frame.
    const bool hasImage = File_Exists(gSetup.image);
    if (gSetup.installsPortuguese && !gSetup.installed.any && !hasImage)
        hint("Select a supported KLX ISO or an existing installation.", kRed);
    const bool isTyping = imageField();
    explainImage(hasImage);
    // Has to follow the last call of hint, or later hints would be spoken a frame late.
    sayNewHints(isTyping);
    ImGui::EndChild();

    bottom_row(2);
    if (big_button(Setup_Text("Close"), false))
        gSetup.isQuitting = true;
    ImGui::SameLine();
    if (big_button(Setup_Text("Install"), true, isReady(hasImage) && !gSetup.folder.root.empty()))
        start_install();
}

void ChoicePage_Drop(const std::string &path)
{
    // Outside a release, a different file dropped while the field names an existing one becomes
    // the second image. In a release, or when the first file doesn't exist, the drop replaces the
    // first.
    const bool isSecond = !gSetup.folder.isRelease && File_Exists(gSetup.image) && path != gSetup.image;
    if (isSecond)
        copyPath(gSetup.secondImage, path);
    else
        fillImage(path);
    Words_Tell(PortA11y_Tr(isSecond ? "European disc image" : "Disc image") + (": " + file_name(path)));
}

void ChoicePage_TakeChosen()
{
    // Held until path is emptied, because dialog_done may write it from another thread. The ImGui
    // field is changed here and not in that callback.
    const std::lock_guard lock(sDialog.lock);
    if (sDialog.path.empty())
        return;
    fillImage(sDialog.path);
    Words_Tell(file_name(std::exchange(sDialog.path, {})));
}
