/*
 * Runs compiled scripts as tasks that take turns, one step a frame. Loading a file checks its
 * sections and hands out a handle; starting an action of that file takes a task from the pool and
 * points it at the action's first word. A step carries out words until a command has to wait or
 * the action ends, and calls the command's handler with a mode for each part of its life. Handlers
 * find their task through gGscCurTask and may start, step or end tasks, so steps and walks over
 * the task list can nest.
 */
#include "sys/tasks/script.h"

#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "sys/tasks/operands.h"

#include <algorithm>
#include <cstdio>
#include <initializer_list>

i32 gGscActive;
Ref<const GscCommand> gGscCommands;
Ref<GscTask> gGscCurTask;
List gGscTaskList;

namespace {

constexpr u32 kBegun = 1;
// A bit of its own, so that a command which has already begun still gets its one abort call.
constexpr u32 kBegunAborting = 2;
// Added for each frame that a command waits, so after three waits the time is 30.
constexpr i32 kTimeOfFrame = 10;

List sFiles;
List sFreeFiles;
List sFreeTasks;
Ref<GscFile> sFilePool;
Ref<GscTask> sTaskPool;
u32 sFileSerial;

// Commands may end any task and begin walks within a walk, so each one's next task is known here.
struct Walk {
    // Gsc_FreeTask moves this on when the task it points to is freed.
    GscTask *next;
    // The walk that this one runs inside, null for the outermost.
    Walk *outer;
};
Walk *sWalk;

i32 getAction(u32 word)
{
    // Signed, so an upper half of 0xFFFF is action -1.
    return static_cast<i16>(word >> 16);
}

// Adds the offsets that stand at these places behind a section. Null when the section isn't in the file.
u8 *follow(u8 *section, const u8 *end, std::initializer_list<i32> places)
{
    u8 *target = section;
    for (const i32 place : places) {
        // Checks only that the offset can be read; whether the target lies in the file is left to
        // the next call or the caller. A null section passes through, so calls can be chained.
        if (!section || end - section < place + 4)
            return nullptr;
        target += Mem_ReadU32(section + place);
    }
    return target;
}

// Where the data that belongs to an address ends, in the part of memory that game records can name.
const u8 *endOf(const void *data)
{
    const auto start = reinterpret_cast<std::uintptr_t>(data);
    return reinterpret_cast<const u8 *>(std::min<std::uintptr_t>(start + File_GetRoom(data), 0xFFFFFFFF));
}

bool hasEnd(const u8 *command, const u8 *end)
{
    // Neither the stepping nor Gsc_NextCommand looks for the end of the file, so an action without
    // an end word in its range is refused before it starts.
    for (; end - command >= 4; command += 4) {
        if (Gsc_GetKind(Mem_ReadU32(command)) == kGscEndOfAction)
            return true;
    }
    return false;
}

template <class T>
Ref<T> makePool(i32 count, List *free)
{
    // One block holds all records. They only move between the lists until Gsc_Exit frees the
    // block.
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
    // Every call reads its operands from the first one again, whatever the last call has used up.
    Gsc_ResetOperands();
    return handler(mode, task->work);
}

template <class Visit>
void eachTask(Visit visit)
{
    Walk walk = {firstTask(), sWalk};
    sWalk = &walk;
    while (GscTask *task = walk.next) {
        // Set before the visit, because the visit may free the task and put it in another list.
        walk.next = next(task);
        visit(task);
    }
    sWalk = walk.outer;
}

void advance(GscTask *task, const u32 *command)
{
    // Flags and time belong to a single command and start anew with each one. The abort mark is
    // left alone, so it holds for the commands that follow too.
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
        // In an aborted task a command gets kGscAbort in place of kGscBegin, or in addition if it
        // had begun before the abort.
        isDone = callHandler(task, handler, task->abort ? kGscAbort : kGscBegin) != 0;
        task->flags |= begun;
    }
    // A nonzero result from the first call skips the update. Otherwise the update runs in the same
    // frame and in each one after it until it returns nonzero.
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
    // Hands the abort down, so that the awaited action winds up as well; this task still waits for
    // it to end.
    if (task->abort)
        Gsc_AbortTask(task->awaited);
    // An action that ended within its first step lets this task go on in the same frame.
    if (Gsc_IsTaskAlive(task->awaited))
        return Step::kWait;
    advance(task, task->command + 1);
    return Step::kNext;
}

Step stepWord(GscTask *task)
{
    switch (Gsc_GetKind(*task->command)) {
    case kGscCommand:
        return stepCommand(task);
    case kGscStart:
        startNow(Gsc_GetFileHandle(task->id), getAction(*task->command));
        advance(task, task->command + 1);
        return Step::kNext;
    case kGscStartAndWait:
        return stepStartAndWait(task);
    default:
        return Step::kBroken;
    }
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
    // The list nodes lie in the two pools, so the lists are emptied before the pools are freed.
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
    // A command may call this in the middle of a walk, which then finds no next task and stops.
    for (Walk *walk = sWalk; walk; walk = walk->outer)
        walk->next = nullptr;
}

void Gsc_SetCommands(const GscCommand *commands)
{
    gGscCommands = commands;
}

