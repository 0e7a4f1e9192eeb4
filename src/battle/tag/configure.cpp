// A battle as the room has agreed on it.
#include "battle/load.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "core/environment.h"
#include "core/settings.h"
#include "menus/roster.h"
#include "peer/tag_room.h"
#include "sys/files/file.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

// Whoever coordinates the room may name fighters and stages that nobody has.
static bool hasFighter(i32 seat)
{
    return Port_TagPlayerCostume(seat) < ChrTbl_WrapCostume(Port_TagPlayerChara(seat), nullptr);
}

static bool hasStage()
{
    return File_IsOnDisc(BtlLoad_GetStageFile(Port_TagStage()));
}

static bool isRoomReady(i32 count)
{
    if (count < 2 || count > kTagActors || !Port_TagTeamCount(0) || !Port_TagTeamCount(1))
        return false;
    const bool isNetwork = Port_TagNetwork();
    // A network room needs a stage that is there, an offline one exactly one human. The second
    // player of kPlayTwo isn't counted as one: his seat is a computer's until isComputer() hands
    // it to him.
    if (isNetwork ? !hasStage() : Port_TagHumans() != 1)
        return false;
    for (i32 seat = 0; seat < count; seat++) {
        const bool needsComputer = !isNetwork && seat != Port_TagSeat();
        if (!Port_TagConfirmed(seat) || !hasFighter(seat) || (needsComputer && !Port_TagCPU(seat)))
            return false;
    }
    return true;
}

// Has to run before takeRules() and setUpActor(), which look up teams, places within a team and
// enemies from what is stored here.
static void takeRoster(i32 count)
{
    sTagActors = count;
    sTagLocal = 1;
    sTagLocalActor = Port_TagSeat();
    // Offline, the stage and music stay as they were set before.
    if (Port_TagNetwork())
        TagBattle_SetArena(Port_TagStage(), Port_TagBgm());
    sTagFreeForAll = Port_TagFreeForAll();
    sTagWinningActor = -1;
    for (i32 actor = 0; actor < count; actor++)
        sTagTeams[actor] = Port_TagTeam(actor);
    TagBattle_ResetPairs();
    std::memset(static_cast<void *>(sTagSides), 0, sizeof sTagSides);
}

static u32 combatSetting(i32 actor)
{
    char key[32];
    // Both numbers count from 1: the second fighter of the first team reads "tag_combat12".
    std::snprintf(key, sizeof key, "tag_combat%d%d", sTagTeams[actor] + 1, TagBattle_TeamIndex(actor) + 1);
    return Port_Setting(key, TagCombat::kUsual);
}

static void takeRules(i32 actor)
{
    // Cleared first, so that a local room without an offline mode doesn't keep the rule of an
    // earlier battle.
    TagHealthRule *health = &sTagHealthByActor[actor];
    *health = {};
    if (Port_TagNetwork()) {
        TagBattle_SetCombat(actor, Port_TagActorCombat(actor));
        // The rule is filled in as a row of i32, so the fields of TagHealthRule and their order
        // have to match what the room writes.
        Port_TagActorHealth(actor, reinterpret_cast<i32 *>(health));
        return;
    }
    TagBattle_SetCombat(actor, combatSetting(actor));
    if (Port_TagOfflineMode())
        *health = sTagHealthByTeam[sTagTeams[actor]][TagBattle_TeamIndex(actor)];
}

static i32 chooseTimeLimit()
{
    constexpr i32 kNoLimit = 4, kShortest = 5;

    if (!Port_TagOfflineMode()) {
        if (Port_GetTestEnv("KLX_TAG_LONG_VIDEO") || Port_GetEnv("KLX_TAG_SPECTATOR_TEST"))
            return 0;
        if (Port_GetEnv("KLX_TAG_LOCAL_TEST"))
            return kShortest;
    }
    // The choices 0 to 3 become 1 to 4, and 4 becomes 0 for no limit.
    return Port_TagTime() == kNoLimit ? 0 : Port_TagTime() + 1;
}

struct ArenaRules {
    i32 referee = 4;
    i32 destroysStage = 0;
};

static ArenaRules chooseArenaRules()
{
    ArenaRules rules;
    sTagCpuFormsDisabled = 0;
    if (Port_TagNetwork()) {
        const u32 word = Port_TagBattleRules();
        // The low three bits hold the referee plus one, with 0 leaving the default; then come one
        // bit for the stage and two for the forms. A word of 27 gives referee 2, a stage that can
        // be destroyed, and forms disabled with 1.
        if (word & 7)
            rules.referee = static_cast<i32>(word & 7) - 1;
        rules.destroysStage = word >> 3 & 1;
        sTagCpuFormsDisabled = word >> 4 & 3;
    } else if (Port_TagOfflineMode()) {
        const i32 referee = Port_Setting("tag_off_referee", rules.referee);
        // A setting outside 0 to 6 is ignored and the default stays.
        if (referee >= 0 && referee < 7)
            rules.referee = referee;
        rules.destroysStage = Port_Setting("tag_off_destroy_stage", 0) == 1;
        // Bit 0 belongs to the first setting and bit 1 to the second, each set when its setting is
        // 0. Both switched off give 3, the same form as the two bits from a network room.
        sTagCpuFormsDisabled =
            i32{!Port_Setting("tag_off_cpu_forms_1", 1)} | i32{!Port_Setting("tag_off_cpu_forms_2", 1)} << 1;
    }
    return rules;
}

