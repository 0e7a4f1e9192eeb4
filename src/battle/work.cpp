/*
 * Holds the one record of the running battle and leads it through loading, frames, restart and
 * unloading. The getters hand out pointers into this static record; they stay valid, but clearing
 * changes what they point at. Battle_Load and Battle_Unload frame the battle's life, and
 * Battle_ResetWork starts the same battle over without leaving it.
 */
#include "battle/work.h"

#include "battle/load.h"
#include "battle/replay.h"
#include "battle/script/commands.h"
#include "battle/script/story.h"
#include "battle/tag.h"
#include "objects/table.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/screen/loading.h"
#include "sys/tasks/script.h"

#include <algorithm>

BattleWork gBattleWork;

namespace {

// The new battle's player has not found it yet.
void hideBallAgain()
{
    // 0 means that nothing was found, and the set-up then stays as it is.
    if (const i32 found = gBattleWork.result.foundItem)
        gBattleWork.setup.hiddenBall = found;
}

// Events may have given the members others. The recording has the set-up as it was before the first fight.
void restoreItems()
{
    for (i32 side = 0; side < 2; side++) {
        // The pointer moves along with the recorded members, which relies on a side's members
        // lying one after the other. Just the four kinds of values below go back.
        BattleSetupMember *member = BattleSide_GetMember(side, 0);
        for (const BattleSetupMember &first : gBattleReplay.setup.sides[side].members) {
            member->items = first.items;
            std::ranges::copy(first.statBonuses, member->statBonuses);
            std::ranges::copy(first.abilities, member->abilities);
            member->aiType = first.aiType;
            member++;
        }
    }
}

void restartStory()
{
    BtlEventWork *events = Battle_GetEventWork();
    BtlScript_Restart();
    events->scriptTask = Gsc_StartMain(events->scriptFile);
}

} // namespace

BattleWork *Battle_GetWork()
{
    return &gBattleWork;
}

BattleSetup *Battle_GetSetup()
{
    return &gBattleWork.setup;
}

BattlePool *Battle_GetPool()
{
    return &gBattleWork.pool;
}

BattleResult *Battle_GetResult()
{
    return &gBattleWork.result;
}

BtlEventWork *Battle_GetEventWork()
{
    return &gBattleWork.events;
}

void Battle_ClearWork()
{
    // Blanks everything first; the calls below come after it, or their values would be wiped.
    gBattleWork = {};
    BattleSetup_Clear();
    BattleResult_Clear();
    BtlEvent_ClearAll();
}

void Battle_ResetWork()
{
    const bool isStory = Battle_GetMode() == kModeStory;
    Adx_StopAll();
    // This also drops kPaused, so a battle restarted from a pause runs again.
    gBattleWork.flags = 0;
    BtlLoad_Reload();
    BattleReplay_ClearDataFlag();
    // Reads the found item from the result, so it must run before BattleResult_Clear.
    if (isStory)
        hideBallAgain();
    BattleResult_Clear();
    BtlEvent_Reset();
    Bgm_Play(Bgm_GetFile(Battle_GetBgm()));
    if (isStory) {
        restoreItems();
        restartStory();
    }
}

void Battle_UpdateWork()
{
    // In a pause neither the frame count nor the events move on.
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    BattleResult_CountFrame();
    BtlEvent_Update();
}

i32 Battle_Load()
{
    // Settles the number of actors, which the loop below relies on.
    TagBattle_Prepare();
    BtlObj_Init(1);
    Gsc_InitDefault(gBtlScriptCommands);
    BtlScript_Init();
    BtlLoad_PushInitialJob();
    Load_RunBlocking();
    // Extra sides leave TagBattle_Prepare with a model slot of -1, so the characters are created
    // only after loading has run.
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        BattleSide_SetObjId(actor, BtlObj_CreateChara(BattleSide_GetModelSlot(actor)));
    return 1;
}

i32 Battle_Unload()
{
    // A battle may be left while it loads, and reads go on into the buffers that are freed here.
    while (!File_UpdateRequests())
        ;
    BtlObj_Term();
    BtlLoad_FreeAll();
    BtlScript_Free();
    Gsc_Exit();
    // Comes last, as it sets the number of actors back to two.
    TagBattle_End();
    return 1;
}
