// The record behind the banners, for the sources in this folder.
#pragma once

#include "core/ref.h"
#include "hud/node.h"
#include "hud/sprites.h"
#include "sys/ramp.h"

struct TexSet;

constexpr i32 kNoticeEchoes = 12, kNoticeHeight = 128;

enum HudNoticeSprite : i32 {
    kBanner,
    kEcho, // copies of the banner
    kLight = kEcho + kNoticeEchoes,
    kMask, // the banner shows inside it
    kReplayMark,
    kHudNoticeSprites,
};

enum HudNoticeNode : i32 { kNoticeRoot, kBannerNode, kReplayMarkNode, kHudNoticeNodes };

struct HudNoticeWork {
    static constexpr i32 kIdle = -1;

    Ref<TexSet> texSet;
    HudSprite sprites[kHudNoticeSprites];
    HudNode nodes[kHudNoticeNodes];
    i32 notice;
    i32 step; // of its animation
    Ramp ramp;
    Real before;     // the ramp's value in the last frame
    Real history[8]; // of what the echoes repeat, the newest first
    i32 lag;         // 1 while the last echo hasn't caught up
    i32 lightRow;    // the light has a picture for each of three frames
    Real maskRot;
};
extern Ref<HudNoticeWork> gHudNotice;

HudSprite *HudNotice_GetSprite(i32 sprite);

// A sprite as a copy of the running banner, in its middle.
HudSprite *HudNotice_PlaceBanner(i32 sprite);
