// The rules word, which the host sends: what the two play, and how fast.
#pragma once

#include "platform/types.h"

inline constexpr u32 kRules120Percent = 1U << 12; // for releases that don't know the speed's bits
inline constexpr u32 kRulesSpeed = 0xFFU << 16;   // percent
inline constexpr i32 kRulesOwnerSide = 24;        // the first of four bits: the lobby owner's side + 1, at most 3
inline constexpr u32 kRulesLongClashes = 1U << 28;
inline constexpr u32 kRulesOwnerDecides = 1U << 29; // how a tournament goes on
inline constexpr u32 kRulesFewItems = 1U << 30;

i32 Rules_Speed(u32 rules); // percent
u32 Rules_WithSpeed(u32 rules, i32 percent);
u32 Rules_Make(i32 kind, i32 variant, i32 timeLimit, i32 speed);
