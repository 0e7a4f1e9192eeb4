/*
 * Runs a first-in, first-out queue of pointers on a pool of nodes allocated once. Nodes come from
 * the free list first and then from the unused part of the pool, and Queue_Pop puts them back on
 * the free list.
 */
#include "sys/containers/queue.h"

#include "sys/heap.h"

void Queue_Init(Queue *queue, i32 capacity)
{
    *queue = {capacity, Heap_New<QueueNode>(static_cast<u32>(capacity)), nullptr, nullptr, 0};
}

void Queue_Destroy(Queue *queue)
{
    if (queue->pool)
        Heap_Free(queue->pool);
    // A second call then does nothing.
    queue->pool = nullptr;
}

void Queue_Clear(Queue *queue)
{
    // Has to go together with used, or a node could be handed out twice.
    queue->free = nullptr;
    queue->head = nullptr;
    queue->used = 0;
}

QueueNode *Queue_AllocNode(Queue *queue)
{
    if (QueueNode *node = queue->free) {
        queue->free = node->next;
        return node;
    }
    // One node stays unused: a capacity of 4 gives 3.
    return queue->used < queue->capacity - 1 ? queue->pool + queue->used++ : nullptr;
}

void *Queue_Push(Queue *queue, void *data)
{
    QueueNode *node = Queue_AllocNode(queue);
    if (!node)
        return nullptr;
    // With null data, the node keeps and returns the pointer it already held.
    if (data)
        node->data = data;
    node->next = nullptr;
    QueueNode *tail = Queue_GetTail(queue);
    (tail ? tail->next : queue->head) = node;
    return node->data;
}

void *Queue_Peek(Queue *queue)
{
    return queue->head ? queue->head->data.get() : nullptr;
}

void *Queue_Pop(Queue *queue)
{
    QueueNode *node = queue->head;
    if (!node)
        return nullptr;
    queue->head = node->next;
    node->next = queue->free;
    queue->free = node;
    return node->data;
}

i32 Queue_Count(Queue *queue)
{
    i32 count = 0;
    for (QueueNode *node = queue->head; node; node = node->next)
        count++;
    return count;
}

QueueNode *Queue_GetTail(Queue *queue)
{
    QueueNode *node = queue->head;
    while (node && node->next)
        node = node->next;
    return node;
}
