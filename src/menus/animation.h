// Small movements that menus make by hand: blinking eyes, talking mouths, drifting clouds, animated icons.
//
// Each is called once a frame. The counters are the caller's, and rest while there is no such clip.
#pragma once

#include "core/real.h"
#include "platform/types.h"
#include "sys/flash/clip.h"

void FlashAnim_Blink(FlashPlayer *player, const FlashClipRef *clip, i32 *counter, i32 texture);

// For the speaking guide only: this also moves the lip sync on.
void FlashAnim_Talk(FlashPlayer *player, const FlashClipRef *clip, i32 *counter, i32 texture);
void FlashAnim_CloseMouth(FlashPlayer *player, const FlashClipRef *clip, i32 texture);

// All of a guide's face.
void FlashAnim_Face(FlashPlayer *player, const FlashClipRef &eyes, const FlashClipRef &mouth, i32 *blink, i32 *talk,
                    bool speaks);

// A new cell of the sheet in every `period` frames.
void FlashAnim_Sheet(FlashPlayer *player, const FlashClipRef *clip, i32 *timer, i32 *frame, const i32 firstCell[4],
                     i32 columns, i32 rows, i32 period);

// Speeds in texels a frame. Either place may be null.
void FlashAnim_Scroll(FlashPlayer *player, const FlashClipRef *clip, const i32 rect[4], Real *u, Real *v, Real du,
                      Real dv);
