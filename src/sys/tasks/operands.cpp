/*
 * Reads the words behind the current task's command through a cursor that the task keeps. The
 * script code puts the cursor behind the command before each handler call; the readers move it on
 * by one operand and stop at the first word of another kind. The option functions search from the
 * command itself and move the cursor only when they find a block.
 */
#include "sys/tasks/operands.h"

#include "sys/memory.h"
#include "sys/tasks/script.h"

namespace {

// The n-th option block of an id, or of any id; null when the command has fewer.
const u32 *findOption(i32 id, bool anyId, i32 n)
{
    const u32 *word = Gsc_GetCurrentTask()->command;
    for (word++; *word & kGscBelongsToCommand; word++) {
        const bool isWanted = anyId || static_cast<i8>(*word >> 8) == static_cast<i8>(id);
        // The countdown is tested last, so only wanted blocks lower n: with n 1 the second match
        // is returned.
        if (Gsc_GetKind(*word) == kGscOption && isWanted && n-- == 0)
            return word;
    }
    return nullptr;
}

i32 countOptions(i32 id, bool anyId)
{
    i32 count = 0;
    while (findOption(id, anyId, count))
        count++;
    return count;
}

} // namespace

void Gsc_ResetOperands()
{
    Gsc_GetCurrentTask()->operand = Gsc_GetCurrentTask()->command + 1;
}

i32 Gsc_HasOperand()
{
    return GscTask_PeekOperand(Gsc_GetCurrentTask()) != nullptr;
}

i32 Gsc_SkipOperand()
{
    return GscTask_NextOperand(Gsc_GetCurrentTask()) != nullptr;
}

i32 Gsc_GetInt()
{
    return Gsc_GetIntOr(0);
}

Real Gsc_GetFloat()
{
    return Gsc_GetFloatOr(0.0_r);
}

const char *Gsc_GetString()
{
    return Gsc_GetStringOr(nullptr);
}

i32 Gsc_GetIntOr(i32 value)
{
    const void *slot = GscTask_NextOperand(Gsc_GetCurrentTask());
    return slot ? Mem_ReadS32(slot) : value;
}

Real Gsc_GetFloatOr(Real value)
{
    const void *slot = GscTask_NextOperand(Gsc_GetCurrentTask());
    return slot ? Mem_ReadF32(slot) : value;
}

const char *Gsc_GetStringOr(const char *value)
{
    const void *slot = GscTask_NextOperand(Gsc_GetCurrentTask());
    // The text stands in the data area itself, so the operand's place is its first character.
    return slot ? static_cast<const char *>(slot) : value;
}

const void *GscTask_NextOperand(GscTask *task)
{
    const void *slot = GscTask_PeekOperand(task);
    if (slot)
        task->operand = task->operand + 1;
    return slot;
}

const void *GscTask_PeekOperand(const GscTask *task)
{
    // The cursor stays at a word of another kind, so each further read gives its default too.
    if (!task->operand || Gsc_GetKind(*task->operand) != kGscOperand || task->end - task->dataArea < 8)
        return nullptr;
    // The word's upper 24 bits count places of 4 bytes from the offset that is stored at dataArea
    // + 4: 3 means 12 bytes on.
    const u8 *slot = task->dataArea + std::size_t{Mem_ReadU32(task->dataArea + 4)} + (*task->operand >> 8) * 4;
    return task->end - slot >= 4 ? slot : nullptr;
}

i32 Gsc_FindOption(i32 id)
{
    return Gsc_FindOptionN(id, 0);
}

i32 Gsc_FindOptionN(i32 id, i32 n)
{
    const u32 *block = findOption(id, false, n);
    if (!block)
        return 0;
    Gsc_GetCurrentTask()->operand = block + 1;
    return 1;
}

i32 Gsc_SeekOption(i32 n)
{
    const u32 *block = findOption(0, true, n);
    if (!block)
        return 0;
    Gsc_GetCurrentTask()->operand = block + 1;
    return static_cast<i8>(*block >> 8);
}

i32 Gsc_CountOptions()
{
    return countOptions(0, true);
}

i32 Gsc_CountOption(i32 id)
{
    return countOptions(id, false);
}
