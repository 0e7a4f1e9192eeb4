#include "ui/settings/window.h"

#include "core/settings.h"
#include "gs/window/video.h"
#include "net/lobby.h"
#include "net/session.h"
#include "ui/mods.h"
#include "ui/overlay/capture.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"
#include "ui/renderer.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <imgui_internal.h>
#include <utility>

namespace {

constexpr float kItemWidth = 416, kLeastItemWidth = 100, kLabelWidth = 190; // a label stands at its item's right

struct Tab {
    const char *name;
    void (*draw)(PortVideo *video);
};

template <void (*Draw)()>
void plain(PortVideo *)
{
    Draw();
}

constexpr Tab kTabs[kSettingsTabs] = {
    {"Video", video_tab},
    {"Effects", effects_tab},
    {"Audio", Tabs_Audio},
    {"UI", ui_tab},
    {"Controls", plain<controls_tab>},
    {"Cheats", plain<Tabs_Cheats>},
    {"Misc", plain<misc_tab>},
    {"Online", plain<online_tab>},
    {"Spectator", plain<Tabs_Spectator>},
    {"Mods", plain<ModsUi_Tab>},
    {"Tech", plain<Tabs_Tech>},
    {"Updates", plain<Tabs_Updates>},
};

void placeWindow()
{
    const ImVec2 display = ImGui::GetIO().DisplaySize;
    const float scale = gUi.scale, height = scale * (display.y >= 800 * scale ? 760 : 600);
    ImGui::SetNextWindowPos({display.x / 2, display.y / 2}, ImGuiCond_Appearing, {0.5F, 0.5F});
    ImGui::SetNextWindowSize({std::min(640 * scale, 0.96F * display.x), std::min(height, 0.94F * display.y)},
                             ImGuiCond_Appearing);
}

void turnPages()
{
    if (gUi.forcedTab >= 0)
        return;
    const i32 step = pad_pressed(ImGuiKey_GamepadR1) - pad_pressed(ImGuiKey_GamepadL1);
    if (step) {
        gUi.forcedTab = (gUi.tab + step + kSettingsTabs) % kSettingsTabs;
        gUi.isTabFromPad = gUi.focusesTab = true;
    }
}

// Both lines return false when the window is to close.
bool lobbyLine()
{
    static LobbyView lobby;
    if (!Port_LobbyView(&lobby))
        return true;
    const auto leave = [](const char *label, LobbyAction action, const char *help) {
        const bool isPressed = ImGui::Button(Item_Label(label));
        item_help(help);
        if (isPressed)
            Port_LobbyDo(action, 0, 0);
        return isPressed;
    };
    ImGui::TextColored(kNewsColour, f1_text("Lobby%s%s"), lobby.code[0] ? " " : "", lobby.code);
    bool leaves = false;
    if (lobby.isOwner) {
        leaves |=
            leave("Back to the lobby", kLobbyBack,
                  "Ends the match for everyone: all go back to the lobby window, where the rules can be changed.");
        ImGui::SameLine();
        leaves |= leave("Close the lobby", kLobbyLeave, "Ends the match and the lobby for everyone.");
    } else {
        leaves |= leave("Leave the lobby", kLobbyLeave,
                        "Back to the main menu. A player leaving ends the match; a spectator leaving changes nothing "
                        "for the others.");
    }
    ImGui::Separator();
    return !leaves;
}

bool spectatorLine()
{
    if (!Port_NetSpectating())
        return true;
    if (*Port_NetName(0)) // else their match hasn't begun
        ImGui::TextColored(kNewsColour, f1_text("Spectating %s vs %s"), Port_NetName(0), Port_NetName(1));
    if (ImGui::Button(Item_Label("Change view")))
        Port_NetSpecViewSet((Port_NetSpecView() + 1) % 3);
    ImGui::SetItemDefaultFocus(); // beside the way out, which a second press mustn't take
    item_help("Player 1's view, player 2's, or both (split screen). Also V or R1 while watching.");
    bool leaves = false;
    static LobbyView lobby;
    if (!Port_LobbyView(&lobby)) {
        ImGui::SameLine();
        leaves = ImGui::Button(Item_Label("Stop watching"));
        if (leaves)
            Port_NetSpecLeave();
    }
    const i32 view = Port_NetSpecView();
    const char *seat = view < 2 ? Port_NetName(view) : "";
    if (!seat[0])
        seat = f1_text(view == 0 ? "player 1" : view == 1 ? "player 2" : "both (split screen)");
    ImGui::TextDisabled(f1_text("View: %s"), seat);
    ImGui::Separator();
    return !leaves;
}

// Else the next press would go on from where the focus was on the last page.
void focusFirstItem()
{
    gUi.focusesTab = false;
    if (GImGui->NavWindow)
        ImGui::NavInitWindow(GImGui->NavWindow, true);
    ImGui::SetNavCursorVisible(true); // or the first Enter would do nothing
}

void drawTab(i32 index, PortVideo *video)
{
    char label[96];
    std::snprintf(label, sizeof(label), "%s###settings-tab-%d", f1_text(kTabs[index].name), index);
    const bool isForced = index == gUi.forcedTab;
    if (!ImGui::BeginTabItem(label, nullptr, isForced ? ImGuiTabItemFlags_SetSelected : 0))
        return;
    if (gUi.forcedTab < 0)
        gUi.tab = index;
    if (gUi.focusesTab && !gUi.isTabFromPad)
        focusFirstItem();
    const float room = ImGui::GetContentRegionAvail().x - kLabelWidth * gUi.scale;
    ImGui::PushItemWidth(std::clamp(room, kLeastItemWidth * gUi.scale, kItemWidth * gUi.scale));
    ImGui::PushTextWrapPos();
    kTabs[index].draw(video);
    ImGui::PopTextWrapPos();
    ImGui::PopItemWidth();
    ImGui::EndTabItem();
}

// How much wider the window must be for all tabs to be read without scrolling.
float missingWidth()
{
    const ImGuiTabBar *bar = ImGui::GetCurrentTabBar();
    const float missing = bar->WidthAllTabsIdeal - bar->BarRect.GetWidth();
    return missing > 0.5F ? missing + 4 * gUi.scale : 0;
}

// The library scrolls to a tab when it is chosen. Afterwards its page can take room from the bar.
void keepTabInView()
{
    static float room;
    ImGuiTabBar *bar = ImGui::GetCurrentTabBar();
    const float now = bar->BarRect.GetWidth();
    ImGuiTabItem *tab = ImGui::TabBarFindTabByID(bar, bar->SelectedTabId);
    if (std::exchange(room, now) != now && tab && !bar->NextSelectedTabId)
        ImGui::TabBarQueueFocus(bar, tab);
}

// What the pad does, beside the footer's button. In a small window it takes several lines.
const char *padHelp()
{
    if (!(ImGui::GetIO().BackendFlags & ImGuiBackendFlags_HasGamepad))
        return "";
    return f1_text("D-pad: move   Cross / A: choose   Circle / B: back   L1 / R1: tab");
}

float footerHeight()
{
    const ImGuiStyle &style = ImGui::GetStyle();
    const float button = ImGui::CalcTextSize(f1_text("Exit game")).x + 2 * style.FramePadding.x + style.ItemSpacing.x;
    const float room = ImGui::GetContentRegionAvail().x - button;
    const float text = ImGui::CalcTextSize(padHelp(), nullptr, false, std::max(room, 1.0F)).y + style.FramePadding.y;
    return std::max(ImGui::GetFrameHeight(), text) + 2 * style.ItemSpacing.y;
}

float drawTabs(PortVideo *video)
{
    float missing = 0;
    if (ImGui::BeginChild("body", {0, -footerHeight()}, ImGuiChildFlags_NavFlattened) &&
        ImGui::BeginTabBar("tabs", ImGuiTabBarFlags_FittingPolicyScroll)) {
        for (i32 i = 0; i < kSettingsTabs; i++)
            drawTab(i, video);
        missing = missingWidth();
        keepTabInView();
        ImGui::EndTabBar();
    }
    ImGui::EndChild();

    constexpr int kFirstFrames = 3; // in which a tab that is wished for at the start isn't known yet
    if (gUi.isTabFromPad)
        gUi.tab = gUi.forcedTab;
    if (std::exchange(gUi.isTabFromPad, false) || ImGui::GetFrameCount() > kFirstFrames)
        gUi.forcedTab = -1;
    return missing;
}

void widen(float missing)
{
    if (missing <= 0)
        return;
    const float display = ImGui::GetIO().DisplaySize.x;
    const ImVec2 size = ImGui::GetWindowSize(), at = ImGui::GetWindowPos();
    const float width = std::max(std::min(size.x + missing, 0.96F * display), size.x);
    const float x = std::clamp(at.x - (width - size.x) / 2, 0.0F, std::max(display - width, 0.0F));
    ImGui::SetWindowSize({width, size.y});
    ImGui::SetWindowPos({x, at.y});
}

void drawFooter()
{
    ImGui::Separator();
    if (ImGui::Button(Item_Label("Exit game")))
        Ui_QuitAsk();
    if (*padHelp()) {
        ImGui::SameLine();
        ImGui::TextDisabled("%s", padHelp());
    }
}

} // namespace

