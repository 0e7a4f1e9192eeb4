// What a hit makes of its victim: attacks, ki blasts, skills and techniques name one of these, and BtlAct_QueueReaction
// knows the action that follows.
#pragma once

#include "platform/types.h"

enum BtlReaction : i32 {
    kReactDefault = 0, // the kind of hit decides
    kReactNone = 1,
    kReactNoFlinch = 2,
    kReactStagger = 3,
    kReactHeavyStagger = 4,
    kReactReel = 5, // four
    kReactCrumple = 9,
    kReactLaunch = 10,
    kReactBounce = 11,
    kReactLaunchUp = 12,
    kReactLaunchLeaning = 13,
    kReactStayDown = 14,
    kReactTumble = 15,
    kReactTurnedTumble = 16,
    kReactBlowAway = 17,
    kReactSpinAway = 18,
    kReactKnockBack = 19,
    kReactThrow = 20,
    kReactGrab = 21,
    kReactStandingThrow = 22,
    kReactStun = 23,    // three, from the shortest on
    kReactAirStun = 26, // likewise
    kReactCaught = 29,
    kReactCaughtLooping = 30, // his motion starts again until the rush ends
    kReactDropDown = 31,
    kReactHitGround = 32,
    kReactCrash = 33,
    kReactRushSequence = 34,
    kReactDaze = 35, // two
    kReactSlam = 37,
    kReactStiffTumble = 38,
    kReactLaunchUpAgain = 39,
    kReactBlowDown = 40,
    kReactTechniqueLaunch = 41,
    kReactOther = 42, // seven, of which each reels or crumples
    kReactDrag = 49,

    kReactCodes = 50
};
