// Asks for the restart that an update needs.
#include "online/update.h"
#include "speech/overlay_items.h"
#include "speech/speech.h"
#include "ui/frame/chat.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/windows/updates.h"

#include <cfloat>
#include <imgui_internal.h>
#include <utility>

// ImGui takes the identity of a popup from what follows ###, so asking, opening and drawing must
// share this constant.
static constexpr char kPopup[] = "###update-restart-required";

static void setAsked(bool isAsked)
{
    gUi.isUpdateAsked = isAsked;
    // Raised when the question opens and not cleared when it closes, because or-ing in false
    // changes nothing.
    gUi.waitsForPads |= isAsked; // what is held now is no answer
    input_owner();
}

static void open()
{
    // Tested again, since things may have changed after the request was queued. A request turned
    // down here is spent, but update_tick queues another while the update is ready and not
    // dismissed.
    if (gUi.isOpen || gUi.isQuitAsked || !Updates_AreAllowed())
        return;
    if (gUi.isChatOpen)
        Chat_Close();
    setAsked(true);
}

static bool isRefused()
{
    // Escape counts at once, the pad's button after waitsForPads has ended. Neither repeats while
    // held.
    return ImGui::IsKeyPressed(ImGuiKey_Escape, false) ||
           (!gUi.waitsForPads && ImGui::IsKeyPressed(ImGuiKey_GamepadFaceRight, false));
}

static void drawQuestion()
{
    constexpr char kQuestion[] = "New update available. Restart required.";
    Item_Text(kQuestion);
    // True in the popup's first picture alone, so the question is spoken once.
    if (ImGui::IsWindowAppearing()) {
        ImGui::SetNavCursorVisible(true);
        PortA11y_Say(f1_text(kQuestion), kSayInterrupts);
        UiA11y_QueueNext();
    }
    if (Update_OnlineRequired())
        Item_Text("Online play requires this update. Offline play remains available.");
    UpdateStatus status;
    Update_Status(&status);
    ImGui::TextDisabled("%s", status.offered);
    Item_Text("This update is ready. Restart now to apply it, or choose Later to install it another time.");
    update_summary_draw();

    const bool restarts = ImGui::Button(Item_Label("Restart now"), {180 * gUi.scale, 0});
    ImGui::SameLine();
    const bool waits = ImGui::Button(Item_Label("Later"), {140 * gUi.scale, 0}) || isRefused();
    // Applies to the last item, so Later has to be drawn after Restart now. A hasty confirm then
    // puts the restart off.
    ImGui::SetItemDefaultFocus();
    if (!restarts && !waits)
        return;
    if (restarts)
        upd_apply();
    // Either answer ends the asking: update_tick queues no prompt while this is set.
    gUpdates.isPromptDismissed = true;
    ImGui::CloseCurrentPopup();
    setAsked(false);
}

void update_prompt_draw()
{
    // The player may have left the permitted menus while the question stood. It closes without
    // counting as dismissed, so it can return later.
    if (gUi.isUpdateAsked && !Updates_AreAllowed()) {
        if (ImGui::IsPopupOpen(kPopup))
            ImGui::ClosePopupToLevel(0, true);
        return setAsked(false);
    }
    // Takes the request whether or not open() accepts it.
    if (std::exchange(gUpdates.isPromptQueued, false))
        open();
    if (!gUi.isUpdateAsked)
        return;

    constexpr ImGuiWindowFlags kFlags = ImGuiWindowFlags_NoTitleBar | ImGuiWindowFlags_NoMove |
                                        ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoSavedSettings;
    // F1 may have closed while it was dragged. Until the mouse lets go it takes the focus, which closes all questions.
    if (!ImGui::IsPopupOpen(kPopup) && !GImGui->MovingWindow)
        ImGui::OpenPopup(kPopup);
    ImGui::SetNextWindowPos(ImGui::GetMainViewport()->GetCenter(), ImGuiCond_Appearing, {0.5F, 0.5F});
    ImGui::SetNextWindowSizeConstraints({360 * gUi.scale, 0}, {560 * gUi.scale, FLT_MAX});
    if (ImGui::BeginPopupModal(kPopup, nullptr, kFlags)) {
        drawQuestion();
        ImGui::EndPopup();
    }
    UiA11y_End();
}
