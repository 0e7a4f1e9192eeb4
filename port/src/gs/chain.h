// The lists that the game starts on the DMA channels: the way from memory to the Graphics Synthesizer and the vector
// unit, and the end of each frame.
#pragma once

#include "platform/types.h"

#include <atomic>

// Lists ended so far, without those that an online rollback ran again. Read on other threads too.
extern std::atomic<u32> gGsFrame;

// The list at hand repeats a frame that was already shown: memory and registers follow it, nothing is drawn.
extern i32 gGsResim;

struct GsFrameStatistics {
    u32 dmaTags;
    u32 vifCodes;
    u32 directQuadwords;
    u32 gifTags;
    u32 registerWrites;
    u32 vertices;
    u32 imageQuadwords;
};
extern GsFrameStatistics sStat;

// Starts a list on the VIF1 channel. `tte`: the upper halves of the tags hold VIF codes.
void Port_GsVif1Chain(u32 tadr, i32 tte);

// Sends `qwc` quadwords to the GIF, or with `chain` 1 all that the tags from `address` on name.
void Port_GsGifChannel(u32 address, u32 qwc, i32 chain);

// 1 when graphics are emulated. The first call starts the renderer.
i32 gs_on();

using GsBlockHandler = void (*)(const u32 *tag, const u32 *data, u32 qwc, i32 tte);
void walk_chain(u32 tadr, i32 tte, GsBlockHandler block);

// Draws one block of a list; chain_end ends the frame after the last.
void chain_block(const u32 *tag, const u32 *data, u32 qwc, i32 tte);
void vif(const u32 *words, u32 count);
void chain_end();

// The emulation's part of an online rollback: one state is kept and can be brought back.
void Gs_StateKeep();
void Gs_StateBack();
