/*
 * Runs small scripts built with ScriptFile and compares what their commands log with the expected
 * order of calls. The fixture registers a table of test commands, load turns a ScriptFile into a
 * file handle, and frame advances the started tasks once and takes the log. Tasks that were
 * started later are walked first, which several expectations rest on.
 */
#include "sys/tasks/script.h"

#include "sys/heap.h"
#include "sys/memory.h"
#include "sys/tasks/operands.h"
#include "tests/disc/script.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <utility>

namespace {

std::string sLog;

// The command logs its name and how it was called: b begin, u update, e end, n notify, a begin while aborting.
void log(char name, i32 mode)
{
    sLog += name;
    // The mode is the index into the letters: 0 is begin, 1 end, 2 update, 3 notify and 4 a begin
    // while aborting.
    sLog += "beuna"[mode];
    sLog += ' ';
}

// Finished after as many updates as its operand says.
i32 waitFrames(i32 mode, void *work)
{
    log('w', mode);
    i32 &left = *static_cast<i32 *>(work);
    if (mode == kGscBegin)
        left = Gsc_GetIntOr(0);
    // With operand 2 the updates leave 1, 0 and -1, so the third one finishes. Modes other than
    // begin and update leave the count alone, so an abort does not restart it.
    return mode == kGscUpdate && --left < 0;
}

i32 instant(i32 mode, void *)
{
    log('i', mode);
    return 1;
}

i32 readOperands(i32 mode, void *)
{
    if (mode != kGscBegin)
        return 1;
    // The log tells whether the operand was there: 12 from the main action, the fallback 7 from
    // action 1. The next four reads find no operand left and yield their fallback, 0 or null.
    sLog += std::to_string(Gsc_GetIntOr(7)) + ' ';
    EXPECT_EQ(Gsc_GetFloatOr(2.5_r), 2.5_r);
    EXPECT_EQ(Gsc_GetInt(), 0);
    EXPECT_EQ(Gsc_GetFloat(), 0.0_r);
    EXPECT_EQ(Gsc_GetString(), nullptr);
    EXPECT_EQ(Gsc_CountOptions(), 3);
    EXPECT_EQ(Gsc_CountOption(3), 2);
    // Options are counted from 0 in file order, and seeking returns the option's own number: place
    // 1 holds option 5.
    EXPECT_EQ(Gsc_SeekOption(1), 5);
    EXPECT_EQ(Gsc_GetInt(), 51);
    EXPECT_EQ(Gsc_FindOption('x'), 0);
    EXPECT_EQ(Gsc_FindOptionN(3, 1), 1);
    EXPECT_EQ(Gsc_SkipOperand(), 1);
    EXPECT_EQ(Gsc_HasOperand(), 1);
    EXPECT_EQ(Gsc_GetInt(), 33);
    EXPECT_EQ(Gsc_HasOperand(), 0);
    return 1;
}

i32 readAll(i32, void *)
{
    for (i32 i = 0; i < Gsc_CountOptions(); i++) {
        Gsc_SeekOption(i);
        // Ends only because each Gsc_GetInt moves on by an operand.
        while (Gsc_HasOperand())
            Gsc_GetInt();
    }
    return 1;
}

// The task that its operand names, or its own.
i32 endTask(i32, void *)
{
    Gsc_KillTask(static_cast<u32>(Gsc_GetIntOr(static_cast<i32>(Gsc_GetCurrentTask()->id))));
    return 1;
}

// Runs action 1 of its file to the end before it reads its operand.
i32 runAnother(i32 mode, void *)
{
    if (mode == kGscBegin) {
        Gsc_RunAction(Gsc_GetFileHandle(Gsc_GetCurrentTask()->id), 1);
        sLog += std::to_string(Gsc_GetInt()) + ' ';
    }
    return 1;
}

enum Command : u32 {
    kWait = 1,
    kInstant = 2,
    kRead = 3,
    kEndTask = 4,
    kRunAnother = 5,
    kUnknown = 99,
};

class Scripts : public testing::Test {
protected:
    Scripts()
    {
        Heap_Init();
        sLog.clear();
        const GscCommand table[] = {{kWait, waitFrames}, {kInstant, instant},       {kRead, readOperands},
                                    {kEndTask, endTask}, {kRunAnother, runAnother}, {0, nullptr}};
        std::memcpy(static_cast<void *>(commands), table, sizeof table);
        Gsc_InitDefault(commands);
    }