static bool isComputer(i32 actor)
{
    const i32 mode = Port_TagOfflineMode();
    const bool isSecondPlayer = mode == kPlayTwo && actor == 1;
    // When computers play among themselves, this covers the local player's own seat, too.
    return mode == kPlayComputers || (Port_TagCPU(actor) && !isSecondPlayer) || Port_GetTestEnv("KLX_TAG_VIDEO_TEST");
}

// Tests want some fights to end soon.
static Real startHealth(i32 actor)
{
    const char *ko = Port_GetTestEnv("KLX_TAG_KO_TEST");
    if (Port_TagNetwork() && Port_GetTestEnv("KLX_TAG_ONLINE_RESULT_TEST"))
        return 2.0_r;
    // Any value of the KO test weakens actor 3. Actor 2 is weakened as well unless the value
    // begins with 'e', in which case TagBattle_ConfigureLocal() aims actor 0 at actor 3 instead.
    if ((actor == 0 && Port_GetTestEnv("KLX_TAG_SPECTATOR_TEST")) || (ko && actor == 3) ||
        (ko && ko[0] != 'e' && actor == 2))
        return 1.0_r;
    return 100.0_r;
}

static i32 computerLevel(i32 actor)
{
    constexpr i32 kLevels[] = {0, 6, 13, 21, 29};

    const u32 difficulty = Port_TagDifficulty(actor);
    // A difficulty beyond the table falls back to the usual one instead of reading past its end.
    return kLevels[difficulty < std::size(kLevels) ? difficulty : kTagUsualDifficulty];
}

static void setUpActor(i32 actor)
{
    // The members of a room may have unlocked different characters, and all have them all there.
    u64 everyone[std::size(BattleSide{}.usableCharacters)];
    std::ranges::fill(everyone, ~u64{0});
    // Only the second player of kPlayTwo gets pad 1; for everyone else this is 0.
    const i32 pad = Port_TagOfflineMode() == kPlayTwo && actor == 1;
    const i32 character = Port_TagPlayerChara(actor);
    BattleSetup_SetSide(actor, isComputer(actor) ? BattleSide::kCpu : BattleSide::kHuman, pad, 1, 1, 1, 0,
                        Port_TagNetwork() ? everyone : nullptr);
    BattleSetup_SetMember(actor, 0, character, Port_TagPlayerCostume(actor), 0, computerLevel(actor),
                          startHealth(actor), TagBattle_GetDraftItems(actor, character));
    sTagTargets[actor] = TagBattle_FirstEnemy(actor);
}

static void report()
{
    const i32 mode = Port_TagOfflineMode();
    if (mode)
        std::fprintf(stderr, "tag offline: mode=%d pads=%d presets=%d beans=%d\n", mode,
                     mode == kPlayComputers ? 0 : mode, Port_TagOfflineCustom(), Port_TagOfflineBeans());
    std::fprintf(stderr,
                 "tag local: configured %d actors, teams=%d:%d humans=%d local-actor=%d independent CPU difficulty\n",
                 sTagActors, TagBattle_TeamCount(0), TagBattle_TeamCount(1), Port_TagHumans(), sTagLocalActor);
}

// Returns 0 before anything is touched if the room isn't ready. After that the order counts: the
// work is cleared first, then come roster, rules and arena, then the actors, and
// BattleSetup_Finish() closes the setup.
i32 TagBattle_ConfigureLocal()
{
    const i32 count = Port_TagCapacity();
    if (!isRoomReady(count))
        return 0;
    Battle_ClearWork();
    takeRoster(count);
    for (i32 actor = 0; actor < count; actor++)
        takeRules(actor);

    const ArenaRules arena = chooseArenaRules();
    BattleSetup_SetRule(Port_TagOfflineMode() == kPlayTwo, Port_TagOfflineTraining() ? kModeTraining : kModeFree,
                        sTagBgm, chooseTimeLimit(), arena.referee, sTagStage, arena.destroysStage);
    for (i32 actor = 0; actor < count; actor++)
        setUpActor(actor);
    const char *ko = Port_GetTestEnv("KLX_TAG_KO_TEST");
    // Must follow the loop above, since setUpActor() gives each actor his first enemy as a target.
    if (ko && ko[0] == 'e')
        sTagTargets[0] = 3;
    if (Port_TagNetwork())
        BattleSetup_SetOptions(0, 0, 1, 1);
    BattleSetup_Finish();
    report();
    return 1;
}

// Hands seats over in one direction only, from player to computer. Seats the computer already
// plays are skipped, so repeated calls change and report nothing more.
void TagBattle_ReplacePlayers()
{
    for (i32 actor = 0; actor < sTagActors; actor++) {
        if (!Port_TagCPU(actor) || BattleSide_IsCpu(actor))
            continue;
        BattleSide_Get(actor)->control = BattleSide::kCpu;
        BattleSide_GetMember(actor, 0)->cpuLevel = computerLevel(actor);
        std::fprintf(stderr, "tag online: the computer plays actor %d\n", actor);
    }
}
