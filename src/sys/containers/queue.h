// A queue of addresses with a fixed pool of nodes.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct QueueNode {
    Ref<QueueNode> next;
    Ref<void> data;
};
static_assert(sizeof(QueueNode) == 8);

struct Queue {
    i32 capacity;
    Ref<QueueNode> pool;
    Ref<QueueNode> free;
    Ref<QueueNode> head;
    i32 used; // nodes of the pool handed out so far
};
static_assert(sizeof(Queue) == 20);

// The queue takes one entry less than its capacity.
void Queue_Init(Queue *queue, i32 capacity);
void Queue_Destroy(Queue *queue);
void Queue_Clear(Queue *queue);
QueueNode *Queue_AllocNode(Queue *queue);

// Returns the data, or null when the queue is full.
void *Queue_Push(Queue *queue, void *data);
void *Queue_Peek(Queue *queue);
void *Queue_Pop(Queue *queue);
i32 Queue_Count(Queue *queue);
QueueNode *Queue_GetTail(Queue *queue);
