/*
 * Checks the doubly and singly linked lists and the queue. The links live inside the elements, so
 * the lists allocate nothing and the nodes on the stack must outlive their use. The list tests
 * compare order and ends after each group of changes, while the queue test also counts heap
 * blocks, since a queue takes its nodes from the heap.
 */
#include "sys/containers/list.h"

#include "sys/containers/queue.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

#include <string>

namespace {

struct Letter : ListNode {
    char letter;
};

// Reads the list both ways, so that a wrong link shows.
std::string read(const List &list)
{
    std::string forwards, backwards;
    for (const ListNode *node = List_GetHead(&list); node; node = List_GetNext(node))
        forwards += static_cast<const Letter *>(node)->letter;
    for (const ListNode *node = List_GetTail(&list); node; node = List_GetPrev(node))
        backwards.insert(backwards.begin(), static_cast<const Letter *>(node)->letter);
    EXPECT_EQ(forwards, backwards);
    EXPECT_EQ(static_cast<i32>(forwards.size()), List_GetCount(&list));
    return forwards;
}

TEST(List, KeepsItsOrderThroughEveryChange)
{
    Letter a{{}, 'a'}, b{{}, 'b'}, c{{}, 'c'}, d{{}, 'd'}, e{{}, 'e'};
    List list;
    List_Init(&list);
    List_PushBack(&list, &c);
    List_PushFront(&list, &a);
    List_InsertBefore(&list, &c, &b);
    // First c is the tail and e has to become the new one; then d goes between two nodes.
    List_InsertAfter(&list, &c, &e);
    List_InsertAfter(&list, &c, &d);
    EXPECT_EQ(read(list), "abcde");

    // Removes from the middle, then from both ends, which leaves b and d.
    EXPECT_EQ(List_Remove(&list, &c), &c);
    EXPECT_EQ(List_Contains(&list, &c), 0);
    EXPECT_EQ(List_Contains(&list, &e), 1);
    EXPECT_EQ(List_PopFront(&list), &a);
    EXPECT_EQ(List_PopBack(&list), &e);
    EXPECT_EQ(read(list), "bd");
    List_PopFront(&list);
    List_PopFront(&list);
    EXPECT_EQ(read(list), "");
    EXPECT_EQ(List_PopFront(&list), nullptr);
}

TEST(List, JoinsAnother)
{
    Letter a{{}, 'a'}, b{{}, 'b'}, c{{}, 'c'};
    List list, other;
    List_Init(&list);
    List_Init(&other);
    List_PushBack(&other, &b);
    EXPECT_EQ(List_AppendList(&list, &other), 1);
    // A join empties the other list and leaves it ready for use without a new Init.
    List_PushBack(&other, &c);
    EXPECT_EQ(List_AppendList(&list, &other), 1);
    List_PushBack(&other, &a);
    // Here the result is the new length, 3, although one node moved. AppendList returns the number
    // of moved nodes.
    EXPECT_EQ(List_PrependList(&list, &other), 3);
    EXPECT_EQ(List_AppendList(&list, &other), 0);
    EXPECT_EQ(read(list), "abc");
    EXPECT_EQ(read(other), "");
}

TEST(SList, KeepsItsOrder)
{
    SListNode nodes[4];
    SList list, other;
    SList_Init(&list);
    SList_Init(&other);
    SList_PushBack(&list, &nodes[1]);
    SList_PushFront(&other, &nodes[0]);
    EXPECT_EQ(SList_PrependList(&list, &other), 1);
    SList_PushBack(&other, &nodes[2]);
    SList_PushBack(&other, &nodes[3]);
    EXPECT_EQ(SList_AppendList(&list, &other), 2);
    EXPECT_EQ(SList_GetTail(&list), &nodes[3]);
    EXPECT_EQ(SList_Contains(&list, &nodes[2]), 1);
    for (SListNode &node : nodes)
        EXPECT_EQ(SList_PopFront(&list), &node);
    // Taking the last node has to clear the tail, too, or a later PushBack would link to a node
    // that is gone.
    EXPECT_EQ(SList_GetTail(&list), nullptr);
    EXPECT_EQ(SList_PopFront(&list), nullptr);
}

TEST(Queue, TakesOneLessThanItsCapacityAndReusesNodes)
{
    Heap_Init();
    Queue queue;
    // A capacity of 4 holds three entries, so the fourth push fails until a pop makes room.
    Queue_Init(&queue, 4);
    i32 values[4];
    // The second round works only if Pop and Clear gave their nodes back. The values are used just
    // for their addresses and are never read.
    for (i32 round = 0; round < 2; round++) {
        for (i32 i = 0; i < 3; i++)
            EXPECT_EQ(Queue_Push(&queue, &values[i]), &values[i]);
        EXPECT_EQ(Queue_Push(&queue, &values[3]), nullptr);
        EXPECT_EQ(Queue_Pop(&queue), &values[0]);
        EXPECT_EQ(Queue_Push(&queue, &values[3]), &values[3]);
        EXPECT_EQ(Queue_Peek(&queue), &values[1]);
        EXPECT_EQ(Queue_Count(&queue), 3);
        Queue_Clear(&queue);
    }
    Queue_Destroy(&queue);
    // Destroy has to return whatever Init took from the heap.
    EXPECT_EQ(Heap_CountUsedBlocks(0), 0);
}

} // namespace
