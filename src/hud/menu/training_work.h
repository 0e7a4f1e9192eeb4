// What the training page holds: its levels, the player's settings, recorded input.
#pragma once

#include "hud/menu/tree.h"
#include "platform/types.h"

enum TrainingPage : i32 { kTrainTop, kTrainGauges, kTrainOpponent, kTrainRecord, kTrainDelay, kTrainPages };
enum TrainingRecording : i32 { kTrainIdle, kTrainRecords, kTrainPlays };

struct TrainingInput {
    static constexpr u8 kCentre = 0x7F;

    u32 buttons;
    u8 stick[2];
    u8 unused[2];
};

struct TrainingSide {
    static constexpr i32 kGauges = 3; // health, ki, blast stocks
    static constexpr i32 kNormal = -1;

    i32 percent[kGauges];
    i32 isFrozen[kGauges];
    i32 isNew[kGauges]; // to be applied once
    i32 lastHealth;
    i32 isHit; // lost health since the last tick
};

struct TrainingWork {
    static constexpr i32 kItems = 8;
    static constexpr i32 kSlots = 4, kFrames = 900;
    static constexpr i32 kMostDelay = 8;

    BtlMenuDef levels[kTrainPages];
    BtlMenuItem items[kTrainPages][kItems];
    TrainingSide sides[2];
    i32 shownSide; // whose gauges the page shows

    TrainingInput slots[kSlots][kFrames];
    i32 lengths[kSlots];
    i32 slot;
    i32 recording;
    i32 position;

    i32 behaviour;
    i32 guardFrames; // left of an answer to a hit
    i32 blastFrames;
    i32 isSwapped; // the player plays the opponent
    i32 frame;

    TrainingInput late[kMostDelay + 1];
    i32 latest;
    i32 delay;
    i32 hasJitter;
};
extern TrainingWork sTraining;
