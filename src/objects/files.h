// Where the data of a battle object's files lie. Null for what its files lack.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct BtlObj;
struct BtlAtkRecord;
struct BtlKiBlastRecord;
struct BtlMotion;
struct BtlMoveParams;
struct BtlParamBlock;
struct BtlSkillBlock;
struct BtlSuperBlock;
struct TexSet;

struct BtlObjFiles {
    static constexpr i32 kMotions = 414, kOwnMotions = 8;
    static constexpr i32 kMouths = 8, kLips = 100;

    // The model's file.
    Ref<TexSet> normalTextures, dangerTextures; // the first to go back to when the danger look ends
    Ref<TexSet> normalEyes, dangerEyes;
    Ref<TexSet> eyes; // now
    Ref<u8> bodyTable;
    Ref<u8> chains;
    Ref<TexSet> mouthTextures[kMouths];
    Ref<u8> cameras[3];   // entrance, win, lose
    Ref<u8> commonTables; // the model that motions are fitted from; all share it

    // The fighter's own.
    Ref<TexSet> gaugeFace;
    Ref<u8> effectPack;
    Ref<u8> shotPacks[5]; // of skills and techniques
    Ref<u8> techniqueCameras[3];
    Ref<const u16> skillList;
    Ref<u8> lips[kLips];
    Ref<BtlMotion> motions[kMotions + kOwnMotions]; // packed; the model's own are not

    // Parameters.
    Ref<const BtlParamBlock> parameters;
    Ref<const BtlAtkRecord> attacks;
    Ref<const BtlKiBlastRecord> kiBlasts;
    Ref<const BtlMoveParams> moves;
    Ref<const BtlSuperBlock> techniques;
    Ref<const BtlSkillBlock> skills;
    Ref<const u8> computer;
    Ref<const u8> cuts;
    Ref<const u8> talks; // rows of four bytes by the opponent's character
};

// A pack is a list of offsets; an entry ends where the next one begins. Null for an empty entry and for one that the
// pack doesn't have.
u8 *BObjFile_GetEntry(const void *pack, i32 index);

// Finds everything in the object's files, and loads what belongs to his character once for the battle.
void BtlObj_BindTables(BtlObj *object);
void BtlObj_BindCommonTables(BtlObj *object);
void BtlObj_CopyLipTables(BtlObj *to, const BtlObj *from);
void Klx_FreeCharaPacks();

// The camera of a technique (0 to 2) that a fighter borrows from another; null for none.
u8 *KlxBalance_TechCamera(i32 character, i32 technique);
