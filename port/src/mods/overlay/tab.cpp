// The settings window's tab for the mods.
#include "mods/info.h"
#include "speech/overlay_items.h"
#include "ui/mods.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdio>

// The library ends the program over more steps, and over limits that are further apart.
static constexpr double kMostSteps = INT32_MAX / 2, kLargestNumber = FLT_MAX / 2;

// The slider moves over step numbers, so each position is an exact step from the minimum. With min
// 0.5, max 2 and step 0.25 there are 6 steps, and a value of 1 gives knob 2, shown as "1.00".
static void stepSlider(ModSetting *setting, const char *label, i32 steps)
{
    // Decimals can go only if both the step and the minimum are whole, because then each position
    // is whole too.
    const bool isWhole = setting->step == std::floor(setting->step) && setting->min == std::floor(setting->min);
    i32 knob = static_cast<i32>(std::floor((setting->value - setting->min) / setting->step + 0.5));
    char shown[64];
    std::snprintf(shown, sizeof(shown), isWhole ? "%.0f" : "%.2f", knob * setting->step + setting->min);
    // The finished text serves as the format, so the player sees the value and not the knob's
    // number. NoInput is needed because a typed number would be taken as a step number.
    if (ImGui::SliderInt(label, &knob, 0, steps, shown, ImGuiSliderFlags_NoInput))
        setting->value = setting->limit(std::clamp(knob, 0, steps) * setting->step + setting->min);
}

static void smoothSlider(ModSetting *setting, const char *label)
{
    // Half of the largest float on either side keeps the distance between the two limits within a
    // float as well.
    const auto toFloat = [](double value) {
        return static_cast<float>(std::clamp(value, -kLargestNumber, kLargestNumber));
    };
    float value = toFloat(setting->value);
    if (ImGui::SliderFloat(label, &value, toFloat(setting->min), toFloat(setting->max), "%.2f",
                           ImGuiSliderFlags_AlwaysClamp))
        setting->value = setting->limit(static_cast<double>(value));
}

static void slider(ModSetting *setting)
{
    const char *label = Item_Label(setting->label);
    // Rounded, because a division such as 1 / 0.1 need not come out exact. A step of 0 does no
    // harm here: hasSteps turns it down before the result is made an integer.
    const double steps = std::floor((setting->max - setting->min) / setting->step + 0.5);
    const bool hasSteps = setting->step > 0 && setting->max > setting->min && steps <= kMostSteps;
    hasSteps ? stepSlider(setting, label, static_cast<i32>(steps)) : smoothSlider(setting, label);
    Item_SaveWhenLetGo(Mods_SettingChanged);
}

// A mod's labels may be longer than the game's own.
static void limitWidth(const char *label)
{
    // The label stands to the right of the control, so its width is taken off the room. With 300
    // left, a label of 220 and a scale of 1, the control still gets 100 and not 80. The width
    // holds for the next item only, so this must come right before it.
    const float text = ImGui::CalcTextSize(f1_text(label)).x + ImGui::GetStyle().ItemInnerSpacing.x;
    const float least = 100 * gUi.scale, room = std::max(ImGui::GetContentRegionAvail().x - text, least);
    ImGui::SetNextItemWidth(std::min(ImGui::CalcItemWidth(), room));
}

// Returns whether the caller has to report a change. A slider returns false because it has already
// handed Mods_SettingChanged to Item_SaveWhenLetGo. Reporting it here too would do so at each
// movement of the knob.
static bool settingItem(ModSetting *setting)
{
    limitWidth(setting->label);
    if (setting->type == kModSlider) {
        slider(setting);
        return false;
    }
    auto value = static_cast<i32>(setting->value);
    const char *choices[kMaxModChoices];
    for (u32 i = 0; i < kMaxModChoices; i++)
        choices[i] = setting->choices[i];
    const bool isChanged =
        setting->type == kModToggle
            ? Item_Switch(setting->label, &value)
            : Item_Choice(setting->label, &value, Names(choices, static_cast<u32>(setting->choiceCount)));
    if (isChanged)
        setting->value = setting->limit(value);
    return isChanged;
}

