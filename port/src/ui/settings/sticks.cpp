// How the player's sticks, triggers and motors do.
#include "console/pads.h"
#include "core/input/mapping.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"
#include "watch/pads/views.h"

#include <cmath>
#include <cstdio>

namespace {

// Shared by the ring in drawStick and the "game" line in stickLines, so the colour ties the two
// together.
constexpr ImVec4 kGame(1, 0.75F, 0.2F, 1);

// A view for one frame: raw and game point into the caller's PortStickView, while deadzone points
// at the setting itself, which the slider edits. Do not keep one after sticks_panel returns.
struct Stick {
    const char *name;
    // Percent of full tilt from 0 to 90, or negative for the game's own square zone.
    i32 *deadzone;
    // Two floats each, x then y.
    const float *raw, *game;
    i32 direction;
    bool isPresent;
};

void drawDeadzone(ImDrawList *list, ImVec2 centre, float radius, i32 deadzone)
{
    // About 0.392, the 39% named in the slider's help. It is half a side of the square: at a
    // radius of 42 the square reaches about 16.5 to each side of the centre.
    constexpr float kOriginal = 50 / 127.5F;
    const ImU32 shade = ImGui::GetColorU32(ImGuiCol_Text, 0.22F);
    if (deadzone >= 0)
        return list->AddCircleFilled(centre, static_cast<float>(deadzone) / 100 * radius, shade);
    const float side = kOriginal * radius;
    list->AddRectFilled({centre.x - side, centre.y - side}, {centre.x + side, centre.y + side}, shade);
}

void drawStick(const Stick &stick)
{
    const float radius = 42 * gUi.scale, side = 92 * gUi.scale;
    const ImVec2 corner = ImGui::GetCursorScreenPos(), centre(corner.x + side / 2, corner.y + side / 2);
    // Full tilt lands on the circle's edge and positive y points down the screen: at scale 1,
    // (0.5, -1) is drawn 21 to the right of the centre and 42 above it.
    const auto place = [&](const float *value) {
        return ImVec2(centre.x + value[0] * radius, centre.y + value[1] * radius);
    };
    // Drawing through the list takes no room in the layout, so this reserves the square. The
    // corner was read first because Dummy moves the cursor on.
    ImGui::Dummy({side, side});
    ImDrawList *list = ImGui::GetWindowDrawList();
    const ImU32 border = ImGui::GetColorU32(ImGuiCol_Border);
    list->AddCircleFilled(centre, radius, ImGui::GetColorU32(ImGuiCol_FrameBg));
    drawDeadzone(list, centre, radius, *stick.deadzone);
    list->AddLine({centre.x - radius, centre.y}, {centre.x + radius, centre.y}, border);
    list->AddLine({centre.x, centre.y - radius}, {centre.x, centre.y + radius}, border);
    list->AddCircle(centre, radius, border);
    if (stick.isPresent) {
        // The ring's radius is larger than the dot's, so both stay visible when the game receives
        // exactly the raw position.
        list->AddCircle(place(stick.game), 5.5F * gUi.scale, ImGui::GetColorU32(kGame), 0, 1.5F * gUi.scale);
        list->AddCircleFilled(place(stick.raw), 3 * gUi.scale, ImGui::GetColorU32(ImGuiCol_Text));
    }
}

void stickLines(const Stick &stick)
{
    constexpr const char *kDirections[] = {"", "up", "down", "left", "right"};
    const char *name = f1_text(stick.name);
    ImGui::AlignTextToFramePadding(); // else the second stick's lines stand lower
    if (!stick.isPresent) {
        ImGui::TextUnformatted(name);
        ImGui::TextDisabled("%s", f1_text("no controller"));
        // An empty third line keeps the block as tall as with a controller, so the slider below
        // does not jump when one is plugged in.
        ImGui::TextDisabled(" ");
        return;
    }
    // Indexes kDirections, so it must lie between 0 and 4; 0 means no direction and leaves the
    // name alone.
    if (stick.direction)
        ImGui::Text("%s: %s", name, f1_text(kDirections[stick.direction]));
    else
        ImGui::TextUnformatted(name);
    ImGui::Text("%s  %+.2f %+.2f", f1_text("stick"), stick.raw[0], stick.raw[1]);
    ImGui::TextColored(kGame, "%s   %+.2f %+.2f", f1_text("game"), stick.game[0], stick.game[1]);
}

void deadzoneSlider(i32 index, i32 *deadzone)
{
    char label[64], format[64];
    // Both sticks use the same visible word, so the index goes into the ID to keep the sliders
    // apart.
    std::snprintf(label, sizeof(label), "%s###deadzone%d", f1_text("Deadzone"), index);
    // Copying through "%s" leaves "%d%%" intact for the slider, which then prints 25 as 25%. Below
    // zero the word takes the number's place.
    std::snprintf(format, sizeof(format), "%s", *deadzone < 0 ? f1_text("Original") : "%d%%");
    ImGui::SetNextItemWidth(100 * gUi.scale);
    // Writes straight into the setting, so the shaded zone follows during the drag; only the
    // saving waits until the slider is released.
    ImGui::SliderInt(label, deadzone, -1, 90, format, ImGuiSliderFlags_AlwaysClamp);
    Item_SaveWhenLetGo(PortInput_Save);
    item_help(
        "How far the stick has to be moved before the game is told anything (the shaded middle).\nOriginal: the "
        "game's own, 39%% for left / right and for up / down separately, a square.\n0%% to 90%%: a round one of "
        "that size instead; from its edge the value grows evenly\nto full at full tilt, and the stick counts as a "
        "direction half way between the two.\nThe white dot is the stick, the ring what the game is given; after "
        "the stick's name,\nthe direction the game takes it for. Choose a size that covers where the dot "
        "rests\nwhen the stick is let go.");
}

void triggerBar(const char *name, float value, bool isPressed)
{
    // Used for the help text alone. Whether the trigger counts as pressed arrives ready-made in
    // isPressed, so changing this number does not move the threshold.
    constexpr i32 kPressedFrom = 37;
    char text[64];
    std::snprintf(text, sizeof(text), "%d%%%s", static_cast<i32>(std::lround(value * 100)),
                  isPressed ? f1_text(" pressed") : "");
    ImGui::ProgressBar(value, {144 * gUi.scale, 0}, text);
    item_help("A trigger counts as pressed from %d%% on. The game is told pressed or not, nothing between.",
              kPressedFrom);
    ImGui::SameLine();
    ImGui::TextUnformatted(f1_text(name));
}

void vibration(i32 player, const PortStickView &view)
{
    // Element 0 is the on/off switch and element 1 the strength from 0 to 100. Both are edited in
    // place, the switch saving at once and the slider on release.
    i32 *motors = PortInput_Vibration(player);
    if (Item_Switch("Vibration", &motors[0]))
        PortInput_Save();
    item_help("The game's own vibration (hits, clashes, charging), on this player's controller.\nThe game's Options > "
              "Controller > Vibration has to be on as well: it is, unless you turned it off.\nThe game gives none in a "
              "replay or for a side the computer plays.");
    ImGui::BeginDisabled(!motors[0]);
    ImGui::SameLine();
    ImGui::SetNextItemWidth(160 * gUi.scale);
    Item_Slider("Strength", &motors[1], 0, 100);
    Item_SaveWhenLetGo(PortInput_Save);
    ImGui::SameLine();
    if (ImGui::Button(Item_Label("Test")))
        PortInput_VibrationTest(player);
    item_help("Half a second of both motors at this strength.");
    ImGui::EndDisabled();
    if (view.present && !view.canRumble) {
        ImGui::SameLine();
        ImGui::TextDisabled("%s", f1_text("(this controller has none)"));
    }
}

} // namespace