void Settings_Build()
{
    PortVideo video;
    GsGpu_GetSettings(&video);
    const PortVideo before = video;

    Capture_Expire();
    bool staysOpen = !pad_pressed(ImGuiKey_GamepadFaceRight);
    turnPages();
    placeWindow();
    char title[96];
    std::snprintf(title, sizeof(title), "%s###settings", f1_text("Settings"));
    if (ImGui::Begin(title, staysOpen ? &staysOpen : nullptr,
                     ImGuiWindowFlags_NoCollapse | ImGuiWindowFlags_NoSavedSettings)) {
        if (ImGui::IsWindowAppearing()) {
            gUi.focusesTab |= !Port_NetSpectating();
            ImGui::SetNavCursorVisible(true);
        }
        ImGui::PushTextWrapPos();
        staysOpen &= lobbyLine();
        staysOpen &= spectatorLine();
        const float missing = drawTabs(&video);
        drawFooter();
        ImGui::PopTextWrapPos();
        widen(missing);
    }
    ImGui::End();

    if (std::memcmp(&video, &before, sizeof(video)) != 0)
        GsGpu_SetSettings(&video);
    // Not while a slider moves: the picture would wait for the disk at every step.
    if (!ImGui::IsAnyItemActive())
        Port_SettingsWrite();
    if (!staysOpen && gUi.isOpen)
        set_open(false);
}
