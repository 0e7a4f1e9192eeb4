/*
 * Draws the table of bindings, a row for each action with its key and its pad button. The names
 * are read anew from the input mapping on each draw, so a changed binding shows without further
 * work. A click on a cell starts a capture through Capture_Start, and the cell then shows a prompt
 * for as long as gUi reports that capture.
 */
#include "core/input/actions.h"
#include "core/input/mapping.h"
#include "ui/overlay/capture.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

#include <SDL3/SDL_keyboard.h>

#include <algorithm>
#include <cstdio>
#include <imgui_internal.h>
#include <iterator>

namespace {

// A numbered name lives in one static buffer, which the next such call overwrites, so the result
// must be used or copied at once, as cell does.
const char *pad_source_name(i32 button, i32 player)
{
    constexpr const char *kPlayStation[] = {"Cross", "Circle", "Square", "Triangle", "Select", "PS",
                                            "Start", "L3",     "R3",     "L1",       "R1"};
    constexpr const char *kXbox[] = {"A", "B", "X", "Y", "View", "Xbox", "Menu", "LS", "RS", "LB", "RB"};
    constexpr const char *kOthers[] = {"D-pad up",      "D-pad down",     "D-pad left",    "D-pad right",
                                       "Misc 1",        "Right paddle 1", "Left paddle 1", "Right paddle 2",
                                       "Left paddle 2", "Touchpad"};
    // 11 and 21: button 12 is kOthers[1], "D-pad down", while 21 and above get a number.
    constexpr i32 kFirstOther = std::size(kXbox), kKnown = kFirstOther + std::size(kOthers);
    static char numbered[24];

    const bool isXbox = PortInput_XboxGlyphs(player);
    // The triggers have codes of their own, matched before the range checks, which would otherwise
    // treat them as unbound or as ordinary buttons.
    if (button == kBindLeftTrigger)
        return isXbox ? "LT" : "L2";
    if (button == kBindRightTrigger)
        return isXbox ? "RT" : "R2";
    if (button < 0)
        return "-";
    if (button < kFirstOther)
        return f1_text((isXbox ? kXbox : kPlayStation)[button]);
    if (button < kKnown)
        return f1_text(kOthers[button - kFirstOther]);
    // A translation has to keep the single %d.
    std::snprintf(numbered, sizeof(numbered), f1_text("Button %d"), button);
    return numbered;
}

const char *keyName(i32 action, i32 player)
{
    // The overlay and chat keys are shared by both players and stored apart, so these two actions
    // must not be used as an index into the player's keys.
    const i32 key = action == kBindOverlay ? *PortInput_OverlayKey()
                    : action == kBindChat  ? *PortInput_ChatKey()
                                           : PortInput_Keys(player)[action];
    // Zero and below mean no key. SDL also gives an empty name for a key it can't name, so both
    // cases reach the fallback below.
    const char *name = key > 0 ? SDL_GetScancodeName(static_cast<SDL_Scancode>(key)) : "";
    if (name[0])
        return name;
    return action == kBindChat ? "Tab" : "-";
}

const char *buttonName(i32 action, i32 player)
{
    // A negative value stands for the two-button default, which has no button number to look up.
    if (action == kBindOverlay)
        return *PortInput_OverlayPad() < 0 ? "START + SELECT" : pad_source_name(*PortInput_OverlayPad(), player);
    return pad_source_name(PortInput_PadButtons(player)[action], player);
}

// Sticks can't be bound, and the chat is for keyboards. Null where something can.
const char *fixedButton(i32 action)
{
    if (action == kBindChat)
        return "-";
    if (action >= kLeftStickUp && action <= kLeftStickRight)
        return f1_text("Left stick");
    return action >= kRightStickUp && action <= kRightStickRight ? f1_text("Right stick") : nullptr;
}

void cell(UiCapture kind, i32 action, i32 player)
{
    const bool isKey = kind == kCaptureKey, isWaiting = gUi.capture == kind && gUi.captureAction == action;
    const char *text = isKey ? keyName(action, player) : buttonName(action, player);
    if (isWaiting)
        text = f1_text(isKey ? "press a key..." : "press a button...");
    char label[96];
    // ImGui takes the identity from what follows ###, so the button stays the same one when its
    // text turns into the prompt. For action 5 the cells end in ###k5 and ###p5, which keeps the
    // two in a row apart.
    std::snprintf(label, sizeof(label), "%s###%c%d", text, isKey ? 'k' : 'p', action);
    if (ImGui::Button(label, {-FLT_MIN, 0}))
        Capture_Start(kind, action, player);
}

void row(const char *name, i32 action, i32 player)
{
    ImGui::TableNextRow();
    ImGui::TableNextColumn();
    ImGui::AlignTextToFramePadding();
    Item_Text(name);
    ImGui::TableNextColumn();
    cell(kCaptureKey, action, player);
    ImGui::TableNextColumn();
    if (const char *fixed = fixedButton(action))
        ImGui::TextDisabled("%s", fixed);
    else
        cell(kCaptureButton, action, player);
}

} // namespace

void Tabs_Bindings(i32 player)
{
    constexpr ImGuiTableFlags kFlags =
        ImGuiTableFlags_RowBg | ImGuiTableFlags_BordersOuterH | ImGuiTableFlags_BordersInnerV | ImGuiTableFlags_ScrollY;
    // A scrolling table needs a height: what is left of the tab, but at least 140 scaled units.
    const float height = std::max(ImGui::GetContentRegionAvail().y, 140 * gUi.scale);
    // The keys and the pad go through its rows as through all other items.
    GImGui->NextWindowData.HasFlags |= ImGuiNextWindowDataFlags_HasChildFlags;
    // ImGui hands these to the next child window, here the one that the scrolling table opens, so
    // they must be set right before BeginTable.
    GImGui->NextWindowData.ChildFlags = ImGuiChildFlags_NavFlattened;
    if (!ImGui::BeginTable("bindings", 3, kFlags, {0, height}))
        return;
    for (const char *column : {"Action", "Keyboard", "Controller"})
        ImGui::TableSetupColumn(f1_text(column));
    // Keeps the header row in view while the actions scroll.
    ImGui::TableSetupScrollFreeze(0, 1);
    ImGui::TableHeadersRow();
    row("Open this window", kBindOverlay, player);
    row("Open online chat", kBindChat, player);
    for (i32 action = 0; action < kActionCount; action++)
        row(PortInput_ActionLabel(action), action, player);
    // Belongs to a successful BeginTable, hence the early return above.
    ImGui::EndTable();
}
