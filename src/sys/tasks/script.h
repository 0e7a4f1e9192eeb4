// Compiled scripts: story scenes and battle events as actions of command words.
//
// Each running action is a task that steps once a frame. The battle supplies a handler for each command; the handler
// says when its command is finished and reads its operands with the readers below.
#pragma once

#include "core/real.h"
#include "sys/containers/list.h"
#include "sys/ref.h"
#include "sys/types.h"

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

struct GscFile : ListNode {
    u32 unused;
    u32 handle;
    u32 taskCount; // tasks started so far
    Ref<u8> data;
    Ref<u8> section;
    Ref<u8> actions;
    Ref<u8> dataArea;
};
static_assert(sizeof(GscFile) == 36);

struct GscTask : ListNode {
    u32 unused;
    u32 id; // the file's handle and a running number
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

u32 Gsc_LoadFile(void *data);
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

// The first command of an action, or null.
const u32 *Gsc_FindAction(const void *actions, i32 action);
i32 Gsc_HasAction(u32 handle, i32 action);

void Gsc_Update();
void Gsc_StepTask(GscTask *task);
void Gsc_StepTaskById(u32 id);
void Gsc_NotifyAll();
GscHandler *Gsc_FindHandler(i32 id);
const u32 *Gsc_NextCommand(const u32 *command);

// Operands of the current command, in order. The `Or` readers take a default for operands that are left out.
void Gsc_ResetOperands();
i32 Gsc_HasOperand();
i32 Gsc_SkipOperand();
i32 Gsc_GetInt();
Real Gsc_GetFloat();
const char *Gsc_GetString();
i32 Gsc_GetIntOr(i32 value);
Real Gsc_GetFloatOr(Real value);
const char *Gsc_GetStringOr(const char *value);
const void *GscTask_NextOperand(GscTask *task);
const void *GscTask_PeekOperand(const GscTask *task);

// Option blocks: operands behind a letter. The first three move the cursor to the block's first operand.
i32 Gsc_FindOption(i32 id);
i32 Gsc_FindOptionN(i32 id, i32 n);
i32 Gsc_SeekOption(i32 n); // returns the id of the n-th block, 0 when there is none
i32 Gsc_CountOptions();
i32 Gsc_CountOption(i32 id);

// Where the console's development build listed a script.
inline void Gsc_DumpFile(u32) {}
inline void Gsc_DumpFileNode(const void *) {}
inline void Gsc_DumpCurrent() {}
inline void Gsc_DumpCommand(const u32 *) {}
inline void Gsc_DumpCommandsById(const void *, i32) {}
