/*
 * Drives the narration and holds what its narrators share. Each tick PortA11y_GameTick works out
 * whether a fight is on, announces changes of fight and mode, then runs the functions in
 * kNarrators. gNarration carries the state between them: its isAfterHeading lets the first item
 * after a heading wait for it, while later items interrupt. Headings therefore have to be said
 * before the narrators run.
 */
#include "speech/narration/narration.h"

#include "audio/adx.h"
#include "battle/fighter/record.h"
#include "battle/work.h"
#include "core/pace.h"
#include "core/settings.h"
#include "main/progress.h"
#include "speech/narration/screens.h"
#include "speech/speech.h"
#include "sys/flash/player.h"
#include "ui/accessibility.h"

#include <algorithm>
#include <cstdarg>
#include <utility>
#include <vector>

NarrationState gNarration;

namespace {

struct ModeName {
    i32 step;
    i32 entry; // of the main menu that leads there
    const char *screen;
};
constexpr i32 kNoEntry = -1;
// Looked up by step; a step that isn't listed has no heading. With an entry, the name comes from
// the main menu: step 13 is that item's name alone, and step 6 adds ", choose a saga" to its
// item's.
constexpr ModeName kModeNames[] = {
    {6, 0, "choose a saga"},
    {7, kNoEntry, "Episode list"},
    {8, kNoEntry, "Episode result"},
    {9, kNoEntry, "Saga ending"},
    {10, kNoEntry, "Save"},
    {13, 1, nullptr},
    {14, kNoEntry, "Choose a mission"},
    {15, kNoEntry, "Choose your fighters"},
    {16, kNoEntry, "Mission result"},
    {17, kNoEntry, "Survival"},
    {19, kNoEntry, "Survival result"},
    {20, kNoEntry, "Sim Zephra"},
    {22, kNoEntry, "Sim Zephra, the day"},
    {23, kNoEntry, "Day result"},
    {24, kNoEntry, "Viro Vurozu"},
    {26, kNoEntry, "Ranking"},
    {27, kNoEntry, "Result"},
    {28, kNoEntry, "Choose a course"},
    {30, kNoEntry, "Result"},
    {33, 2, nullptr},
    {35, kNoEntry, "Tournament bracket"},
    {44, 6, nullptr},
    {48, 5, nullptr},
    {53, 7, nullptr},
    {60, 8, nullptr},
    {62, 9, nullptr},
    {70, 10, nullptr},
};

// Their steps begin while the fight is still on the screen.
constexpr i32 kResultSteps[] = {8, 16, 19, 23, 27, 30};

constexpr void (*kNarrators[])() = {
    narrateDialog,      narrateTitle,         narrateMainMenu,      narrateDuelMenu,
    narrateOptions,     narrateFighterSelect, narrateSoloSelect,    narrateUltimateTeamSelect,
    narrateEntrySelect, narrateUltimateMenu,  narrateMissions,      narrateTournamentMenu,
    narrateSagaSelect,  narrateChapterMenu,   narrateTraining,      narrateSurvival,
    narrateSim,         narrateBracket,       narrateTeamSelect,    narrateReplays,
    narrateReference,   narrateShop,          narrateDiscFusion,    narrateCustomise,
    narrateEquipment,   narrateDataCenter,    narratePasswords,     narrateStoredCharacters,
    narrateWishes,      narrateCourses,       narrateSimDay,        narrateLadder,
    narrateResults,     narrateBattleMenu,    narrateMessageWindow, narrateDrawnTexts,
    narrateGauges,      narrateCues,          narrateSagaEnding,
};

i32 percentSetting(const char *name, i32 fallback)
{
    return std::clamp(Port_Setting(name, fallback), 0, 100);
}

void begin()
{
    gNarration.isStarted = true;
    gNarration.menuVoices = percentSetting("a11y_menu_voices", 50);
    // Without a setting of its own, a fight is as loud as the menus: if only the menu voices are
    // set, to 30, both are 30.
    gNarration.fightVoices = percentSetting("a11y_fight_voices", gNarration.menuVoices);
}

// A fight begins before its fighters are there, and is over when they are gone.
void followFight()
{
    // Without this, a fight would count as over if it stopped running before its fighters had
    // appeared.
    static bool isRosterSeen;
    const bool hasFighters = gBtlChars, isRunning = gBattleWork.running;
    if (!gNarration.isInBattle) {
        gNarration.isInBattle = hasFighters || isRunning;
        isRosterSeen = hasFighters;
    } else if (hasFighters) {
        isRosterSeen = true;
    } else if (isRosterSeen && !isRunning) {
        gNarration.isInBattle = false;
    }
}

void sayMode(i32 step)
{
    if (const std::string text = mode_text(step); !text.empty())
        Narration_SayHeading(text);
}

void announceFight(i32 step)
{
    // The first tick only takes note, so switching speech on in a menu isn't announced as the end
    // of a fight.
    constexpr i32 kUnknown = -1;
    static i32 fight = kUnknown;
    const i32 before = std::exchange(fight, gNarration.isInBattle);
    if (before == kUnknown || before == fight)
        return;
    PortA11y_Note(fight ? "fight" : "fight over");
    Port_AudioRefresh();
    // Changes of mode get no heading during a fight, so the screen that is there when it ends gets
    // its heading here.
    if (!fight)
        sayMode(step);
}

void announceMode(i32 step)
{
    static i32 mode = -1;
    // The step is remembered even when no heading follows; one that began during the fight is left
    // to announceFight.
    if (std::exchange(mode, step) == step)
        return;
    PortA11y_Note(("mode " + std::to_string(step)).c_str());
    if (!gNarration.isInBattle && std::ranges::find(kResultSteps, step) == std::end(kResultSteps))
        sayMode(step);
}

std::string fill(const char *format, va_list arguments)
{
    // The first pass only measures, but it uses up its argument list, so it gets a copy. "Rank 5"
    // measures 6 and needs 7 with the closing zero.
    va_list copy;
    va_copy(copy, arguments);
    std::vector<char> text(static_cast<std::size_t>(std::vsnprintf(nullptr, 0, format, copy)) + 1);
    va_end(copy);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    return text.data();
}

} // namespace

