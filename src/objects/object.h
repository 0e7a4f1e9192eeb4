// A battle object: a model that takes part in the battle.
#pragma once

#include "objects/model.h"
#include "sys/collision/shapes.h"
#include "sys/containers/list.h"

struct ObjShadow;
struct ObjShadowPool;
struct TexSet;

// What one view shows of an object.
struct BtlObjViewState {
    u32 flags; // the object's own, changed for the view
    u32 unused4[3];
    Vec4 light; // its direction
    Vec4 colour;
    Vec4 shadowColour;
    Real glowAlpha;
    Real distance;
    u32 unused72[2];
};
static_assert(sizeof(BtlObjViewState) == 80);

struct BtlObjNode : SListNode {
    u32 flags;
    i32 index;
    u8 isShown;
    Mtx world;
    Mtx parent; // of the node above
};

// A short flash, and the fade while the object is drawn in a colour.
struct BtlObjFlash {
    Vec4 colour; // w is the strength
    Real time;
    Real fade;
};

struct BtlParamBlock {
    u8 unnamed0[3];
    i8 colour; // a row of the colour presets
};

struct BtlObj {
    static constexpr i32 kFighter = 0;
    static constexpr i32 kMouths = 8;
    static constexpr i32 kNodes = 121;

    // Draw flags.
    static constexpr u32 kShown = 1 << 1;
    static constexpr u32 kOpaque = 1 << 2;
    static constexpr u32 kGlows = 1 << 3;
    static constexpr u32 kCastsShadow = 1 << 4;
    static constexpr u32 kPlainColour = 1 << 16;
    static constexpr u32 kSecondColour = 1 << 17;
    static constexpr u32 kFades = 1 << 18;
    static constexpr u32 kBlack = 1 << 19;
    static constexpr u32 kInvisible = 1 << 20; // but hides what lies behind
    static constexpr u32 kSeenThrough = 1 << 21;
    static constexpr u32 kTinted = 1 << 22;
    static constexpr u32 kProjectedShadow = 1 << 28;
    static constexpr u32 kFlatShadow = 1 << 29;

    i32 type;
    i32 isLive;
    i32 isActive;
    i32 character;
    i32 id;

    Ref<ModelHeader> model;
    Ref<ModelPart> parts;
    Ref<TexSet> textures;
    Ref<u8> mouths[kMouths]; // meshes for the mouth's shapes
    Ref<BtlParamBlock> parameters;

    Vec4 position;
    u32 flags;
    u32 mergedFlags;
    BtlObjViewState views[2];
    Ref<BtlObjViewState> view; // of the view that is being drawn
    ColBox bounds;
    Vec3 tint;
    Real tintStrength;
    Real tintAlpha;
    Ref<BtlObjNode> nodes[kNodes];
    Real height;
    Ref<BtlObjFlash> flash; // fighters have one
    Ref<ObjShadow> shadow;
};

struct BtlObjSlot : ListNode {
    i32 id;
    BtlObj object;
};

List *BtlObj_GetUsedList();
BtlObjNode *BtlObj_GetNode(const BtlObj *object, i32 node);
ModelPart *BtlObj_FindBound(const BtlObj *object, i32 node);

// 1 while it runs.
i32 BtlObjFade_Get(const BtlObj *object, Real *amount);
i32 BtlObjFlash_GetColor(const BtlObj *object, Vec4 *colour, Real *strength);

// Draws an object once in the pose of an emote.
void BtlObjEmote_Draw(BtlObj *object, void (*draw)(BtlObj *), i32 emote, Real time);

// In the battle's object work.
ObjShadowPool *BtlObjPool3_Get();
