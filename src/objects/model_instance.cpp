/*
 * Builds an object from its model files and takes it down again. The offsets and node numbers are
 * checked first, because the later steps follow them untested; a refusal therefore comes before a
 * visibility bit or nodes are taken. Several objects can share one file, so its places and alphas
 * are written for the first of them, and the others claim the same visibility bit. Destroy gives
 * back what Create took and clears the record.
 */
#include "objects/model_instance.h"

#include "console/seam.h"
#include "models/textures.h"
#include "objects/look.h"
#include "objects/object.h"
#include "objects/record_pools.h"
#include "objects/visibility.h"
#include "sys/files/binder.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_packets.h"

#include <algorithm>
#include <bitset>

namespace {

constexpr MdlTexPlaces kPlaces = {13440, 15360, 15680, 15616};
constexpr i32 kGlowClutBlock = 15936;
constexpr i32 kMaterials = 15;

using Nodes = std::bitset<BtlObj::kNodes>;

// False also when there isn't a free node for each part.
bool checkParts(Binder *file, u32 first, Nodes *nodes)
{
    // The number of free nodes bounds the walk, so a chain that never ends is refused and
    // takeNodes has a record for each part. With 3 nodes free, a chain of 3 parts passes and one
    // of 4 fails.
    u64 at = first;
    for (i32 i = 0; i < BtlObjPool_CountFreeNodes(); i++) {
        const auto part = file->list<ModelPart>(at, 1);
        if (part.empty() || part[0].node >= BtlObj::kNodes || (part[0].hasMesh && !Vu1Pkt_IsMesh(part[0].mesh)))
            return false;
        nodes->set(part[0].node);
        if (part[0].isLast)
            return true;
        // Taken as unsigned, a negative offset can't lead back: -96 becomes a step of 4294967200.
        at += static_cast<u32>(part[0].next);
    }
    return false;
}

void checkSeams(ModelHeader *model, const Nodes &nodes)
{
    constexpr i32 kMost = 1000; // that a frame has room for
    Binder file(model);
    // The list has one entry at most, and none when the offset is 0. Seams that fail a check don't
    // cost the object its model; their offset is set to 0 instead.
    for (const ModelSeams &seams : file.list<ModelSeams>(static_cast<u32>(model->seams), model->seams ? 1 : 0)) {
        file.check(seams.triangleCount, kMost);
        // The size is tested first, since reading a bitset past its end is undefined. A vertex may
        // only hang on a node that checkParts found in the model.
        for (const SeamVertex &vertex : file.list<SeamVertex>(static_cast<u32>(seams.vertices), seams.vertexCount))
            file.check(vertex.node() < nodes.size() && nodes[vertex.node()]);
        for (const auto &triangle :
             file.list<ModelSeamTriangle>(static_cast<u32>(seams.triangles), seams.triangleCount))
            for (const u32 vertex : triangle.vertices)
                file.check(vertex, seams.vertexCount);
    }
    if (file.isSound())
        return;
    File_LeaveOut(model, "what closes a model's gaps");
    model->seams = 0;
}

bool canBeBuilt(BtlObj *object)
{
    ModelHeader *model = object->model;
    if (!model || !object->files.normalTextures)
        return false;
    Binder file(model);
    Nodes nodes;
    if (file.rest<ModelHeader>(0).empty() || !checkParts(&file, static_cast<u32>(model->parts), &nodes))
        return false;
    checkSeams(model, nodes);
    // Like the seams, a mouth that is no mesh is dropped and the model is used without it.
    for (Ref<u8> &mouth : object->mouths) {
        if (!mouth || Vu1Pkt_IsMesh(mouth))
            continue;
        File_LeaveOut(model, "a mouth");
        mouth = nullptr;
    }
    return true;
}

// The picture's alpha names the model and the material of every pixel, for the glow that follows.
void nameMaterial(const TexSet *set, u32 index, i32 visibilityBit)
{
    constexpr u32 kColours = 16;
    // Each visibility bit has 15 numbers: bit 2 and material 3 give 15 * 2 + 3 = 33. Materials
    // from 15 on would run into the next model's numbers, so initAlphas skips them. Bits up to 16
    // fit into the byte with all their materials.
    for (TexColour &colour : TexSet_GetColours(set, index, kColours))
        colour.a = static_cast<u8>(kMaterials * visibilityBit + set->records[index].material);
}

void initAlphas(const TexSet *set, ModelHeader *model)
{
    constexpr u8 kMost = 127;
    std::ranges::fill(model->alphas, u8{0});
    const u32 end = std::min(model->firstTexture + u32{model->textureCount}, set->count);
    for (u32 i = model->firstTexture; i < end; i++) {
        const TexRecord &record = set->records[i];
        if (record.material >= kMaterials)
            continue;
        // A plainTexture of 0 stands for none. The plain texture gets alpha 0 and its colours keep
        // their own alpha.
        const bool isPlain = model->plainTexture && i == model->plainTexture;
        if (!isPlain)
            nameMaterial(set, i, model->visibilityBit);
        // When textures share a material, the last one's value stays.
        model->alphas[record.material] = isPlain ? 0 : record.glow > 128 ? kMost : record.glow;
    }
}

void placeModel(const BtlObj *object)
{
    ModelHeader *model = object->model;
    model->imageBlock = kPlaces.image;
    model->clutBlock = kPlaces.clut;
    model->paletteBlock = kPlaces.lightClut;
    model->glowImageBlock = kPlaces.light;
    model->glowClutBlock = kGlowClutBlock;
    MdlTex_RebaseChain(0, object->parts, kPlaces, 0x7FFFFFFF, 0x7FFFFFFF);
    for (u8 *mouth : object->mouths) {
        if (mouth)
            MdlTex_RebaseChain(1, mouth, kPlaces, 0, 0);
    }
}

// A file's data are made ready once, though several objects may use them.
void bindFiles(BtlObj *object)
{
    ModelHeader *model = object->model;
    object->parts = reinterpret_cast<ModelPart *>(reinterpret_cast<u8 *>(model) + model->parts);
    // These references belong to the object and not to the shared file, so this comes before the
    // early return below.
    for (Ref<TexSet> *set : {&object->files.dangerTextures, &object->files.normalTextures}) {
        if (*set)
            Res_RelocateOffsets(set, *set, *set);
    }
    object->textures = object->files.normalTextures;
    // The flag alone may be a damaged file's.
    if (model->flags & ModelHeader::kBound && model->glowClutBlock == kGlowClutBlock) {
        // The colours already carry names made from this bit, so a new one would no longer match
        // them.
        BtlObjVis_AllocBit(model->visibilityBit);
        return;
    }
    model->visibilityBit = BtlObjVis_AllocFreeBit();
    placeModel(object);
    // Each call clears the model's alphas, so the normal set goes last and its values stay. What
    // remains of the danger set's call is the names in its colours.
    if (object->files.dangerTextures)
        initAlphas(object->files.dangerTextures, model);
    initAlphas(object->textures, model);
    model->flags |= ModelHeader::kBound;
}

void takeNodes(BtlObj *object)
{
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = BtlObjPool_AllocNode();
        node->index = part->node;
        SList_PushBack(&object->nodeList, node);
        // When several parts name one node, the table keeps the first record and the others are
        // reached through the list. The index is in range because checkParts tested it.
        if (!object->nodes[part->node])
            object->nodes[part->node] = node;
    }
}

} // namespace

