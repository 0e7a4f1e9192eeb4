/*
 * Makes the built-in emotes while compiling, out of a small set of poses. Each emote is a length
 * and a list of poses; makeClip turns it into the bytes of a clip, kClip keeps them in static
 * storage, and kBattleEmotes lists their addresses. At run time there is nothing to load, unpack
 * or free. Emotes are chosen by their place in kMotions, so the order of its rows is part of the
 * interface.
 */
#include "objects/animation/emote_clips.h"

#include "objects/animation/poses.h"

#include <utility>

namespace {

// A pose names only the joints that it moves; the others keep their defaults. In a symmetrical
// pose like this one, the two sides have opposite signs about the third axis.
constexpr Pose kHandsOnHips = {
    .leftArm = {0, 0, -45}, .leftElbow = {0, 0, 95}, .rightArm = {0, 0, 45}, .rightElbow = {0, 0, -95}};
constexpr Pose kArmsUp = {.head = {-15}, .leftArm = {0, 0, -155}, .rightArm = {0, 0, 155}};
// About the first axis both sides have the same sign, here -35 and -50; only the third one is
// opposite.
constexpr Pose kArmsCrossed = {
    .head = {-8}, .leftArm = {-35}, .leftElbow = {-50, 0, 80}, .rightArm = {-35}, .rightElbow = {-50, 0, -80}};
constexpr Pose kSalute = {.leftArm = {0, 0, -8}, .rightArm = {-20, 0, 90}, .rightElbow = {0, 0, 130}};
constexpr Pose kPointAhead = {
    .chest = {0, -20}, .leftArm = {0, 0, -45}, .leftElbow = {0, 0, 95}, .rightArm = {-90, 20}};
constexpr Pose kPointUp = {.chest = {0, 0, 8},
                           .head = {-20},
                           .leftArm = {0, 0, -45},
                           .leftElbow = {0, 0, 95},
                           .rightArm = {0, 0, 165},
                           .leftLeg = {0, 0, -12},
                           .rightLeg = {0, 0, 12},
                           .down = 2};
constexpr Pose kBow = {.chest = {55}, .head = {20}, .leftArm = {-20}, .rightArm = {-45}, .rightElbow = {-40, 0, -80}};
// The left knee's 90 undoes the left leg's -90, while the right knee bends under a leg that stays
// as it is.
constexpr Pose kKneel = {.chest = {12},
                         .head = {15},
                         .leftArm = {-30},
                         .leftElbow = {-50},
                         .rightArm = {15},
                         .leftLeg = {-90},
                         .leftKnee = {90},
                         .rightKnee = {90},
                         .down = 46};
constexpr Pose kCrouch = {.chest = {25},
                          .leftArm = {30, 0, -15},
                          .rightArm = {30, 0, 15},
                          .leftLeg = {-55},
                          .leftKnee = {90},
                          .rightLeg = {-55},
                          .rightKnee = {90},
                          .down = 25};
// Here down is negative, against 25 in kCrouch, so going from one to the other moves the body by
// 60.
constexpr Pose kLeap = {.chest = {-8},
                        .head = {-15},
                        .leftArm = {0, 0, -150},
                        .rightArm = {0, 0, 150},
                        .leftLeg = {-30},
                        .leftKnee = {70},
                        .rightLeg = {15},
                        .rightKnee = {40},
                        .down = -35};
constexpr Pose kStep = {.chest = {0, -12, 6},
                        .leftArm = {-55, 0, -10},
                        .leftElbow = {-80},
                        .rightArm = {25, 0, 10},
                        .rightElbow = {-80},
                        .leftLeg = {-35},
                        .leftKnee = {45},
                        .down = 2};
// The chest leans against the body's tilt. Both elbows have the same sign, so the pose isn't
// symmetrical and kSwayRight differs from it.
constexpr Pose kSway = {.body = {0, 0, 5},
                        .chest = {0, 0, -12},
                        .leftArm = {0, 0, -150},
                        .leftElbow = {0, 0, 35},
                        .rightArm = {0, 0, 110},
                        .rightElbow = {0, 0, 35},
                        .leftLeg = {0, 0, -8},
                        .rightLeg = {0, 0, 6}};
constexpr Pose kHipOut = {.body = {0, 0, 10},
                          .chest = {0, 0, -18},
                          .leftArm = {0, 0, -45},
                          .leftElbow = {0, 0, 95},
                          .rightArm = {0, 0, 45},
                          .rightElbow = {0, 0, -95},
                          .leftLeg = {0, 0, -12},
                          .rightLeg = {-15, 0, 8},
                          .rightKnee = {30},
                          .down = 3};
// Between this pose and kClap the arms swing about the second axis, from 50 on one side of the
// middle to 12 on the other.
constexpr Pose kClapOut = {.leftArm = {-70, -50}, .rightArm = {-70, 50}};
constexpr Pose kClap = {
    .head = {8}, .leftArm = {-70, 12}, .leftElbow = {0, 20}, .rightArm = {-70, -12}, .rightElbow = {0, -20}, .down = 2};
// Shares its outline with kHighBounce. Alternating between them moves the body by 18 - 6 = 12, and
// the bend of legs and knees has to change with it.
constexpr Pose kLowBounce = {.chest = {45},
                             .head = {-35},
                             .leftArm = {-50},
                             .rightArm = {-50},
                             .leftLeg = {-45, 0, -15},
                             .leftKnee = {60},
                             .rightLeg = {-45, 0, 15},
                             .rightKnee = {60},
                             .down = 18};
constexpr Pose kHighBounce = {.chest = {30},
                              .head = {-25},
                              .leftArm = {-35},
                              .rightArm = {-35},
                              .leftLeg = {-20, 0, -15},
                              .leftKnee = {30},
                              .rightLeg = {-20, 0, 15},
                              .rightKnee = {30},
                              .down = 6};
constexpr Pose kKick = {.chest = {-20, 15}, .leftArm = {30, 0, -40}, .rightArm = {-40, 0, 30}, .rightLeg = {-100}};
// Differs from kWaveBack in the head and the right elbow only: 60 here, 5 there. Going to and fro
// swings the forearm by 55 while the upper arm rests at 120.
constexpr Pose kWave = {.leftArm = {0, 0, -8}, .rightArm = {0, 0, 120}, .rightElbow = {0, 0, 60}};
constexpr Pose kWaveBack = {.head = {0, 0, 8}, .leftArm = {0, 0, -8}, .rightArm = {0, 0, 120}, .rightElbow = {0, 0, 5}};
// Equal signs at both elbows send the forearms opposite ways, and the mirrored pose swaps them.
constexpr Pose kRobot = {.chest = {0, 25},
                         .head = {0, -25},
                         .leftArm = {0, 0, -90},
                         .leftElbow = {0, 0, 90},
                         .rightArm = {0, 0, 90},
                         .rightElbow = {0, 0, 90}};
// One short of half a turn.
constexpr Pose kTurnedBack = {.body = {0, 179}, .leftArm = {0, 0, -60}, .rightArm = {0, 0, 60}};
constexpr Pose kStagger = {.chest = {-25},
                           .head = {-30},
                           .leftArm = {20, 0, -50},
                           .rightArm = {-20, 0, 60},
                           .leftLeg = {-15},
                           .rightLeg = {20},
                           .rightKnee = {20},
                           .down = 3};
// The 88 of down is a distance; that it equals the size of the body's angle has no meaning in the
// code.
constexpr Pose kLying = {.body = {-88},
                         .head = {10},
                         .leftArm = {0, 0, -80},
                         .rightArm = {0, 0, 70},
                         .leftLeg = {0, 0, -12},
                         .rightLeg = {-20, 0, 10},
                         .rightKnee = {40},
                         .down = 88};

struct Emote {
    i32 length;
    // Room for the longest list. An emote with more than nine poses doesn't compile.
    std::array<Pose, 9> poses;
    // How many of the poses are in use. Without it, the default poses behind them would be played
    // as well.
    std::size_t count;
};

template <class... Poses>
constexpr Emote emote(i32 length, const Poses &...poses)
{
    return {length, {poses...}, sizeof...(poses)};
}

// Only poses whose sides differ need a mirrored partner. Deriving it keeps the two alike when the
// original is changed.
constexpr Pose kStepRight = mirrored(kStep), kSwayRight = mirrored(kSway), kHipRight = mirrored(kHipOut),
               kRobotRight = mirrored(kRobot), kKickLeft = mirrored(kKick), kWaveLeft = mirrored(kWave);

// BtlObjEmote_Draw counts from 1, so emote 1 is the first row, and a row put in between renumbers
// those behind it. A row that is missing at the end still compiles, as an emote of length 0
// without poses. Apart from the one for death, which ends lying, each emote ends in the pose that
// it starts with, so that it can be repeated without a jump. A pose that stands twice in a row is
// held, which is why still emotes name theirs twice.
constexpr Emote kMotions[kEmotes] = {
    emote(120, kHipOut, kClap, kHipRight, kClap, kHipOut),
    emote(160, kSway, kArmsUp, kSwayRight, kTurnedBack, kSway),
    emote(120, kHandsOnHips, kHandsOnHips),                  // pose 1
    emote(100, kStep, kClap, kStepRight, kClap, kStep),      // dance 1
    emote(100, kCrouch, kLeap, kCrouch, kArmsUp, kCrouch),   // celebration
    emote(120, kSway, kStep, kSwayRight, kStepRight, kSway), // dance 2
    emote(60, kLowBounce, kHighBounce, kLowBounce),          // two with the hips
    emote(80, kLowBounce, kHighBounce, kHipOut, kHighBounce, kLowBounce),
    emote(120, kCrouch, kKick, kCrouch, kKickLeft, kCrouch), // three skills
    emote(140, kRobot, kKick, kRobotRight, kLeap, kCrouch, kRobot),
    emote(120, kArmsCrossed, kArmsCrossed), // poses 2 to 4
    emote(120, kPointUp, kPointUp),
    emote(120, kSalute, kSalute),
    emote(100, kPointAhead, kWaveBack, kWave, kWaveBack, kWave, kPointAhead), // taunt
    emote(120, kRobot, kClap, kRobotRight, kClap, kRobot),                    // dances 3 to 5
    emote(140, kHipOut, kSwayRight, kHipRight, kSway, kHipOut),
    emote(160, kStep, kStepRight, kTurnedBack, kStepRight, kStep),
    emote(120, kKneel, kKneel), // pose 5
    emote(160, kCrouch, kLeap, kLying, kCrouch, kArmsUp, kCrouch),
    emote(300, kStagger, kKneel, kLying, kLying, kLying, kLying, kLying), // death
    emote(120, kClapOut, kClap, kClapOut, kArmsUp, kClapOut),             // two for winners
    emote(140, kArmsUp, kWave, kArmsUp, kWaveLeft, kArmsUp),
    emote(90, kHipOut, kHipOut), // from here on at half the speed
    emote(80, kSwayRight, kClap, kSway, kClap, kSwayRight),
    emote(80, kStep, kCrouch, kStepRight, kCrouch, kStep),
    emote(60, kRobot, kLowBounce, kRobotRight, kLowBounce, kRobot),
    emote(80, kHipOut, kBow, kHipRight, kArmsUp, kHipOut),
};

constexpr PoseClip makeClip(const Emote &emote)
{
    PoseClip clip(emote.length);
    clip.addTracks({emote.poses.data(), emote.count}, 0, 1);
    return clip;
}

// The players read these bytes as a BtlMotion with words in its keys, so they need the alignment
// of a word, which an array of bytes doesn't have by itself.
template <std::size_t index>
alignas(4) constexpr auto kClip = [] {
    // The clip is made twice, once for its size and once for its contents, because the length of
    // an array must be a constant before anything can be copied into it.
    std::array<u8, makeClip(kMotions[index]).bytes().size()> clip;
    std::ranges::copy(makeClip(kMotions[index]).bytes(), clip.begin());
    return clip;
}();

template <std::size_t... indices>
constexpr std::array<const u8 *, kEmotes> listClips(std::index_sequence<indices...>)
{
    // Naming kClip for an index is what creates that clip. The addresses stay valid because each
    // one is a variable with static storage.
    return {kClip<indices>.data()...};
}

} // namespace

// Set up while compiling, so code that runs before main can use it already. The extern declaration
// in the header makes this constant visible to other files; without it, const would keep it local.
constinit const std::array<const u8 *, kEmotes> kBattleEmotes = listClips(std::make_index_sequence<kEmotes>());
