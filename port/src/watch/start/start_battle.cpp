/*
 * Prepares the next battle of a run controlled by environment variables, and ends the process once
 * as many as wanted have been started. A replay goes before a tag battle, and both go before the
 * attract mode's battle, which is the only one that the test variables in setUpDemo can alter.
 */
#include "watch/start/start_battle.h"

#include "battle/battle.h"
#include "battle/replay.h"
#include "core/environment.h"
#include "core/host_state.h"
#include "core/start/exit.h"
#include "core/start/start.h"
#include "menus/title/title.h"
#include "watch/start/tag_battle.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// Counts battles started, not finished. With one wanted, the first call starts it and the second
// ends the process.
PORT_GAME_STATE i32 sBattles;

namespace {

constexpr i32 kReplayFileSize = 0x1AC00;
// The replay's data runs from byte 56 to 109536, which leaves 32 bytes of the 109568-byte file
// unused.
constexpr i32 kReplayOffset = 56;
constexpr i32 kReplaySize = 109480;

constexpr i32 kTestMusic = 54;
constexpr i32 kTestAnnouncer = 7;
constexpr i32 kTestStage = 1;
constexpr i32 kTrainingMode = 6;

void setUpReplay(const char *path)
{
    static u8 file[kReplayFileSize];
    std::FILE *stream = std::fopen(path, "rb");
    // One item of the full size is asked for, so a file that is too short counts as unreadable.
    // What follows in a longer file is ignored.
    const bool whole = stream && std::fread(file, sizeof(file), 1, stream) == 1;
    if (stream)
        std::fclose(stream);
    if (!whole) {
        std::fprintf(stderr, "klw: cannot read replay %s (0x%X bytes expected)\n", path, kReplayFileSize);
        Port_Exit(kExitNoData);
    }
    Battle_ClearWork();
    if (!BattleReplay_Load(file + kReplayOffset, kReplaySize)) {
        std::fprintf(stderr, "klw: %s is not a replay this version accepts\n", path);
        Port_Exit(kExitNoData);
    }
    std::printf("klw: replay %s\n", path);
}

// Changes only the side's first member, so after setUpTeams the other four stay.
void setCharacter(i32 side, i32 character, i32 costume, i32 alternateForm)
{
    BattleSetupMember *member = BattleSide_GetMember(side, 0);
    member->character = character;
    member->costume = costume;
    member->alternateForm = alternateForm;
    BattleSetup_Finish();
}

void setUpTeams()
{
    constexpr i32 kMembers = 5;
    constexpr i32 kCharacters[2 * kMembers] = {5, 114, 0, 37, 39, 10, 23, 25, 30, 32};

    BattleSetup_SetRule(0, 0, kTestMusic, 0, kTestAnnouncer, kTestStage, 0);
    BattleSetup_SetSide(0, BattleSide::kHuman, 0, kMembers, 0, 0, 0, nullptr);
    BattleSetup_SetSide(1, BattleSide::kCpu, -1, kMembers, 0, 0, 0, nullptr);
    // The first five characters go to side 0, the rest to side 1: i = 7 is side 1, place 2,
    // character 25.
    for (i32 i = 0; i < 2 * kMembers; i++)
        BattleSetup_SetMember(i / kMembers, i % kMembers, kCharacters[i], 0, 0, 1, 100.0_r, nullptr);
    BattleSetup_Finish();
}

void setUpTraining(i32 stage)
{
    BattleSetup *setup = Battle_GetSetup();
    BattleSetup_SetRule(0, kTrainingMode, kTestMusic, 0, kTestAnnouncer, stage, 0);
    setup->sides[0].control = BattleSide::kHuman;
    setup->sides[1].control = BattleSide::kCpu;
    BattleSide_GetMember(1, 0)->cpuLevel = -1;
    BattleSetup_Finish();
    std::fprintf(stderr, "training map fixture: mode=%d stage=%d opponent-level=-1\n", Battle_GetMode(), stage);
}

// The attract mode's battle, changed to what a test needs. Later changes build on earlier ones.
void setUpDemo()
{
    BattleSetup *setup = Battle_GetSetup();
    Demo_SetupBattle();
    // A story script replaces the attract battle altogether, as the setup is cleared first.
    if (const char *script = Port_GetEnv("KLX_STORY_BATTLE_TEST")) {
        BattleSetup_Clear();
        BattleSetup_SetScript(std::atoi(script));
    }
    if (Port_GetEnv("KLX_TEST_TECH") || Port_GetEnv("KLX_HUD_TEST"))
        setup->mode = setup->sides[0].control = setup->sides[1].control = 0;
    std::puts("klw: attract-demo battle");
    if (Port_GetTestEnv("KLX_NATIVE_DUEL_TEST"))
        setup->mode = 0;
    if (Port_GetTestEnv("KLX_HUD_TEAM_TEST"))
        setUpTeams();
    // Without a costume variable the costume is 0. The alternate form depends on KLW_VARIANT being
    // set at all, so even the value 0 turns it on.
    if (const char *character = Port_GetEnv("KLW_CHARA")) {
        const char *costume = Port_GetEnv("KLW_COSTUME");
        const i32 id = std::atoi(character), costumeId = costume ? std::atoi(costume) : 0;
        setCharacter(0, id, costumeId, Port_GetEnv("KLW_VARIANT") != nullptr);
        std::printf("klw: side 0 is character %d, costume %d\n", id, costumeId);
    }
    if (const char *opponent = Port_GetTestEnv("KLX_TEST_OPP_CHARA"))
        setCharacter(1, std::atoi(opponent), 0, 0);
    // Comes last because it sets the rule and both sides' control, over whatever the steps above
    // chose.
    if (const char *stage = Port_GetTestEnv("KLX_TRAINING_MAP_TEST"))
        setUpTraining(std::atoi(stage));
}

// Text that isn't a number reads as 0 and is raised to 1, so at least one battle is played.
i32 wantedBattles()
{
    const char *wanted = Port_GetTestEnv("KLX_MEMORY_BATTLES");
    return wanted ? std::max(std::atoi(wanted), 1) : 1;
}

} // namespace

void StartBattle_Next()
{
    if (sBattles >= wantedBattles()) {
        std::puts("klw: battle finished");
        Port_Exit(0);
    }
    sBattles++;
    if (const char *replay = Port_GetEnv("KLW_REPLAY"))
        setUpReplay(replay);
    else if (const char *tag = Port_GetEnv("KLW_TAG"))
        StartTag_SetUp(tag);
    else
        setUpDemo();
    // Output to a file or pipe is usually buffered; flushing lets the lines above appear before
    // the battle runs.
    std::fflush(stdout);
}
