// Test starts that show one of the hub's screens. Most need KLX_RENDER_TEST, too.
#include "menus/hub/parts.h"
#include "menus/hub/test/test.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/scripted_pad.h"
#include "peer/tag_lobby.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

// Puts the hub into a state chosen by environment variables, for pictures and short input tests.
// HubPreviews_Prepare sets the screen and the values it shows; its steps run in sequence, so a
// later one overrides an earlier one. HubPreviews_Play then watches sQv->frame, presses keys at
// fixed frames and, in some tests, ends the program with 0 for success or 1 for failure.
constexpr i32 kRankedRow = 1;

void showRanked(std::string_view name)
{
    sQv->rankedPage = name == "ranked-top" ? 1 : name == "ranked-rules" ? 2 : 0;
    Qv_SetMode(kHubRanked);
}

void showWaitingRoom()
{
    // A number other than 0 makes the room show itself as a quick match that is still filling.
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
        // The code screen serves other rooms, too; this marks it as the one for tag-team rooms.
        sQv->tagJoin = screen == kHubJoin;
        Qv_SetMode(screen);
        return true;
    }
    return false;
}

void showPreview(std::string_view name)
{
    const bool isTesting = Qv_IsTesting();
    // An empty name gets 0, which fits no letter below and so ends at the searching screen.
    const char letter = name.empty() ? 0 : name[0];
    // Whole names are tested before letters, or "tag-quick-wait" would be taken by the 't' below
    // and show the menu.
    if (isTesting && name == "tag-quick-wait")
        return showWaitingRoom();
    if (isTesting && name.starts_with("ranked"))
        return showRanked(name);
    if (letter == 't')
        return Qv_SetMode(kHubTag);
    if (isTesting && showTestScreen(letter))
        return;
    if (isTesting && name == "most-wanted") {
        sQv->homeRow = kRankedRow;
    } else if (letter == 'h') {
        sQv->homeRow = kHomeTagRow;
    } else {
        // What is left over, including names that need a test run when this is not one, shows the
        // search.
        sQv->search.kind = kSearchOwnRoom;
        Qv_SetMode(kHubSearching);
    }
}

void showTournament(i32 number)
{
    Port_LobbyReviewFixture(number);
    // The view is fetched after the fixture has filled the lobby, so that the screen finds a
    // tournament to show.
    Port_LobbyView(&sQvLv);
    sQv->bracketPage = -1;
    if (const char *page = Port_GetTestEnv("KLX_TOURNAMENT_BRACKET_PAGE"))
        sQv->bracketPage = std::atoi(page);
    Qv_SetMode(Port_GetTestEnv("KLX_TOURNAMENT_LOBBY_FIXTURE") ? kHubLobby : kHubTournament);
}

// Whether the lobby is still there after its screen was drawn for a while.
void checkTournament()
{
    constexpr i32 kLastFrame = 60;
    // Fails if sQvLv has stopped being a tournament by frame 60.
    if (sQv->frame == kLastFrame)
        Port_Exit(sQvLv.isTournament ? 0 : 1);
}

void playRankedTop()
{
    // Down at frame 45 and cross at 50 should lead to page 1. The check at frame 100 leaves 50
    // frames for the screen to react.
    constexpr ScriptedPress kKeys[] = {{45, kGameDown}, {50, kGameCross}};
    ScriptedPad_Play(kKeys, sQv->frame);
    if (sQv->frame != 100)
        return;
    std::fprintf(stderr, "ranked top input: page=%d\n", sQv->rankedPage);
    Port_Exit(sQv->rankedPage == 1 ? 0 : 1);
}

} // namespace

void HubPreviews_Prepare()
{
    if (const char *name = Port_GetEnv("KLX_RENDER_QVO"))
        showPreview(name);
    if (Port_GetEnv("KLX_TAG_PREVIEW"))
        sQv->homeRow = kHomeTagRow;
    if (const char *number = Port_GetTestEnv("KLX_TOURNAMENT_PREVIEW"))
        showTournament(std::atoi(number));
    if (Port_GetTestEnv("KLX_TAG_FFA_TEST")) {
        sQv->freeForAll = 1;
        // Format 2 is the free-for-all in start.cpp. It is set along with freeForAll, as the two
        // have to agree, and the sizes of 3 replace the usual 5.
        sQv->tagFormat = 2;
        sQv->teamLeft = sQv->teamRight = 3;
    }
    if (Port_GetTestEnv("KLX_TAG_QUICK_TEST")) {
        // With the long list closed, row 0 is the quick match of the short menu.
        sQv->tagListOpen = sQv->tagRow = 0;
        Qv_SetMode(kHubTag);
    }
}

void HubPreviews_Play()
{
    // The frame is compared for equality, so the button is pressed in that frame alone.
    if (Port_GetTestEnv("KLX_QVO_COMMUNITY_INPUT_TEST") && sQv->screen == kHubHome && sQv->frame == 45)
        ScriptedPad_Press(kGameSquare);
    if (Port_GetTestEnv("KLX_QVO_TOP_INPUT_TEST") && sQv->screen == kHubRanked)
        playRankedTop();
    if (Port_GetTestEnv("KLX_TOURNAMENT_PREVIEW") && Port_GetTestEnv("KLX_TOURNAMENT_SELFTEST"))
        checkTournament();
    if (Port_GetTestEnv("KLX_QVO_TEXT_CAPTURE") && sQv->frame == 90) {
        Port_TagUiCapture(sQv->screen);
        std::fprintf(stderr, "tag typography preview: page=%d menu-ready=1\n", sQv->screen);
    }
}

// The two input tests start from the same variable but press keys, so they don't count as a still
// picture.
bool HubTest_IsPreview()
{
    return Port_GetEnv("KLX_RENDER_QVO") && !Port_GetTestEnv("KLX_QVO_COMMUNITY_INPUT_TEST") &&
           !Port_GetTestEnv("KLX_QVO_TOP_INPUT_TEST");
}
