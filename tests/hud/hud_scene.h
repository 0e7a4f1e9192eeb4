// The battle's display over an empty screen, with two fighters to show.
#pragma once

#include "battle/fighter/record.h"
#include "hud/gauges/record.h"
#include "tests/gs/scenes.h"
#include "tests/objects/object_scene.h"

class HudScene : public ObjectScene {
protected:
    explicit HudScene(bool onCard = false);

    static BtlGauge &gauge(i32 side) { return gBtlChars->fighters[side].members[0].gauge; }
    static HudGaugeSide &shown(i32 side) { return gHudGauge->sides[side]; }

    static void setSecondsLeft(i32 seconds); // before that, the battle has no time limit

    // Lets the display run without looking at it.
    void run(i32 frames = 1);

    // A frame of one group alone, about which the fighters have no news: the packets that it draws.
    static std::vector<u64> drawAlone(u8 group);

    // One more frame, and what it looks like.
    Screenshot look();
};

// The software rasteriser knows no masks, which cut bars to their length.
class HudPictures : public HudScene {
protected:
    HudPictures() : HudScene(true) {}
};
