// Pieces that all emitters of a kind share: they wait in one list, and each emitter keeps its own in another.
//
//     struct Spark : ListNode { ... };
//     manager = EftPieceMgr_New<SparkEmitter, Spark>(task, 60, 500);       // in the manager's Init
//     if (Spark *spark = EftPieces_Take<Spark>(&manager->free, &work->sparks)) ...
//     EftPieces_ForEach<Spark>(work->sparks, [&](Spark *spark) { ... });   // which may give it back
//     EftPieces_Give(&manager->free, &work->sparks, spark);
//     EftPieces_GiveAll(&manager->free, &work->sparks);                    // in the emitter's Term
#pragma once

#include "effects/kind.h"
#include "sys/containers/list.h"

// Of pieces, in a frame of an emitter. Files may leave no time between them.
constexpr i32 kEftMostBursts = 1000;

// Their memory comes from the current arena.
template <class Piece>
void EftPieces_Init(List *free, u32 count)
{
    Piece *pieces = EftKind_New<Piece>(count);
    List_Init(free);
    for (u32 i = 0; i < count; i++)
        List_PushBack(free, &pieces[i]);
}

// What most kinds need no more than.
struct EftPieceMgr {
    List free;
    Ref<BtlTaskList> emitters;
};

template <class Emitter, class Piece>
EftPieceMgr *EftPieceMgr_New(BtlTask *task, u32 emitters, u32 pieces)
{
    EftPieceMgr *manager = EftKind_New<EftPieceMgr>();
    EftPieces_Init<Piece>(&manager->free, pieces);
    manager->emitters = BtlTask_CreateChildList(task, emitters, sizeof(Emitter));
    return manager;
}

// Cleared, at the end of the emitter's list. Null when all are in use.
template <class Piece>
Piece *EftPieces_Take(List *free, List *own)
{
    auto *piece = static_cast<Piece *>(List_PopFront(free));
    if (!piece)
        return nullptr;
    std::memset(static_cast<void *>(piece), 0, sizeof(Piece));
    List_PushBack(own, piece);
    return piece;
}

inline void EftPieces_Give(List *free, List *own, ListNode *piece)
{
    List_Remove(own, piece);
    List_PushBack(free, piece);
}

inline void EftPieces_GiveAll(List *free, List *own)
{
    List_AppendList(free, own);
}

template <class Piece, class Visit>
void EftPieces_ForEach(const List &own, Visit visit)
{
    for (ListNode *node = own.head; node;) {
        ListNode *next = node->next;
        visit(static_cast<Piece *>(node));
        node = next;
    }
}

// The same from the newest piece to the oldest; what is taken meanwhile isn't visited.
template <class Piece, class Visit>
void EftPieces_ForEachBack(const List &own, Visit visit)
{
    for (ListNode *node = own.tail; node;) {
        ListNode *previous = node->prev;
        visit(static_cast<Piece *>(node));
        node = previous;
    }
}
