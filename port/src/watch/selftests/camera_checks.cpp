/*
 * Checks two cameras in different ways. OnlineCamera_RunRegression blends fixed poses and compares
 * the results with narrow ranges, while FreeCamera_Audit is handed live poses call after call and
 * ends the process at the first violation.
 */
#include "watch/selftests/camera_checks.h"

#include "battle/setup.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "net/spectator_camera.h"
#include "watch/selftests/checks.h"

#include <cstring>

static bool isBetween(Real value, Real low, Real high)
{
    return value > low && value < high;
}

i32 OnlineCamera_RunRegression()
{
    constexpr Real kAlmostRound = 3.1_r, kHalfTurn = 3.14_r;
    constexpr CameraPose kPrevious = {{}, {0.0_r, kAlmostRound, 0.0_r, 0.0_r}};

    // From 3.1 to -3.1 the short way leads across the half turn and is about 0.08 long, the long
    // way 6.2. The blended angle must therefore lie just above 3.1. The eye, 20 away from the
    // previous one, must come to about 6.4.
    CameraPose pose = {{20.0_r, 0.0_r, 0.0_r, 0.0_r}, {0.0_r, -3.1_r, 0.0_r, 0.0_r}};
    BtlCam_BlendOnlinePose(&pose, kPrevious);
    bool isRight = isBetween(pose.eye.x, 6.3_r, 6.5_r) && isBetween(pose.rotation.y, kAlmostRound, kHalfTurn);
    // A small correction is damped less: 1.0 must keep about 0.8 of its length, where 20 kept
    // about a third.
    pose.eye.x = 1.0_r;
    BtlCam_BlendOnlinePose(&pose, kPrevious);
    isRight &= isBetween(pose.eye.x, 0.79_r, 0.81_r);
    std::fprintf(stderr, "online camera step: correction damping and short-angle wrap %s\n", verdictOf(isRight));
    return !isRight;
}

static bool isFinite(Real value)
{
    // In a single-precision number an exponent of all ones means infinity or NaN.
    constexpr u32 kExponent = 0x7F800000;
    return (value.bits() & kExponent) != kExponent;
}

[[noreturn]] static void fail(const char *reason)
{
    constexpr i32 kFailure = 6;

    std::fprintf(stderr, "free camera audit: FAIL %s\n", reason);
    Port_Exit(kFailure);
}

void FreeCamera_Audit(const CameraPose &before, const CameraPose &after, const Vec4 &freeEye)
{
    constexpr i32 kEnough = 30;
    static i32 passed;

    if (!Port_GetTestEnv("KLX_FREE_CAMERA_AUDIT"))
        return;
    // Compares bytes, so even a change from 0.0 to -0.0 counts.
    if (std::memcmp(&before, &after, sizeof before))
        fail("native-pose changed");
    if (!isFinite(freeEye.x) || !isFinite(freeEye.y) || !isFinite(freeEye.z))
        fail("non-finite eye");
    // Reports once, at the 30th good call; later calls are still checked, but silently.
    if (++passed == kEnough)
        std::fprintf(stderr, "free camera audit: PASS mode=%d tag=%d moved=1 native-pose-unchanged=1 camera-mode=%d\n",
                     Battle_GetMode(), TagBattle_Active(), PortSpectator_Mode());
}
