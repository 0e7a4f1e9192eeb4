// A battle object: a model that takes part in the battle.
#pragma once

#include "objects/animation.h"
#include "objects/body.h"
#include "objects/chains.h"
#include "objects/face.h"
#include "objects/files.h"
#include "objects/flash.h"
#include "objects/model.h"
#include "objects/resources.h"
#include "sys/collision/mesh.h"
#include "sys/containers/list.h"

struct ObjShadow;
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
    Vec4 position;
    Quat rotation;
    Vec4 savedPosition; // where a cross-fade begins
    Quat savedRotation;
    Vec4 previousPosition; // in the object's space
};

// The stage below a fighter. Nothing is there when it lies deeper than kNone.
struct BtlGround {
    static constexpr Real kNone = 100000.0_r;

    Vec4 point;
    Vec4 normal;
    u32 attributes;
};

// What only fighters have.
struct BtlCharWork {
    static constexpr i32 kClipSize = 49152;

    // Of contact, by the stage's collision.
    static constexpr u32 kTouchesStage = 0x20;
    static constexpr u32 kBrokeObject = 0x40;
    static constexpr u32 kBrokeLight = 0x80, kBrokeMiddle = 0x100, kBrokeHeavy = 0x200;

    alignas(16) u8 clips[2][kClipSize]; // of the main and the sub layer, unpacked
    BtlObjFlash flash;
    BtlAttackVolumes attack;
    u32 contact; // bits 24 to 27: his attack touched a body of this team; 28 to 31: was touched by this team's attack
    u32 previousContact;
    u32 commonTables; // his motions come from the common model, so they are fitted to his body
    BtlGround ground;
    ColPoly stagePolygon; // that he last ran into
};

// How an object looks. The presentation split screen keeps it and puts it back.
struct BtlObjLook {
    u32 flags;
    u32 mergedFlags; // of all views
    BtlObjViewState views[2];
    Ref<BtlObjViewState> view; // of the view that is being drawn
    ColBox bounds;
    Vec3 tint;
    Real tintStrength;
    Real tintAlpha;
    u8 alphas[16]; // of the materials, in this frame
    u8 alphaBias;  // added to them
};

struct BtlObj : BtlObjLook {
    static constexpr i32 kFighter = 0, kEffect = 1, kLoaderModel = 2; // others are other models
    static constexpr i32 kMouths = 8;
    static constexpr i32 kNodes = 121;

    // Draw flags. The model's switchable parts have bits of their own, see partFlag.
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
    static constexpr u32 kColours = 0xFF << 16; // the byte that selects one of those above
    static constexpr u32 kFastChains = 1 << 24; // they swing 60 times a second, not 30
    static constexpr u32 kMayBeSeenThrough = 1 << 25;
    static constexpr u32 kProjectedShadow = 1 << 28;
    static constexpr u32 kFlatShadow = 1 << 29;
    static constexpr u32 kAlternateParts = 1 << 30;
    static constexpr u32 partFlag(i32 group) { return 1u << (3 + group); } // groups 1 to 5
    static constexpr u32 kMotionsParts = 3 << 5; // groups 2 and 3, such as weapons: each motion shows its own

    i32 type;
    i32 isLive;
    i32 isActive;
    i32 character;
    i32 id;

    Ref<ModelHeader> model;
    Ref<ModelPart> parts;
    Ref<TexSet> textures;
    Ref<u8> mouths[kMouths]; // meshes for the mouth's shapes
    Ref<const BtlResFiles> resources;
    BtlObjFiles files;

    BtlObjPlacement placement;
    i32 zone;            // of the stage
    Real rootMotionRate; // how far his motions carry him
    u32 colourModes;     // a bit for each that somebody asks for
    u8 eyesForced;
    BtlAnimLayer mainLayer, subLayer;
    BtlObjAnim animation;
    SList nodeList;
    Ref<BtlObjNode> nodes[kNodes];
    BtlObjBody body;
    BtlObjChains chains;
    Ref<BtlCharWork> work; // fighters have one
    Ref<BtlObjFace> face;
    Ref<ObjShadow> shadow;
};

struct BtlObjSlot : ListNode {
    i32 id;
    BtlObj object;
};

// Null when the model has no such node.
BtlObjNode *BtlObj_GetNode(const BtlObj *object, i32 node);
ModelPart *BtlObj_FindBound(const BtlObj *object, i32 node);
