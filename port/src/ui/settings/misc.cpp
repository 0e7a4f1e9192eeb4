// The small tabs.
#include "core/environment.h"
#include "core/settings.h"
#include "net/chat.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "online/update.h"
#include "platform/clock.h"
#include "speech/overlay_items.h"
#include "ui/frame/chat.h"
#include "ui/mods.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"
#include "ui/windows/updates.h"

#include <algorithm>

// Shown as a tooltip in misc_tab and as wrapped text in Tabs_Updates. Both treat it as a printf
// format, so a percent sign in it would have to be doubled.
static constexpr char kAboutUpdates[] =
    "The updater checks for signed releases and downloads them in the background. In an offline menu, it asks before "
    "restarting to apply an update.";

// One row of a table for drawSwitches: the English label, the key it is stored under, the value
// used while nothing is stored, and the tooltip, which is a printf format.
struct Switch {
    const char *label, *setting;
    i32 fallback;
    const char *help;
};

// Results can be ignored because Setting_Switch saves a change itself. The help has to come
// straight after its switch, or the tooltip would belong to another item.
static void drawSwitches(std::span<const Switch> switches)
{
    for (const Switch &entry : switches) {
        Setting_Switch(entry.label, entry.setting, entry.fallback);
        item_help(entry.help);
    }
}

void misc_tab()
{
    constexpr Switch kSwitches[] = {
        {"Skip logos", "skip_logos", 0,
         "Start without the publisher and developer logos. From the next start of the game."},
        {"Skip intro video", "skip_intro", 0, "Start without the opening movie. From the next start of the game."},
        {"Skip copyright page", "skip_copyright", 0,
         "The page of legal text shown for five seconds before the title screen, every time."},
        {"Hide the mouse pointer during play", "hide_pointer", 1,
         "The pointer is hidden over the game and shown in this window, the online windows, the\nquestion before the "
         "game closes and while a chat line is typed."},
        {"Quick saving", "save_quick", 1,
         "Save and load without the memory card pages: no question, no waiting, a small card in the\ncorner while it "
         "saves, and the save loaded at start without a page. Load in the options\nstill asks first, then loads at "
         "once. A missing card, a full card or a failed save is\nstill shown. Online the game's own pages always run. "
         "Off: the game's own pages."},
    };
    // The translated text serves as the format, so each translation must keep exactly one %s for
    // the version.
    ImGui::TextDisabled(f1_text("Automatic updates: %s"), Update_Version());
    item_help(kAboutUpdates);
    drawSwitches(kSwitches);
}

static void olderWindow()
{
    // Has to precede the header it opens. ImGuiCond_Once applies it a single time per run, so the
    // player can still fold the section afterwards.
    if (Port_GetEnv("KLW_UI_ADVANCED"))
        ImGui::SetNextItemOpen(true, ImGuiCond_Once);
    if (!ImGui::CollapsingHeader(Item_Label("Advanced")))
        return;
    Item_Text("Zephra Net Battle is the first online window of this port. Mirovane Talvesh Online (the main menu) does "
              "everything it does: lobbies by code or by address, and quick matches.");
    // The button cannot be pressed while a net session is active. EndDisabled below is needed in
    // either case, because BeginDisabled(false) also pushes an entry.
    ImGui::BeginDisabled(Port_NetActive());
    if (ImGui::Button(Item_Label("Open Zephra Net Battle"))) {
        // Nothing is opened from here: the button only raises a request flag and then calls
        // set_open(false).
        gPortNetMenuRequest = 1;
        set_open(false);
    }
    ImGui::EndDisabled();
    Setting_Switch("List Zephra Net Battle in the main menu", "net_znb_menu", 0);
    item_help("Shows the entry beside Mirovane Talvesh Online the next time the main menu is opened.");
}

void online_tab()
{
    Setting_Switch("End an online match on a desync", "net_desync_end", 0);
    item_help(
        "The two games compare what they compute. Off: when they no longer agree you are told, and the match\ngoes "
        "on (the two screens may then show different fights). On: the match ends there.");
    // This local copy also decides whether the size choice is drawn. Item_Switch writes the new
    // state into it, so the choice appears or vanishes in the same frame as the click.
    i32 hasChat = PortChat_Enabled();
    if (Item_Switch("Online chat", &hasChat))
        PortChat_EnabledSet(hasChat);
    item_help(
        "Text with the other player of an online match. Tab opens a line (setting key_chat), Enter sends it,\nEsc "
        "puts it away; while it is typed the keyboard does not play, a controller does. Off: no lines\nare shown "
        "or sent. A player without it sees nothing.");
    if (hasChat) {
        constexpr const char *kSizes[] = {"Compact", "Normal", "Large"};
        // The size is an index into kSizes and is stored as that number, so Large is saved as 2.
        // Reordering the names would change what stored settings mean.
        i32 size = Chat_ChosenSize();
        if (Item_Choice("Chat size", &size, kSizes))
            Setting_Save("chat_size", size);
        item_help(
            "How wide the online chat is and how many lines it shows (while typing / otherwise).\nCompact: 4 / 2, "
            "narrower.\nNormal: 6 / 4.\nLarge: 8 / 6, wider, for large screens.");
    }
    olderWindow();
}

static void followedFighter()
{
    // At least 1, so that the slider below has a valid range even when there are no fighters: a
    // count of 0 gives a slider from 1 to 1.
    const i32 count = std::max(PortSpectator_Count(), 1);
    // Pulls the target back when there are fewer fighters than before. With target 3 and two
    // fighters it becomes 1, which the slider shows as fighter 2.
    if (PortSpectator_Target() >= count)
        PortSpectator_SetTarget(count - 1);
    // Targets count from 0 and the slider from 1, hence the +1 here and the -1 when the choice is
    // passed on.
    i32 fighter = PortSpectator_Target() + 1;
    if (Item_Slider("Fighter", &fighter, 1, count, "%d"))
        PortSpectator_SetTarget(fighter - 1);
}