u32 Gsc_LoadFile(void *data)
{
    GscFile *file = Gsc_GetFreeFile();
    const u8 *end = endOf(data);
    u8 *first = follow(static_cast<u8 *>(data), end, {4});
    u8 *second = follow(first, end, {4, 8});
    u8 *values = follow(second, end, {20, 24});
    // follow passes null on, so testing values covers the sections before it too. The 32 bytes are
    // the ones skipped to reach dataArea.
    if (!file || !values || end - values < 32) {
        std::fprintf(stderr, "klw: script: %s\n", file ? "the file is damaged" : "no room for another file");
        return kGscNone;
    }
    file->end = end;
    file->handle = Gsc_MakeFileHandle(sFileSerial++);
    file->taskCount = 0;
    // The data is used in place, and the file and its tasks point into it, so it has to stay in
    // memory until the file is freed.
    file->data = static_cast<u8 *>(data);
    file->section = first;
    file->actions = second + 16;
    file->dataArea = values + 32;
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
    // These tasks read their commands and operands from the file's data, so they go before the
    // file does.
    Gsc_KillTasksOf(file->handle);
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
    // Only looks at the record. Gsc_LinkFile takes it out, so a load that fails leaves it free.
    return static_cast<GscFile *>(List_GetHead(&sFreeFiles));
}

void Gsc_LinkFile(GscFile *file)
{
    List_Remove(&sFreeFiles, file);
    List_PushBack(&sFiles, file);
}

u32 Gsc_MakeFileHandle(u32 n)
{
    // The low half is left for the task's number: file 3 and task 5 make the id 0x00030005.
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
                     command ? "too many are running" : "it does not exist or is damaged");
        return kGscNone;
    }
    task->end = file->end;
    task->id = Gsc_MakeTaskId(handle, file->taskCount++);
    task->action = action;
    task->dataArea = file->dataArea;
    // Reads as having no operands until callHandler sets the cursor.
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
    // No frame passes in this loop, so it suits only actions whose commands can finish without
    // one.
    while (Gsc_IsTaskAlive(id))
        Gsc_StepTaskById(id);
    return 0;
}

u32 Gsc_CallAction(i32 action)
{
    // Works only while a task is being stepped or notified, since the file is taken from that
    // task's id.
    return startNow(Gsc_GetFileHandle(gGscCurTask->id), action);
}

void Gsc_KillTask(u32 id)
{
    if (GscTask *task = Gsc_FindTask(id))
        Gsc_FreeTask(task);
}

void Gsc_KillTasksOf(u32 handle)
{
    for (GscTask *task = firstTask(), *following; task; task = following) {
        // Read first, because Gsc_FreeTask moves the node to the free list.
        following = next(task);
        if (Gsc_GetFileHandle(task->id) == handle)
            Gsc_FreeTask(task);
    }
}

void Gsc_AbortTask(u32 id)
{
    // Only leaves a mark; the task acts on it at its next step and ends in the usual way.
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
    // Set after the kGscBegin call has returned, so a handler called with kGscAbort can tell
    // whether its command had begun.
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
    // Comes before the removal, while the node still leads to the task behind it.
    for (Walk *walk = sWalk; walk; walk = walk->outer) {
        if (walk->next == task)
            walk->next = next(task);
    }
    List_Remove(&gGscTaskList, task);
    List_PushBack(&sFreeTasks, task);
}

u32 Gsc_MakeTaskId(u32 handle, u32 n)
{
    return handle | (n & 0xFFFF);
}

const u32 *Gsc_FindAction(const void *actions, i32 action)
{
    const u8 *end = endOf(actions);
    const u8 *record = follow(const_cast<u8 *>(static_cast<const u8 *>(actions)), end, {4});
    while (record && end - record >= i64{sizeof(GscAction)}) {
        const auto header = Mem_Read<GscAction>(record);
        if (header.magic != GscAction::kMagic)
            return nullptr;
        const u8 *command = record + header.headerSize;
        // Even with both sizes 0 this moves on by a whole header, so the search doesn't stay on
        // one record.
        record += sizeof header + std::size_t{header.headerSize} + header.bodySize;
        // The last record's size may reach past the file, so the search for the end word stops at
        // whichever comes first.
        if (header.id == action)
            return hasEnd(command, std::min(record, end)) ? reinterpret_cast<const u32 *>(command) : nullptr;
    }
    return nullptr;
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
    // Asks by id and not by pointer, as the record may be back in the pool after a command has
    // ended the task.
    while (step == Step::kNext && Gsc_IsTaskAlive(id) && Gsc_GetKind(*task->command) != kGscEndOfAction)
        step = stepWord(task);
    if (step == Step::kBroken) {
        std::fprintf(stderr, "klw: script: action %d ends at a word that is no command: %08x\n", task->action,
                     *task->command);
    }
    // kNext is left over when the end word was reached or the task is already gone; in the second
    // case the call finds nothing to free.
    if (step != Step::kWait)
        Gsc_KillTask(id);
    // Steps nest when a command starts another action, and the outer command still has operands to
    // read.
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
    GscTask *const stepping = gGscCurTask;
    eachTask([](GscTask *task) {
        GscHandler *handler = Gsc_FindHandler(*task->command >> 16);
        // Tasks at a start word or at the end of their action have no handler to tell.
        if (Gsc_GetKind(*task->command) != kGscCommand || !handler)
            return;
        gGscCurTask = task;
        // The result is not looked at, so a notice by itself never moves the task on to its next
        // command.
        callHandler(task, handler, kGscNotify);
    });
    gGscCurTask = stepping;
}

GscHandler *Gsc_FindHandler(i32 id)
{
    // An entry with a null handler closes the table. Without a table no id is found, and a task
    // that reaches a command then ends.
    for (const GscCommand *command = gGscCommands; command && command->handler; command++) {
        if (command->id == id)
            return command->handler;
    }
    return nullptr;
}

const u32 *Gsc_NextCommand(const u32 *command)
{
    // Operand and option words carry the flag, so the first word without it is the next one to
    // carry out.
    do
        command++;
    while (*command & kGscBelongsToCommand);
    return command;
}
