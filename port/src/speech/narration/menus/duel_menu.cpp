/*
 * Speaks the menu that sets up a duel, from the battle plates down to the value of a single
 * setting. Each call of narrateDuelMenu turns the row under the cursor into a text with its place,
 * and speaks it if the text differs from the last one said. The settings list and the value being
 * edited take their words from the same function, so both name a value alike. While the menu does
 * not have its turn, the last text is forgotten, and the row is said afresh afterwards.
 */
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

constexpr const char *kYesNo[] = {"Yes", "No"};

std::string duel_value(i32 setting, i32 value)
{
    constexpr const char *kTimes[] = {"60", "90", "180", "240", "Infinite"};
    constexpr const char *kLevels[] = {"Very Weak", "Weak", "Normal", "Strong", "Very Strong"};
    constexpr const char *kReferees[] = {"Referee 1",   "Referee 2",   "Referee 3",  "Qorinth",
                                         "Announcer 1", "Announcer 2", "Announcer 3"};
    switch (setting) {
    case kDuelTime:
        return word(kTimes, value);
    case kDuelCpuLevel:
        return word(kLevels, value);
    case kDuelReferee:
        return word(kReferees, value);
    case kDuelTransformation:
    case kDuelStageDestruction:
        return word(kYesNo, value);
    // The empty text tells duel_setting to leave out the colon and the value.
    default:
        return "";
    }
}

std::string duel_setting(i32 setting)
{
    constexpr const char *kDuelSettings[] = {"Duel Time",      "CPU Level",         "Referee",
                                             "Transformation", "Stage Destruction", "Restore Defaults"};
    std::string text = word(kDuelSettings, setting);
    if (!gSaveData)
        return text;
    // This setting has a value for each player, so it cannot go through the table of single values
    // below.
    if (setting == kDuelTransformation)
        return text + phrase(": 1P %s, 2P %s", word(kYesNo, gSaveData->ruleTransform1P).c_str(),
                             word(kYesNo, gSaveData->ruleTransform2P).c_str());
    // Indexed by the setting's number, so the order must match kDuelSettings. The zeros hold the
    // places of the transformation and of the defaults row. A saved time of 1 reads as "Duel Time:
    // 90".
    const i32 values[] = {gSaveData->ruleDuelTime,         gSaveData->ruleCpuLevel,
                          gSaveData->ruleReferee,          0,
                          gSaveData->ruleStageDestruction, 0};
    const std::string value = duel_value(setting, values[setting]);
    return value.empty() ? text : text + phrase(": %s", value.c_str());
}

struct Row {
    std::string text;
    i32 position, count;
};

Row readValue()
{
    const i32 value = gDuelMenu->values[gDuelMenu->side];
    std::string text = duel_value(gDuelMenu->editedSetting, value);
    // Each side edits its own value here. The prefix also makes the text differ when the side
    // changes but the value does not, so narrateDuelMenu speaks it.
    if (!text.empty() && gDuelMenu->editedSetting == kDuelTransformation)
        text = phrase("%dP: %s", gDuelMenu->side + 1, text.c_str());
    return {text, value, gDuelMenu->valueCount};
}

Row readRow()
{
    constexpr const char *kPlates[] = {"1P vs CPU", "1P vs 2P", "CPU vs CPU", "Battle Settings"};
    constexpr const char *kKinds[] = {"Single Battle", "Team Battle", "DP Battle"};
    constexpr const char *kPoints[] = {"10 DP", "15 DP", "20 DP"};
    const DuelMenuWork *menu = gDuelMenu;
    switch (menu->level) {
    case kDuelLevelPlates:
        return {word(kPlates, menu->plate), menu->plate, kDuelPlates};
    case kDuelLevelKinds:
        // The port's own battles, which have the same name in every language and are missing online.
        return {menu->kind == kDuelTagTeam ? "Zuv Urav" : word(kKinds, menu->kind), menu->kind,
                Port_NetSession() ? kDuelTagTeam : kDuelTagTeam + 1};
    case kDuelLevelPoints:
        return {word(kPoints, menu->points), menu->points, 3};
    case kDuelLevelSettings:
        return {duel_setting(menu->setting), menu->setting, kDuelSettingRows};
    default:
        return readValue();
    }
}

} // namespace

void narrateDuelMenu()
{
    static bool isOpen;
    static i32 level;
    static std::string said;
    const DuelMenuWork *menu = gDuelMenu;
    if (!menu) {
        isOpen = false;
        return;
    }
    // This comes before isOpen is set, so the heading waits until the menu can be used.
    if (!hasTurn(*menu) || menu->startState || menu->resetState) {
        said.clear();
        return;
    }
    // The level is stored on each call that gets this far, so the test below sees only the step
    // from the plates to the settings. Coming back from an edited value does not repeat the
    // heading.
    const i32 before = std::exchange(level, menu->level);
    if (!std::exchange(isOpen, true)) {
        Narration_SayHeading(phraseOf("screen", "Duel"));
        said.clear();
    } else if (before == kDuelLevelPlates && level == kDuelLevelSettings) {
        Narration_SayHeading(phrase("Battle Settings"));
    }
    const Row row = readRow();
    if (!row.text.empty() && row.text != said) {
        say_item(row.text, row.position, row.count);
        said = row.text;
    }
}
