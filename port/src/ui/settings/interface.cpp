/*
 * Draws the interface tab: languages, fonts, the fight's display, the menus' shape and the side
 * bars. Fonts and the display style are written straight into the caller's PortVideo. The other
 * choices go through their own setters or named settings. The menu language changes at once, while
 * the game's language is saved for the next start, so that part remembers a choice which can
 * differ from the running profile.
 */
#include "core/files/profile.h"
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/window/video.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "text/menu_text.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

#include <algorithm>

static void languageChoice()
{
    constexpr const char *kNames[] = {"Español", "English", "Português"};
    // The language is used as a position in kNames, so the names must keep the order of its
    // values.
    i32 language = f1_language();
    if (Item_Choice("Menu language", &language, kNames))
        F1_LanguageSet(language);
    item_help("Changes the language of this settings menu immediately. It does not change KLX text or voices.");
}

static void gameLanguageChoice()
{
    constexpr const char *kNames[] = {"Spanish (text and voices)", "English (text and voices)", "Português (Brasil)"};
    // Names and codes are both indexed by the profile's language constant. A new language needs an
    // entry in each, at the same position, or the wrong code is saved.
    constexpr const char *kCodes[] = {"es", "en", "pt-BR"};
    // Set from the running profile the first time this is drawn and kept afterwards. It holds the
    // saved choice, while Port_GameProfileLanguage is still asked for the profile in use.
    static i32 choice = Port_GameProfileLanguage();

    // The language can't be changed during an online session or a tag battle.
    ImGui::BeginDisabled(Port_NetActive() || Port_TagBattleRenderActive());
    if (ImGui::BeginCombo(Item_Label("Game language"), f1_text(kNames[choice]))) {
        for (const i32 language : {kSpanish, kEnglish, kPortuguese}) {
            // A profile that isn't installed stays in the list but can't be picked.
            const ImGuiSelectableFlags flags = Port_GameProfileAvailable(language) ? 0 : ImGuiSelectableFlags_Disabled;
            if (!Item_Entry(Item_Label(kNames[language]), language == choice, flags))
                continue;
            choice = language;
            Port_SettingTextSave("game_language", kCodes[language]);
            Port_SettingsWrite();
        }
        ImGui::EndCombo();
    }
    ImGui::EndDisabled();
    item_help("Full disc profile: text and voices. Install each ISO once using the launcher. The startup selector "
              "confirms your choice before the game begins.");
    // Shown for as long as the two differ, so picking the running language again removes it.
    if (choice != Port_GameProfileLanguage())
        Item_Text("Language saved for the next launch.");
}

// Lists the fonts that suit a role and writes the picked index through the pointer. The closed box
// shows the current font's name without checking the role, so a font that isn't in the list can
// still appear there.
static void fontChoice(const char *label, i32 *font, MenuFontRole role, const char *help)
{
    if (ImGui::BeginCombo(Item_Label(label), MenuText_FontName(*font))) {
        for (i32 choice = 0; choice < MenuText_FontCount(); choice++) {
            if (!MenuText_FontAvailable(choice, role))
                continue;
            // The index tells entries apart even when two fonts have the same name.
            ImGui::PushID(choice);
            if (Item_Entry(MenuText_FontName(choice), choice == *font))
                *font = choice;
            ImGui::PopID();
        }
        ImGui::EndCombo();
    }
    item_help(help);
}

static void menuShapeChoice()
{
    constexpr const char *kNames[] = {"Stretched", "4:3", "Widescreen (beta)"};
    // Positions in kNames, so the two must be kept in the same order.
    enum { kStretched, kNarrow, kWide };
    // Two flags hold three choices. When both are set, 4:3 wins.
    i32 choice = Port_Menus43() ? kNarrow : Port_MenusWide() ? kWide : kStretched;
    // Both flags are written for any choice, so at most one stays set: "Widescreen (beta)" saves 0
    // and 1, "Stretched" saves 0 twice. The file is written once, after both.
    if (Item_Choice("Menus", &choice, kNames)) {
        Port_Menus43Set(choice == kNarrow);
        Port_MenusWideSet(choice == kWide);
        Port_SettingSave("menus_43", choice == kNarrow);
        Port_SettingSave("menus_wide", choice == kWide);
        Port_SettingsWrite();
    }
    item_help("Menu display on a picture wider than 4:3. Stretched fills the window. 4:3 keeps side bars. Widescreen "
              "(beta) anchors menus and HUD to the wider view while preserving artwork proportions.");
}

void ui_tab(PortVideo *video)
{
    languageChoice();
    ImGui::Separator();
    gameLanguageChoice();
    ImGui::Separator();

    fontChoice("Menu font", &video->menuFont, kMenuFontRole,
               "Original uses the game's sprites. Other fonts replace matching menu labels immediately.\nBattle "
               "announcements have their own setting below.");
    fontChoice("Battle font", &video->battleFont, kBattleFontRole,
               "Choose original battle announcements and HUD text, or any battle font listed in fonts.tsv.");
    fontChoice("Dialogue / UI font", &video->textFont, kSharedFontRole,
               "Replace the shared font used by dialogue, subtitles and ordinary UI text.\nOriginal keeps the game's "
               "glyphs. Text placement, colors, shadows and icons are preserved.");

    // The position in this list is what ends up in hudLayout, so reordering the names would change
    // what a stored number means.
    constexpr const char *kLayouts[] = {"KLX original, at the edges", "Extended health bars", "KLX original, centered"};
    Item_Choice("HUD Style", &video->hudLayout, kLayouts);
    item_help(
        "Where a fight's health bars and gauges sit in a picture wider than 4:3.\nLong health bars: the bars reach "
        "from the edges to the timer.\nIn the middle: the original 4:3 arrangement, next to the timer.");

    menuShapeChoice();

    constexpr const char *kBars[] = {"Black", "Border", "Fighter panels"};
    // Works on a copy, so a new choice lasts through Setting_Save and not through this variable.
    i32 bars = Bars_Chosen();
    if (Item_Choice("Side bars", &bars, kBars))
        Setting_Save("side_bars", bars);
    item_help(
        "What fills the sides where the picture is narrower than the window:\na 4:3 picture, or the menus with "
        "\"Menus: 4:3\", in a wide window.\nFighter panels: the border, and in a fight each side's fighter "
        "artwork.\nYour own: a folder \"bars\" next to the game with trim.png (the strip along the\npicture, kept "
        "in proportion) and fill.png (stretched over the rest). Read at start.");
}
