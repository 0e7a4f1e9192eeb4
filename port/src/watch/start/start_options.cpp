/*
 * Prepares the content and then decides what the process does before the front end runs. A replay,
 * demo or tag variable hands over to StartBattle_Next and skips the menus; otherwise chooseMenu
 * writes the wanted step into the progress record, and Progress_Main runs from there, so the
 * choice has to come first. An online session outranks the variables that pick a menu. Flags that
 * are set once keep a later return to the menus from being sent to the start's choice again.
 */
#include "watch/start/start_options.h"

#include "console/console.h"
#include "core/environment.h"
#include "core/files/build_identity.h"
#include "core/files/content.h"
#include "core/host_state.h"
#include "core/start/exit.h"
#include "gs/placement/aspect.h"
#include "main/progress.h"
#include "menus/port_screen.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "peer/voice.h"
#include "sys/random.h"
#include "watch/start/start_battle.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <utility>

i32 gPortStageReplaceCount;
i32 gPortReplaceOld[kMaxStageReplacements];
i32 gPortReplaceNew[kMaxStageReplacements];

// An online session starts the game anew in the same process, and leaving it takes the player back to where it was.
PORT_GAME_STATE i32 sFromMenu;
// Set when chooseMenu first finds an online session, so that the session's rules and seed are
// applied once and not on every pass.
PORT_GAME_STATE i32 sNetEntered;

namespace {

enum DuelKind : i32 { kSingleBattle, kTeamBattle, kPointsBattle };

bool isBlank(char c)
{
    return c == ' ' || c == '\t';
}

// Reads a number after any of the separators; false at the end or when there is none.
bool readNumber(const char **text, const char *separators, i32 *number)
{
    *text += std::strspn(*text, separators);
    // Base 0 takes decimal, 0x for hexadecimal and a leading 0 for octal: 0x10 reads as 16 and 010
    // as 8.
    char *end;
    *number = static_cast<i32>(std::strtol(*text, &end, 0));
    // strtol leaves end at the start when it finds no number, so the old and the new position
    // differ only after a successful read.
    return end != std::exchange(*text, end);
}

// KLW_STAGE_REPLACE: "old=new" pairs with commas or blanks between them.
void readStageReplacements()
{
    const char *text = Port_GetEnv("KLW_STAGE_REPLACE");
    // The count rises only after a whole pair, and the first malformed one ends the reading with
    // the earlier pairs kept: "3=7, 5" gives one replacement, 3 to 7.
    for (i32 &count = gPortStageReplaceCount; text && count < kMaxStageReplacements; count++) {
        if (!readNumber(&text, ", \t", &gPortReplaceOld[count]))
            return;
        while (isBlank(*text))
            text++;
        if (*text++ != '=' || !readNumber(&text, " \t", &gPortReplaceNew[count]))
            return;
    }
}

void prepareContent()
{
    PortStages_Init();
    PortSongs_Init();
    Port_VerifyStart();
    // The initializer of a static runs once, so later passes through here do not append the same
    // pairs again.
    static const bool read = (readStageReplacements(), true);
    static_cast<void>(read);
}

void enterOnlineHub()
{
    gPortScreen = kOnlineHub;
    gProgress->step = kStepPortScreen;
}

void enterTestMode(const char *step)
{
    gProgress->step = std::atoi(step);
    if (const char *subMenu = Port_GetTestEnv("KLX_TEST_SUBMENU")) {
        Save_UnlockAll(gSaveData);
        gProgress->subMenu = std::atoi(subMenu);
        gProgress->subMenuPosition = 0;
    }
    // The hub replaces the step that was set above, unless the video test is wanted too.
    const bool hub =
        Port_GetEnv("KLX_RENDER_QVO") || Port_GetEnv("KLX_TAG_DRAFT_TEST") || Port_GetEnv("KLX_TAG_PREVIEW");
    if (hub && !Port_GetEnv("KLX_TAG_VIDEO_TEST"))
        enterOnlineHub();
    std::fprintf(stderr, "klx: test menu mode %d\n", gProgress->step);
}

// Both peers draw the same numbers from here on.
void shareRandomNumbers(u32 seed)
{
    if (seed == 0)
        return;
    Port_Srand(seed);
    u32 words[4];
    // Four draws from the freshly seeded Port_Rand seed the second generator, so one number from
    // the session fixes both. An extra draw on one side would part the peers.
    for (u32 &word : words)
        word = static_cast<u32>(Port_Rand());
    Rand_SeedByArray(words, std::size(words));
}

void printRules(i32 kind, i32 points, u32 timeLimit)
{
    static constexpr const char *kKinds[] = {"single battle", "team battle", "DP battle"};
    static constexpr const char *kPoints[] = {" (10)", " (15)", " (20)"};
    static constexpr const char *kTimeLimits[] = {"60", "90", "180", "240"};
    const char *variant = kind == kPointsBattle ? kPoints[points == 0 || points == 1 ? points : 2] : "";
    std::fprintf(stderr, "klw: net: rules: %s%s, time limit %s\n", kKinds[kind], variant,
                 timeLimit < std::size(kTimeLimits) ? kTimeLimits[timeLimit] : "none");
}

void enterOnlineSession()
{
    i32 kind, points, timeLimit;
    Port_NetRules(&kind, &points, &timeLimit);
    gProgress->step = kind == kSingleBattle ? kStepDuelSelect : kStepDuelTeamSelect;
    gProgress->duelOpponent = 1;
    gProgress->duelKind = kind;
    gProgress->duelPoints = points;
    Save_UnlockAll(gSaveData);
    gSaveData->ruleDuelTime = timeLimit;
    shareRandomNumbers(Port_NetSeed());
    printRules(kind, points, timeLimit);
}

// Where the menus begin. Each way in is taken once.
void chooseMenu()
{
    PORT_GAME_STATE static bool tested, hub, mode;
    if (!gProgress || !gSaveData)
        return;
    if (Port_NetSession()) {
        if (!std::exchange(sNetEntered, 1))
            enterOnlineSession();
        return;
    }
    const char *testMode = Port_GetEnv("KLX_TEST_MODE");
    // On the first pass a later choice overwrites the step of an earlier one: KLW_MENU_MODE wins
    // over KLX_TEST_MODE, and KLW_QVO over both.
    if (testMode && !std::exchange(tested, true))
        enterTestMode(testMode);
    const char *menuMode = Port_GetEnv("KLW_MENU_MODE");
    if (menuMode && !std::exchange(mode, true))
        gProgress->step = std::atoi(menuMode);
    if (Port_GetEnv("KLW_QVO") && !std::exchange(hub, true))
        enterOnlineHub();
}

} // namespace

i32 __wrap_Progress_Main(i32 mode)
{
    if (Port_GetTestEnv("KLX_VOICE_SELFTEST"))
        Port_Exit(PortVoice_TestRun());
    prepareContent();
    if (Port_GetEnv("KLW_REPLAY") || Port_GetEnv("KLW_DEMO") || Port_GetEnv("KLW_TAG")) {
        StartBattle_Next();
        return 0;
    }

    chooseMenu();
    gPortMenuMode = 1;
    const i32 result = Progress_Main(mode);
    gPortMenuMode = 0;
    // From now on the traces and the duel digest accept a battle even if sBattles is still 0.
    sFromMenu = 1;
    return result;
}
