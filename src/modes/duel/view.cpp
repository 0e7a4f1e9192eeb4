// What the duel menu draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/port_texts.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "net/session.h"
#include "sys/gfx/port_kit.h"

namespace {

constexpr i32 kGuides = 2;
constexpr i32 kRowHeight = 32;
constexpr const char *kBothSides = "set_4_1p2p";

FlashPlayer *player()
{
    return &gDuelMenu->player;
}

// The words of a level's rows stand below one another in a strip.
struct Words {
    const char *row;
    i32 width;
    i32 rows;
};
// The kinds have 3 rows, since the tag-team entry is drawn apart by drawTagTeamEntry.
constexpr Words kPlateWords = {"mc_menu_plate_%d", 512, kDuelPlates};
constexpr Words kKindWords = {"mc_mode_%d", 512, 3};
constexpr Words kPointsWords = {"mc_dp_%d", 256, 3};
constexpr Words kSettingWords = {"mc_battle_set_text_%d", 256, kDuelSettingRows};

void chooseWord(const ClipName &row, i32 word, i32 width)
{
    // Word 2 of a strip is the cell from 64 down to 96.
    Clip_SetWords(player(), row.text, {0, word * kRowHeight, width, kRowHeight});
}

void drawRows(const Words &words)
{
    for (i32 i = 0; i < words.rows; i++)
        chooseWord(Clip_Number(words.row, i + 1), i, words.width);
}

void dimMissingPlayer()
{
    const bool isDim = gDuelMenu->flags & DuelMenuWork::kOnePad;
    // Set in both cases, so that the plate brightens again when a second controller appears.
    Clip_SetColor(player(), nullptr, "mc_menu_plate_2", isDim ? 0.4_r : 1.0_r);
}

i32 countSides(i32 setting)
{
    return setting == kDuelTransformation ? 2 : 1;
}

void drawCurrentValues()
{
    // Stops before kDuelDefaults, which has neither a rule nor a value.
    for (i32 setting = 0; setting < kDuelDefaults; setting++) {
        const DuelRule &rule = kDuelRules[setting];
        for (i32 side = 0; side < countSides(setting); side++) {
            // For transformation, place 3 plus side 1 reads rule 4.
            const i32 value = DuelMenu_GetRules()[rule.place + side];
            chooseWord(DuelMenu_NameValue(setting, side), value, rule.width);
        }
    }
}

void drawGuides()
{
    // Each guide has its own blink and talk counters, and the one whose number is the speaker's is
    // the one that talks.
    for (i32 guide = 0; guide < kGuides; guide++)
        FlashAnim_Face(player(), Clip_FindFace(player(), "_eye", guide), Clip_FindFace(player(), "_mouth", guide),
                       &gDuelMenu->blinks[guide], &gDuelMenu->talks[guide], guide == gDuelMenu->speaker);
}

void drawSky()
{
    struct Smoke {
        Real u, v;
    };
    constexpr Smoke kSmoke[DuelMenuWork::kSmoke] = {{-1.219047619_r, 0.0_r}, {1.422222222_r, 0.0_r},
                                                    {0.0_r, 1.422222222_r},  {0.0_r, 1.706666667_r},
                                                    {0.0_r, 1.422222222_r},  {0.0_r, 1.422222222_r}};
    constexpr i32 kWide[4] = {0, 0, 512, 128}, kTall[4] = {0, 0, 128, 512}, kClouds[4] = {0, 0, 512, 256};

    const FlashClipRef clouds = Clip_Find(player(), nullptr, "mc_kumo");
    FlashAnim_Scroll(player(), &clouds, kClouds, &gDuelMenu->clouds, nullptr, -0.284444444_r, 0.0_r);
    for (i32 i = 0; i < DuelMenuWork::kSmoke; i++) {
        const FlashClipRef smoke = Clip_Find(player(), nullptr, Clip_Number("mc_kemuri_%d", i + 1).text);
        Real *place = &gDuelMenu->smoke[i];
        // The first two clips have a speed along u and the other four along v. A clip therefore
        // needs a single stored place, passed for the axis it moves on.
        if (kSmoke[i].u != 0.0_r)
            FlashAnim_Scroll(player(), &smoke, kWide, place, nullptr, kSmoke[i].u, 0.0_r);
        else
            FlashAnim_Scroll(player(), &smoke, kTall, nullptr, place, 0.0_r, kSmoke[i].v);
    }
}

void drawPlateIcon()
{
    constexpr i32 kCell[4] = {0, 0, 64, 16};
    const FlashClipRef icon = Clip_Find(player(), nullptr, "mc_menu_plate_anime");
    FlashAnim_Sheet(player(), &icon, &gDuelMenu->iconTimer, &gDuelMenu->iconFrame, kCell, 1, 4, 4);
}

void drawPlayer()
{
    static bool sSettingsShown; // stays while the way back to the plates plays
    const i32 level = gDuelMenu->level;
    // On the plates the last value is kept: coming back from the settings leaves it true, and
    // coming back from the kinds leaves it false.
    if (level != kDuelLevelPlates)
        sSettingsShown = level >= kDuelLevelSettings;
    Port_MenuDuelSettings(sSettingsShown);
    // The part that was set before is kept and put back after the drawing, so that what follows is
    // not drawn as part of the panel or the left edge.
    const i32 part = Port_MenuPart(sSettingsShown ? kPartPanel : kPartLeftEdge);
    Flash_Draw(player());
    Port_MenuPart(part);
}

bool hasTagTeamEntry()
{
    return gDuelMenu->level == kDuelLevelKinds && !Port_NetSession();
}

void drawMessage()
{
    // Tag team has no line in the messages, so its text is drawn directly in place of the one that
    // the line chooses.
    if (hasTagTeamEntry() && gDuelMenu->kind == kDuelTagTeam)
        MsgWin_PortDrawString(PortText_Wrap("Create a local Zuv Urav battle with CPU fighters."));
    else
        MsgWin_Draw(gDuelMenu->line);
}

// The game's data know no fourth kind of battle.
void drawTagTeamEntry()
{
    constexpr i32 kOff = 56, kOn = 57;
    constexpr Real kLeft = 43.0_r, kTop = 299.0_r, kWidth = 588.0_r, kHeight = 33.0_r;
    if (!hasTagTeamEntry())
        return;
    Ps_PageSet();
    Ps_SetShift(0.0_r);
    // The entry is placed from Ps_Left(), so it keeps its distance of 43 from that edge wherever
    // the edge lies.
    const Real left = Ps_Left() + kLeft;
    Ps_Sprite(gDuelMenu->kind == kDuelTagTeam ? kOn : kOff, {left, kTop, left + kWidth, kTop + kHeight}, kPsWhole,
              kPsNeutral, 128);
}

} // namespace

