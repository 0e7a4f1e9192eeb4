// Test starts that show one of the hub's screens. Most need KLX_RENDER_TEST, too.
#include "menus/hub/hub.h"
#include "menus/hub/parts.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

// Brings the hub to a chosen screen from environment variables, and plays pad input at fixed
// frames for test runs. HubTest_Prepare sets the screen and its state, and HubTest_Play then
// depends on sQv->frame to time its presses. Most variables are read through getTest, which gives
// null outside a test, so they change nothing in normal play.
constexpr i32 kTagTeamsRow = 4, kRankedRow = 1;

const char *getTest(const char *name)
{
    return Qv_IsTesting() ? Port_GetEnv(name) : nullptr;
}

void showRanked(std::string_view name)
{
    // Any other name that starts with "ranked" shows page 0.
    sQv->rankedPage = name == "ranked-top" ? 1 : name == "ranked-rules" ? 2 : 0;
    Qv_SetMode(kHubRanked);
}

void showWaitingRoom()
{
    constexpr i32 kPlayers = 4;
    sQv->quickHumans = kPlayers;
    Qv_SetMode(kHubTagRoom);
}

// Screens that a preview names with their first letter.
bool showTestScreen(char letter)
{
    constexpr struct {
        char letter;
        i32 screen;
    } kScreens[] = {{'c', kHubNewLobby}, {'j', kHubJoin}, {'p', kHubProfile}, {'n', kHubName}, {'q', kHubQuickMatch}};
    for (const auto &[known, screen] : kScreens) {
        if (letter != known)
            continue;
        // Set for the join screen and cleared for the others, so no earlier value stays behind.
        sQv->tagJoin = screen == kHubJoin;
        Qv_SetMode(screen);
        return true;
    }
    return false;
}

void showPreview(std::string_view name)
{
    const bool isTesting = Qv_IsTesting();
    const char letter = name.empty() ? 0 : name[0];
    // Whole names are compared before first letters, or the "t" of this one would open the tag
    // screen.
    if (isTesting && name == "tag-quick-wait")
        return showWaitingRoom();
    if (isTesting && name.starts_with("ranked"))
        return showRanked(name);
    if (letter == 't')
        return Qv_SetMode(kHubTag);
    if (isTesting && showTestScreen(letter))
        return;
    // These two set the row on the home screen without changing the mode.
    if (isTesting && name == "most-wanted") {
        sQv->homeRow = kRankedRow;
    } else if (letter == 'h') {
        sQv->homeRow = kTagTeamsRow;
    } else {
        // Whatever is left ends here: an empty name, an unknown one, or a test screen's letter
        // outside a test.
        sQv->searchKind = kSearchOwnRoom;
        Qv_SetMode(kHubSearching);
    }
}

void showTournament(i32 number)
{
    // The fixture has to be set up before the view is read, as the screens draw from sQvLv.
    Port_LobbyReviewFixture(number);
    Port_LobbyView(&sQvLv);
    sQv->bracketPage = -1;
    if (const char *page = getTest("KLX_TOURNAMENT_BRACKET_PAGE"))
        sQv->bracketPage = std::atoi(page);
    Qv_SetMode(getTest("KLX_TOURNAMENT_LOBBY_FIXTURE") ? kHubLobby : kHubTournament);
}

void playRankedTop()
{
    // Down at frame 45 and Cross at 50 are added to what the pad reports. By frame 100 page 1 must
    // be open, and the exit code tells: 0 if it is, 1 if not.
    if (sQv->frame == 45)
        gPad[0].gameRepeat |= kGameDown;
    if (sQv->frame == 50)
        gPad[0].gamePressed |= kGameCross;
    if (sQv->frame != 100)
        return;
    std::fprintf(stderr, "ranked top input: page=%d\n", sQv->rankedPage);
    Port_Exit(sQv->rankedPage == 1 ? 0 : 1);
}

} // namespace

// Each variable is looked at in turn, so a later one overrides the screen or row that an earlier
// one chose.
void HubTest_Prepare()
{
    if (const char *name = Port_GetEnv("KLX_RENDER_QVO"))
        showPreview(name);
    if (Port_GetEnv("KLX_TAG_PREVIEW"))
        sQv->homeRow = kTagTeamsRow;
    if (const char *number = getTest("KLX_TOURNAMENT_PREVIEW"))
        showTournament(std::atoi(number));
    if (getTest("KLX_TAG_FFA_TEST")) {
        sQv->freeForAll = 1;
        sQv->tagFormat = 2;
        sQv->teamLeft = sQv->teamRight = 3;
    }
    if (getTest("KLX_TAG_QUICK_TEST")) {
        sQv->tagListOpen = sQv->tagRow = 0;
        Qv_SetMode(kHubTag);
    }
}

void HubTest_Play()
{
    if (getTest("KLX_QVO_COMMUNITY_INPUT_TEST") && sQv->screen == kHubHome && sQv->frame == 45)
        gPad[0].gamePressed |= kGameSquare;
    if (getTest("KLX_QVO_TOP_INPUT_TEST") && sQv->screen == kHubRanked)
        playRankedTop();
    if (getTest("KLX_QVO_TEXT_CAPTURE") && sQv->frame == 90) {
        Port_TagUiCapture(sQv->screen);
        std::fprintf(stderr, "tag typography preview: page=%d menu-ready=1\n", sQv->screen);
    }
}

// The two input tests are left out because their presses have to reach the hub.
bool HubTest_IsPreview()
{
    return Port_GetEnv("KLX_RENDER_QVO") && !getTest("KLX_QVO_COMMUNITY_INPUT_TEST") &&
           !getTest("KLX_QVO_TOP_INPUT_TEST");
}