i32 BtlObjMdl_Create(i32 type, BtlObj *object, const BtlResFiles *files)
{
    *object = {};
    object->type = type;
    object->resources = files;
    BtlObj_BindTables(object);
    if (!canBeBuilt(object)) {
        if (type == BtlObj::kFighter)
            File_Refuse(files->model.data);
        *object = {};
        return 0;
    }
    // Sets object->parts, which takeNodes walks.
    bindFiles(object);
    takeNodes(object);
    BtlObj_InitFlags(object);
    BtlObjXf_Reset(object);
    BtlObjBody_Init(object);
    BtlObj_CreateFace(object);
    // BtlObj_InitFlags decides on this bit, so it has to run before.
    if (object->flags & BtlObj::kProjectedShadow)
        object->shadow = BtlObjPool_AllocShadow();
    BtlObjAnim_Init(object);
    object->isLive = 1;
    return 1;
}

void BtlObjMdl_Destroy(BtlObj *object)
{
    // A record that was refused or already destroyed isn't live, so nothing is given back twice.
    if (!object->isLive)
        return;
    BtlObjVis_FreeBit(object->model->visibilityBit);
    BtlObjPool_FreeNodes(&object->nodeList);
    BtlObj_FreeFace(object);
    if (object->shadow)
        BtlObjPool_FreeShadow(object->shadow);
    *object = {};
}
