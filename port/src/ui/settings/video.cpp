/*
 * Draws the video tab and edits the settings behind it in three ways. Most items change fields of
 * the PortVideo record they are given and ignore the result, leaving the rest to whoever owns the
 * record. The renderer, the menu size and the second core go into the named settings, and smooth
 * motion also sets a shared variable at once. Input lag, the meter and the HUD go through
 * functions of their own. video_tab calls the pieces in the order they appear on screen.
 */
#include "gs/window/video.h"
#include "core/pace.h"
#include "core/settings.h"
#include "gs/interpolation/pacing.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/state.h"
#include "ui/overlay/style.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

#include <SDL3/SDL_gpu.h>
#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <vector>

namespace {

// These numbers are what "gpu_api" stores and also index kRenderers, so the order of both must
// stay as it is.
enum Renderer : i32 { kVulkan, kOpenGl, kDirectX12, kDirectX11 };
constexpr const char *kRenderers[] = {"Vulkan", "OpenGL", "DirectX 12", "DirectX 11"};

void hudButton()
{
    // The label changes with each press, so "###hud" gives the button a fixed ID; otherwise ImGui
    // would take it for a new item.
    const std::string label = f1_text(PortHud_Hidden() ? "Show HUD" : "Hide HUD");
    if (ImGui::Button((label + "###hud").c_str()))
        PortHud_Toggle();
}

void resolutionChoice(PortVideo *video)
{
    constexpr float kScales[] = {0.5F, 0.75F, 1, 2, 3, 4, 5, 6, 7, 8};
    // Multiplies a base of 512 x 448: scale 2 reads "2x  (1024 x 896)", 0.75 reads "0.75x  (384 x
    // 336)". The static buffer is overwritten by the next call, so each result must be used up
    // before then.
    const auto describe = [](float scale) {
        static char text[64];
        std::snprintf(text, sizeof(text), "%gx  (%d x %d)", static_cast<double>(scale), static_cast<i32>(512 * scale),
                      static_cast<i32>(448 * scale));
        return text;
    };
    if (ImGui::BeginCombo(Item_Label("Internal resolution"), describe(video->scale))) {
        for (const float scale : kScales) {
            // Exact comparison of floats works for scales picked here, since they are copied from
            // the same list. Another scale still shows in the closed box, but no entry is marked.
            if (Item_Entry(describe(scale), scale == video->scale))
                video->scale = scale;
        }
        ImGui::EndCombo();
    }
    item_help(
        "How finely the game is drawn. 1x is the PlayStation 2's own resolution.\nHigher is sharper and uses more "
        "video memory.");
}

void windowChoice(PortVideo *video)
{
    constexpr i32 kPercents[] = {0, 50, 75, 100};
    constexpr const char *kNames[] = {"Keep current size", "50%", "75%", "100%"};
    // A percentage not in the list shows as "Keep current size", and the record keeps it until the
    // player chooses. 75 is found at index 2 and shows "75%".
    const auto *found = std::ranges::find(kPercents, video->windowPercent);
    i32 choice = found == std::end(kPercents) ? 0 : static_cast<i32>(found - kPercents);
    ImGui::BeginDisabled(video->fullscreen);
    if (Item_Choice("Window resolution", &choice, kNames))
        video->windowPercent = kPercents[choice];
    ImGui::EndDisabled();
    item_help("Window size relative to the desktop height. Available in windowed mode; the desktop display mode is "
              "unchanged.");
}

Renderer runningRenderer()
{
    // Without an SDL GPU device the picture comes from Direct3D 11 or OpenGL, told apart by a
    // flag.
    if (!gUi.device)
        return gUi.direct3d ? kDirectX11 : kOpenGl;
    // The string_view makes this compare the characters, not two pointers. A driver with another
    // name than direct3d12 is reported as Vulkan.
    return SDL_GetGPUDeviceDriver(gUi.device) == std::string_view("direct3d12") ? kDirectX12 : kVulkan;
}

// Who never chose one has the one that runs.
i32 chosenRenderer(Renderer running)
{
    constexpr i32 kOtherDirectX12 = 4; // in older settings
    const i32 stored = Port_Setting("gpu_api", running);
    if (stored == kOtherDirectX12)
        return kDirectX12;
    // A number outside the list, such as 7, becomes Vulkan, so callers can index kRenderers with
    // the result.
    return stored >= kVulkan && stored <= kDirectX11 ? stored : kVulkan;
}

void rendererChoice()
{
    const Renderer running = runningRenderer();
    // Set once, the first time this is drawn, and so before a choice made here can alter the
    // setting. It is compared below to tell a renderer that failed to start from one chosen since.
    static const i32 atStart = chosenRenderer(running);
    i32 choice = chosenRenderer(running);
    if (Item_Choice("Renderer", &choice, kRenderers))
        Setting_Save("gpu_api", choice);
    item_help("Takes effect after restarting the game. Performance depends on your GPU and drivers.\nIf the saved "
              "renderer is unavailable, the game tries Vulkan and then OpenGL.");

    ImGui::TextDisabled(f1_text("Running now: %s"), kRenderers[running]);
    // If DirectX 12 was stored at the start but Vulkan runs, the request failed. If the player
    // then picks OpenGL, the choice differs from atStart and the line announces it for the next
    // start.
    if (choice != running && choice == atStart)
        ImGui::TextWrapped(f1_text("The requested renderer could not start. Using %s."), kRenderers[running]);
    else if (choice != running)
        ImGui::TextDisabled(f1_text("After restart: %s"), kRenderers[choice]);
    ImGui::TextWrapped(f1_text("Active GPU: %s"), f1_text(gUi.gpuName));
}

void motionChoice()
{
    constexpr const char *kNames[] = {"Off (30, as the console)", "60 pictures a second", "120 pictures a second",
                                      "240 pictures a second", "Unlimited (no FPS cap)"};
    constexpr i32 kUnlimited = 4;
    // Values 0 to 3 are their own index; a negative one or anything from 4 up shows as Unlimited,
    // so -1 becomes entry 4.
    i32 choice = gsInterp >= 0 && gsInterp < kUnlimited ? gsInterp.load() : kUnlimited;
    if (Item_Choice("Smooth motion", &choice, kNames)) {
        // Takes effect at once through the shared variable; the line after it only keeps the
        // choice for later runs.
        gsInterp = choice;
        Setting_Save("interp", choice);
    }
    item_help("Rendering has no fixed FPS ceiling. Extra pictures use the time before the next game tick.\nThe fight, "
              "controller sampling and online clock keep their original speed. V-sync can still limit presentation to "
              "your display.");
}

void aspectChoice(PortVideo *video)
{
    constexpr const char *kNames[] = {"4:3 (original)", "16:10", "16:9", "21:9", "32:9"};
    constexpr i32 kAspects[] = {1333, 1600, 1778, 2389, 3556};
    // The record holds width over height in thousandths and may lie between the entries, so the
    // nearest is shown: 1850 is 72 from 1778 and 250 from 1600, giving 16:9. The exact value stays
    // until an entry is chosen.
    const auto *nearest =
        std::ranges::min_element(kAspects, {}, [&](i32 aspect) { return std::abs(aspect - video->aspectMilli); });
    i32 choice = static_cast<i32>(nearest - kAspects);
    if (Item_Choice("Aspect ratio", &choice, kNames))
        video->aspectMilli = kAspects[choice];
    item_help("Wider than 4:3 shows more of the fight to the sides. Menus are stretched.");
}

void filterChoice(PortVideo *video)
{
    constexpr const char *kNames[] = {"Sharp (console)", "Smooth"};
    Item_Choice("2D filtering", &video->smooth2d, kNames);
    item_help("How the display of a fight, the menus and text are drawn above 1x internal resolution.\nSharp: each of "
              "the PlayStation 2's pixels is a block. Smooth: as an emulator shows them.\nNo difference at 1x.");
}

void paceSwitches(PortVideo *video)
{
    Item_Switch("Full screen", &video->fullscreen);
    ImGui::SameLine();
    ImGui::TextDisabled("(F11)");

    Item_Switch("V-sync", &video->vsync);
    item_help("Each picture waits for the display's refresh. Turn it on if the picture tears.\nOff is the default: it "
              "adds a little delay.");

    Item_Switch("Skip pictures instead of slowing down", &video->frameSkip);
    item_help("When this machine cannot show a picture in time, the game normally runs slower.\nWith this on it stays "
              "at full speed and leaves pictures out instead (choppier,\nnot slower). It helps where the graphics chip "
              "is the slow part. On by default.");

    // Not part of the record: the state is read from and handed back to its own functions, so the
    // owner of the record does not see this change.
    i32 isLate = Port_LateInput();
    if (Item_Switch("Low input lag", &isLate))
        Port_LateInputSet(isLate);
    item_help("The game reads the controller, computes, and then waits before the picture is shown:\nabout 33 ms in a "
              "fight. With this on the wait comes first, so the picture follows\nyour press by the few milliseconds "
              "the machine needs. The game itself is unchanged.\nWith Smooth motion as well: its in-between picture "
              "then follows your press at once and\nthe full one a refresh later. Not used online. Off by default: on "
              "a machine that\ncannot keep up it may stutter where the original order would not.");

    Setting_Switch("Render on a second processor core (restart required)", "render_thread", 1);
    item_help("The picture is prepared and shown on a core of its own while the game computes the next\nmoment: faster "
              "where the processor is the slow part (older or low-power machines).\nThe same picture and the same "
              "game. Takes effect when the game is started again.\nNot with the OpenGL renderer, and not on machines "
              "with two cores or fewer.");
}

void displayChoice(PortVideo *video)
{
    // Entry 0 stands for the desktop's choice, so display number n of the record is the n-th
    // connected one and there are count + 1 names.
    std::vector<std::string> names = {f1_text("Chosen by the desktop")};
    int count = 0;
    SDL_DisplayID *displays = SDL_GetDisplays(&count);
    for (int i = 0; displays && i < count; i++) {
        const char *name = SDL_GetDisplayName(displays[i]);
        // The number in front tells two displays of the same model apart, and also keeps the entry
        // from being empty when SDL has no name for it.
        names.push_back(std::to_string(i + 1) + ": " + (name ? name : ""));
    }
    // SDL hands the array over to the caller. Freeing a null pointer is allowed, so a failed query
    // needs no case of its own.
    SDL_free(displays);

    // Must come before the names are indexed. With display 3 stored and only two connected, the
    // record itself goes back to 0, even if the player touches nothing.
    if (video->display < 0 || video->display > count)
        video->display = 0;
    if (ImGui::BeginCombo(Item_Label("Display"), names[static_cast<u32>(video->display)].c_str())) {
        for (i32 i = 0; i <= count; i++) {
            if (Item_Entry(names[static_cast<u32>(i)].c_str(), i == video->display))
                video->display = i;
        }
        ImGui::EndCombo();
    }
    item_help("Takes effect the next time the game starts.");
}

// The window changes its size when the slider is let go, not under the player's hand.
void sizeSlider()
{
    constexpr i32 kStep = 5;
    // Holds the size in steps of 5 percent, so the range 10 to 40 means 50% to 200%. Both
    // variables are static because a drag lasts many frames and the save function, which captures
    // nothing, reads steps later.
    static i32 steps;
    static bool isDragged;
    // Outside a drag the slider follows the size in use; during one it must not, or the knob would
    // spring back each frame.
    if (!isDragged)
        steps = Style_Percent() / kStep;
    char format[16];
    // The number is written out here because the slider would show the step: step 20 yields
    // "100%%", which the slider's own formatting prints as 100%.
    std::snprintf(format, sizeof(format), "%d%%%%", steps * kStep);
    Item_Slider("Menu size", &steps, 10, 40, format);
    isDragged = ImGui::IsItemActive();
    // On release isDragged is already false, but steps is only reloaded at the next draw, so the
    // save still gets the chosen size.
    Item_SaveWhenLetGo([] { Setting_Save("ui_scale", steps * kStep); });
    item_help(
        "The size of this window, the online windows, the chat and the notices. They already grow\nwith a picture "
        "taller than 1080 pixels; this makes them larger or smaller than that.");
}

void packSwitch(PortVideo *video)
{
    // With no textures found, a greyed-out switch on a dummy value is drawn, so the record keeps
    // its setting for when a pack is added.
    if (video->texturePackCount < 1) {
        i32 none = 0;
        ImGui::BeginDisabled();
        Item_Switch("Texture pack (none found)", &none);
        ImGui::EndDisabled();
        item_help("Put a ZIP pack or PNG/DDS files (PCSX2 naming) into the \"textures\" folder next to the game.");
        return;
    }
    char label[128];
    // The translated pattern must keep %s before %d, matching the order of the arguments.
    std::snprintf(label, sizeof(label), f1_text("%s (%d textures)"), f1_text("Texture pack"), video->texturePackCount);
    bool isOn = video->texturePack;
    // The count is part of the visible label, so "###pack" keeps the ID the same when it changes.
    if (ImGui::Checkbox((std::string(label) + "###pack").c_str(), &isOn))
        video->texturePack = isOn;
    item_help("Replacement textures from the folder \"textures\" next to the game.");
}

} // namespace

void video_tab(PortVideo *video)
{
    hudButton();
    Item_Switch("Performance mode", &video->performanceMode);
    item_help(
        "Reduces resolution, post-processing and weather. Attack effects stay visible. Disable it to restore your "
        "previous quality settings.");
    resolutionChoice(video);
    windowChoice(video);
    rendererChoice();
    motionChoice();
    aspectChoice(video);
    filterChoice(video);
    paceSwitches(video);
    displayChoice(video);
    sizeSlider();
    // Meter_IsOn is asked at each draw, so the box stays right if the meter is switched elsewhere.
    i32 hasMeter = Meter_IsOn();
    if (Item_Switch("Show frame rate, and the connection in an online match", &hasMeter))
        Meter_Turn(hasMeter);
    packSwitch(video);
}
