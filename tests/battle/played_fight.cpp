/*
 * Plays fights through the game's own pad recording. Each frame, hold() appends both pads to a
 * file in memory and points the game at them, and play() then runs jobs and battle. A fight that
 * begun() left running is ended before the next one or with the fixture.
 */
#include "tests/battle/played_fight.h"

#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/frame.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "console/pads.h"
#include "core/host_state.h"
#include "main/game_main.h"
#include "objects/object.h"
#include "sys/tasks/job.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <sys/mman.h>
#include <unistd.h>
#include <utility>

// What the game plays back as a recording. It opens it once, so all fights of a process share it.
static int recording()
{
    // Made on the first call and never closed, since the path names the open descriptor and would
    // lead nowhere without it.
    static const int file = [] {
        const int made = memfd_create("pads", MFD_CLOEXEC);
        setenv("KLW_PAD_PLAY", ("/proc/self/fd/" + std::to_string(made)).c_str(), 1);
        return made;
    }();
    return file;
}

static PadRecord record(const PlayedFight::Pad &pad)
{
    // The middle is 128, so -1 gives 1 and 1 gives 255. Anything beyond is clamped instead of
    // wrapping round in the byte.
    const auto axis = [](float deflection) {
        return static_cast<u8>(std::clamp(128 + deflection * 127, 0.0F, 255.0F));
    };
    PadRecord made = kNeutralPad;
    // A pressed button is a cleared bit in the record.
    made.buttons = static_cast<u16>(~pad.buttons);
    made.leftX = axis(pad.x);
    made.leftY = axis(pad.y);
    return made;
}

PORT_GAME_STATE bool PlayedFight::isRunning_; // going back may lead to before the end

PlayedFight::PlayedFight()
{
    // The last argument 0 keeps a value that is set already.
    setenv("KLW_GS", "none", 0); // else with pictures
    if (!std::getenv("KLW_SOUND"))
        setenv("KLW_NOSOUND", "1", 1);
    recording(); // before anybody reads a pad
    Game_Init();
}

PlayedFight::~PlayedFight()
{
    end();
}

static void setUp(const PlayedFight::Rules &rules)
{
    Battle_ClearWork();
    if (rules.script >= 0)
        return BattleSetup_SetScript(rules.script);
    BattleSetup_SetRule(rules.split, rules.mode, 0, rules.time, 4, rules.stage, rules.stageChange);
    setUpTeam(0, rules.control, rules.first);
    setUpTeam(1, rules.control, rules.second);
    for (i32 i = 0; const i32 character : rules.pool)
        BattleSetup_SetPoolMember(static_cast<i32>(rules.pool.size()), i++, character, 0, 0, -1, 100.0_r, nullptr);
    BattleSetup_Finish();
}

i32 PlayedFight::begin(Rules rules)
{
    end();
    setUp(Rules(std::move(rules))); // whose memory would be freed again after going back in time
    return beginPrepared();
}

i32 PlayedFight::beginPrepared()
{
    Battle_Init();
    isRunning_ = true;
    return skipToFight();
}

void PlayedFight::end()
{
    // May be called with no fight running, as the first begin() does.
    if (isRunning_)
        Battle_Term();
    isRunning_ = false;
}

i32 PlayedFight::skipToFight()
{
    i32 frame = 0;
    // Start is down for one frame in eight, so each time is a new press. The limit ends a fight
    // that never gets ready, and the check below reports it.
    for (; frame < 2000 && !BtlSeq_IsFighting(); frame++)
        play(1, BtlSeq_GetState() < BtlSeqWork::kReady && frame % 8 == 0 ? u32{kPadStart} : 0);
    EXPECT_TRUE(BtlSeq_IsFighting());
    return frame;
}

void PlayedFight::hold(const Pad &first, const Pad &second)
{
    // After going back in time, a loading screen reads on where there was nothing yet.
    constexpr i32 kGap = 16;
    PadRecord pads[kGap + 2];
    std::fill_n(pads, kGap, kNeutralPad);
    pads[kGap] = record(first);
    pads[kGap + 1] = record(second);

    // New ones go behind the old, since the game has read ahead.
    const off_t end = lseek(recording(), 0, SEEK_END);
    EXPECT_EQ(write(recording(), pads, sizeof pads), ssize_t{sizeof pads});
    // Skips the gap, so the next record read is the first player's, followed by the second's.
    Port_PadPlaySeek(static_cast<i32>(end + kGap * sizeof *pads));
}

i32 PlayedFight::play(i32 frames, const Pad &first, const Pad &second)
{
    for (i32 i = 0; i < frames; i++) {
        hold(first, second);
        // A restart asked for in the last frame is done before the next one, and the flag is
        // cleared or it would restart each frame.
        if (gBattleWork.flags & BattleWork::kRestart) {
            Battle_Restart();
            gBattleWork.flags &= ~u64{BattleWork::kRestart};
        }
        Job_Run();
        if (Battle_RunFrame())
            return 1;
    }
    return 0;
}

void PlayedFight::press(u32 button, i32 wait)
{
    play(2, button);
    play(wait);
}

i32 PlayedFight::playUntil(i32 action, const Pad &first, i32 most)
{
    for (i32 frame = 0; frame < most; frame++) {
        // Looked at before playing, so a fighter who is already doing it gives 0.
        if (fighter(0)->action == action)
            return frame;
        play(1, first);
    }
    return -1;
}

void PlayedFight::standApart(float distance)
{
    // Half the distance to either side of the middle: 12 puts them at -6 and 6.
    for (i32 side = 0; side < 2; side++)
        Scene_Place(side, {0.0_r, 0.0_r, Real(side ? distance / 2 : -distance / 2), 1.0_r});
}

BtlGauge &PlayedFight::gauge(i32 actor)
{
    return *BtlMember_GetActiveGauge(fighter(actor));
}

BtlParamPack &PlayedFight::parameters(i32 actor)
{
    const BtlParamBlock *first = BtlChar_GetObj(fighter(actor))->files.parameters;
    // The blocks are read as one pack from the first on. Writing through it changes the loaded
    // parameters themselves.
    return *reinterpret_cast<BtlParamPack *>(const_cast<BtlParamBlock *>(first));
}
