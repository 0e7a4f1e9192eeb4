// Two fighters of the sample on the village green, whose shots and effects run. Their motions' events come from the
// test, so that a technique takes place frame by frame.
#pragma once

#include "battle/fighter/record.h"
#include "effects/shots/events.h"
#include "effects/shots/slot.h"
#include "tests/stages/stage_scene.h"
#include "tests/sys/game_picture.h"

class ShotScene : public StageScene {
protected:
    static constexpr i32 kBeam = 2; // slot of his first technique

    ShotScene();

    static void place(i32 fighter, float x);

    // Makes the tasks. Parameters and packs can be changed before.
    static void begin();
    static EftShotParam *parametersOf(i32 slot);

    static void shoot(i32 slot, float seconds = 2);

    // A frame in which fighter 0 has these events, and his opponent others. Returns those that his shots see.
    static u32 frame(u32 events = 0, u32 opponentEvents = 0);
    static u32 frames(i32 count);

    static bool isHeld(i32 flag); // by fighter 0

    // All effects, before a black background.
    static Screenshot draw();
    static u32 countLitPixels(const Screenshot &picture);
};