    static u32 load(const ScriptFile &file) { return Gsc_LoadFile(loadSample(file.write())); }

    std::string frame()
    {
        Gsc_Update();
        return std::exchange(sLog, "");
    }

    // Gsc_InitDefault gets this array and two tests swap a handler in it afterwards, so it has to
    // live as long as the fixture. Its places are one below the command numbers: commands[2] is
    // kRead.
    GscCommand commands[6];
};

TEST_F(Scripts, RunACommandAfterTheOther)
{
    const u32 file = load(ScriptFile().action(-1).command(kInstant).command(kWait, {2}).command(kInstant));
    const u32 task = Gsc_StartMain(file);
    EXPECT_EQ(task, 0u);
    EXPECT_EQ(frame(), "ib ie wb wu ");
    EXPECT_EQ(Gsc_GetTaskTime(task), 10);
    EXPECT_EQ(frame(), "wu ");
    EXPECT_EQ(Gsc_GetTaskTime(task), 20);
    Gsc_NotifyAll();
    EXPECT_EQ(frame(), "wn wu we ib ie ");
    EXPECT_EQ(Gsc_IsTaskAlive(task), 0);
    EXPECT_EQ(Gsc_GetCurrentTask(), nullptr);
}

TEST_F(Scripts, StartActionsAndWaitForThem)
{
    ScriptFile source;
    source.action(-1).start(5).startAndWait(6).command(kInstant);
    source.action(5).command(kWait, {1});
    source.action(6).command(kWait, {9});
    const u32 task = Gsc_StartMain(load(source));
    EXPECT_EQ(frame(), "wb wu wb wu ");
    EXPECT_EQ(Gsc_GetTaskCount(), 3);
    EXPECT_EQ(Gsc_GetTaskTime(task), 0);

    // The request reaches the action that is waited for.
    Gsc_AbortTask(task);
    // Action 6 was started last and goes first; action 5 then finishes its wait of 1. The abort
    // shows a frame later, as a second begin of action 6's wait.
    EXPECT_EQ(frame(), "wu wu we ");
    EXPECT_EQ(frame(), "wa wu ");
}

TEST_F(Scripts, ReadOperandsAndOptions)
{
    ScriptFile source;
    source.action(-1).command(kRead, {12}).option(3, {31}).option(5, {51}).option(3, {32, 33});
    source.action(1).command(kRead).option(3).option(5, {51}).option(3, {32, 33});
    const u32 file = load(source);
    Gsc_StartMain(file);
    EXPECT_EQ(frame(), "12 ");
    EXPECT_EQ(Gsc_RunAction(file, 1), 0);
    EXPECT_EQ(sLog, "7 ");
    EXPECT_EQ(Gsc_HasAction(file, 1), 1);
    EXPECT_EQ(Gsc_HasAction(file, 2), 0);
}

TEST_F(Scripts, GoOnWhenACommandEndsTheNextOne)
{
    ScriptFile source;
    source.action(0).command(kWait, {9});
    source.action(1).command(kEndTask, {1});
    const u32 file = load(source);
    const u32 last = Gsc_StartAction(file, 0), next = Gsc_StartAction(file, 0);
    // The script of action 1 names its target by the number 1, so the second task must get that
    // id.
    EXPECT_EQ(next, 1u);
    Gsc_StartAction(file, 1);
    // The ending task is walked first and ends next before its turn, so just last begins and
    // updates.
    EXPECT_EQ(frame(), "wb wu ");
    EXPECT_EQ(Gsc_IsTaskAlive(next), 0);
    EXPECT_EQ(Gsc_IsTaskAlive(last), 1);
}

TEST_F(Scripts, ACommandCanRunAWholeAction)
{
    ScriptFile source;
    source.action(0).command(kRunAnother, {12});
    source.action(1).command(kInstant);
    Gsc_StartAction(load(source), 0);
    EXPECT_EQ(frame(), "ib ie 12 ");
}

TEST_F(Scripts, GoWithTheirFile)
{
    const ScriptFile source = ScriptFile().action(-1).command(kWait, {9});
    const u32 first = load(source);
    const u32 second = load(source);
    Gsc_StartMain(first);
    const u32 kept = Gsc_StartMain(second);
    Gsc_StartMain(first);
    Gsc_UnloadFile(first);
    EXPECT_EQ(Gsc_GetTaskCount(), 1);
    EXPECT_EQ(Gsc_IsTaskAlive(kept), 1);
    EXPECT_EQ(Gsc_IsFileLoaded(first), 0);
    EXPECT_EQ(sLog, "");
    Gsc_Exit();
    Gsc_Update();
    EXPECT_EQ(sLog, "");
}

// Replaced story files are not always sound. Only the action at fault may end, and none may hang the battle.
TEST_F(Scripts, EndAtWhatTheyCannotDo)
{
    ScriptFile source;
    source.action(0).command(kUnknown).command(kInstant);
    source.action(1).word(4).command(kInstant);
    source.action(2).word(15).command(kInstant);
    // A missing action is reported but not waited for, so the next command still runs.
    source.action(3).startAndWait(77).command(kInstant);
    // Starts itself over and over; the frame still has to return with no task left.
    source.action(4).start(4);
    // The one case without a message: a task that ends itself is no error, and its next command is
    // not reached.
    source.action(5).command(kEndTask).command(kInstant);
    const u32 file = load(source);
    const char *logs[] = {"", "", "", "ib ie ", "", ""};
    for (i32 action = 0; action < 6; action++) {
        testing::internal::CaptureStderr();
        Gsc_StartAction(file, action);
        EXPECT_EQ(frame(), logs[action]) << action;
        EXPECT_EQ(testing::internal::GetCapturedStderr().empty(), action == 5) << action;
        EXPECT_EQ(Gsc_GetTaskCount(), 0) << action;
    }
    EXPECT_EQ(Gsc_StartAction(file, 78), kGscNone);
    EXPECT_EQ(Gsc_StartMain(12345), kGscNone);
}

// Each word is changed in turn, to what leads far away and to what leads a little further.
TEST_F(Scripts, NoFileLeadsOutOfItself)
{
    ScriptFile source;
    source.action(-1).command(kRead, {12}).option(3, {31}).option(5, {51}).option(3, {32, 33}).startAndWait(1);
    source.action(1).command(kWait, {2}).command(kInstant);
    const Bytes good = source.write();
    // The expectations in readOperands hold only for the good file, so a handler without any takes
    // its place.
    commands[2].handler = readAll;
    testing::internal::CaptureStderr();
    for (u32 at = 0; at + 4 <= good.size(); at += 4) {
        for (const u32 bits : {0xFFFFFF00u, 0x7FFFFF00u, 0x00010000u, 0x0000FF00u}) {
            void *data = loadSample(Bytes(good).set(at, Mem_ReadU32(good.data() + at) ^ bits));
            // What Gsc_LoadFile returns is not looked at, so the calls below have to cope with a
            // refused file as well.
            const u32 file = Gsc_LoadFile(data);
            Gsc_StartMain(file);
            for (i32 i = 0; i < 5; i++)
                Gsc_Update();
            Gsc_UnloadFile(file);
            Heap_Free(data);
        }
    }
    testing::internal::GetCapturedStderr();
    EXPECT_EQ(Gsc_GetTaskCount(), 0);
}

TEST_F(Scripts, WalksWithinAWalk)
{
    ScriptFile source;
    source.action(0).command(kWait, {9});
    source.action(1).command(kInstant);
    const u32 file = load(source);
    const u32 last = Gsc_StartAction(file, 0);
    Gsc_StartAction(file, 1);
    // Static because a lambda that serves as a plain function pointer cannot capture.
    static u32 sVictim;
    sVictim = Gsc_StartAction(file, 0);
    Gsc_StartAction(file, 1);
    // The walk goes from the task started last to the first. The first kInstant kills the victim,
    // the very next in line, while Gsc_Update is under way; the second names a task that is
    // already gone. Just last is left, and it still gets its update.
    commands[1].handler = +[](i32 mode, void *) {
        if (mode != kGscBegin)
            return 1;
        Gsc_NotifyAll();
        Gsc_KillTask(sVictim);
        EXPECT_NE(Gsc_GetCurrentTask(), nullptr);
        return 1;
    };
    Gsc_Update();
    EXPECT_EQ(Gsc_GetTaskCount(), 1);
    EXPECT_EQ(Gsc_GetTaskTime(last), 10);
}

} // namespace
