// What story scripts are written with (script.h).
#pragma once

#include "platform/types.h"

#include <bit>

// The commands, as tables.txt numbers them.
enum StoryCommand : u32 {
    // The values are written out because scripts hold the numbers: 4, 6 and 32 are left out, and
    // counting up would shift the names behind them.
    kWait = 2,
    kSetStory = 3,
    kEndEvent = 5,
    kEndScene = 7,
    kBattle = 8,
    kSetResult = 9,
    kSetTriggers = 10,
    kSetRule = 11,
    kSetSide = 12,
    kSetMember = 13,
    kSetStatus0 = 14,
    kSetStatus1 = 15,
    kSetSpeakers = 16,
    kSetRewards = 17,
    kPlaceFighter = 18,
    kMoveFighter = 19, // only his position
    kTurnFighter = 20,
    kShow = 21,
    kHide = 22,
    kSwitchAuraOn = 23,
    kSwitchAuraOff = 24,
    kStartCharge = 25,
    kEndCharge = 26,
    kBurst = 27,
    kPlayMotion = 28,
    kStopMotions = 29,
    kLoadTexts = 30,
    kLoadLips = 31,
    kSetWindow = 33,
    kFadeIn = 34,
    kFadeOut = 35,
    kResetFades = 36,
    kSetCamera = 37,
    kMoveCamera = 38,
    kClearCamera = 39,
    kShakeCamera = 40,
    kStopShake = 41,
    kPlayMusic = 42,
    kStopMusic = 43,
    kPlaySound = 44,
    kPlayVoice = 45,
    kTalk = 46,
    kWaitForButton = 47,
    kBeginScene = 1201,
};

// In an i32 this is 32768; in 16 bits it would be negative.
constexpr i32 kOpponent = 0x8000; // in words that name a fighter

constexpr i32 number(float value)
{
    // Keeps the bits and not the value, so a float can travel in an integer word: 1.0f gives
    // 0x3F800000, while a cast would give 1 and lose fractions.
    return std::bit_cast<i32>(value);
}
