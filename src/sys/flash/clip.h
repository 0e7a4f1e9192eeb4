// What owners do with the named clips of a running animation.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct FlashDrawState;
struct FlashPlayer;

// The first clip of a name and how many more of the same name follow it; index -1 when there is none.
struct FlashClipRef {
    i32 index;
    i32 more;
};

constexpr u32 kFlashClipPlaying = 0x001;
constexpr u32 kFlashClipVisible = 0x002;
constexpr u32 kFlashClipFlipU = 0x004;
constexpr u32 kFlashClipFlipV = 0x008;
constexpr u32 kFlashClipIgnoreOffset = 0x010;
constexpr u32 kFlashClipAdditive = 0x020;
constexpr u32 kFlashClipSubtractive = 0x040;
constexpr u32 kFlashClipMasked = 0x080;
constexpr u32 kFlashClipMaskSource = 0x100;
constexpr u32 kFlashClipRepeat = 0x200;
constexpr u32 kFlashClipChildrenAdvance = 0x400;
constexpr u32 kFlashClipChildrenHidden = 0x800;

using FlashCallback = void(void *argument);
using FlashDrawOver = void(void *argument, FlashDrawState *state);

void Flash_FindLabel(FlashPlayer *player, const char *parent, const char *name, FlashClipRef *clip);
void Flash_ClipGotoLabel(FlashPlayer *player, const FlashClipRef *clip, const char *label);
// Called before the clip is drawn, after it, and to draw over it.
void Flash_ClipSetPreDraw(FlashPlayer *player, const FlashClipRef *clip, FlashCallback *callback, void *argument);
void Flash_ClipSetPostDraw(FlashPlayer *player, const FlashClipRef *clip, FlashCallback *callback, void *argument);
void Flash_ClipSetDrawOver(FlashPlayer *player, const FlashClipRef *clip, FlashDrawOver *callback, void *argument);
void Flash_ClipSetCustomDraw(FlashPlayer *player, const FlashClipRef *clip, FlashDrawOver *callback, void *argument);
void Flash_ClipSetFlags(FlashPlayer *player, const FlashClipRef *clip, u32 flags, i32 on);
void Flash_ClipSetOffset(FlashPlayer *player, const FlashClipRef *clip, i32 x, i32 y);
void Flash_ClipSetScale(FlashPlayer *player, const FlashClipRef *clip, Real x, Real y);
void Flash_ClipSetAlpha(FlashPlayer *player, const FlashClipRef *clip, Real alpha);
void Flash_ClipSetColor(FlashPlayer *player, const FlashClipRef *clip, Real brightness);
void Flash_ClipSetTex(FlashPlayer *player, const FlashClipRef *clip, i32 record);
void Flash_ClipSetUv(FlashPlayer *player, const FlashClipRef *clip, const i32 uv[4]);
void Flash_ClipGetPos(FlashPlayer *player, const FlashClipRef *clip, i32 *x, i32 *y);
Real Flash_ClipGetAlpha(FlashPlayer *player, const FlashClipRef *clip);