static void cameraItems()
{
    // Both are percentages, shown with the default format of Item_Slider. The setters run on each
    // change during a drag, so the camera follows at once; nothing here writes them to the
    // settings.
    i32 speed = PortSpectator_Speed(), zoom = PortSpectator_Zoom();
    if (Item_Slider("Camera speed", &speed, 25, 400))
        PortSpectator_SetSpeed(speed);
    if (Item_Slider("Camera zoom", &zoom, 100, 300))
        PortSpectator_SetZoom(zoom);
    if (ImGui::Button(Item_Label("Reset camera")))
        PortSpectator_ResetCamera();
}

void Tabs_Spectator()
{
    constexpr const char *kModes[] = {"Game camera", "Free camera", "Follow fighter", "Fight overview"};
    // Follows the order of kModes, whose index is the mode number. Only the modes this tab tests
    // for are named; a new mode must be added to both and to the loop's limit.
    enum { kGameCamera, kFree, kFollow };
    // The argument -1 only asks for the present state; 0 or 1 from the switch sets it.
    i32 hasCameras = Port_SpecialMoveCameras(-1);
    if (Item_Switch("Special-move cinematic cameras", &hasCameras))
        Port_SpecialMoveCameras(hasCameras);
    item_help("Turn off to keep the regular fight framing during special and ultimate moves. Attack animations, damage "
              "and timing are unchanged.");
    ImGui::Separator();

    for (i32 mode = 0; mode < 4; mode++) {
        // The mode is asked for again at each button, not once before the loop, so buttons after a
        // pressed one already compare with what PortSpectator_Mode then reports.
        const bool isCurrent = PortSpectator_Mode() == mode;
        if (ImGui::RadioButton(Item_Label(kModes[mode]), isCurrent))
            PortSpectator_SetMode(mode);
        UiA11y_Radio(isCurrent);
    }
    // Asked again after the buttons, so a mode just chosen decides which controls are usable in
    // this frame. The game camera leaves the speed, zoom and reset items visible but greyed out.
    ImGui::BeginDisabled(PortSpectator_Mode() == kGameCamera);
    if (PortSpectator_Mode() == kFollow)
        followedFighter();
    cameraItems();
    ImGui::EndDisabled();
    ImGui::Separator();

    i32 isHidden = PortHud_Hidden();
    if (Item_Switch("Hide HUD", &isHidden))
        PortHud_SetHidden(isHidden);
    Item_Text("Close F1 to control the camera. WASD: move; Q/E: descend/ascend; arrows: turn; Shift: accelerate; +/-: "
              "zoom.");
    Item_Text("Controller: left stick moves, right stick turns, L1/R1 descend/ascend, L2/R2 zoom, L3 accelerates.");
    Item_Text("Camera controls replace your local fighter controls during battle. Start still opens the pause menu.");
}

void Tabs_Tech()
{
    // Both fall back to 0, which is what makes them off until the player turns them on.
    // drawSwitches saves each change at once.
    constexpr Switch kFixes[] = {
        {"Z Counter fix", "tech_zcounter2", 0,
         "Retains a correctly timed Z Counter when movement changes the hitbox on the same frame."},
        {"Bombardment fix", "tech_bombardment", 0,
         "Keeps a valid chain of smash Ki blasts from stopping one frame too early."},
    };
    Item_Text("Optional mechanics adjustments for offline duels. Disabled by default; not applied to online play, Zuv "
              "Urav or replays.");
    drawSwitches(kFixes);
    ImGui::TextDisabled("KLW PS2 Port Gameplay Source v0.3.1 | Z Counter 2 v0.9.0 | Bombardment v2.2");
}

static void checkForUpdates()
{
    // A check asked for by the player starts afresh: the attempt count, the dismissed prompt, the
    // notes and the stored reason are all cleared before Update_Recheck runs.
    gUpdates.isAsked = true;
    gUpdates.attempts = 0;
    gUpdates.isPromptDismissed = gUpdates.showsNotes = false;
    gUpdates.why[0] = 0;
    Update_Recheck();
}

static void retryDownload()
{
    constexpr u64 kPause = 15000;
    gUpdates.attempts = 1;
    // In milliseconds, 15 seconds from now: pressed at 100000, it gives 115000. This press already
    // counts as attempt 1, and both fields are set before the download begins.
    gUpdates.retryAt = Clock_Ms() + kPause;
    Update_Download();
}

void Tabs_Updates()
{
    ImGui::Text(f1_text("Installed version: %s"), Update_Version());
    Item_Text(kAboutUpdates);
    ImGui::Spacing();

    UpdateStatus status;
    // One snapshot serves the whole tab, so after a button is pressed the lines below still
    // describe the earlier state until the next frame.
    Update_Status(&status);
    if (status.state == kUpdateIdle || status.state == kUpdateNone || status.state == kUpdateFailed) {
        if (ImGui::Button(Item_Label("Check for updates")))
            checkForUpdates();
        // A failed check alone offers no retry: the status must also say that the release is
        // installable. The check button stays beside it in either case.
        if (status.state == kUpdateFailed && status.isInstallable) {
            ImGui::SameLine();
            if (ImGui::Button(Item_Label("Retry download")))
                retryDownload();
        }
    }
    if (status.state == kUpdateChecking)
        Item_Text("Checking for updates...");
    else if (status.state == kUpdateNone)
        Item_Text("No newer release is available for this build.");
    update_panel();
}
