/*
 * Turns the number of a motion into the bytes of an animation clip for a sample fighter. Small
 * builders join fixed poses into motions, each with a length, key poses and events on certain
 * frames. describe() looks a number up among the strong blows, then the techniques, then the table
 * of ranges, and falls back on standing. writeMotion() lays the result out as header, events, hit
 * volume and tracks, an order its offsets count on. The ready-made motions are constants filled at
 * start-up from top to bottom, so each has to stand above those built from it.
 */
#include "tests/disc/fighters/motions.h"

#include "objects/animation/poses.h"

#include <iterator>

namespace {

// Guard up, left foot ahead.
constexpr Pose kReady = {.chest = {6, 14},
                         .leftArm = {-38, 0, -12},
                         .leftElbow = {-82},
                         .rightArm = {-22, 0, 14},
                         .rightElbow = {-98},
                         .leftLeg = {-16, 0, -4},
                         .leftKnee = {20},
                         .rightLeg = {10, 0, 6},
                         .rightKnee = {16},
                         .down = 3};
// Stays close to kReady, with no joint more than 8 degrees away (the left knee goes from 20 to
// 28), because kStand swings between the two for ever. A larger difference would look like
// bobbing, not breathing.
constexpr Pose kBreath = {.chest = {9, 14},
                          .head = {3},
                          .leftArm = {-34, 0, -14},
                          .leftElbow = {-84},
                          .rightArm = {-18, 0, 16},
                          .rightElbow = {-100},
                          .leftLeg = {-20, 0, -4},
                          .leftKnee = {28},
                          .rightLeg = {8, 0, 6},
                          .rightKnee = {22},
                          .down = 6};
constexpr Pose kTired = {.chest = {34},
                         .head = {12},
                         .leftArm = {-30},
                         .leftElbow = {-12},
                         .rightArm = {-30},
                         .rightElbow = {-12},
                         .leftLeg = {-28},
                         .leftKnee = {40},
                         .rightLeg = {-20},
                         .rightKnee = {36},
                         .down = 8};
constexpr Pose kTiredBreath = {.chest = {26},
                               .head = {2},
                               .leftArm = {-24},
                               .leftElbow = {-14},
                               .rightArm = {-24},
                               .rightElbow = {-14},
                               .leftLeg = {-24},
                               .leftKnee = {34},
                               .rightLeg = {-16},
                               .rightKnee = {30},
                               .down = 6};
// Shares its bent left leg and spread arms with kHoverLow, which mainly sinks by 5. Motion 38
// loops between them, so a change to one usually needs the same change in the other.
constexpr Pose kHover = {.chest = {8},
                         .leftArm = {-18, 0, -28},
                         .leftElbow = {-50},
                         .rightArm = {-18, 0, 28},
                         .rightElbow = {-50},
                         .leftLeg = {-30},
                         .leftKnee = {50},
                         .rightLeg = {8},
                         .rightKnee = {24}};
constexpr Pose kHoverLow = {.chest = {5},
                            .leftArm = {-14, 0, -34},
                            .leftElbow = {-44},
                            .rightArm = {-14, 0, 34},
                            .rightElbow = {-44},
                            .leftLeg = {-26},
                            .leftKnee = {44},
                            .rightLeg = {12},
                            .rightKnee = {30},
                            .down = 5};

// On the way.
constexpr Pose kWalk = {.chest = {4, -8},
                        .leftArm = {18},
                        .leftElbow = {-40},
                        .rightArm = {-28},
                        .rightElbow = {-40},
                        .leftLeg = {-28},
                        .leftKnee = {8},
                        .rightLeg = {24},
                        .rightKnee = {18},
                        .down = 3};
// One stride with the left leg ahead. The arms go against the legs: left arm back at 45 while the
// left leg is forward at -62. The other stride is mirrored(kRun), so only this side is ever
// written down.
constexpr Pose kRun = {.chest = {22, -14},
                       .head = {-14},
                       .leftArm = {45},
                       .leftElbow = {-95},
                       .rightArm = {-55},
                       .rightElbow = {-95},
                       .leftLeg = {-62},
                       .leftKnee = {55},
                       .rightLeg = {38},
                       .rightKnee = {45},
                       .down = 4};
// The moment between two strides, when the right leg swings through with its knee at 95. Chest and
// head keep kRun's 22 and -14, so the upper body holds its lean while the legs change.
constexpr Pose kPass = {.chest = {22},
                        .head = {-14},
                        .leftArm = {-8},
                        .leftElbow = {-95},
                        .rightArm = {-8},
                        .rightElbow = {-95},
                        .leftLeg = {-8},
                        .leftKnee = {12},
                        .rightLeg = {-25},
                        .rightKnee = {95}};
// The head bends back by 52 against a body tipped 62 forward, which leaves 10, so he looks where
// he flies. kFlyOn keeps the same remainder, 66 against 56, and the face holds still while the
// body sways.
constexpr Pose kFly = {.body = {62},
                       .head = {-52},
                       .leftArm = {24, 0, -16},
                       .rightArm = {24, 0, 16},
                       .leftLeg = {8},
                       .rightLeg = {-12},
                       .rightKnee = {38}};
constexpr Pose kFlyOn = {.body = {66},
                         .head = {-56},
                         .leftArm = {30, 0, -12},
                         .rightArm = {30, 0, 12},
                         .leftLeg = {12},
                         .rightLeg = {-6},
                         .rightKnee = {28},
                         .down = 3};
constexpr Pose kBrake = {.body = {-18},
                         .head = {10},
                         .leftArm = {-60, 0, -30},
                         .leftElbow = {-20},
                         .rightArm = {-60, 0, 30},
                         .rightElbow = {-20},
                         .leftLeg = {-45},
                         .rightLeg = {-20},
                         .rightKnee = {50},
                         .down = 3};
// The drop of 28 goes with knees bent by 100 and 95. Change one without the other and the feet no
// longer meet the ground. It serves as a landing, as the start of a jump and as the wind-up of an
// uppercut.
constexpr Pose kCrouch = {.chest = {30},
                          .head = {-15},
                          .leftArm = {35, 0, -15},
                          .leftElbow = {-20},
                          .rightArm = {35, 0, 15},
                          .rightElbow = {-20},
                          .leftLeg = {-62},
                          .leftKnee = {100},
                          .rightLeg = {-50},
                          .rightKnee = {95},
                          .down = 28};
constexpr Pose kRise = {.head = {-18},
                        .leftArm = {8, 0, -18},
                        .rightArm = {8, 0, 18},
                        .leftLeg = {-45},
                        .leftKnee = {70},
                        .rightLeg = {8},
                        .rightKnee = {10}};
constexpr Pose kFall = {.chest = {12},
                        .head = {16},
                        .leftArm = {-10, 0, -95},
                        .leftElbow = {0, 0, -30},
                        .rightArm = {-10, 0, 95},
                        .rightElbow = {0, 0, 30},
                        .leftLeg = {-35},
                        .leftKnee = {50},
                        .rightLeg = {-10},
                        .rightKnee = {35}};
// Leans to one side only. kHopsRight takes the mirrored pose, so the lean, the spread leg and the
// uneven arms must all stay on their own side here.
constexpr Pose kSideHop = {.body = {0, 0, -22},
                           .leftArm = {-30, 0, -60},
                           .leftElbow = {-40},
                           .rightArm = {-30, 0, 20},
                           .rightElbow = {-80},
                           .leftLeg = {-20, 0, -25},
                           .leftKnee = {50},
                           .rightLeg = {0, 0, 18},
                           .down = 2};
// Turns the whole body a quarter round, side on to where he was facing. Motion 246 lists it twice
// so that he stays in it to the end.
constexpr Pose kVanish = {.body = {0, 90},
                          .chest = {12},
                          .leftArm = {-45},
                          .leftElbow = {-70, 0, 60},
                          .rightArm = {-45},
                          .rightElbow = {-70, 0, -60},
                          .leftKnee = {20},
                          .rightKnee = {20}};

// Ki.
constexpr Pose kGather = {.chest = {14},
                          .head = {8},
                          .leftArm = {10, 0, -34},
                          .leftElbow = {-105},
                          .rightArm = {10, 0, 34},
                          .rightElbow = {-105},
                          .leftLeg = {-30, 0, -18},
                          .leftKnee = {45},
                          .rightLeg = {-30, 0, 18},
                          .rightKnee = {45},
                          .down = 12};
constexpr Pose kGatherMore = {.chest = {8},
                              .head = {-4},
                              .leftArm = {14, 0, -40},
                              .leftElbow = {-100},
                              .rightArm = {14, 0, 40},
                              .rightElbow = {-100},
                              .leftLeg = {-34, 0, -18},
                              .leftKnee = {52},
                              .rightLeg = {-34, 0, 18},
                              .rightKnee = {52},
                              .down = 15};
constexpr Pose kBurst = {.chest = {-22},
                         .head = {-28},
                         .leftArm = {10, 0, -105},
                         .leftElbow = {0, 0, -20},
                         .rightArm = {10, 0, 105},
                         .rightElbow = {0, 0, 20},
                         .leftLeg = {0, 0, -20},
                         .rightLeg = {0, 0, 20},
                         .down = 4};
// The chest twists by -32 and the striking arm turns back by 32, so the arm still points straight
// ahead. kPunch and kUppercut balance their twist in the same way; alter the chest and the arm has
// to follow.
constexpr Pose kThrust = {.chest = {8, -32},
                          .leftArm = {10, 0, -30},
                          .leftElbow = {-90},
                          .rightArm = {-88, 32},
                          .leftLeg = {-25},
                          .leftKnee = {30},
                          .rightLeg = {22},
                          .down = 4};
// As in flight, the head undoes most of the twist: 55 in the chest against -45. kCupMore has 60
// and -50, again 10 apart, so his eyes stay on the target while the charge loop shakes the rest.
constexpr Pose kCup = {.chest = {12, 55},
                       .head = {0, -45},
                       .leftArm = {-40, 0, 30},
                       .leftElbow = {-50, 0, 30},
                       .rightArm = {20, 0, 20},
                       .rightElbow = {-80},
                       .leftLeg = {-32},
                       .leftKnee = {42},
                       .rightLeg = {18, 0, 8},
                       .rightKnee = {30},
                       .down = 10};
constexpr Pose kCupMore = {.chest = {16, 60},
                           .head = {0, -50},
                           .leftArm = {-36, 0, 34},
                           .leftElbow = {-54, 0, 30},
                           .rightArm = {26, 0, 20},
                           .rightElbow = {-86},
                           .leftLeg = {-36},
                           .leftKnee = {50},
                           .rightLeg = {16, 0, 8},
                           .rightKnee = {36},
                           .down = 13};
// Arms turned inwards by 10 and -10 bring the hands together. kGrab has the opposite signs, -16
// and 16, which hold them apart.
constexpr Pose kBeam = {.chest = {14},
                        .leftArm = {-92, 10},
                        .rightArm = {-92, -10},
                        .leftLeg = {-38},
                        .leftKnee = {46},
                        .rightLeg = {32},
                        .down = 12};
constexpr Pose kBeamHeld = {.chest = {8},
                            .leftArm = {-88, 10},
                            .leftElbow = {-6},
                            .rightArm = {-88, -10},
                            .rightElbow = {-6},
                            .leftLeg = {-40},
                            .leftKnee = {50},
                            .rightLeg = {34},
                            .down = 14};

// Blows.
constexpr Pose kDrawBack = {.chest = {0, 38},
                            .leftArm = {-50, 0, -10},
                            .leftElbow = {-80},
                            .rightArm = {40, 0, 18},
                            .rightElbow = {-110},
                            .leftLeg = {-18},
                            .leftKnee = {22},
                            .rightLeg = {14},
                            .down = 5};
// Its force comes from the chest, which turns from 38 in kDrawBack to -38 here, 76 degrees in all.
// The left arm pulls back at the same time.
constexpr Pose kPunch = {.chest = {10, -38},
                         .leftArm = {12, 0, -24},
                         .leftElbow = {-105},
                         .rightArm = {-92, 36},
                         .leftLeg = {-34},
                         .leftKnee = {36},
                         .rightLeg = {28},
                         .down = 7};
constexpr Pose kHook = {.chest = {6, -58},
                        .leftArm = {20, 0, -30},
                        .leftElbow = {-100},
                        .rightArm = {-85, 50},
                        .rightElbow = {-60},
                        .leftLeg = {-28},
                        .leftKnee = {34},
                        .rightLeg = {24},
                        .down = 6};
// A negative drop lifts him. Out of kCrouch he goes from 28 down to 6 above his usual height, a
// rise of 34 in a single step between poses.
constexpr Pose kUppercut = {.chest = {-18, -30},
                            .head = {-15},
                            .leftArm = {10, 0, -24},
                            .leftElbow = {-95},
                            .rightArm = {-140, 30},
                            .rightElbow = {-30},
                            .leftLeg = {-10},
                            .rightLeg = {12},
                            .down = -6};
// Knee drawn up and folded by 110. kKick raises the leg only from -88 to -98 and leaves the knee
// straight, so what the eye sees between the two is the lower leg snapping out.
constexpr Pose kChamber = {.chest = {-8, -12},
                           .leftArm = {-35, 0, -20},
                           .leftElbow = {-80},
                           .rightArm = {-10, 0, 24},
                           .rightElbow = {-70},
                           .leftKnee = {10},
                           .rightLeg = {-88},
                           .rightKnee = {110}};
constexpr Pose kKick = {.chest = {-24, 20},
                        .head = {16},
                        .leftArm = {-20, 0, -45},
                        .leftElbow = {-40},
                        .rightArm = {35, 0, 40},
                        .leftLeg = {6},
                        .leftKnee = {8},
                        .rightLeg = {-98}};
// The body leans over by 26 and the standing left leg turns back by 26, which keeps that leg
// upright under him. The two values have to change together.
constexpr Pose kRoundKick = {.body = {0, -35, 26},
                             .chest = {0, 30},
                             .head = {0, 25},
                             .leftArm = {-40, 0, -30},
                             .leftElbow = {-60},
                             .rightArm = {30, 0, 60},
                             .leftLeg = {0, 0, -26},
                             .rightLeg = {-30, -40, 100}};
constexpr Pose kSweep = {.chest = {35, 40},
                         .leftArm = {-20, 0, -60},
                         .rightArm = {20, 0, 50},
                         .leftLeg = {-80},
                         .leftKnee = {125},
                         .rightLeg = {-62, 0, 12},
                         .down = 42};
constexpr Pose kHammer = {.chest = {38},
                          .head = {-10},
                          .leftArm = {-70, 14},
                          .leftElbow = {-10},
                          .rightArm = {-70, -14},
                          .rightElbow = {-10},
                          .leftLeg = {-30},
                          .leftKnee = {36},
                          .rightLeg = {20},
                          .down = 6};
// Arms behind the head at -165; kHammer brings them down to -70 while the chest goes from -24 to
// 38. Only these two poses together make the overhead blow.
constexpr Pose kHammerUp = {.chest = {-24},
                            .head = {-10},
                            .leftArm = {-165, 14},
                            .leftElbow = {-50},
                            .rightArm = {-165, -14},
                            .rightElbow = {-50},
                            .leftLeg = {-12},
                            .leftKnee = {16},
                            .rightLeg = {12}};

// Guard and pain.
constexpr Pose kGuard = {.chest = {14},
                         .head = {10},
                         .leftArm = {-62, 18},
                         .leftElbow = {-100, 0, 24},
                         .rightArm = {-62, -18},
                         .rightElbow = {-100, 0, -24},
                         .leftLeg = {-24},
                         .leftKnee = {36},
                         .rightLeg = {10},
                         .rightKnee = {26},
                         .down = 8};
// Each of the three guards has a motion that holds it and one that takes a hit in it, 239 to 244.
// The second begins and ends in the guard itself, so he can return to the held one without a jump.
constexpr Pose kGuardHigh = {.chest = {-4},
                             .head = {4},
                             .leftArm = {-105, 18},
                             .leftElbow = {-75, 0, 30},
                             .rightArm = {-105, -18},
                             .rightElbow = {-75, 0, -30},
                             .leftLeg = {-18},
                             .leftKnee = {24},
                             .rightLeg = {10},
                             .rightKnee = {16},
                             .down = 4};
constexpr Pose kGuardLow = {.chest = {30},
                            .head = {-14},
                            .leftArm = {-40, 12},
                            .leftElbow = {-40, 0, 20},
                            .rightArm = {-40, -12},
                            .rightElbow = {-40, 0, -20},
                            .leftLeg = {-60},
                            .leftKnee = {90},
                            .rightLeg = {-20},
                            .rightKnee = {80},
                            .down = 26};
constexpr Pose kHitHead = {.body = {-10},
                           .chest = {-24, 18},
                           .head = {-34, 20},
                           .leftArm = {20, 0, -46},
                           .leftElbow = {-30},
                           .rightArm = {-10, 0, 55},
                           .rightElbow = {-40},
                           .leftLeg = {-12},
                           .rightLeg = {24},
                           .rightKnee = {16},
                           .down = 3};
constexpr Pose kHitBelly = {.body = {8},
                            .chest = {48},
                            .head = {26},
                            .leftArm = {-50, 20},
                            .leftElbow = {-70},
                            .rightArm = {-50, -20},
                            .rightElbow = {-70},
                            .leftLeg = {-35},
                            .leftKnee = {50},
                            .rightLeg = {-20},
                            .rightKnee = {44},
                            .down = 11};
// Thrown over to one side only. Motions for the other side use mirrored(kHitSide), and the rush of
// a technique shows both in turn.
constexpr Pose kHitSide = {.body = {0, 0, 12},
                           .chest = {0, 35, 22},
                           .head = {0, 30, 24},
                           .leftArm = {0, 0, -70},
                           .leftElbow = {-30},
                           .rightArm = {0, 0, 24},
                           .rightElbow = {-60},
                           .leftLeg = {0, 0, -22},
                           .rightKnee = {24},
                           .down = 4};
// Lopsided on purpose: motion 183 loops between this and its mirror image, which makes him sway
// from side to side.
constexpr Pose kDizzy = {.body = {0, 0, 7},
                         .chest = {14, 0, 10},
                         .head = {22, 0, 18},
                         .leftArm = {0, 0, -10},
                         .rightArm = {0, 0, 6},
                         .leftLeg = {-12},
                         .leftKnee = {24},
                         .rightKnee = {20},
                         .down = 4};
// A negative turn of the body about x tips him onto his back, a positive one onto his face.
// turnedOver() relies on this and makes 62 out of the -62 here.
constexpr Pose kThrownBack = {.body = {-62},
                              .chest = {18},
                              .head = {30},
                              .leftArm = {-70, 0, -20},
                              .rightArm = {-70, 0, 20},
                              .leftLeg = {-48},
                              .leftKnee = {14},
                              .rightLeg = {-36},
                              .rightKnee = {10}};
constexpr Pose kThrownBackOn = {.body = {-70},
                                .chest = {22},
                                .head = {34},
                                .leftArm = {-80, 0, -28},
                                .rightArm = {-80, 0, 28},
                                .leftLeg = {-40},
                                .leftKnee = {10},
                                .rightLeg = {-50},
                                .rightKnee = {18}};
constexpr Pose kTumble = {.body = {-178},
                          .chest = {40},
                          .head = {30},
                          .leftArm = {-60},
                          .leftElbow = {-60},
                          .rightArm = {-60},
                          .rightElbow = {-60},
                          .leftLeg = {-80},
                          .leftKnee = {90},
                          .rightLeg = {-80},
                          .rightKnee = {90}};
// The two 88s have nothing to do with each other: one is the angle that lays him flat, the other
// how far he sinks to reach the ground. kBounce shows them apart, with -96 and 55.
constexpr Pose kLying = {.body = {-88},
                         .leftArm = {0, 0, -72},
                         .rightArm = {0, 0, 60},
                         .leftLeg = {0, 0, -14},
                         .rightLeg = {-24, 0, 8},
                         .rightKnee = {46},
                         .down = 88};
// Body and drop are those of kLying, so his back doesn't slide or lift while he breathes. Only
// chest, head and the drawn-up right leg move.
constexpr Pose kLyingBreath = {.body = {-88},
                               .chest = {3},
                               .head = {4},
                               .leftArm = {0, 0, -72},
                               .rightArm = {0, 0, 60},
                               .leftLeg = {0, 0, -14},
                               .rightLeg = {-26, 0, 8},
                               .rightKnee = {50},
                               .down = 88};
constexpr Pose kBounce = {.body = {-96},
                          .chest = {-24},
                          .head = {-10},
                          .leftArm = {-30, 0, -80},
                          .rightArm = {-30, 0, 80},
                          .leftLeg = {-30},
                          .rightLeg = {-16},
                          .rightKnee = {30},
                          .down = 55};
// Halfway between lying and standing, used in both directions. Getting up in motion 226 the drop
// goes 88, 55, 28, 3; kCollapses passes through it on the way down.
constexpr Pose kSitUp = {.body = {-20},
                         .chest = {35},
                         .leftArm = {30, 0, -20},
                         .rightArm = {-20},
                         .rightElbow = {-30},
                         .leftLeg = {-95},
                         .leftKnee = {95},
                         .rightLeg = {-50},
                         .rightKnee = {110},
                         .down = 55};
// Lifted by 10 off his usual height, with both hands at his throat's level and the legs hanging
// unevenly.
constexpr Pose kHeld = {.chest = {-10},
                        .head = {-25},
                        .leftArm = {-70, 15},
                        .leftElbow = {-80},
                        .rightArm = {-70, -15},
                        .rightElbow = {-80},
                        .leftLeg = {10},
                        .leftKnee = {30},
                        .rightLeg = {-14},
                        .rightKnee = {50},
                        .down = -10};
constexpr Pose kGrab = {.chest = {20},
                        .leftArm = {-85, -16},
                        .leftElbow = {-10},
                        .rightArm = {-85, 16},
                        .rightElbow = {-10},
                        .leftLeg = {-36},
                        .leftKnee = {40},
                        .rightLeg = {28},
                        .down = 8};
constexpr Pose kHurl = {.chest = {20, 80},
                        .head = {0, -30},
                        .leftArm = {-70, 20, -40},
                        .rightArm = {-90, 30},
                        .leftLeg = {-30, 0, -14},
                        .leftKnee = {36},
                        .rightLeg = {24, 0, 14},
                        .down = 8};
constexpr Pose kTaunt = {.chest = {-6, 20},
                         .head = {-10, -10},
                         .leftArm = {0, 0, -45},
                         .leftElbow = {0, 0, 95},
                         .rightArm = {-80, 0, 4},
                         .rightElbow = {-20}};
// Differs from kTaunt in the right arm alone, whose elbow goes from -20 to -75, so alternating the
// two waves the hand while everything else stands still.
constexpr Pose kBeckon = {.chest = {-6, 20},
                          .head = {-10, -10},
                          .leftArm = {0, 0, -45},
                          .leftElbow = {0, 0, 95},
                          .rightArm = {-70, 0, 4},
                          .rightElbow = {-75}};
// Chest and head add up, 28 and 45, to a look 73 degrees to one side. Looping with the mirrored
// pose sweeps the same distance to the other.
constexpr Pose kLookAround = {.chest = {0, 28},
                              .head = {0, 45},
                              .leftArm = {0, 0, -10},
                              .rightArm = {-60, 0, 30},
                              .rightElbow = {-120},
                              .leftLeg = {-6},
                              .rightLeg = {6}};

// Which node of the body an event means.
enum EventNode : u32 { kFootLeft = 1 << 3, kFootRight = 1 << 5, kHandLeft = 1 << 8, kHandRight = 1 << 11 };

using enum BtlMotionEvent::Kind;
// Kinds are flags and one event may carry several. Whoever opens a hit has to name its shape as
// well, and writeMotion() supplies a volume with equal extents to suit it.
constexpr u64 kHits = kOpensHit | kSphere;

// Something that happens at one moment of a motion. Frames count from the start of the motion at
// the same rate as its length, and the builders below keep them inside it.
struct Event {
    u64 kind;
    i32 frame;
    // A mask of EventNode bits, so one event can name several nodes: grab() joins both hands, 1 <<
    // 8 and 1 << 11, into 2304. It stays 0 for events that belong to no part of the body, such as
    // kClosesHit.
    u32 node = 0;
};

struct Motion {
    i32 length; // 60 a second
    // The builders reckon with poses spread evenly over the length: n of them lie length / (n - 1)
    // apart. Repeating a pose therefore holds it for one such step, and adding one shifts the
    // moment of all the others against the events.
    std::vector<Pose> poses;
    std::vector<Event> events = {};
    float reach = 8;        // around what hits
    bool looksBack = false; // to the one who holds him
};

// Ends in the pose it begins with, so it can run again and again without a jump. The length covers
// the way to b and back; with 120 frames b is reached at 60.
Motion loop(i32 length, const Pose &a, const Pose &b)
{
    return {length, {a, b, a}};
}

// Half a second is 30 frames, so a blow of 28 is over two frames before the next one is asked for.
constexpr i32 kQuick = 28; // the computer waits half a second for the next blow

// The node must be the part of the body that travels in the strike pose, since both the streaks
// and the hit hang on it. For a mirrored pose the caller has to name the other side too; nothing
// here checks it.
Motion blow(const Pose &draw, const Pose &strike, u32 node, i32 length = 36)
{
    // Five poses make four steps. The hit opens halfway between draw and strike and closes as the
    // held strike ends. With 36 frames that is 13 to 27, with kQuick 10 to 21; the divisions round
    // down.
    const i32 begin = length * 3 / 8, end = length * 3 / 4;
    return {length,
            {kReady, draw, strike, strike, kReady},
            {{kStreaks, begin, node}, {kHits, begin, node}, {kClosesHit, end}}};
}

// Several blows in a row, each with its own moment.
Motion flurry(i32 length, const std::vector<Pose> &poses, u32 node, i32 blows)
{
    // Starts without events and gets a pair for each blow. Unlike blow(), it leaves no streaks.
    Motion motion = {length, poses};
    for (i32 blow = 0; blow < blows; blow++) {
        // Cuts the length into 2 * blows + 1 parts and opens a hit at the start of every second
        // one. Three blows in 60 frames begin at 8, 25 and 42. Each closes four frames later, so
        // the parts must be long enough for one hit to close before the next opens.
        const i32 begin = length * (2 * blow + 1) / (2 * blows + 1);
        motion.events.insert(motion.events.end(), {{kHits, begin, node}, {kClosesHit, begin + 4}});
    }
    return motion;
}

// Shares the five-pose shape of blow() but opens no hit of its own. The shot leaves on frame 14,
// two before the arm is fully out at 16, and the arm then stays out until 24.
Motion blast(const Pose &draw, const Pose &fire, u32 node)
{
    return {32, {kReady, draw, fire, fire, kReady}, {{kFiresBlast, 14, node}}};
}

constexpr float kLongArms = 36;

// Both hands catch from frame 8 to 22 of 24, nearly the whole way into the pose. It ends in kGrab
// and not in kReady, because what follows, a miss or a throw, starts from there.
Motion grab(float reach)
{
    return {24, {kReady, kGrab}, {{kHits, 8, kHandLeft | kHandRight}, {kClosesHit, 22}}, reach};
}

// Of somebody who can't defend himself. Each of the poses in the middle is a blow.
Motion beating(i32 length, const std::vector<Pose> &poses, u32 node)
{
    // First and last pose are only the way in and out, so the blows number two fewer than the
    // poses. With fewer than three poses the loop below doesn't run and there is no blow.
    const i32 steps = static_cast<i32>(poses.size()) - 1;
    Motion motion = {length, poses, {{kDrainBegins, length / 6}}};
    for (i32 blow = 1; blow < steps; blow++) {
        // The same frame on which the pose is reached. Five poses in 36 frames strike at 9, 18 and
        // 27; three poses in 48 strike once, at 24. The strike and the pain it causes share the
        // frame.
        const i32 frame = length * blow / steps;
        motion.events.insert(motion.events.end(), {{kStrikesLightly, frame, node}, {kHurts, frame}});
    }
    // The drain runs from a sixth to five sixths of the length, 6 to 30 in 36 frames. With up to
    // seven poses all blows fall inside it and the events stay in order of time; more poses would
    // put the first blow ahead of kDrainBegins.
    motion.events.push_back({kDrainEnds, length * 5 / 6});
    return motion;
}

// As it looks when the blow came from behind.
Pose turnedOver(Pose pose)
{
    // Elbows and knees are left out because they bend one way only; reversed, they would break
    // backwards. Turns about y and z stay as they are. The pointers lead into the copy passed in,
    // so the constant poses don't change.
    for (PoseTurn *turn :
         {&pose.body, &pose.chest, &pose.head, &pose.leftArm, &pose.rightArm, &pose.leftLeg, &pose.rightLeg})
        turn->x = -turn->x;
    return pose;
}

// Keeps length, events and reach, so a motion and its reverse can stand in for each other without
// any change of timing.
Motion turnedOver(Motion motion)
{
    for (Pose &pose : motion.poses)
        pose = turnedOver(pose);
    return motion;
}

// Sets a mark only. The poses stay as they are, and writeMotion() turns the whole figure round
// once the clip is finished.
Motion lookingBack(Motion motion)
{
    motion.looksBack = true;
    return motion;
}

Motion tilted(Motion motion, PoseTurn by)
{
    // Adds to what each pose already has. Aiming leans the chest alone, so the legs stay planted;
    // leaning to a side rolls the whole body. A turn about y in the argument has no effect.
    for (Pose &pose : motion.poses) {
        pose.chest.x += by.x;
        pose.body.z += by.z;
    }
    return motion;
}

// These hold vectors and are filled while the program starts, in the order of the file. kMotions
// copies them, so a motion moved below the table or below one derived from it would be copied
// while still empty.
const Motion kStand = loop(120, kReady, kBreath), kIsTired = loop(100, kTired, kTiredBreath),
             kRuns = {40, {kRun, kPass, mirrored(kRun), mirrored(kPass), kRun}}, kFlies = loop(40, kFly, kFlyOn),
             kFalls = loop(40, kFall, kHoverLow), kRises = loop(40, kRise, kHover),
             kGathers = loop(16, kGather, kGatherMore), kIsThrownBack = loop(24, kThrownBack, kThrownBackOn);
// Each of these plays once. The ones that end on the ground list kLying twice, so he lies still
// for the last third and kLies can take over from the same pose.
const Motion kStops = {30, {kFly, kBrake, kReady}}, kLands = {24, {kCrouch, kCrouch, kReady}},
             kHops = {30, {kReady, kSideHop, kReady}}, kHopsRight = {30, {kReady, mirrored(kSideHop), kReady}},
             kFlips = {40, {kThrownBack, kTumble, kCrouch, kReady}},
             kDrops = {40, {kThrownBack, kBounce, kLying, kLying}},
             kCollapses = {60, {kHitBelly, kSitUp, kLying, kLying}},
             kTaunts = {80, {kTaunt, kBeckon, kTaunt, kBeckon, kReady}};
// kIsHeld is made to go with the 48 frames of motion 150: its middle pose, the hit in the belly,
// falls on frame 24, exactly when the single blow of beating() lands. Change one length and the
// other must follow.
const Motion kShoots = blast(kDrawBack, kThrust, kHandRight), kCharges = loop(20, kCup, kCupMore),
             kShootsCharged = blast(kCup, kBeam, kHandRight), kIsHeld = {48, {kHeld, kHitBelly, kThrownBack}};
// For tilted(), which adds x to the chest: negative leans back, positive bends forward. kBeam's
// chest of 14 becomes -16 upwards and 44 downwards.
constexpr PoseTurn kUpwards = {-30}, kDownwards = {30};
// kRisesFromFace has to start in turnedOver(kLying), the last pose of kDropsOnFace, or he would
// flip from face to back before getting up.
const Motion kLies = loop(120, kLying, kLyingBreath), kIsThrownAhead = turnedOver(kIsThrownBack),
             kDropsOnFace = turnedOver(kDrops), kRisesFromFace = {50, {turnedOver(kLying), kCrouch, kReady}};
// They begin in the pain itself and not in kReady, so the hit shows from the first frame. Listing
// it twice holds it for a third of the time, about 16 of 50 frames, before he recovers.
const Motion kStaggers = {50, {kHitHead, kHitHead, kDizzy, kReady}},
             kDoublesUp = {50, {kHitBelly, kHitBelly, kTired, kReady}},
             kReels = {50, {kHitSide, kHitSide, kDizzy, kReady}},
             kReelsRight = {50, {mirrored(kHitSide), mirrored(kHitSide), kDizzy, kReady}};

// Both ends belong to the range, and every number in it gets the same motion. A single number has
// first equal to last.
struct Range {
    i32 first, last;
    Motion motion;
};

// Where two ranges overlap, the later one holds.
const Range kMotions[] = {
    // Standing, running, flying; some are shown in part beside others, when he leans to a side.
    {1, 1, kIsTired},
    {2, 2, {16, {kReady, kRun}}},
    {3, 3, kRuns},
    {4, 5, tilted(kRuns, {0, 0, 14})},
    {6, 7, tilted(kRuns, {0, 0, -14})},
    {8, 9, {60, {kWalk, kReady, mirrored(kWalk), kReady, kWalk}}},
    {12, 12, {12, {kReady, kFly}}},
    {13, 25, kFlies},
    {14, 14, kStops},
    {21, 21, {24, {kFly, kTumble, kFly}}},
    {24, 24, {12, {kCrouch, kFly}}},
    {26, 26, kStops},
    {27, 29, kHops},
    {30, 30, kHopsRight},
    {31, 31, {20, {kReady, kCrouch, kRise}}},
    {32, 32, kRises},
    {33, 33, kFalls},
    {34, 34, kLands},
    {35, 36, kFlies},
    {37, 37, kStops},
    {38, 38, loop(120, kHover, kHoverLow)},
    {39, 39, kIsTired},
    {40, 42, kLands},
    {43, 43, {24, {kReady, kCrouch, kRise}}},
    {44, 44, kFalls},
    {45, 45, {20, {kCrouch, kReady}}},
    {46, 47, kRises},
    {48, 48, {20, {kRise, kHover}}},
    {49, 50, kFalls},
    {51, 51, {20, {kFall, kHover}}},
    {52, 52, {30, {kReady, kGather}}},
    {53, 53, kGathers},
    {54, 54, {90, {kGather, kGatherMore, kBurst, kBurst, kReady}}},

    // The rush of ten.
    {55, 55, blow(mirrored(kDrawBack), mirrored(kPunch), kHandLeft, kQuick)},
    {56, 56, blow(kDrawBack, kPunch, kHandRight, kQuick)},
    {57, 57, blow(mirrored(kDrawBack), mirrored(kHook), kHandLeft, kQuick)},
    {58, 58, blow(kChamber, kKick, kFootRight, kQuick)},
    {59, 59, blow(kCrouch, kUppercut, kHandRight, 50)},
    {60, 60, blow(kDrawBack, kHook, kHandRight, kQuick)},
    {61, 61, blow(mirrored(kChamber), mirrored(kKick), kFootLeft, kQuick)},
    {62, 62, blow(kCrouch, kSweep, kFootRight, kQuick)},
    {63, 63, blow(kChamber, kRoundKick, kFootRight, kQuick)},
    {64, 64, blow(kHammerUp, kHammer, kHandRight, 50)},

    // Ki blasts. Large ones are charged first.
    {113, 122, kShoots},
    {114, 114, blast(mirrored(kDrawBack), mirrored(kThrust), kHandLeft)},
    {115, 116, tilted(kShoots, kUpwards)}, // in part, when he aims so
    {117, 118, tilted(kShoots, kDownwards)},
    {123, 142, kCharges},
    {125, 125, kShootsCharged},
    {126, 127, tilted(kCharges, kUpwards)},
    {128, 128, tilted(kShootsCharged, kUpwards)},
    {129, 130, tilted(kCharges, kDownwards)},
    {131, 131, tilted(kShootsCharged, kDownwards)},
    {134, 134, kShootsCharged},
    {137, 137, kShootsCharged},
    {140, 140, kShootsCharged},
    {143, 143, kShootsCharged},

    // Throws, from both sides.
    {147, 147, blow(kHammerUp, kHammer, kHandRight, 50)},
    {148, 148, grab(kLongArms)},
    {149, 149, {40, {kGrab, kBrake, kReady}}},
    {150, 150, beating(48, {kGrab, kChamber, kHurl}, kFootRight)},
    {151, 151, lookingBack(kIsHeld)},
    {152, 152, {40, {kHurl, kHurl, kReady}}},
    {153, 153, loop(30, kGrab, kBeam)},
    {154, 154, lookingBack(kIsHeld)},
    {155, 155, lookingBack(kDrops)},

    // Pain, and getting over it.
    {156, 201, kStaggers},
    {159, 159, kDoublesUp},
    {160, 160, kReels},
    {161, 161, kReelsRight},
    {163, 163, kDoublesUp},
    {164, 164, kReels},
    {165, 165, kReelsRight},
    {166, 173, kDoublesUp},
    {174, 175, {80, {kHitBelly, kTired, kTiredBreath, kReady}}},
    {179, 180, kReels},
    {183, 183, loop(60, kDizzy, mirrored(kDizzy))},
    {185, 188, kCollapses},
    {188, 188, turnedOver(kCollapses)},
    {189, 198, kIsThrownBack},
    {192, 194, kIsThrownAhead},
    {196, 196, kIsThrownAhead},
    {197, 197, {50, {kThrownBack, kTumble, kThrownBack}}},
    {199, 199, kIsThrownAhead},
    {202, 207, kDrops},
    {203, 203, kDropsOnFace},
    {205, 205, kDropsOnFace},
    {207, 207, kDropsOnFace},
    {208, 210, kIsThrownBack},
    {209, 209, kIsThrownAhead},
    {211, 211, kIsThrownAhead},
    {212, 212, kIsTired},
    {213, 216, kLies},
    {214, 214, turnedOver(kLies)},
    {216, 216, turnedOver(kLies)},
    {217, 217, kCollapses},
    {218, 219, kIsThrownBack},
    {220, 221, {40, {kBounce, kLying, kBounce}}},
    {222, 222, {30, {kReady, kBrake, kReady}}},
    {223, 225, kStaggers},
    {226, 231, {50, {kLying, kSitUp, kCrouch, kReady}}},
    {227, 227, kRisesFromFace},
    {229, 229, kRisesFromFace},
    {231, 231, kRisesFromFace},
    {232, 237, kFlips},
    {238, 238, kHops},

    // Guard and evasion.
    {239, 239, loop(60, kGuard, kGuard)},
    {240, 240, {24, {kGuard, kHitBelly, kGuard}}},
    {241, 241, loop(60, kGuardHigh, kGuardHigh)},
    {242, 242, {24, {kGuardHigh, kHitHead, kGuardHigh}}},
    {243, 243, loop(60, kGuardLow, kGuardLow)},
    {244, 244, {24, {kGuardLow, kHitBelly, kGuardLow}}},
    {245, 245, kStaggers},
    {246, 246, {20, {kReady, kVanish, kVanish}}},
    {247, 247, loop(60, kGuard, kReady)},
    {248, 248, blow(kDrawBack, kPunch, kHandRight)},
    {249, 252, kHops},
    {253, 253, kTaunts},
    {254, 258, kFlips},
    {259, 260, {60, {kReady, kBurst, kReady}}},

    // Struggles, changes of form, scenes.
    {363, 363, {40, {kReady, kGather, kGatherMore}}},
    {364, 369, loop(20, kBeam, kBeamHeld)},
    {370, 370, kCollapses},
    {371, 372, loop(12, kPunch, mirrored(kPunch))},
    {373, 373, blow(kHammerUp, kHammer, kHandRight, 50)},
    {374, 374, kStaggers},
    {375, 375, {60, {kReady, kGather, kGather}}},
    {376, 376, kGathers},
    {377, 377, {90, {kGatherMore, kBurst, kBurst, kReady}}},
    {380, 381, kCollapses},
    {382, 383, loop(120, kLookAround, mirrored(kLookAround))},
    {384, 388, loop(100, kTaunt, kBeckon)},
    {389, 389, kTaunts},
    {390, 390, grab(kLongArms / 2)}, // which the game doubles
    {391, 391, {40, {kGrab, kBrake, kReady}}},
    {392, 392, beating(48, {kGrab, kHammer, kHurl}, kHandRight)},
    {393, 393, {34, {kHeld, kHitBelly, kThrownBack}}}, // up to the end of 392, which begins without him
    {394, 394, {40, {kHurl, kHurl, kReady}}},
    {395, 396, kFalls},
    {397, 398, kFlips},
    {399, 400, kGathers},
    {401, 402, {60, {kGatherMore, kBurst, kReady}}},
    {403, 405, kHops},
    {406, 407, kFlies},
    {408, 408, kStops},
    {409, 410, {16, {kReady, kDrawBack}}},
    {411, 411, flurry(60, {kDrawBack, kPunch, mirrored(kPunch), kPunch, mirrored(kPunch), kHook}, kHandRight, 3)},
    {412, 412, blow(kHammerUp, kHammer, kHandRight, 50)},
    {414, 421, {90, {kReady, kGather, kGatherMore, kBurst, kBurst}}}, // in the model's own file
};

// The strong blows have three motions each: drawing back, holding, striking.
struct StrongBlow {
    // Stands for three numbers, first to first + 2. Entries must lie at least three apart, since
    // describe() takes the first that fits.
    i32 first;
    // These refer to the named poses above and copy nothing, so a change to a pose reaches every
    // strong blow that uses it.
    const Pose &draw, &strike;
    u32 node = kHandRight;
};
// Covers 65 to 112 without a gap, and 144 to 146. describe() asks here first, so an entry in
// kMotions for one of these numbers would never be used.
constexpr StrongBlow kStrongBlows[] = {
    {65, kCrouch, kUppercut}, // finishers of a rush
    {68, kHammerUp, kHammer},
    {71, kDrawBack, kHook},
    {74, kDrawBack, kPunch}, // smashes: ahead, the same late in a rush, up, down, to the left and to the right
    {77, kChamber, kKick, kFootRight},
    {80, kCrouch, kUppercut},
    {83, kHammerUp, kHammer},
    {86, kDrawBack, kHook},
    {89, kChamber, kRoundKick, kFootRight},
    {92, kChamber, kKick, kFootRight}, // out of a dash: ahead, up, down, to the left and to the right
    {95, kCrouch, kUppercut},
    {98, kHammerUp, kHammer},
    {101, kDrawBack, kHook},
    {104, kChamber, kRoundKick, kFootRight},
    {107, kChamber, kKick, kFootRight}, // a kick out of a flight, and a blow that lifts
    {110, kCrouch, kUppercut},
    {144, kChamber, kKick, kFootRight}, // more finishers
};

// Expects a step from 0 to 2, which describe() makes sure of. Only the last step carries events;
// its 44 frames open the hit at 16 and close it at 33.
Motion strongBlow(const StrongBlow &strong, i32 step)
{
    if (step == 2)
        return blow(strong.draw, strong.strike, strong.node, 44);
    // Holding is a loop between two copies of the same pose, so he keeps still for as long as the
    // blow is held back.
    return step ? loop(20, strong.draw, strong.draw) : Motion{16, {kReady, strong.draw}};
}

// What each technique has: gathering, firing and recovering, then the same upwards and downwards, then the blows of a
// rush and what they do to the other.
Motion technique(i32 motion)
{
    // The layout of the 34 numbers a technique owns: 0 to 20 are three aims of seven steps, 21 and
    // 22 the finish for either side, 23 to 27 the blows, 28 and up the pain. kFirstPain has to
    // remain kFirstBlow + kBlows for blows and pain to pair up.
    constexpr i32 kSteps = 7, kFinish = 21, kCaught = 22, kFirstBlow = 23, kBlows = 5, kFirstPain = 28;
    constexpr i32 kBlowTime = 36;
    // The seven steps in the order of their numbers. Events stand on the frames of each step
    // alone: kFires comes at 14 in the first shot and at 30 in the second, which first draws back
    // to kCup and is on its way out again.
    const Motion steps[kSteps] = {
        {30, {kReady, kCup}, {{kBegins, 2, kHandRight}}},
        loop(20, kCup, kCupMore),
        {40, {kCup, kBeam, kBeam, kBeamHeld}, {{kFires, 14, kHandRight}}},
        loop(12, kBeamHeld, kBeam),
        {40, {kBeamHeld, kCup, kBeam}, {{kFires, 30, kHandRight}}},
        loop(12, kBeamHeld, kBeam),
        {40, {kBeamHeld, kReady}, {{kCue3, 8, kHandRight}}},
    };
    // The remainder picks the step and the size of the number picks the aim. 2 fires ahead, 9 is
    // the same step leaning back by 30, and 16 the same bent forward by 30.
    if (motion < kFinish)
        return tilted(steps[motion % kSteps], {motion < kSteps ? 0 : motion < 2 * kSteps ? -30 : 30, 0, 0});
    if (motion == kFinish)
        return beating(48, {kReady, kHammerUp, kHammer, kReady}, kHandRight);
    if (motion == kCaught)
        return kCollapses;
    // Tells the two kinds of blow apart, in turn: 23, 25 and 27 are first, 24 and 26 are not. The
    // pain five numbers later gives the same answer, so 29 suffers what 24 deals out.
    const bool isFirst = (motion - kFirstBlow) % kBlows % 2 == 0;
    if (motion < kFirstPain)
        return isFirst ? beating(kBlowTime, {kReady, kPunch, mirrored(kPunch), kHook, kReady}, kHandRight)
                       : beating(kBlowTime, {kHammerUp, kHammer, kReady}, kHandRight);
    // As long as the blows and posed to match them: against strikes at 9, 18 and 27 the side, the
    // other side and the head are hit on those frames. The shorter kind doubles him up at 18,
    // where its one strike lands.
    Motion pain = {kBlowTime, {kHitHead, kHitSide, mirrored(kHitSide), kHitHead, kDizzy}};
    if (!isFirst)
        pain.poses = {kDizzy, kHitBelly, kHitBelly};
    // Only the first pain of the rush gives this cue, on frame 30 of 36. The others differ from it
    // in nothing but poses and events.
    if (motion == kFirstPain)
        pain.events.push_back({kCue3, pain.length - 6});
    // Every pain of the rush is turned round, while kCollapses above is returned as it is.
    return lookingBack(pain);
}

// Gives an answer for any number. The order of the three lookups matters only for numbers claimed
// twice, where the earlier lookup wins.
Motion describe(i32 motion)
{
    // 261 to 362 are 102 numbers, three techniques of 34. All three look alike: 261, 295 and 329
    // each come down to step 0.
    constexpr i32 kFirstTechnique = 261, kLastTechnique = 362, kOfATechnique = 34;
    for (const StrongBlow &strong : kStrongBlows) {
        if (strong.first <= motion && motion <= strong.first + 2)
            return strongBlow(strong, motion - strong.first);
    }
    if (motion >= kFirstTechnique && motion <= kLastTechnique)
        return technique((motion - kFirstTechnique) % kOfATechnique);
    // Runs through the whole table without stopping, so that the last range that fits wins. 14
    // first finds kFlies in 13 to 25 and then kStops. A number in no range, such as 10, keeps
    // kStand.
    const Motion *found = &kStand;
    for (const Range &range : kMotions) {
        if (range.first <= motion && motion <= range.last)
            found = &range.motion;
    }
    return *found;
}

// The root's only key.
void turnRound(Bytes *clip)
{
    // The header counts in units of four bytes, so the end has to be aligned before its place is
    // noted; the call to align() is done before size() is read. Sixteen bits hold the place only
    // while the clip stays below 256 KB.
    clip->align(4).set(offsetof(BtlMotion, tracks), static_cast<u16>(clip->size() / 4));
    // The values follow in the order they are read: the track, a zero position, frame 0 and the
    // packed turn. Half a turn about y makes him face the other way for the whole motion.
    clip->put(MotionTrack{0, 1}).put(Vec3{}).put(i32{0}).put(packPoseTurn({0, 180, 0}));
}

} // namespace