void sticks_panel(i32 player)
{
    PortStickView view;
    PortInput_StickView(player, &view);
    constexpr const char *kSticks[] = {"Left stick", "Right stick"}, *kTriggers[] = {"Left trigger", "Right trigger"};
    constexpr float kWidestStick = 350; // with the longest direction beside its name
    // Two columns need 700 units times the interface scale: 1050 pixels at a scale of 1.5. Below
    // that everything goes into one column.
    const bool fitsInOneRow = ImGui::GetContentRegionAvail().x >= 2 * kWidestStick * gUi.scale;
    if (ImGui::BeginTable("sticks", fitsInOneRow ? 2 : 1)) {
        for (i32 i = 0; i < 2; i++) {
            // The values lie one stick after the other, so the right stick takes floats 2 and 3 of
            // raw and game and the second deadzone.
            const Stick stick{kSticks[i],        PortInput_Deadzone(player) + i,
                              view.raw + 2 * i,  view.game + 2 * i,
                              view.direction[i], view.present != 0};
            ImGui::TableNextColumn();
            drawStick(stick);
            ImGui::SameLine();
            ImGui::BeginGroup();
            stickLines(stick);
            deadzoneSlider(i, stick.deadzone);
            ImGui::EndGroup();
        }
        // A loop of its own places the triggers in a second row, each under its stick; in one
        // column they follow both sticks.
        for (i32 i = 0; i < 2; i++) {
            ImGui::TableNextColumn();
            triggerBar(kTriggers[i], view.trigger[i], view.triggerPressed[i]);
        }
        ImGui::EndTable();
    }
    vibration(player, view);
}
