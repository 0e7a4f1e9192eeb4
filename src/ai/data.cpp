/*
 * Makes the battle pack's entry for the computer's play usable in place and answers questions
 * about it. AiThink_BindData walks the sections behind the head, checks that they fit and writes
 * pointers to them into the entry itself. gBtlAi->data is set after all of that has worked. The
 * lookups rest on it: apart from BtlAi_GetTypeParam, they read the data without asking whether it
 * is there.
 */
#include "ai/data.h"

#include "ai/manager.h"
#include "ai/record.h"
#include "battle/fighter.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"

#include <algorithm>
#include <cstdio>

// A section's place; null when it reaches beyond the data or lacks its head.
static u8 *takeSection(u8 **next, u32 *room, i32 size, u32 least)
{
    // The sign is checked first, since a negative size would turn into a huge unsigned one.
    if (size < 0 || static_cast<u32>(size) > *room || static_cast<u32>(size) < least)
        return nullptr;
    u8 *section = *next;
    *next += size;
    *room -= static_cast<u32>(size);
    return section;
}

static bool bindCommands(BtlAiData *data, u8 *section)
{
    data->commands = reinterpret_cast<BtlAiCmdTable *>(section);
    if (section)
        data->commands->steps = reinterpret_cast<const BtlAiStepRec *>(data->commands + 1);
    return section;
}

static bool bindList(BtlAiData *data, i32 number, u8 *section)
{
    auto *list = reinterpret_cast<BtlAiRuleList *>(section);
    data->lists[number] = list;
    if (!list)
        return false;
    list->rules = reinterpret_cast<const BtlAiRule *>(list + 1);
    const i32 size = data->listSizes[number] - static_cast<i32>(sizeof *list);
    // The rules get what the 8 bytes of the head leave over: a list of 120 bytes has 112 for them,
    // enough for 4 rules of 28.
    return list->count * static_cast<i32>(sizeof(BtlAiRule)) <= size;
}

static bool bindSections(BtlAiData *data, u32 room)
{
    if (room < sizeof *data)
        return false;
    room -= sizeof *data;
    auto *next = reinterpret_cast<u8 *>(data + 1);
    if (!bindCommands(data, takeSection(&next, &room, data->commandsSize, sizeof(BtlAiCmdTable))))
        return false;
    for (i32 i = 0; i < BtlAiData::kLists; i++) {
        data->lists[i] = nullptr;
        // The head stores sizes but no offsets, so a section starts where the last one ended, and
        // the order of the loops can't change. A size of 0 takes no room and leaves null.
        if (data->listSizes[i] &&
            !bindList(data, i, takeSection(&next, &room, data->listSizes[i], sizeof(BtlAiRuleList))))
            return false;
    }
    for (i32 i = 0; i < BtlAiData::kTypes; i++) {
        data->types[i] = nullptr;
        if (!data->typeSizes[i])
            continue;
        const u8 *section = takeSection(&next, &room, data->typeSizes[i], sizeof(BtlAiTypeParam));
        if (!section)
            return false;
        data->types[i] = reinterpret_cast<const BtlAiTypeParam *>(section);
    }
    return true;
}

void AiThink_BindData(i32 isBound)
{
    constexpr i32 kEntry = 4;

    const u8 *pack = gCommonRes ? gCommonRes->commonBattle.get() : nullptr;
    if (isBound == 1 || !pack)
        return;
    // Cleared before binding, so a damaged entry leaves null and not pointers that are half set.
    gBtlAi->data = nullptr;
    gBtlAi->frame = 0;
    const std::span<u8> entry = Pack_GetEntry(pack, kEntry);
    auto *data = reinterpret_cast<BtlAiData *>(entry.data());
    if (bindSections(data, static_cast<u32>(entry.size())))
        gBtlAi->data = data;
    else
        std::fprintf(stderr, "klw: the battle pack's data for the computer's play are missing or damaged\n");
}

const BtlAiTypeParam *BtlAi_GetTypeParam(const BtlAiSide *side)
{
    const BtlAiData *data = gBtlAi->data;
    if (!data)
        return nullptr;
    // A type without a section of its own falls back to type 0, which can itself be null.
    const bool isKnown = side->type >= 0 && side->type < BtlAiData::kTypes && data->types[side->type];
    return data->types[isKnown ? side->type : 0];
}

static i32 getMotion(i32 objectId)
{
    return std::clamp(BtlCharApi_GetMotion(objectId), 0, BtlAiCmdTable::kMotions - 1);
}

i32 BtlAi_GetMotionClass(i32 objectId)
{
    return gBtlAi->data->commands->motionClass[getMotion(objectId)];
}

i32 BtlAi_GetMotionFlags(i32 objectId)
{
    return gBtlAi->data->commands->motionFlags[getMotion(objectId)];
}

static i32 countAllSteps()
{
    constexpr i32 kHead = sizeof(BtlAiCmdTable), kStep = sizeof(BtlAiStepRec);

    return (gBtlAi->data->commandsSize - kHead) / kStep;
}

i32 BtlAi_GetStepCount(i32 command)
{
    const BtlAiCmdTable *table = gBtlAi->data->commands;
    // The count is cut where the data ends: with 100 steps in all, a command that starts at 97 and
    // claims 5 has 3.
    return std::clamp(countAllSteps() - table->firstStep[command], 0, i32{table->stepCount[command]});
}

const BtlAiStepRec *BtlAi_GetStep(i32 command, i32 step)
{
    const BtlAiCmdTable *table = gBtlAi->data->commands;
    // Kept within the whole table, not within the command, so the command's own end has to come
    // from BtlAi_GetStepCount.
    return &table->steps[std::clamp(table->firstStep[command] + step, 0, countAllSteps() - 1)];
}
