/*
 * Keeps doubly and singly linked lists whose links lie inside the records themselves, so nothing
 * is allocated or freed here. The doubly linked insertions all go through link(), and both pops go
 * through List_Remove. An empty list has a null head, a null tail and a count of 0, and each
 * change keeps the three in step. The getters accept null, but the functions that change a list
 * need a real one.
 */
#include "sys/containers/list.h"

void List_Init(List *list)
{
    *list = {nullptr, nullptr, 0};
}

// Copies the ends and the count, not the nodes. Both lists then share the same chain, and a change
// through one leaves the other's ends and count out of date.
i32 List_Copy(List *dst, const List *src)
{
    *dst = *src;
    return dst->count;
}

ListNode *List_GetHead(const List *list)
{
    return list ? list->head.get() : nullptr;
}

ListNode *List_GetTail(const List *list)
{
    return list ? list->tail.get() : nullptr;
}

i32 List_GetCount(const List *list)
{
    return list ? list->count : 0;
}

ListNode *List_GetPrev(const ListNode *node)
{
    return node ? node->prev.get() : nullptr;
}

ListNode *List_GetNext(const ListNode *node)
{
    return node ? node->next.get() : nullptr;
}

namespace {

// Between two neighbours; null stands for an end of the list.
void link(List *list, ListNode *prev, ListNode *node, ListNode *next)
{
    node->prev = prev;
    node->next = next;
    (prev ? prev->next : list->head) = node;
    (next ? next->prev : list->tail) = node;
    list->count++;
}

} // namespace

ListNode *List_PushFront(List *list, ListNode *node)
{
    ListNode *oldHead = list->head;
    link(list, nullptr, node, oldHead);
    return oldHead;
}

void List_PushBack(List *list, ListNode *node)
{
    link(list, list->tail, node, nullptr);
}

void List_InsertBefore(List *list, ListNode *node, ListNode *added)
{
    // Without a node to stand next to, nothing is inserted, and the caller isn't told.
    if (node)
        link(list, node->prev, added, node);
}

void List_InsertAfter(List *list, ListNode *node, ListNode *added)
{
    if (node)
        link(list, node, added, node->next);
}

// The node has to belong to this very list: nothing checks it, and a node at an end of another
// list would overwrite this one's head or tail.
ListNode *List_Remove(List *list, ListNode *node)
{
    if (!node)
        return nullptr;
    (node->prev ? node->prev->next : list->head) = node->next;
    (node->next ? node->next->prev : list->tail) = node->prev;
    // Cleared only now, since the neighbours were joined through these links.
    node->prev = nullptr;
    node->next = nullptr;
    list->count--;
    return node;
}

ListNode *List_PopFront(List *list)
{
    // An empty list hands over null, which List_Remove gives back untouched.
    return List_Remove(list, list->head);
}

ListNode *List_PopBack(List *list)
{
    return List_Remove(list, list->tail);
}

// The two lists have to be different, because src is emptied at the end. With A, B in src and C in
// dst, dst becomes A, B, C and the result is 3; List_AppendList would return 2.
i32 List_PrependList(List *dst, List *src)
{
    if (!src->head)
        return 0;
    src->tail->next = dst->head;
    (dst->head ? dst->head->prev : dst->tail) = src->tail;
    dst->head = src->head;
    dst->count += src->count;
    // The nodes belong to dst now. Left as it was, src would still lead into them with its own
    // count.
    List_Init(src);
    return dst->count;
}

i32 List_AppendList(List *dst, List *src)
{
    if (!src->head)
        return 0;
    const i32 moved = src->count;
    src->head->prev = dst->tail;
    (dst->tail ? dst->tail->next : dst->head) = src->head;
    dst->tail = src->tail;
    dst->count += moved;
    List_Init(src);
    return moved;
}

i32 List_Contains(const List *list, const ListNode *node)
{
    // Walks the whole list in the worst case and compares addresses, not contents. A null list
    // contains nothing.
    for (const ListNode *n = List_GetHead(list); n; n = n->next) {
        if (n == node)
            return 1;
    }
    return 0;
}

void SList_Init(SList *list)
{
    *list = {nullptr, nullptr, 0};
}

i32 SList_Copy(SList *dst, const SList *src)
{
    *dst = *src;
    return dst->count;
}

SListNode *SList_GetHead(const SList *list)
{
    return list ? list->head.get() : nullptr;
}

SListNode *SList_GetTail(const SList *list)
{
    return list ? list->tail.get() : nullptr;
}

i32 SList_GetCount(const SList *list)
{
    return list ? list->count : 0;
}

SListNode *SList_GetNext(const SListNode *node)
{
    return node ? node->next.get() : nullptr;
}

SListNode *SList_PushFront(SList *list, SListNode *node)
{
    SListNode *oldHead = list->head;
    node->next = oldHead;
    list->head = node;
    // The first node is also the last. SList_PushBack relies on tail, so it has to be set here
    // too.
    if (!oldHead)
        list->tail = node;
    list->count++;
    return oldHead;
}

SListNode *SList_PushBack(SList *list, SListNode *node)
{
    SListNode *oldTail = list->tail;
    // Whatever link the node carried before would otherwise continue the list past its tail.
    node->next = nullptr;
    (oldTail ? oldTail->next : list->head) = node;
    list->tail = node;
    list->count++;
    return oldTail;
}

// Only the front can be popped: a node doesn't know the one before it, so taking the tail would
// need a walk.
SListNode *SList_PopFront(SList *list)
{
    SListNode *node = list->head;
    if (!node)
        return nullptr;
    list->head = node->next;
    // Without this, the next SList_PushBack would hang its node on the one just removed and leave
    // head null.
    if (!list->head)
        list->tail = nullptr;
    node->next = nullptr;
    list->count--;
    return node;
}

i32 SList_PrependList(SList *dst, SList *src)
{
    if (!src->head)
        return 0;
    const i32 moved = src->count;
    src->tail->next = dst->head;
    // Has to be checked before head is replaced: an empty dst has no tail of its own and takes the
    // one from src.
    if (!dst->head)
        dst->tail = src->tail;
    dst->head = src->head;
    dst->count += moved;
    SList_Init(src);
    return moved;
}

i32 SList_AppendList(SList *dst, SList *src)
{
    if (!src->head)
        return 0;
    const i32 moved = src->count;
    (dst->tail ? dst->tail->next : dst->head) = src->head;
    // The last node's next is null already, so the joined chain ends properly.
    dst->tail = src->tail;
    dst->count += moved;
    SList_Init(src);
    return moved;
}

i32 SList_Contains(const SList *list, const SListNode *node)
{
    for (const SListNode *n = SList_GetHead(list); n; n = n->next) {
        if (n == node)
            return 1;
    }
    return 0;
}
