// What must never last in a fight:
//
//     const FightCheck hidden("stays hidden", 60, [](const BtlChar &fighter) { return ...; });
#pragma once

#include "battle/fighter/record.h"

class FightCheck {
public:
    using Test = bool (*)(const BtlChar &fighter);

    // It is a fault once it has been so for this time without a break; 0: at once.
    FightCheck(const char *fault, i32 seconds, Test isSo);

    static void lookAtAll(); // in each frame of a fight
    static void forgetAll(); // before a new fight

private:
    static constexpr i32 kFighters = 10;

    const char *fault_;
    i32 most_; // frames
    Test isSo_;
    i32 frames_[kFighters] = {};
    FightCheck *next_;
};
