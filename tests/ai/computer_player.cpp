/*
 * Sets up a fight without the battle's own frames: the constructor makes the sequence and common
 * files, bind hands rules to the computer's manager, and think runs sight, senses, choice and
 * command in that order, each working on what the one before has found.
 */
#include "tests/ai/computer_player.h"

#include "ai/rules/thinking.h"
#include "ai/senses.h"
#include "ai/targets.h"
#include "battle/sequence.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "tests/disc/archive.h"
#include "tests/disc/computer_play.h"

ComputerPlayer::ComputerPlayer()
{
    gBtlSeq = Heap_New<BtlSeqWork>();
    gBtlSeq->state = BtlSeqWork::kFighting;
    gCommonRes = Heap_New<CommonRes>();
    for (i32 i = 0; i < 2; i++) {
        BtlObj_Get(i)->files.computer = parameters[i].computer;
        gBtlChars->fighters[i].members[0].cpuLevel = 29;
    }
    bind(writeComputerPlay());
    side = &gBtlAi->sides[0];
    stand(200);
}

void ComputerPlayer::bind(const Bytes &block)
{
    // The rules are the fourth of five entries; the others stay empty.
    const Bytes pack = writeArchive({{}, {}, {}, block, {}});
    gCommonRes->commonBattle = Heap_New<u8>(pack.size());
    std::memcpy(gCommonRes->commonBattle, pack.data(), pack.size());
    // The manager is made once, and later blocks reach it through a reset.
    if (gBtlAi)
        BtlAiMgr_Reset();
    else
        BtlAiMgr_Init();
}

void ComputerPlayer::stand(float distance)
{
    other->pose.position = {0.0_r, 0.0_r, Real(distance), 1.0_r};
    other->pose.rotation.y = Real(3.14159f);
}

void ComputerPlayer::think()
{
    TagAi_UpdateSight(0);
    BtlAiSense_Update(side);
    AiThink_Think(side);
    BtlAi_RunSeq(side);
}
