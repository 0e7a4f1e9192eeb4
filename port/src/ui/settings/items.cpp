/*
 * Wraps ImGui widgets for settings pages: labels and help go through f1_text, and values are
 * edited through i32 pointers. The Item_ functions report a change to their caller, while
 * Setting_Switch and Setting_Choice read the stored value on each draw, hand a copy to the
 * matching item and write it back only when it changes. Sliders leave a save function in one
 * shared slot, which runs when the item is released or Items_LetGo is called.
 */
#include "ui/settings/items.h"

#include "core/settings.h"
#include "ui/overlay/state.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <string>
#include <utility>

// ImGui takes the ID from ### onwards, so the English text identifies the item and the translation
// before it is only shown.
const char *Item_Label(const char *english)
{
    static char label[256];
    std::snprintf(label, sizeof(label), "%s###%s", f1_text(english), english);
    return label;
}

// Help has its lines broken for a wide window. Where it wraps, only breaks after a sentence make sense.
static std::string joinLines(std::string text)
{
    // Starts at 1 because each break is judged by the character before it: "the\nquestion" becomes
    // one line, "6 / 4.\nLarge" stays two.
    for (std::size_t i = 1; i < text.size(); i++) {
        if (text[i] == '\n' && text[i - 1] != '.')
            text[i] = ' ';
    }
    return text;
}

float Item_WidestText()
{
    constexpr float kLetters = 28; // in their heights
    const float room = ImGui::GetIO().DisplaySize.x - 4 * ImGui::GetStyle().WindowPadding.x;
    return std::min(kLetters * ImGui::GetFontSize(), room);
}

// Must directly follow its item, since BeginItemTooltip asks about the last one submitted. As the
// text is a printf format, a literal percent sign is written twice.
void item_help(const char *english, ...)
{
    if (!ImGui::BeginItemTooltip())
        return;
    ImGui::PushTextWrapPos(Item_WidestText());
    va_list arguments;
    va_start(arguments, english);
    ImGui::TextV(joinLines(f1_text(english)).c_str(), arguments);
    va_end(arguments);
    ImGui::PopTextWrapPos();
    ImGui::EndTooltip();
}

void Item_Text(const char *english)
{
    ImGui::TextWrapped(f1_text(english));
}

bool Item_Switch(const char *label, i32 *value)
{
    bool isOn = *value != 0;
    if (!ImGui::Checkbox(Item_Label(label), &isOn))
        return false;
    *value = isOn;
    return true;
}

bool Item_Entry(const char *name, bool isCurrent, i32 flags)
{
    const bool isChosen = ImGui::Selectable(name, isCurrent, flags);
    if (isCurrent)
        ImGui::SetItemDefaultFocus();
    return isChosen;
}

bool Item_Choice(const char *label, i32 *value, Names entries)
{
    // With three entries, a value of 5 shows entry 0, yet *value stays 5 until something is
    // chosen. The list must have at least one entry.
    const i32 count = static_cast<i32>(entries.size()), shown = *value >= 0 && *value < count ? *value : 0;
    if (!ImGui::BeginCombo(Item_Label(label), f1_text(entries[static_cast<u32>(shown)])))
        return false;
    bool isChosen = false;
    for (i32 i = 0; i < count; i++) {
        if (Item_Entry(Item_Label(entries[static_cast<u32>(i)]), i == shown)) {
            isChosen = true;
            *value = i;
        }
    }
    ImGui::EndCombo();
    return isChosen;
}

bool Item_Slider(const char *label, i32 *value, i32 least, i32 most, const char *format)
{
    return ImGui::SliderInt(Item_Label(label), value, least, most, format, ImGuiSliderFlags_AlwaysClamp);
}

static void (*sSaveHeld)();

void Item_SaveWhenLetGo(void (*save)())
{
    if (ImGui::IsItemEdited())
        sSaveHeld = save;
    if (ImGui::IsItemDeactivatedAfterEdit())
        Items_LetGo();
}

void Items_LetGo()
{
    // The slot is emptied before the call, so a second release finds nothing left to save.
    if (const auto save = std::exchange(sSaveHeld, nullptr))
        save();
}

void Setting_Save(const char *name, i32 value)
{
    Port_SettingSave(name, value);
    Port_SettingsWrite();
}

bool Setting_Switch(const char *label, const char *name, i32 fallback)
{
    i32 value = Port_Setting(name, fallback);
    const bool isChanged = Item_Switch(label, &value);
    if (isChanged)
        Setting_Save(name, value);
    return isChanged;
}

bool Setting_Choice(const char *label, const char *name, i32 fallback, Names entries)
{
    i32 value = Port_Setting(name, fallback);
    const bool isChosen = Item_Choice(label, &value, entries);
    if (isChosen)
        Setting_Save(name, value);
    return isChosen;
}
