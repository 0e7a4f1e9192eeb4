// Compiled scripts: story scenes and battle events as actions of command words.
//
// Each running action is a task that steps once a frame. The battle supplies a handler for each command; the handler
// says when its command is finished and reads its operands with sys/tasks/operands.h.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/containers/list.h"

enum GscMode : i32 {
    kGscBegin = 0, // a result other than 0 ends the command at once
    kGscEnd = 1,
    kGscUpdate = 2, // 0: not finished
    kGscNotify = 3,
    kGscAbort = 4, // begin, in a task that was asked to stop
};

using GscHandler = i32(i32 mode, void *work);

// A command table ends with an entry without a handler.
struct GscCommand {
    i32 id;
    Ref<GscHandler> handler;
};
static_assert(sizeof(GscCommand) == 8);

// Head of an action in a script file; its commands follow the header.
struct GscAction {
    static constexpr u32 kMagic = 0x43415347; // "GSAC"

    u32 magic;
    u32 headerSize;
    u32 bodySize;
    i32 id;
};
static_assert(sizeof(GscAction) == 16);

constexpr i32 kGscMainAction = -1;

// What a word of an action is. Operands and options belong to the command before them.
enum GscWord : u32 {
    kGscEndOfAction = 0,
    kGscCommand = 1,
    kGscStart = 2,
    kGscStartAndWait = 3,
    kGscOption = 8,
    kGscOperand = 10,
};
constexpr u32 kGscBelongsToCommand = 8; // set in the kinds that do

constexpr u32 Gsc_GetKind(u32 word)
{
    return word & 15;
}

struct GscFile : ListNode {
    Ref<const u8> end; // of what may be read
    u32 handle;
    u32 taskCount; // tasks started so far
    Ref<u8> data;
    Ref<u8> section;
    Ref<u8> actions;
    Ref<u8> dataArea;
};
static_assert(sizeof(GscFile) == 36);

struct GscTask : ListNode {
    Ref<const u8> end; // of its file
    u32 id;            // the file's handle and a running number
    i32 action;
    Ref<u8> dataArea;
    Ref<const u32> command;
    Ref<const u32> operand;
    u32 flags;
    i32 time; // 10 for each frame that the current command has waited
    u32 awaited;
    u32 abort;
    u8 work[32]; // for the command's handler
};
static_assert(sizeof(GscTask) == 80);

extern List gGscTaskList; // running tasks

void Gsc_Init(const GscCommand *commands, i32 fileCount, i32 taskCount);
void Gsc_InitDefault(const GscCommand *commands);
void Gsc_Exit();
void Gsc_SetCommands(const GscCommand *commands);
inline void Gsc_Nop() {}

// Handles and task ids start at 0, which is valid. This is what a file or task gets for which there is no room.
constexpr u32 kGscNone = 0xFFFFFFFF;

u32 Gsc_LoadFile(void *data); // also none for damaged data
void Gsc_UnloadFile(u32 handle);
void Gsc_FreeFile(GscFile *file);
GscFile *Gsc_FindFile(u32 handle);
i32 Gsc_IsFileLoaded(u32 handle);
i32 Gsc_GetFileCount();
GscFile *Gsc_GetFreeFile();
void Gsc_LinkFile(GscFile *file);
u32 Gsc_MakeFileHandle(u32 n);
u32 Gsc_GetFileHandle(u32 id);

u32 Gsc_StartAction(u32 handle, i32 action);
u32 Gsc_StartMain(u32 handle);
i32 Gsc_RunAction(u32 handle, i32 action); // runs it to its end
u32 Gsc_CallAction(i32 action);            // in the current task's file; its first step runs at once
void Gsc_KillTask(u32 id);
void Gsc_KillTasksOf(u32 handle); // all that run in a file
void Gsc_AbortTask(u32 id);
GscTask *Gsc_FindTask(u32 id);
i32 Gsc_IsTaskAlive(u32 id);
i32 Gsc_GetTaskTime(u32 id);
i32 Gsc_GetTaskCount();
GscTask *Gsc_GetCurrentTask();
i32 Gsc_GetCurrentTime();
i32 Gsc_IsCurrentBegun();
GscTask *Gsc_GetFreeTask();
void Gsc_LinkTask(GscTask *task);
void Gsc_FreeTask(GscTask *task);
u32 Gsc_MakeTaskId(u32 handle, u32 n);

// The first command of an action. Null when there is no such action, and for one that runs on past its end.
const u32 *Gsc_FindAction(const void *actions, i32 action);
i32 Gsc_HasAction(u32 handle, i32 action);

void Gsc_Update();
void Gsc_StepTask(GscTask *task);
void Gsc_StepTaskById(u32 id);
void Gsc_NotifyAll();
GscHandler *Gsc_FindHandler(i32 id);
const u32 *Gsc_NextCommand(const u32 *command);

// Where the console's development build listed a script.
inline void Gsc_DumpFile(u32) {}
inline void Gsc_DumpFileNode(const void *) {}
inline void Gsc_DumpCurrent() {}
inline void Gsc_DumpCommand(const u32 *) {}
inline void Gsc_DumpCommandsById(const void *, i32) {}
