// What story scripts are written with (script.h).
#pragma once

#include "platform/types.h"

#include <bit>

// The commands, as tables.txt numbers them.
enum StoryCommand : u32 {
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
    kHide = 22,
    kSwitchAuraOn = 23,
    kPlayMotion = 28,
    kLoadTexts = 30,
    kLoadLips = 31,
    kSetWindow = 33,
    kFadeOut = 35,
    kSetCamera = 37,
    kMoveCamera = 38,
    kShakeCamera = 40,
    kTalk = 46,
    kBeginScene = 1201,
};

constexpr i32 kOpponent = 0x8000; // in words that name a fighter

constexpr i32 number(float value)
{
    return std::bit_cast<i32>(value);
}
