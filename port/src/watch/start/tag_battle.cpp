/*
 * Opens an offline tag-team room from a string of digits, fills its seats with fighters and
 * configures the battle. The room has to be open before fighters are chosen, and a failure of
 * either step ends the process with kExitNoData.
 */
#include "watch/start/tag_battle.h"

#include "battle/tag.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "core/start/start.h"
#include "menus/hub/hub.h"
#include "peer/tag_lobby.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

// KLX_TAG_FIGHTERS names the first ones, with commas between them.
static i32 chooseFighter(i32 seat)
{
    constexpr i32 kFighters[] = {0, 5, 10, 23, 25, 30, 32, 37, 39, 42};

    const char *wish = Port_GetTestEnv("KLX_TAG_FIGHTERS");
    for (i32 i = 0; wish && i < seat; i++) {
        // Each seat skips one comma, and a list that is too short falls back to the table: with
        // "7,9" seat 1 gets 9 and seat 2 gets 10.
        wish = std::strchr(wish, ',');
        wish += wish != nullptr;
    }
    return wish ? std::atoi(wish) : kFighters[seat];
}

i32 StartTag_ChooseFighters()
{
    constexpr i32 kStage = 1, kMusic = 2;

    TagBattle_ClearDraftItems();
    Qv_TagHealthSettings(0);
    TagBattle_SetLocalHealth(sTagHealth);
    // The draft names the next seat after each choice; a negative seat ends it.
    for (i32 seat = Port_TagDraftSeat(); seat >= 0; seat = Port_TagDraftSeat())
        Port_TagChoiceItems(chooseFighter(seat), 0, nullptr);
    TagBattle_SetArena(kStage, kMusic);
    return TagBattle_ConfigureLocal();
}

void StartTag_SetUp(const char *wish)
{
    i32 left = 0, right = 0, time = 4, mode = kPlayComputers;
    // Each field takes one digit, and missing ones keep their defaults: "33" is three against
    // three with time 4 against the computer.
    std::sscanf(wish, "%1d%1d%1d%1d", &left, &right, &time, &mode);
    if (Port_TagStartOffline(mode, left, right, time, 1, 0, 0) && StartTag_ChooseFighters())
        return;
    std::fprintf(stderr, "klw: no tag-team battle is like KLW_TAG=%s\n", wish);
    Port_Exit(kExitNoData);
}
