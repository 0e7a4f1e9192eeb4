#include "sys/tasks/script.h"

#include "sys/heap.h"
#include "sys/memory.h"

#include <cstdio>

i32 gGscActive;
Ref<const GscCommand> gGscCommands;
Ref<GscTask> gGscCurTask;
List gGscTaskList;

namespace {

enum WordKind : u32 {
    kEndOfAction = 0,
    kCommand = 1,
    kStart = 2,
    kStartAndWait = 3,
    kOption = 8,
    kOperand = 10,
};

// Set in the kinds that belong to the command before them.
constexpr u32 kBelongsToCommand = 8;

constexpr u32 kBegun = 1;
constexpr u32 kBegunAborting = 2;
constexpr i32 kTimeOfFrame = 10;

List sFiles;
List sFreeFiles;
List sFreeTasks;
Ref<GscFile> sFilePool;
Ref<GscTask> sTaskPool;
u32 sFileSerial;
Ref<GscTask> sNextTask; // of the walk that is under way: commands may end any task

u32 getKind(u32 word)
{
    return word & 15;
}

i32 getAction(u32 word)
{
    return static_cast<i16>(word >> 16);
}

u8 *follow(u8 *base, i32 offsetAt)
{
    return base + Mem_ReadU32(base + offsetAt);
}

template <class T>
Ref<T> makePool(i32 count, List *free)
{
    T *pool = Heap_New<T>(static_cast<u32>(count));
    List_Init(free);
    for (i32 i = 0; i < count; i++)
        List_PushBack(free, pool + i);
    return pool;
}

GscTask *next(GscTask *task)
{
    return static_cast<GscTask *>(List_GetNext(task));
}

GscTask *firstTask()
{
    return static_cast<GscTask *>(List_GetHead(&gGscTaskList));
}

i32 callHandler(GscTask *task, GscHandler *handler, i32 mode)
{
    Gsc_ResetOperands();
    return handler(mode, task->work);
}

template <class Visit>
void eachTask(Visit visit)
{
    for (GscTask *task = firstTask(); task; task = sNextTask) {
        sNextTask = next(task);
        visit(task);
    }
}

void advance(GscTask *task, const u32 *command)
{
    task->command = command;
    task->flags = 0;
    task->time = 0;
}

// Starts an action and steps it once, in the middle of the current task's step.
u32 startNow(u32 handle, i32 action)
{
    const u32 id = Gsc_StartAction(handle, action);
    Gsc_StepTaskById(id);
    return id;
}

enum class Step {
    kNext, // go on in the same frame
    kWait,
    kBroken,
};

Step stepCommand(GscTask *task)
{
    GscHandler *handler = Gsc_FindHandler(*task->command >> 16);
    if (!handler)
        return Step::kBroken;

    const u32 begun = task->abort ? kBegunAborting : kBegun;
    bool isDone = false;
    if (!(task->flags & begun)) {
        isDone = callHandler(task, handler, task->abort ? kGscAbort : kGscBegin) != 0;
        task->flags |= begun;
    }
    if (!isDone && !callHandler(task, handler, kGscUpdate)) {
        task->time += kTimeOfFrame;
        return Step::kWait;
    }
    callHandler(task, handler, kGscEnd);
    advance(task, Gsc_NextCommand(task->command));
    return Step::kNext;
}

Step stepStartAndWait(GscTask *task)
{
    if (!(task->flags & kBegun)) {
        task->awaited = startNow(Gsc_GetFileHandle(task->id), getAction(*task->command));
        task->flags |= kBegun;
    }
    if (task->abort)
        Gsc_AbortTask(task->awaited);
    if (Gsc_IsTaskAlive(task->awaited))
        return Step::kWait;
    advance(task, task->command + 1);
    return Step::kNext;
}

Step stepWord(GscTask *task)
{
    switch (getKind(*task->command)) {
    case kCommand:
        return stepCommand(task);
    case kStart:
        startNow(Gsc_GetFileHandle(task->id), getAction(*task->command));
        advance(task, task->command + 1);
        return Step::kNext;
    case kStartAndWait:
        return stepStartAndWait(task);
    default:
        return Step::kBroken;
    }
}

// The n-th option block of an id, or of any id; null when the command has fewer.
const u32 *findOption(i32 id, bool anyId, i32 n)
{
    const u32 *command = gGscCurTask->command;
    const u32 *block = command + 1 + (*command >> 8 & 0xFF);
    for (; getKind(*block) == kOption; block += 1 + (*block >> 16 & 0xFF)) {
        if ((anyId || static_cast<i8>(*block >> 8) == static_cast<i8>(id)) && n-- == 0)
            return block;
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

void Gsc_Init(const GscCommand *commands, i32 fileCount, i32 taskCount)
{
    gGscCommands = commands;
    gGscCurTask = nullptr;
    sFileSerial = 0;
    List_Init(&sFiles);
    List_Init(&gGscTaskList);
    sFilePool = makePool<GscFile>(fileCount, &sFreeFiles);
    sTaskPool = makePool<GscTask>(taskCount, &sFreeTasks);
    gGscActive = 1;
}

void Gsc_InitDefault(const GscCommand *commands)
{
    Gsc_Init(commands, 10, 50);
}

void Gsc_Exit()
{
    List_Init(&sFiles);
    List_Init(&sFreeFiles);
    List_Init(&gGscTaskList);
    List_Init(&sFreeTasks);
    Heap_Free(sFilePool);
    Heap_Free(sTaskPool);
    sFilePool = nullptr;
    sTaskPool = nullptr;
    gGscActive = 0;
    gGscCommands = nullptr;
    gGscCurTask = nullptr;
    sNextTask = nullptr;
}

void Gsc_SetCommands(const GscCommand *commands)
{
    gGscCommands = commands;
}

u32 Gsc_LoadFile(void *data)
{
    GscFile *file = Gsc_GetFreeFile();
    if (!file) {
        std::fprintf(stderr, "klw: script: no room for another file\n");
        return kGscNone;
    }
    file->handle = Gsc_MakeFileHandle(sFileSerial++);
    file->taskCount = 0;
    file->data = static_cast<u8 *>(data);
    file->section = follow(file->data, 4);
    u8 *second = file->section + Mem_ReadU32(file->section + 4) + Mem_ReadU32(file->section + 8);
    file->actions = second + 16;
    file->dataArea = second + 32 + Mem_ReadU32(second + 20) + Mem_ReadU32(second + 24);
    Gsc_LinkFile(file);
    return file->handle;
}

void Gsc_UnloadFile(u32 handle)
{
    if (GscFile *file = Gsc_FindFile(handle))
        Gsc_FreeFile(file);
}

void Gsc_FreeFile(GscFile *file)
{
    for (GscTask *task = firstTask(), *following; task; task = following) {
        following = next(task);
        if (Gsc_GetFileHandle(task->id) == file->handle)
            Gsc_FreeTask(task);
    }
    List_Remove(&sFiles, file);
    List_PushBack(&sFreeFiles, file);
}

GscFile *Gsc_FindFile(u32 handle)
{
    for (ListNode *node = List_GetHead(&sFiles); node; node = List_GetNext(node)) {
        auto *file = static_cast<GscFile *>(node);
        if (file->handle == handle)
            return file;
    }
    return nullptr;
}

i32 Gsc_IsFileLoaded(u32 handle)
{
    return Gsc_FindFile(handle) != nullptr;
}

i32 Gsc_GetFileCount()
{
    return List_GetCount(&sFiles);
}

GscFile *Gsc_GetFreeFile()
{
    return static_cast<GscFile *>(List_GetHead(&sFreeFiles));
}

void Gsc_LinkFile(GscFile *file)
{
    List_Remove(&sFreeFiles, file);
    List_PushBack(&sFiles, file);
}

u32 Gsc_MakeFileHandle(u32 n)
{
    return n << 16;
}

u32 Gsc_GetFileHandle(u32 id)
{
    return id & 0xFFFF0000;
}

u32 Gsc_StartAction(u32 handle, i32 action)
{
    GscFile *file = Gsc_FindFile(handle);
    const u32 *command = file ? Gsc_FindAction(file->actions, action) : nullptr;
    GscTask *task = Gsc_GetFreeTask();
    if (!command || !task) {
        std::fprintf(stderr, "klw: script: cannot start action %d of file %08x: %s\n", action, handle,
                     command ? "too many are running" : "it does not exist");
        return kGscNone;
    }
    task->id = Gsc_MakeTaskId(handle, file->taskCount++);
    task->action = action;
    task->dataArea = file->dataArea;
    task->operand = nullptr;
    task->awaited = 0;
    task->abort = 0;
    advance(task, command);
    Gsc_LinkTask(task);
    return task->id;
}

u32 Gsc_StartMain(u32 handle)
{
    return Gsc_StartAction(handle, kGscMainAction);
}

i32 Gsc_RunAction(u32 handle, i32 action)
{
    const u32 id = Gsc_StartAction(handle, action);
    while (Gsc_IsTaskAlive(id))
        Gsc_StepTaskById(id);
    return 0;
}

u32 Gsc_CallAction(i32 action)
{
    return startNow(Gsc_GetFileHandle(gGscCurTask->id), action);
}

void Gsc_KillTask(u32 id)
{
    if (GscTask *task = Gsc_FindTask(id))
        Gsc_FreeTask(task);
}

void Gsc_AbortTask(u32 id)
{
    if (GscTask *task = Gsc_FindTask(id))
        task->abort = 1;
}

GscTask *Gsc_FindTask(u32 id)
{
    for (GscTask *task = firstTask(); task; task = next(task)) {
        if (task->id == id)
            return task;
    }
    return nullptr;
}

i32 Gsc_IsTaskAlive(u32 id)
{
    return Gsc_FindTask(id) != nullptr;
}

i32 Gsc_GetTaskTime(u32 id)
{
    const GscTask *task = Gsc_FindTask(id);
    return task ? task->time : 0;
}

i32 Gsc_GetTaskCount()
{
    return List_GetCount(&gGscTaskList);
}

GscTask *Gsc_GetCurrentTask()
{
    return gGscCurTask;
}

i32 Gsc_GetCurrentTime()
{
    return gGscCurTask->time;
}

i32 Gsc_IsCurrentBegun()
{
    return gGscCurTask->flags & kBegun;
}

GscTask *Gsc_GetFreeTask()
{
    return static_cast<GscTask *>(List_GetHead(&sFreeTasks));
}

void Gsc_LinkTask(GscTask *task)
{
    // At the front: the walk of this frame does not meet it again.
    List_Remove(&sFreeTasks, task);
    List_PushFront(&gGscTaskList, task);
}

void Gsc_FreeTask(GscTask *task)
{
    if (sNextTask == task)
        sNextTask = next(task);
    List_Remove(&gGscTaskList, task);
    List_PushBack(&sFreeTasks, task);
}

u32 Gsc_MakeTaskId(u32 handle, u32 n)
{
    return handle | (n & 0xFFFF);
}

const u32 *Gsc_FindAction(const void *actions, i32 action)
{
    const u8 *record = follow(const_cast<u8 *>(static_cast<const u8 *>(actions)), 4);
    for (;;) {
        const auto header = Mem_Read<GscAction>(record);
        if (header.magic != GscAction::kMagic)
            return nullptr;
        if (header.id == action)
            return reinterpret_cast<const u32 *>(record + header.headerSize);
        record += sizeof header + std::size_t{header.headerSize} + header.bodySize;
    }
}

i32 Gsc_HasAction(u32 handle, i32 action)
{
    const GscFile *file = Gsc_FindFile(handle);
    return file && Gsc_FindAction(file->actions, action);
}

void Gsc_Update()
{
    if (gGscActive)
        eachTask(Gsc_StepTask);
}

void Gsc_StepTask(GscTask *task)
{
    // A command may end its own task, and step others.
    const u32 id = task->id;
    GscTask *const stepping = gGscCurTask;
    gGscCurTask = task;
    Step step = Step::kNext;
    while (step == Step::kNext && Gsc_IsTaskAlive(id) && getKind(*task->command) != kEndOfAction)
        step = stepWord(task);
    if (step == Step::kBroken) {
        std::fprintf(stderr, "klw: script: action %d ends at a word that is no command: %08x\n", task->action,
                     *task->command);
    }
    if (step != Step::kWait)
        Gsc_KillTask(id);
    gGscCurTask = stepping;
}

void Gsc_StepTaskById(u32 id)
{
    if (GscTask *task = Gsc_FindTask(id))
        Gsc_StepTask(task);
}

void Gsc_NotifyAll()
{
    if (!gGscActive)
        return;
    eachTask([](GscTask *task) {
        GscHandler *handler = Gsc_FindHandler(*task->command >> 16);
        if (getKind(*task->command) != kCommand || !handler)
            return;
        gGscCurTask = task;
        callHandler(task, handler, kGscNotify);
    });
    gGscCurTask = nullptr;
}

GscHandler *Gsc_FindHandler(i32 id)
{
    for (const GscCommand *command = gGscCommands; command && command->handler; command++) {
        if (command->id == id)
            return command->handler;
    }
    return nullptr;
}

const u32 *Gsc_NextCommand(const u32 *command)
{
    do
        command++;
    while (*command & kBelongsToCommand);
    return command;
}

void Gsc_ResetOperands()
{
    gGscCurTask->operand = gGscCurTask->command + 1;
}

i32 Gsc_HasOperand()
{
    return GscTask_PeekOperand(gGscCurTask) != nullptr;
}

i32 Gsc_SkipOperand()
{
    return GscTask_NextOperand(gGscCurTask) != nullptr;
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
    const void *slot = GscTask_NextOperand(gGscCurTask);
    return slot ? Mem_ReadS32(slot) : value;
}

Real Gsc_GetFloatOr(Real value)
{
    const void *slot = GscTask_NextOperand(gGscCurTask);
    return slot ? Mem_ReadF32(slot) : value;
}

const char *Gsc_GetStringOr(const char *value)
{
    const void *slot = GscTask_NextOperand(gGscCurTask);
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
    if (!task->operand || getKind(*task->operand) != kOperand)
        return nullptr;
    return follow(task->dataArea, 4) + std::size_t{*task->operand >> 8} * 4;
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
    gGscCurTask->operand = block + 1;
    return 1;
}

i32 Gsc_SeekOption(i32 n)
{
    const u32 *block = findOption(0, true, n);
    if (!block)
        return 0;
    gGscCurTask->operand = block + 1;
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
