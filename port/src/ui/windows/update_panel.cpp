/*
 * Turns the updater's status into text, progress bars and buttons for the settings. update_panel
 * reads one UpdateStatus per call and hands it to showState, which picks the view for its state;
 * general notices and the release notes follow. The buttons change flags in gUpdates, which the
 * update prompt and update_tick also use, or start the install through upd_apply. The summary of
 * the notes and the failure sentence also serve the prompt and the tick.
 */
#include "net/lobby.h"
#include "online/update.h"
#include "text/format.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"
#include "ui/settings/items.h"
#include "ui/windows/updates.h"

#include <SDL3/SDL_misc.h>

#include <cfloat>
#include <string>

namespace {

constexpr ImVec4 kGreen(0.45F, 0.85F, 0.5F, 1);

// Texts of others, and those that may be translated.
void wrapped(const ImVec4 &colour, const char *text)
{
    ImGui::PushStyleColor(ImGuiCol_Text, colour);
    // Passed as an argument and not as the format, so a percent sign in a release's text is
    // printed as it is.
    ImGui::TextWrapped("%s", text);
    ImGui::PopStyleColor();
}

void greyed(const char *text)
{
    wrapped(ImGui::GetStyle().Colors[ImGuiCol_TextDisabled], text);
}

void showDownload(const UpdateStatus &status)
{
    constexpr double kMega = 1e6;
    const auto done = static_cast<double>(status.downloaded), total = static_cast<double>(status.total);
    // The total may be 0, which counts as no progress. With 5000000 of 20000000 bytes the text
    // says 25% and 5.0 of 20.0 MB.
    const double part = total > 0 ? done / total : 0;
    ImGui::PushTextWrapPos(0);
    ImGui::TextColored(kNewsColour, f1_text("Downloading %s: %d%% (%.1f of %.1f MB). You can go on playing."),
                       status.offered, static_cast<i32>(part * 100), done / kMega, total / kMega);
    ImGui::PopTextWrapPos();
    // The empty text replaces ImGui's own percentage, which the sentence above already gives. A
    // width of -FLT_MIN fills the row.
    ImGui::ProgressBar(static_cast<float>(part), {-FLT_MIN, 0}, "");
}

void showReady()
{
    ImGui::TextColored(kGreen, "%s", f1_text("Restart required to finish installing the update."));
    update_summary_draw();
    const bool isAllowed = Updates_AreAllowed();
    // Greyed by the same test that upd_apply repeats before it installs.
    ImGui::BeginDisabled(!isAllowed);
    if (ImGui::Button(Item_Label("Restart now")))
        upd_apply();
    ImGui::EndDisabled();
    ImGui::SameLine();
    if (ImGui::Button(Item_Label("Later")))
        gUpdates.isPromptDismissed = true;
    if (!isAllowed)
        Item_Text("Return to an offline menu to apply the update.");
}

void showOffer(const UpdateStatus &status)
{
    // Either text is used as a format with one %s, so a translation has to keep exactly that.
    const char *text = status.isInstallable ? "Update %s found. Downloading automatically." : "Update %s found.";
    ImGui::TextColored(kNewsColour, f1_text(text), status.offered);
    if (!status.isInstallable && status.note[0])
        ImGui::TextWrapped(f1_text("Automatic installation is unavailable: %s"), status.note);
}

void showState(const UpdateStatus &status)
{
    // States before kUpdateFound have no case, as update_panel returns before it gets here with
    // them.
    switch (status.state) {
    case kUpdateFound:
        return showOffer(status);
    case kUpdateDownloading:
        return showDownload(status);
    case kUpdateVerifying:
        ImGui::TextColored(kNewsColour, f1_text("Checking the download of %s (its signature)..."), status.offered);
        return ImGui::ProgressBar(1, {-FLT_MIN, 0}, "");
    case kUpdateReady:
        return showReady();
    case kUpdateInstalling:
    case kUpdateInstalled:
        return ImGui::TextColored(kNewsColour, f1_text("Installing %s..."), status.offered);
    case kUpdateFailed:
        return wrapped(kWarningColour, Updates_Failure(status).c_str());
    }
}

void releasePage(const char *address)
{
    if (ImGui::Button(Item_Label(gUpdates.showsNotes ? "Hide what's new" : "What's new")))
        gUpdates.showsNotes = !gUpdates.showsNotes;
    ImGui::SameLine();
    if (ImGui::Button(Item_Label("Release page")))
        SDL_OpenURL(address);
    item_help("Opens the release page. A verified update is applied only after you confirm a restart from an offline "
              "menu.");
}

} // namespace

void UpdateNotes_Draw(const char *id, float height, i32 size)
{
    // Zeroed, so that if no notes are written the first character is 0 and the replacement text
    // shows. The size must not be negative, because it is cast to unsigned.
    std::string notes(static_cast<u32>(size), 0);
    Update_NotesFor(Updates_Language(), notes.data(), size);
    if (ImGui::BeginChild(id, {0, height * gUi.scale}, ImGuiChildFlags_Borders))
        ImGui::TextWrapped("%s", notes[0] ? notes.c_str() : f1_text("(The release has no notes.)"));
    // ImGui wants EndChild even when BeginChild returned false.
    ImGui::EndChild();
}

void update_summary_draw()
{
    ImGui::TextDisabled("%s", f1_text("What's new"));
    UpdateNotes_Draw("update-summary", 112, 4096);
}

std::string Updates_Failure(const UpdateStatus &status)
{
    // Without an offered version there is none to name, so the message stands alone.
    if (!status.offered[0])
        return status.message;
    return Text_Format(f1_text("The update to %s was not installed: %s"), status.offered, status.message);
}

void update_panel()
{
    UpdateStatus status;
    Update_Status(&status, f1_text);
    // Says which version this start brought until a newer one turns up.
    if (gUpdates.installed[0] && status.state < kUpdateFound) {
        ImGui::TextColored(kGreen, f1_text("Updated to %s."), gUpdates.installed);
        ImGui::Separator();
    }
    if (Update_OnlineRequired())
        Item_Text("Online play requires this update. Offline play remains available.");
    if (status.state < kUpdateFound)
        return;
    showState(status);
    if (status.page[0])
        releasePage(status.page);
    // showOffer already prints the note in the found state, so it is skipped here to avoid showing
    // it twice.
    if (!status.isInstallable && status.state != kUpdateFound && status.note[0])
        greyed(status.note);
    if (const char *reason = Port_OnlineBlocked(); reason && status.state != kUpdateInstalled)
        greyed(f1_text(reason));
    // tellOfFailure copies the failure into why. While showState prints that same sentence it
    // isn't repeated; once a retry changes the state, why keeps the earlier reason on screen.
    const bool isShown = status.state == kUpdateFailed && gUpdates.why == Updates_Failure(status);
    if (gUpdates.why[0] && !isShown)
        wrapped(kWarningColour, f1_text(gUpdates.why));
    if (gUpdates.showsNotes)
        UpdateNotes_Draw("notes", 180, 8192);
    ImGui::Separator();
}
