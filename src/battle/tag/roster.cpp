/*
 * Keeps the line-up of a battle: how many actors take part, which team each belongs to, and the
 * BattleSide records of actors 2 and up. TagBattle_Prepare fills this state before loading, and
 * TagBattle_End brings the count back to two and blanks the extra sides. The queries in between
 * read the shared sTag variables, so their answers follow whatever was set last. A battle with
 * sTagLocal set brings its own line-up, which Prepare leaves alone.
 */
#include "audio/tag_sound.h"
#include "battle/hits/clash.h"
#include "battle/tag/fusion.h"
#include "battle/tag/state.h"
#include "core/environment.h"
#include "peer/tag_room.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

i32 sTagActors = 2;
i32 sTagTeams[kTagActors] = {0, 1, 0, 1, 0, 1, 0, 1, 0, 1};
i32 sTagFreeForAll;
i32 sTagLocal;
i32 sTagLocalActor;
i32 sTagWinningActor = -1;
i32 sTagTestView = -1;
BattleSide sTagSides[kTagActors - 2];
static i32 sTagReturn;

i32 TagBattle_Count()
{
    return sTagActors;
}

// Two actors are enough when sTagLocal is set; otherwise it takes more than two.
i32 TagBattle_Active()
{
    return sTagActors > 2 || sTagLocal;
}

i32 TagBattle_Local()
{
    return sTagLocal;
}

i32 TagBattle_FreeForAll()
{
    return sTagFreeForAll && TagBattle_Active();
}

i32 TagBattle_DevCombatActive()
{
    return TagBattle_Active() && (!Port_TagNetwork() || Port_TagRulesV2());
}

// An actor outside the count gets a team by parity, so 7 in a battle of four is on team 1.
i32 TagBattle_Team(i32 actor)
{
    return actor >= 0 && actor < sTagActors ? sTagTeams[actor] : actor & 1;
}

// In a free-for-all an actor is allied with himself alone, whatever sTagTeams says.
i32 TagBattle_Allied(i32 a, i32 b)
{
    return TagBattle_FreeForAll() ? a == b : TagBattle_Team(a) == TagBattle_Team(b);
}

// Counts the lower actors on the same team. With teams 0, 1, 0, 1, actor 3 gets 1, since actor 1
// comes before him.
i32 TagBattle_TeamIndex(i32 actor)
{
    i32 place = 0;
    for (i32 other = 0; other < actor; other++)
        place += TagBattle_Team(other) == TagBattle_Team(actor);
    return place;
}

i32 TagBattle_TeamCount(i32 team)
{
    i32 count = 0;
    for (i32 actor = 0; actor < sTagActors; actor++)
        count += sTagTeams[actor] == team;
    return count;
}

i32 TagBattle_LocalActor()
{
    return sTagLocalActor;
}

i32 TagBattle_WinningActor()
{
    return sTagWinningActor;
}

void TagBattle_SetWinningActor(i32 actor)
{
    sTagWinningActor = actor;
}

void TagBattle_SetReturn(i32 code)
{
    sTagReturn = code;
}

// Reading clears the code, so one set code is handed out once and later calls get 0.
i32 TagBattle_TakeReturn()
{
    const i32 code = sTagReturn;
    sTagReturn = 0;
    return code;
}

BattleSide *TagBattle_ExtraSide(i32 side)
{
    return side >= 2 && side < sTagActors ? &sTagSides[side - 2] : nullptr;
}

// A number from a test's variable, or -1.
static i32 testNumber(const char *name)
{
    const char *text = Port_GetTestEnv(name);
    return text ? std::atoi(text) : -1;
}

// A negative character changes nothing, which is what testNumber gives for an unset variable.
static void setTestCharacter(BattleSide *side, i32 character)
{
    if (character >= 0)
        side->members[0].character = side->startCharacter = character;
}

// Without a room: the two sides once more, played by the computer.
static void prepareExtraSide(i32 actor)
{
    // The copy must come first, because the lines below replace what an extra side may not share
    // with side 0 or 1, such as its object and model slot.
    BattleSide *side = &sTagSides[actor - 2];
    *side = *BattleSide_Get(actor & 1);
    side->memberCount = 1;
    side->activeMember = 0;
    side->pad = actor & 1;
    side->control = BattleSide::kCpu;
    side->members[0].cpuLevel = 13;
    side->objectId = side->modelSlot = -1;
    if (testNumber("KLX_TEST_TECH_ACTOR") == actor)
        setTestCharacter(side, testNumber("KLX_TEST_ATTACK_CHARA"));
    if (actor == 2)
        setTestCharacter(side, testNumber("KLX_TEST_OBSERVER_CHARA"));
}

static i32 testActorCount()
{
    const char *text = Port_GetEnv("KLX_TAG_ACTOR_TEST");
    const i32 count = text ? std::atoi(text) : 2;
    // Takes even counts from 4 to kTagActors: "6" gives 6, while "5" and "12" fall back to 2.
    return count >= 4 && count <= kTagActors && count % 2 == 0 ? count : 2;
}

void TagBattle_Prepare()
{
    if (sTagLocal)
        return;
    sTagFreeForAll = 0;
    sTagWinningActor = -1;
    TagBattle_ResetPairs();
    sTagActors = testActorCount();
    for (i32 actor = 0; actor < kTagActors; actor++) {
        sTagTeams[actor] = actor & 1;
        // Flipping the lowest bit pairs 0 with 1, 2 with 3 and so on, always across the teams set
        // above.
        sTagTargets[actor] = actor ^ 1;
    }
    std::memset(static_cast<void *>(sTagSides), 0, sizeof sTagSides);
    for (i32 actor = 2; actor < sTagActors; actor++)
        prepareExtraSide(actor);
    const i32 view = testNumber("KLX_TAG_CAMERA_VIEW");
    sTagTestView = view < sTagActors ? view : -1;
    if (sTagActors > 2)
        std::fprintf(stderr, "tag actors: loading %d independent actors\n", sTagActors);
}

void TagBattle_End()
{
    // Runs while the count and the sides still stand; they are reset further down.
    TagFusion_End();
    sTagCpuFormsDisabled = 0;
    Port_ActorAdxStopAll();
    TagClash_Reset();
    sTagFreeForAll = 0;
    sTagWinningActor = -1;
    sTagActors = 2;
    // Cleared so that the next TagBattle_Prepare sets up its own line-up instead of returning
    // early.
    sTagLocal = 0;
    sTagTestView = -1;
    std::memset(static_cast<void *>(sTagSides), 0, sizeof sTagSides);
}