ClipName DuelMenu_NameValue(i32 setting, i32 side)
{
    // Clips count settings from 1. Transformation, setting 3, gives mc_set_4as for side 0 and
    // mc_set_4bs for side 1, while setting 0 gives mc_set_1.
    if (setting == kDuelTransformation)
        return Clip_Number(side ? "mc_set_%dbs" : "mc_set_%das", setting + 1);
    return Clip_Number("mc_set_%d", setting + 1);
}

ClipName DuelMenu_NameListed(i32 setting, i32 side, i32 value)
{
    constexpr const char *kFormats[] = {"mc_set_1_%d", "mc_set_2_%d", "mc_set_3_%d", "mc_set_4a_%d", "mc_set_5_%d"};
    // Value 0 of setting 0 is mc_set_1_1. The formats cover the five settings with values, so
    // kDuelDefaults must not be passed.
    return Clip_Number(setting == kDuelTransformation && side ? "mc_set_4b_%d" : kFormats[setting], value + 1);
}

// Sends a label to the clip under the level's cursor. The clip follows from the menu's current
// fields, so a caller that moves a cursor must send the old clip its label before the change.
void DuelMenu_ClipGoto(i32 level, const char *label)
{
    const DuelMenuWork *menu = gDuelMenu;
    const auto send = [label](const ClipName &name) { Clip_Goto(player(), nullptr, name.text, label); };
    if (level == kDuelLevelPlates)
        return send(Clip_Number(kPlateWords.row, menu->plate + 1));
    if (level == kDuelLevelKinds)
        return send(Clip_Number(kKindWords.row, menu->kind + 1));
    if (level == kDuelLevelPoints)
        return send(Clip_Number(kPointsWords.row, menu->points + 1));
    if (level == kDuelLevelValues)
        return send(DuelMenu_NameListed(menu->editedSetting, menu->side, menu->values[menu->side]));
    if (level != kDuelLevelSettings)
        return;
    send(Clip_Number(kSettingWords.row, menu->setting + 1));
    // The current value changes its look along with the setting's row: both sides for
    // transformation, and nothing more for the defaults.
    for (i32 side = 0; menu->setting != kDuelDefaults && side < countSides(menu->setting); side++)
        send(DuelMenu_NameValue(menu->setting, side));
}

void DuelMenu_ShowValues(i32 list, i32 shown)
{
    const DuelRule &rule = kDuelRules[list];
    // This clip belongs to the list with two sides, so it is shown and hidden together with it.
    if (list == kDuelTransformation)
        Clip_Show(player(), nullptr, kBothSides, shown);
    for (i32 side = 0; side < countSides(list); side++) {
        for (i32 value = 0; value < rule.values; value++) {
            const ClipName row = DuelMenu_NameListed(list, side, value);
            // Hidden rows are set as well, so a list has its words ready when it appears.
            Clip_Show(player(), nullptr, row.text, shown);
            chooseWord(row, value, rule.width);
        }
    }
}

void DuelMenu_Draw()
{
    Port_MenuPage(kPageDuel);
    Screen_DrawBackground(gDuelMenu->background);

    drawGuides();
    for (const Words &words : {kPlateWords, kKindWords, kPointsWords, kSettingWords})
        drawRows(words);
    dimMissingPlayer();
    drawCurrentValues();
    // One list is shown and the others are hidden. Closing the values does not clear
    // editedSetting, so the list stays visible while the animation leads back to the settings.
    for (i32 list = 0; list < kDuelDefaults; list++)
        DuelMenu_ShowValues(list, list == gDuelMenu->editedSetting);
    drawPlateIcon();
    drawSky();
    // The steps before this one change clips of the animation, and this one draws it, so it has to
    // come after them for the changes to show in the same frame.
    drawPlayer();
    IconWin_Draw();
    drawMessage();
    Port_MenuPage(0);
    // Comes last, so the entry lies over the animation and the windows.
    drawTagTeamEntry();
}
