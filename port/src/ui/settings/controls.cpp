/*
 * Draws the controls tab for one player at a time. The player picked at the top is handed to the
 * parts below: the controller, button reset, sticks, target selection and the table of bindings.
 * The clash switch and the button icons aren't tied to a player. Choosing a controller or
 * resetting the buttons also saves the mapping at once.
 */
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "speech/overlay_items.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"
#include "watch/pads/clash.h"

#include <cstdio>
#include <string>

static void clashSwitch()
{
    i32 isOn = Port_ClashStick();
    if (Item_Switch("Use stick rotation in clashes", &isOn))
        Port_ClashStickSet(isOn);
    Item_Text("Rotate the left stick during beam or melee clashes. Button controls remain available.");
}

static void playerChoice(i32 *player)
{
    constexpr const char *kNames[] = {"Player 1", "Player 2"};
    for (i32 i = 0; i < 2; i++) {
        if (i)
            ImGui::SameLine();
        if (ImGui::RadioButton(Item_Label(kNames[i]), *player == i))
            *player = i;
        // Comes after the click has been taken in, so it reports the new state.
        UiA11y_Radio(*player == i);
    }
}

// Slots count from 0 but are shown from 1: slot 0 reads "1: " and the pad's name. A slot without a
// pad still gets a text, so a saved choice stays readable while its pad is unplugged.
static std::string nameOf(i32 slot)
{
    if (slot < 0)
        return f1_text("None");
    if (const auto name = Gamepads_GetName(slot))
        return std::to_string(slot + 1) + ": " + *name;
    char name[96];
    std::snprintf(name, sizeof(name), f1_text("Controller %d (not connected)"), slot + 1);
    return name;
}

static void padChoice(i32 player)
{
    constexpr i32 kLeastPlaces = 4;
    // A copy, so the marked entry stays the same for the whole list even when another is picked
    // during the loop.
    const i32 chosen = *PortInput_PadSlot(player);
    ImGui::SetNextItemWidth(300 * gUi.scale);
    if (!ImGui::BeginCombo(Item_Label("Controller"), nameOf(chosen).c_str()))
        return;
    for (i32 i = kNoGamepad; i < kGamepadPlaces; i++) {
        // The first four places are always listed. Later ones appear when a pad is connected there
        // or when they are the current choice, which would otherwise be missing from its own list.
        if (i >= kLeastPlaces && i != chosen && !Gamepads_GetName(i))
            continue;
        ImGui::PushID(i);
        if (Item_Entry(nameOf(i).c_str(), i == chosen)) {
            PortInput_ChoosePad(player, i);
            PortInput_Save();
        }
        ImGui::PopID();
    }
    ImGui::EndCombo();
}

// Who plays alone may have taken another one.
static void currentPad(i32 player)
{
    // The pad in use can differ from the chosen slot, and the note appears just in that case.
    const i32 current = Gamepads_PlaceOf(player);
    if (current == *PortInput_PadSlot(player))
        return;
    ImGui::SameLine();
    ImGui::TextDisabled(f1_text("Now playing with %s"), nameOf(current).c_str());
}

static void glyphChoice(i32 player)
{
    constexpr const char *kStyles[] = {"Automatic", "PlayStation", "Xbox"};
    ImGui::SetNextItemWidth(180 * gUi.scale);
    Setting_Choice("Button icons", "pad_glyph_style", 0, kStyles);
    item_help("Select the button labels shown in menus and prompts.");
    ImGui::SameLine();
    // Resets the shown player alone, although the icon style beside it has no player.
    if (ImGui::Button(Item_Label("Reset to defaults"))) {
        PortInput_ResetDefaults(player);
        PortInput_Save();
    }
}

static void targetChoice(i32 player)
{
    constexpr const char *kMethods[] = {"L3", "Right stick", "D-pad"};
    // -1 asks for the current method; 0 to 2, the positions in kMethods, set a new one.
    i32 method = PortInput_TagTargetMethod(player, -1);
    if (Item_Choice("Target selection", &method, kMethods))
        PortInput_TagTargetMethod(player, method);
    item_help("Flick toward an enemy to switch targets in Zuv Urav. In a duel, lock onto your opponent. Release the "
              "stick before switching again. Original right-stick actions remain available when this is off.");
}

void controls_tab()
{
    // Static, so the picked player is kept from frame to frame; it starts as 0, the first.
    static i32 player;
    clashSwitch();
    ImGui::Separator();
    playerChoice(&player);
    padChoice(player);
    currentPad(player);
    glyphChoice(player);
    if (ImGui::CollapsingHeader(Item_Label("Sticks, triggers and vibration"), ImGuiTreeNodeFlags_DefaultOpen))
        sticks_panel(player);
    targetChoice(player);
    ImGui::TextDisabled("%s %s",
                        f1_text("Choose a binding, then press the new key or button. Esc keeps it, Delete clears it;"),
                        f1_text("with a controller, press nothing for five seconds to keep it."));
    Tabs_Bindings(player);
}
