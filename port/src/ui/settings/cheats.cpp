/*
 * Draws the cheats tab: the emote choice, the game's speed and the button that unlocks everything.
 * Speed changes take effect at once, outside the settings file. Unlocking takes two steps, a
 * button that opens a question and a popup that raises gPortUnlockAll, and the tab then shows from
 * two flags how far that request has come.
 */
#include "audio/adx.h"
#include "core/input/mapping.h"
#include "core/pace.h"
#include "core/settings.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

static constexpr float kItemWidth = 250; // leaves room for a button beside it

// The index of an entry equals the number in its label, with 0 for the original taunt. An entry
// put in between would shift those after it.
static constexpr const char *kEmotes[] = {
    "Original taunt",    "01  Arcade Shuffle",
    "02  Neon Nights",   "03  Pose 1",
    "04  Dance 01",      "05  Celebración",
    "06  Dance 02",      "07  Twerk",
    "08  Twerk 2",       "09  Habilidad 1",
    "10  Habilidad 2",   "11  Pose 2",
    "12  Pose 3",        "13  Pose 4",
    "14  Burla",         "15  Dance 03",
    "16  Dance 04",      "17  Dance 05",
    "18  Pose 5",        "19  Habilidad 3",
    "20  Muerte",        "21  Bingo 01",
    "22  Bingo 02",      "23  Female Standing Pose",
    "24  Dancing",       "25  Step Hip Hop Dance",
    "26  Silly Dancing", "27  Rumba Dancing",
};

static void speedSlider()
{
    constexpr i32 kUsual = 100;
    // The audio is refreshed after the speed is set, so that it works from the new value.
    const auto set = [](i32 percent) {
        Port_GameSpeedSet(percent);
        Port_AudioRefresh();
    };
    i32 speed = Port_GameSpeed();
    ImGui::SetNextItemWidth(kItemWidth * gUi.scale);
    if (Item_Slider("Game speed", &speed, 50, 200))
        set(speed);
    item_help("How fast the game runs outside online play (the sound keeps its pitch). 100%% is the game's own;\n114%% "
              "is what competitive play uses. An online match never uses this value:\nits speed is the host's or the "
              "queue's.");
    ImGui::SameLine();
    // Sets 100 and writes the settings right away, which the slider's branch doesn't do.
    if (ImGui::Button(Item_Label("Reset"))) {
        set(kUsual);
        Port_SettingsWrite();
    }
}

// Called on each draw of the tab, but does nothing until OpenPopup has been called with the same
// label.
static void unlockPopup()
{
    if (!ImGui::BeginPopupModal(Item_Label("Unlock everything?"), nullptr, ImGuiWindowFlags_AlwaysAutoResize))
        return;
    ImGui::PushTextWrapPos(Item_WidestText());
    ImGui::TextUnformatted(f1_text("Your records list will be emptied. This cannot be undone once the game saves."));
    ImGui::PopTextWrapPos();
    const ImVec2 size(140 * gUi.scale, 0);
    // Both results are gathered before either is acted on, so that the two buttons are drawn in
    // the frame of a click too.
    const bool unlocks = ImGui::Button(Item_Label("Unlock"), size);
    ImGui::SameLine();
    const bool cancels =
        ImGui::Button(Item_Label("Cancel"), size) || ImGui::IsKeyPressed(ImGuiKey_GamepadFaceRight, false);
    // Raises a request and no more; the unlocking itself isn't done here.
    if (unlocks)
        gPortUnlockAll = 1;
    if (unlocks || cancels)
        ImGui::CloseCurrentPopup();
    ImGui::EndPopup();
}

void Tabs_Cheats()
{
    ImGui::SetNextItemWidth(kItemWidth * gUi.scale);
    Setting_Choice("Emote", "battle_emote", 0, kEmotes);
    Item_Text(PortInput_XboxGlyphs(0) ? "Hold LB and press B while idle. Move to cancel."
                                      : "Hold L1 and press Circle while idle. Move to cancel.");
    ImGui::Separator();
    speedSlider();
    ImGui::Separator();
    Item_Text("Unlock everything: all characters, stages, music and items, and the largest amount of Vusk. This is a "
              "debug function the game's developers left in.");
    Item_Text("It also empties your records list, and it becomes permanent the next time the game saves. Use it after "
              "your save has been loaded (from the main menu on).");
    // This label and the one in unlockPopup must stay identical, as ImGui matches a popup by its
    // identity.
    if (ImGui::Button(Item_Label("Unlock everything...")))
        ImGui::OpenPopup(Item_Label("Unlock everything?"));
    // A pending request wins over a finished one, so a second unlock shows as waiting again.
    if (gPortUnlockAll || gPortUnlockDone) {
        ImGui::SameLine();
        ImGui::TextUnformatted(f1_text(gPortUnlockAll ? "When this match is over." : "Done."));
    }
    unlockPopup();
}
