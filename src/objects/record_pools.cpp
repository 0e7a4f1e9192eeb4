/*
 * Keeps free lists of nodes, faces and shadows in gBtlObjWork and hands records out from them. The
 * node and face init calls clear an array, the work's own or a static one in tag-team battles, and
 * link it into the free list. Allocating and freeing then only move records between lists, so
 * gBtlObjWork must exist first.
 */
#include "objects/record_pools.h"

#include "battle/tag.h"
#include "objects/work.h"

#include <cstring>
#include <span>

// Tag-team battles need more than the work holds.
static BtlObjNode sTagNodes[2048];
static BtlObjFace sTagFaces[12];

namespace {

// Clears and relinks the whole array, so no record may be in use. Pushing at the front makes the
// last record go out first: of 12 faces, number 11.
template <class Record>
void fill(SList *free, std::span<Record> records)
{
    std::memset(static_cast<void *>(records.data()), 0, records.size_bytes());
    SList_Init(free);
    for (Record &record : records)
        SList_PushFront(free, &record);
}

} // namespace

void BtlObjPool_InitNodes()
{
    std::span<BtlObjNode> nodes = gBtlObjWork->nodes;
    if (TagBattle_Active())
        nodes = sTagNodes;
    fill(&gBtlObjWork->freeNodes, nodes);
}

BtlObjNode *BtlObjPool_AllocNode()
{
    auto *node = static_cast<BtlObjNode *>(SList_PopFront(&gBtlObjWork->freeNodes));
    if (!node)
        return nullptr;
    *node = {};
    // A freed node comes back with its old contents, hence the clearing and these defaults.
    node->position = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    node->rotation = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
    return node;
}

i32 BtlObjPool_FreeNodes(SList *nodes)
{
    SList_AppendList(&gBtlObjWork->freeNodes, nodes);
    return 1;
}

i32 BtlObjPool_CountFreeNodes()
{
    return gBtlObjWork->freeNodes.count;
}

void BtlObjPool_InitFaces()
{
    std::span<BtlObjFace> faces = gBtlObjWork->faces;
    if (TagBattle_Active())
        faces = sTagFaces;
    fill(&gBtlObjWork->freeFaces, faces);
}

BtlObjFace *BtlObjPool_AllocFace()
{
    return static_cast<BtlObjFace *>(SList_PopFront(&gBtlObjWork->freeFaces));
}

i32 BtlObjPool_FreeFace(BtlObjFace *face)
{
    // Goes to the back while allocation takes from the front, so a freed face is used again last.
    SList_PushBack(&gBtlObjWork->freeFaces, face);
    return 1;
}

ObjShadowPool *BtlObjPool_GetShadows()
{
    return &gBtlObjWork->shadows;
}

ObjShadow *BtlObjPool_AllocShadow()
{
    return static_cast<ObjShadow *>(List_PopFront(&gBtlObjWork->shadows.free));
}

i32 BtlObjPool_FreeShadow(ObjShadow *shadow)
{
    List_PushBack(&gBtlObjWork->shadows.free, shadow);
    return 1;
}