static void settingItems(ModInfo *info)
{
    bool isChanged = false;
    // The settings of a mod that is off stay visible but can't be changed. This covers the button
    // for the defaults too.
    ImGui::BeginDisabled(!info->enabled);
    for (i32 i = 0; i < info->settingCount; i++) {
        ModSetting *setting = &info->settings[i];
        // Keeps settings with equal labels apart, as the library tells items by label and ID.
        ImGui::PushID(i);
        isChanged |= settingItem(setting);
        if (setting->tip[0])
            item_help("%s", f1_text(setting->tip));
        ImGui::PopID();
    }
    if (info->settingCount && ImGui::Button(Item_Label("Defaults"))) {
        for (ModSetting &setting : info->settings)
            setting.value = setting.initial;
        isChanged = true;
    }
    ImGui::EndDisabled();
    // One report for the whole list, however many settings the defaults have changed.
    if (isChanged)
        Mods_SettingChanged();
}

static void details(ModInfo *info)
{
    // Each word brings its own leading space, so a missing one leaves no gap: frame and camera
    // alone give "Uses: frame camera".
    const auto use = [=](ModInfo::Use which, const char *word) { return info->uses & which ? word : ""; };
    ImGui::Indent();
    if (info->author[0])
        ImGui::TextDisabled(f1_text("by %s"), info->author);
    if (info->description[0])
        ImGui::TextWrapped("%s", f1_text(info->description));
    ImGui::TextDisabled(f1_text("Folder: %s/%s   Uses:%s%s%s"), Mods_Folder(), info->id, use(ModInfo::kFrame, " frame"),
                        use(ModInfo::kHud, " hud"), use(ModInfo::kCamera, " camera"));
    settingItems(info);
    ImGui::Unindent();
}

static void modItems(ModInfo *info)
{
    char title[128];
    // The library takes the ID from "###" onwards only, so the header stays open or shut when the
    // name or version changes. The index that ModsUi_Tab pushes tells the mods apart.
    std::snprintf(title, sizeof(title), "%s%s%s###mod", f1_text(info->name), info->version[0] ? "  " : "",
                  info->version);
    // Measured before the header is drawn, while the cursor is still at the start of its row.
    const float switchPlace = ImGui::GetContentRegionAvail().x - 3 * ImGui::GetFrameHeight();
    // AllowOverlap lets the switch, which is drawn later on the same row, take the clicks that
    // fall on it.
    const bool isOpen =
        ImGui::CollapsingHeader(title, ImGuiTreeNodeFlags_DefaultOpen | ImGuiTreeNodeFlags_AllowOverlap);
    ImGui::SameLine(switchPlace);
    const bool isSwitched = Item_Switch("On", &info->enabled);
    UiA11y_Row(f1_text(info->name));
    if (isSwitched)
        Mods_SettingChanged();
    if (info->status[0])
        ImGui::TextColored({1, 0.45f, 0.4f, 1}, f1_text("Stopped: %s"), info->status);
    if (isOpen)
        details(info);
}

void ModsUi_Tab()
{
    ImGui::TextWrapped(f1_text("Manage Lua presentation mods from %s. Each mod has its own folder and settings."),
                       Mods_Folder());
    if (ImGui::Button(Item_Label("Reload the scripts")))
        Mods_ReloadAsk();
    item_help("Loads every mod again from its folder (after adding one, or after changing a script).");
    ImGui::Separator();

    // Held for the whole list, since the rows read and change the ModInfo entries directly. The
    // switches and choices therefore call Mods_SettingChanged with the lock held.
    Mods_Lock();
    if (!Mods_Count())
        ImGui::TextDisabled("%s", f1_text("No mods found."));
    for (i32 i = 0; i < Mods_Count(); i++) {
        ImGui::PushID(i);
        modItems(Mods_Info(i));
        ImGui::PopID();
    }
    Mods_Unlock();
}
