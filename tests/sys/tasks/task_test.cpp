/*
 * Drives task lists through their update, post-update, reset and draw walks and reads the order of
 * the callbacks from a log. The fixture makes one class with a logging callback for each of these
 * and for the end of a task, and a list with room for four tasks. A task's letter travels as its
 * creation argument, and take returns the log and empties it.
 */
#include "sys/tasks/task.h"

#include "objects/pool.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

namespace {

std::string sLog;

// Each task logs its letter, which is its creation argument, kept in the tag's upper half.
char letter(const BtlTask *task)
{
    return static_cast<char>(task->tag >> 16);
}

void log(char event, const BtlTask *task)
{
    sLog += event;
    sLog += letter(task);
    sLog += ' ';
}

void init(BtlTask *task, void *arg)
{
    // 'a' is 0x61 and gives the tag 0x610000; the lower half stays free for BtlTask_SetTagBits.
    task->tag = Ref<void>(arg).address() << 16;
}
void update(BtlTask *task)
{
    log('u', task);
}
void term(BtlTask *task)
{
    log('t', task);
}
void postUpdate(BtlTask *task)
{
    log('p', task);
}
void reset(BtlTask *task)
{
    log('r', task);
}
void draw(BtlTask *task, i32)
{
    log('d', task);
}

class Tasks : public testing::Test {
protected:
    Tasks()
    {
        Heap_Init();
        BtlPool_Init(0);
        sLog.clear();
        all = {update, init, term, postUpdate, reset, draw};
        list = BtlTaskList_Create(nullptr, 4, 6);
    }

    static void *arg(char letter) { return reinterpret_cast<void *>(static_cast<std::uintptr_t>(letter)); }

    BtlTask *addTail(char letter) { return BtlTaskList_AddTail(list, &all, arg(letter)); }

    std::string take() { return std::exchange(sLog, ""); }

    BtlTaskClass all;
    BtlTaskList *list;
};

TEST_F(Tasks, AreWalkedInOrderUntilThePoolIsEmpty)
{
    BtlTask *b = addTail('b');
    BtlTaskList_AddHead(list, &all, arg('a'));
    BtlTask_AddAfter(b, &all, arg('d'));
    BtlTask_AddAfter(b, &all, arg('c'));
    EXPECT_EQ(addTail('e'), nullptr);
    EXPECT_EQ(BtlTaskList_AddTail(nullptr, &all, nullptr), nullptr);

    // Nothing is drawn until the tasks have been through their first walks.
    BtlTaskList_Draw(list);
    EXPECT_EQ(take(), "");
    BtlTaskList_Update(list);
    BtlTaskList_PostUpdate(list);
    BtlTaskList_Draw(list);
    EXPECT_EQ(take(), "ua ub uc ud pa pb pc pd da db dc dd ");

    BtlTask_Kill(b);
    // Killing it again does nothing. Its slot then goes to the next new task, so a kept pointer
    // can come to mean another one.
    BtlTask_Kill(b);
    EXPECT_EQ(take(), "tb ");
    EXPECT_EQ(addTail('e'), b);
    BtlTaskList_Destroy(list);
    EXPECT_EQ(take(), "ta tc td te ");
}

TEST_F(Tasks, MayEndAndStartOthersDuringTheirUpdate)
{
    static BtlTaskClass sPlain;
    // The captureless lambda cannot reach the member all, so the class of the new task lies in a
    // static.
    sPlain = all;
    BtlTaskClass starter = all;
    starter.update = +[](BtlTask *task) {
        update(task);
        BtlTask_AddAfterCur(&sPlain, arg('n'));
        BtlTask_KillCur();
    };
    BtlTaskClass dying = all;
    dying.update = +[](BtlTask *task) {
        update(task);
        BtlTask_SetDeadCur();
    };
    BtlTaskList_AddTail(list, &starter, arg('s'));
    BtlTaskList_AddTail(list, &dying, arg('x'));
    addTail('z');
    BtlTaskList_Update(list);
    // n is put behind the running task and so is updated in the same walk. Killed or marked dead,
    // s and x are terminated before the next task's update.
    EXPECT_EQ(take(), "us ts un ux tx uz ");
    BtlTaskList_Update(list);
    EXPECT_EQ(take(), "un uz ");
}

TEST_F(Tasks, KeepChildrenThatGoWithThem)
{
    BtlTask *parent = addTail('p');
    BtlTaskList *children = BtlTask_CreateChildList(parent, 2, 0);
    EXPECT_EQ(BtlTask_CreateChildList(parent, 2, 0), nullptr);
    EXPECT_EQ(parent->children, children);
    BtlTask *child = BtlTaskList_AddTail(children, &all, arg('c'));
    EXPECT_EQ(BtlTask_GetParent(child), parent);
    addTail('q');

    BtlTaskList_Update(list);
    EXPECT_EQ(take(), "up uc uq ");
    // The mark takes effect at the next update: the parent is updated once more, then terminated,
    // then its child, which gets no update.
    BtlTask_SetDead(parent);
    BtlTaskList_PostUpdate(list);
    EXPECT_EQ(take(), "pp pq ");
    BtlTaskList_Update(list);
    EXPECT_EQ(take(), "up tp tc uq ");
}

TEST_F(Tasks, ResetOnlyThoseThatTheModeSelects)
{
    BtlTask *a = addTail('a');
    BtlTask *b = addTail('b');
    BtlTask_SetTagBits(b, 0x1000);
    BtlTask *c = BtlTaskList_AddTail(BtlTask_CreateChildList(a, 1, 0), &all, arg('c'));
    BtlTask_SetTagBits(c, 0x1000);
    struct Case {
        u32 mode;
        const char *log;
    };
    // b and c carry 0x1000, and c is found although its parent a does not match. Mode 0x1800
    // selects neither, so one shared bit is not enough.
    for (const Case &reset : {Case{0, "ra rc rb "}, {0x1000, "rc rb "}, {0x800, ""}, {0x1800, ""}}) {
        BtlTaskList_Reset(list, reset.mode);
        EXPECT_EQ(take(), reset.log) << reset.mode;
    }
    BtlTask_SetDead(a);
    BtlTaskList_Reset(list, 0);
    EXPECT_EQ(take(), "ra ta tc rb ");
}

TEST_F(Tasks, HaveAlignedWorkAreas)
{
    BtlTask *first = addTail('a');
    BtlTask *second = addTail('b');
    // The list was created with work areas of 6 bytes, which are rounded up to 8.
    EXPECT_EQ(static_cast<u8 *>(second->work.get()) - static_cast<u8 *>(first->work.get()), 8);
    EXPECT_EQ(second->index, 1);
}

} // namespace
