#include "objects/model_instance.h"

#include "objects/look.h"
#include "objects/object.h"
#include "objects/record_pools.h"
#include "objects/visibility.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/model/textures.h"

#include <algorithm>

namespace {

constexpr MdlTexPlaces kPlaces = {13440, 15360, 15680, 15616};
constexpr i32 kGlowClutBlock = 15936;
constexpr i32 kMaterials = 15;

template <class Action>
void forParts(const BtlObj *object, Action action)
{
    for (ModelPart *part = object->parts;; part = part->following()) {
        action(part);
        if (part->isLast)
            return;
    }
}

// Whether the parts are sound and there is a node for each.
bool canBeBuilt(const ModelHeader *model)
{
    if (!model || File_GetRoom(model) < sizeof *model || model->parts < 0)
        return false;
    const u8 *part = reinterpret_cast<const u8 *>(model) + model->parts;
    for (i32 i = 0; i < BtlObjPool_CountFreeNodes(); i++) {
        const auto *p = reinterpret_cast<const ModelPart *>(part);
        if (File_GetRoom(part) < sizeof *p || p->node >= BtlObj::kNodes)
            return false;
        if (p->isLast)
            return true;
        if (p->next < static_cast<i32>(sizeof *p))
            return false;
        part += p->next;
    }
    return false;
}

// The picture's alpha names the model and the material of every pixel, for the glow that follows.
void nameMaterial(const TexRecord &record, i32 visibilityBit)
{
    constexpr u32 kFirstAlpha = 99, kColours = 16;
    for (u32 i = 0; record.clut && i < kColours; i++)
        record.clut[kFirstAlpha + 4 * i] = static_cast<u8>(kMaterials * visibilityBit + record.material);
}

void initAlphas(const TexSet *set, ModelHeader *model)
{
    constexpr u8 kMost = 127;
    std::ranges::fill(model->alphas, u8{0});
    const u32 end = std::min<u32>(model->firstTexture + model->textureCount, set->count);
    for (u32 i = model->firstTexture; i < end; i++) {
        const TexRecord &record = set->records[i];
        if (record.material >= kMaterials)
            continue;
        const bool isPlain = model->plainTexture && i == model->plainTexture;
        if (!isPlain)
            nameMaterial(record, model->visibilityBit);
        model->alphas[record.material] = isPlain ? 0 : record.glow > 128 ? kMost : record.glow;
    }
}

void bindTextures(Ref<TexSet> *set)
{
    if (*set)
        Res_RelocateOffsets(set, *set, *set);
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
    bindTextures(&object->files.dangerTextures);
    bindTextures(&object->files.normalTextures);
    object->textures = object->files.normalTextures;
    if (model->flags & ModelHeader::kBound) {
        BtlObjVis_AllocBit(model->visibilityBit);
        return;
    }
    model->visibilityBit = BtlObjVis_AllocFreeBit();
    placeModel(object);
    if (object->files.dangerTextures)
        initAlphas(object->files.dangerTextures, model);
    initAlphas(object->textures, model);
    model->flags |= ModelHeader::kBound;
}

void takeNodes(BtlObj *object)
{
    forParts(object, [object](const ModelPart *part) {
        BtlObjNode *node = BtlObjPool_AllocNode();
        node->index = part->node;
        SList_PushBack(&object->nodeList, node);
        if (!object->nodes[part->node])
            object->nodes[part->node] = node;
    });
}

} // namespace

i32 BtlObjMdl_Create(i32 type, BtlObj *object, const BtlResFiles *files)
{
    *object = {};
    object->type = type;
    object->resources = files;
    BtlObj_BindTables(object);
    if (!canBeBuilt(object->model) || !object->files.normalTextures) {
        if (type == BtlObj::kFighter)
            File_Refuse(files->model.data);
        *object = {};
        return 0;
    }
    bindFiles(object);
    takeNodes(object);
    BtlObj_InitFlags(object);
    BtlObjXf_Reset(object);
    BtlObjBody_Init(object);
    BtlObj_CreateFace(object);
    if (object->flags & BtlObj::kProjectedShadow)
        object->shadow = BtlObjPool_AllocShadow();
    BtlObjAnim_Init(object);
    object->isLive = 1;
    return 1;
}

void BtlObjMdl_Destroy(BtlObj *object)
{
    if (!object->isLive)
        return;
    BtlObjVis_FreeBit(object->model->visibilityBit);
    BtlObjPool_FreeNodes(&object->nodeList);
    BtlObj_FreeFace(object);
    if (object->shadow)
        BtlObjPool_FreeShadow(object->shadow);
    *object = {};
}