void PortA11y_GameTick()
{
    static bool wasOn;
    const bool isOn = PortA11y_Begin();
    // While gPortResim is set, no tick is counted and no narrator runs, so what they remember
    // stays as it was.
    if (gPortResim)
        return;
    if (isOn && !gNarration.isStarted)
        begin();
    if (std::exchange(wasOn, isOn) != isOn)
        Port_AudioRefresh(); // the game's voices are quieter while somebody reads
    if (!isOn)
        return;
    gNarration.blank++;
    // This has to come first, as both announcements go by isInBattle.
    followFight();
    const i32 step = Port_GameMode();
    announceFight(step);
    announceMode(step);
    for (void (*narrate)() : kNarrators)
        narrate();
}

i32 Port_GameMode()
{
    return gProgress ? gProgress->step : -1;
}

std::string mode_text(i32 step)
{
    constexpr i32 kFighterSelect = 15;
    const auto *mode = std::ranges::find(kModeNames, step, &ModeName::step);
    const bool saysItself = step == kFighterSelect && gProgress && gProgress->ub.members < 2;
    if (mode == std::end(kModeNames) || saysItself)
        return "";
    std::string text = mode->entry == kNoEntry ? "" : Narration_MainMenuItem(mode->entry);
    // phrase takes the table's text as a format, so a plain percent sign in it would have to be
    // doubled.
    if (mode->screen)
        text += (text.empty() ? "" : ", ") + phrase(mode->screen);
    return text;
}

void Narration_SayHeading(const std::string &text)
{
    PortA11y_Say(text.c_str(), kSayInterrupts);
    gNarration.isAfterHeading = true;
}

void say_item(const std::string &text, i32 position, i32 count)
{
    std::string line = text;
    add_position(&line, position, count);
    PortA11y_Say(line.c_str(), gNarration.isAfterHeading ? 0 : kSayInterrupts);
    gNarration.isAfterHeading = false;
}

// An empty line says nothing but is remembered too, so the line before it is spoken again when it
// comes back.
void Narration_SayChanged(std::string *said, const std::string &line)
{
    if (!line.empty() && line != *said)
        say_item(line);
    *said = line;
}

void add_position(std::string *text, i32 position, i32 count)
{
    // The defaults of say_item, -1 and 0, add nothing, and neither does a list of one. Position 0
    // in a list of 4 reads 1 of 4.
    if (0 <= position && position < count && count >= 2)
        *text += phrase(", %d of %d", position + 1, count);
}

std::string phrase(const char *english, ...)
{
    va_list arguments;
    va_start(arguments, english);
    // The translation itself is the format, so its placeholders must fit the same arguments as the
    // English ones.
    std::string text = fill(PortA11y_Tr(english), arguments);
    va_end(arguments);
    return text;
}

std::string phraseOf(const char *sense, const char *english, ...)
{
    va_list arguments;
    va_start(arguments, english);
    std::string text = fill(PortA11y_TrSense(sense, english), arguments);
    va_end(arguments);
    return text;
}

bool hasTurn(const FlashPlayer &player, bool isLeaving)
{
    return player.flags & FlashPlayer::kPad && !isLeaving;
}
