/*
 * Fills a battle object's table of file addresses from the packs already loaded for it, then from
 * the files of its character. BtlObj_BindTables runs the steps: model, motions, extra and common
 * tables first, character next, loans last, since these replace single entries. The tables point
 * into packs and own nothing. After Klx_FreeCharaPacks, what points into character files, changed
 * parameters or rebuilt lists is stale until the object is bound again.
 */
#include "objects/files.h"

#include "actions/parameter_pack.h"
#include "objects/face/mouth.h"
#include "objects/files/character_files.h"
#include "objects/files/loans.h"
#include "objects/files/skill_list.h"
#include "objects/object.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/memory.h"

#include <algorithm>
#include <iterator>

namespace {

template <class T>
void bind(Ref<T> *to, const void *pack, i32 index)
{
    *to = reinterpret_cast<T *>(BObjFile_GetEntry(pack, index));
}

template <class T, std::size_t N>
void bindAll(Ref<T> (&to)[N], const void *pack, i32 first)
{
    for (Ref<T> &entry : to)
        bind(&entry, pack, first++);
}

void bindModel(BtlObj *object, const void *pack)
{
    BtlObjFiles *files = &object->files;
    bind(&files->bodyTable, pack, 2);
    bind(&object->model, pack, 3);
    bindAll(object->mouths, pack, 4);
    bind(&files->normalTextures, pack, 12);
    bind(&files->normalEyes, pack, 13);
    for (i32 i = 0; i < 4; i++) // the first four shapes have no textures of their own
        bind(&files->mouthTextures[4 + i], pack, 14 + i);
    bind(&files->chains, pack, 23);
    bind(&files->dangerTextures, pack, 26);
    // Entries 29 to 36 become motions 414 to 421, behind those that bindMotions fills, so neither
    // overwrites the other.
    for (i32 i = 0; i < BtlObjFiles::kOwnMotions; i++)
        bind(&files->motions[BtlObjFiles::kMotions + i], pack, 29 + i);
    bindAll(files->cameras, pack, 37);
    bind(&files->dangerEyes, pack, 52);
    files->eyes = files->normalEyes;
}

void bindMotions(BtlObjFiles *files, const void *pack)
{
    // Entry 0 is passed over: motion 0 is entry 1 and motion 413 is entry 414. borrowMotions
    // counts in the same way.
    for (i32 i = 0; i < BtlObjFiles::kMotions; i++)
        bind(&files->motions[i], pack, i + 1);
}

void bindExtra(BtlObjFiles *files, const void *pack)
{
    bindAll(files->shotPacks, pack, 1);
    bind(&files->effectPack, pack, 6);
}

void bindParameters(BtlObjFiles *files, i32 character)
{
    BtlParamPack *own = CharaFile_GetParameters(character);
    BtlParamPack *changed = MoveLoans_GetParameters(character);
    // MoveLoans_GetParameters gives null exactly when the character has no parameters, so this one
    // test covers both pointers.
    if (!own)
        own = changed = const_cast<BtlParamPack *>(BtlParam_GetEmptyPack(character));
    files->parameters = &changed->parameters;
    files->attacks = changed->attacks;
    files->kiBlasts = own->kiBlasts;
    files->moves = &changed->moves;
    files->techniques = &changed->techniques;
    files->skills = &changed->skills;
    // The changed copy ends where this field begins, so it has to come from the character's own
    // pack.
    files->computer = own->computer;
    files->cuts = own->cuts;
    files->talks = own->talks[0];
}

void bindCharacter(BtlObjFiles *files, i32 character)
{
    constexpr i32 kGaugeFace = 1, kTechniques = 3;
    const u8 *pack = CharaFile_Get(character, kCharaPack);
    bind(&files->gaugeFace, pack, kGaugeFace);
    if (files->gaugeFace)
        Res_RelocateOffsets(&files->gaugeFace, files->gaugeFace, files->gaugeFace);
    // Entry 3 is itself a pack, whose entries 1 to 3 are the cameras of techniques 0 to 2.
    bindAll(files->techniqueCameras, BObjFile_GetEntry(pack, kTechniques), 1);
    bindAll(files->lips, BtlObjFace_UsesLips() ? CharaFile_Get(character, kCharaLips) : nullptr, 1);
    bindParameters(files, character);
    files->skillList = SkillList_Get(character);
}

} // namespace

u8 *BObjFile_GetEntry(const void *pack, i32 index)
{
    return Pack_Find(pack, index);
}

void BtlObj_BindTables(BtlObj *object)
{
    const BtlResFiles *resources = object->resources;
    BtlObjFiles *files = &object->files;
    bindModel(object, resources->model.data);
    bindMotions(files, resources->motion.data);
    bindExtra(files, resources->extra.data);
    BtlObj_BindCommonTables(object);

    // Motion file 5225 gives character 75. An id outside 5150 to 5399 ends the work here, and the
    // character's fields keep what they held.
    const i32 character = resources->motion.id - kFirstMotionFile;
    if (character < 0 || character >= kCharacters)
        return;
    bindCharacter(files, character);
    // Must come after the binding above, which would otherwise put the fighter's own motions, shot
    // packs and technique cameras back over the borrowed ones.
    MoveLoans_Bind(files, character);
}

void BtlObj_BindCommonTables(BtlObj *object)
{
    constexpr i32 kCommonModel = 13;
    bind(&object->files.commonTables, gCommonRes->commonBattle, kCommonModel);
}

void BtlObj_CopyLipTables(BtlObj *to, const BtlObj *from)
{
    std::copy(std::begin(from->files.lips), std::end(from->files.lips), to->files.lips);
}

void Klx_FreeCharaPacks()
{
    MoveLoans_FreeParameters();
    SkillList_FreeAll();
    CharaFile_FreeAll();
}
