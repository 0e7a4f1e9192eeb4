// The battle scene: the tree of tasks that all effects live in, and what every effect asks in each frame.
#pragma once

#include "core/real.h"
#include "platform/types.h"

enum BtlSceneLayer : i32 {
    kLayerEffects = 0x1,
    kLayerCharacters = 0x2,
    kLayerShots = 0x4,
    kLayerStage = 0x8, // alone where models are only shown
    kLayerBurst = 0x10,
    kLayersAll = 0x1F,
};

void BtlScene_Init(i32 layers); // 0: all of them
void BtlScene_Term();

enum BtlSceneReset : i32 { kResetAll, kResetFighter0 = 2, kResetOthers = 3, kResetRound = 4 };
void BtlScene_Reset(i32 kind);
void BtlScene_ResetFighter(i32 fighter); // his effects alone, among any number

void BtlScene_Update();
void BtlScene_PostUpdate();      // after the effects' hits
void BtlScene_Draw(i32 uploads); // the frame's textures too: not for a second view
void BtlScene_CheckStageChange();
void BtlScene_SetSingleView(i32 single);
void BtlScene_RequestStageChange();

// The stage's effects, around an exchange of the stage.
void BtlScene_FreeStageLayer();
void BtlScene_CreateStageLayer();

// The tasks of a fighter's own effects.
void BtlScene_CreateChar(i32 fighter);
void BtlScene_FreeChar(i32 fighter);

i32 BtlScene_GetCharCount();
Real BtlScene_GetCharScale(i32 fighter); // of his effects, by his size

// Whether effects may go on, and whether they are seen. Each has an owner and a class, 0 to 6.
i32 BtlScene_IsTimeStopped();
i32 BtlScene_IsCharStopped(i32 fighter);
i32 BtlScene_IsAnyCharStopped();
i32 BtlScene_IsEffectStopped(i32 owner, i32 effectClass);
i32 BtlScene_IsEffectHidden(i32 owner, i32 effectClass);
i32 BtlScene_IsSecondView(); // is being drawn
i32 BtlScene_IsSingleView();
i32 BtlScene_IsCharInView(i32 fighter);
i32 BtlScene_IsStageFlagOn(); // the stage is dark
i32 BtlScene_GetStageFlag();  // a tint makes it dark

// Packs of effects. Null for an entry that a pack lacks.
u8 *BtlScene_GetPackEntry(const void *pack, i32 entry);
u8 *BtlScene_GetCommonEntry(i32 entry);
u8 *BtlScene_GetStageData();
u8 *BtlScene_GetCharPackEntry(i32 fighter, i32 entry);
i32 BtlScene_TestCharPackBit(i32 fighter, i32 bit); // from 1: he has that effect

// The only random numbers of effects; both bounds are included.
i32 BtlScene_Rand();
Real BtlScene_RandF();
Real BtlScene_RandRangeF(Real a, Real b);
i32 BtlScene_RandRange(i32 a, i32 b);