// Works in one pass from front to back, since the events point ahead to a volume not yet written.
// Any number gives a clip; the height goes only into the tracks.
Bytes writeMotion(i32 motion, float height)
{
    constexpr double kCenterHeight = 10.09;
    const Motion description = describe(motion);
    const auto events = static_cast<u32>(description.events.size());
    // Where the volume will begin: right behind the header and the events. This is true only while
    // the clip holds just its header at the first add() and nothing else comes between.
    const u32 hit = sizeof(BtlMotion) + events * sizeof(BtlMotionEvent);
    PoseClip clip(description.length);
    for (const Event &event : description.events) {
        // Kind, frame, place of the volume and node take 8, 2, 2 and 4 bytes. Together they have
        // to fill one BtlMotionEvent, whose size the reckoning of hit uses. The place is counted
        // in fours, and all events share the one volume, whatever their kind.
        clip.add(event.kind, 8);
        clip.add(static_cast<u64>(event.frame), 2);
        clip.add(hit / 4, 2);
        clip.add(event.node, 4);
    }
    Bytes volume;
    const Real reach(description.reach);
    // One reach serves for all three extents, so the volume is equally wide each way.
    volume.put(MotionHit{{}, 0, {reach, reach, reach}});
    // A motion without events gets no volume, as nothing would point to it, and the tracks then
    // follow the header at once.
    for (u32 i = 0; events && i < volume.size(); i++)
        clip.add(volume.data()[i], 1);
    // Has to come after events and volume, because hit leaves no room for tracks before them.
    clip.addTracks(description.poses, kCenterHeight, height);

    Bytes bytes;
    for (const u8 byte : clip.bytes())
        bytes.put(byte);
    // Must wait until the clip is complete: the turn is appended at the end and the header is then
    // changed to lead to it.
    if (description.looksBack)
        turnRound(&bytes);
    // The count of events goes into the second byte of the header, so a motion can have 255 at
    // most. The longest lists built here stay at eight.
    return bytes.set(1, static_cast<u8>(events));
}
