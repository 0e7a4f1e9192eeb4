// Sprites of the battle's display: rectangles with a part of a picture or in one colour.
//
// A sprite is drawn through the current matrix in one of the two drawing contexts. A mask pass (hud/passes.h) gives the
// contexts different tasks; without one they are the same.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct TexSet;

struct HudBox {
    i16 left, right, top, bottom;

    bool operator==(const HudBox &) const = default;
};

struct HudSprite {
    static constexpr u8 kHidden = 1, kMirrored = 2;
    static constexpr i16 kNoTexture = -1;

    u8 flags;
    i16 tex;     // in the module's texture set
    i16 clutOfs; // takes the palette of a later texture
    HudBox box;
    HudBox uv;
    u8 r, g, b, a; // 128 leaves a picture as it is
};

constexpr i32 kHudPaint = 0, kHudStamp = 1; // contexts, by what they do in most mask passes

// A texture set of the battle's menu file. Pictures that it lacks stay empty.
TexSet *HudRes_Bind(i32 entry, u32 pictures);

// The whole picture, or all of a sprite's places at once.
void HudSprite_InitTex(HudSprite *sprite, const TexSet *set, i32 tex, i32 clutOfs);
void HudSprite_InitPart(HudSprite *sprite, i32 tex, i32 clutOfs, const HudBox &box, const HudBox &uv);
void HudSprite_InitPlain(HudSprite *sprite, i32 r, i32 g, i32 b, i32 a);

void HudSprite_SetTex(HudSprite *sprite, i32 tex, i32 clutOfs);
void HudSprite_SetRect(HudSprite *sprite, i32 left, i32 right, i32 top, i32 bottom);
void HudSprite_SetUv(HudSprite *sprite, i32 left, i32 right, i32 top, i32 bottom);
void HudSprite_SetColor(HudSprite *sprite, i32 r, i32 g, i32 b, i32 a);
void HudSprite_Show(HudSprite *sprite, i32 show);
void HudSprite_SetMirror(HudSprite *sprite, i32 mirror);
void HudSprite_Move(HudSprite *sprite, i32 dx, i32 dy);
void HudSprite_MoveUv(HudSprite *sprite, i32 du, i32 dv);
void HudSprite_FlipU(HudSprite *sprite);
void HudSprite_FlipV(HudSprite *sprite);
void HudSprite_Scale(HudSprite *sprite, Real sx, Real sy);
void HudSprite_Center(HudSprite *sprite); // on its node

void HudSprite_Draw(const HudSprite *sprite, const TexSet *set, i32 context);
void HudSprite_DrawAt(const HudSprite *sprite, const TexSet *set, i32 context, i32 imageBase, i32 clutBase);

// Colours from 0xRRGGBBAA.
void HudSprite_DrawGradient(const HudSprite *sprite, const TexSet *set, i32 context, u32 left, u32 right);

// Only the alpha of the frame below the sprite, also of a hidden one.
void HudSprite_DrawAlphaClear(const HudSprite *sprite);
void HudSprite_DrawAlphaSet(const HudSprite *sprite);

// Once a frame, unless the mark is cleared.
void HudRes_UploadTex(const TexSet *set, i32 tex, i32 clutOfs, i32 imageBase, i32 clutBase);
void HudRes_ClearMark(const TexSet *set, i32 tex); // the set may be missing
void HudRes_ClearMarks(const TexSet *set);

// Faces have a place of their own, which they share.
constexpr i32 kHudFaceImage = 0x2C00, kHudFaceClut = 0x2CD0;
