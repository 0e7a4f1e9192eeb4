// Intrusive lists. A record that goes into a list begins with its links: `struct Shot : ListNode { ... };`
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct ListNode {
    Ref<ListNode> prev;
    Ref<ListNode> next;
};
static_assert(sizeof(ListNode) == 8);

struct List {
    Ref<ListNode> head;
    Ref<ListNode> tail;
    i32 count;
};
static_assert(sizeof(List) == 12);

void List_Init(List *list);
i32 List_Copy(List *dst, const List *src);
ListNode *List_GetHead(const List *list);
ListNode *List_GetTail(const List *list);
i32 List_GetCount(const List *list);
ListNode *List_GetPrev(const ListNode *node);
ListNode *List_GetNext(const ListNode *node);

// Returns the old head.
ListNode *List_PushFront(List *list, ListNode *node);
void List_PushBack(List *list, ListNode *node);
void List_InsertBefore(List *list, ListNode *node, ListNode *added);
void List_InsertAfter(List *list, ListNode *node, ListNode *added);
ListNode *List_Remove(List *list, ListNode *node);
ListNode *List_PopFront(List *list);
ListNode *List_PopBack(List *list);

// Both empty `src`. The first returns the new length of `dst`, the second the number of nodes moved; both 0 when there
// was nothing to move.
i32 List_PrependList(List *dst, List *src);
i32 List_AppendList(List *dst, List *src);
i32 List_Contains(const List *list, const ListNode *node);

struct SListNode {
    Ref<SListNode> next;
};
static_assert(sizeof(SListNode) == 4);

struct SList {
    Ref<SListNode> head;
    Ref<SListNode> tail;
    i32 count;
};
static_assert(sizeof(SList) == 12);

void SList_Init(SList *list);
i32 SList_Copy(SList *dst, const SList *src);
SListNode *SList_GetHead(const SList *list);
SListNode *SList_GetTail(const SList *list);
i32 SList_GetCount(const SList *list);
SListNode *SList_GetNext(const SListNode *node);

// Return the old head and the old tail.
SListNode *SList_PushFront(SList *list, SListNode *node);
SListNode *SList_PushBack(SList *list, SListNode *node);
SListNode *SList_PopFront(SList *list);

// Both empty `src` and return the number of nodes moved.
i32 SList_PrependList(SList *dst, SList *src);
i32 SList_AppendList(SList *dst, SList *src);
i32 SList_Contains(const SList *list, const SListNode *node);
