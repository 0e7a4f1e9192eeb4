// How the spectator's camera flies. It only looks at the battle, so it computes as the host does.
#include "net/spectator_flight.h"

#include "core/environment.h"
#include "core/input/focus.h"
#include "core/pace.h"
#include "core/settings.h"
#include "net/session.h"
#include "net/spectator_camera.h"
#include "platform/clock.h"
#include "platform/thread.h"
#include "watch/pads/views.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <span>
#include <utility>

namespace {

enum Mode : i32 { kGames, kFree, kFollows, kOverview };

struct Point {
    float x, y, z;

    Point operator+(Point p) const { return {x + p.x, y + p.y, z + p.z}; }
    Point operator-(Point p) const { return {x - p.x, y - p.y, z - p.z}; }
    Point operator*(float f) const { return {x * f, y * f, z * f}; }
    float dot(Point p) const { return x * p.x + y * p.y + z * p.z; }
};

Point pointOf(const Vec4 &v)
{
    return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

struct Fighter {
    Point centre;
    float radius;
};

// In the order of PortInput_Spectator.
struct Input {
    float strafe = 0, forward = 0, vertical = 0, turn = 0, pitch = 0, zoom = 0, boost = 0;
};
// PortInput_Spectator gets a pointer to the first field and fills the rest from there, so the
// seven floats have to lie next to each other as in an array.
static_assert(sizeof(Input) == 7 * sizeof(float));

// Kept from one picture to the next. In free flight the eye itself is moved; in the other modes it
// is worked out anew from focus, yaw, pitch and distance.
struct Camera {
    bool isValid;
    i32 mode, target;
    Point eye, focus;
    float yaw, pitch, distance, zoom; // the last one in percent
};
Camera sCamera;
// Counts the requests to begin anew. The asking thread touches nothing but this number, and
// PortSpectator_Camera compares it with sSeenReset, so sCamera needs no lock for it.
std::atomic<u32> sReset;
std::atomic<i32> sCount;
std::atomic<bool> sInputActive;
u32 sSeenReset;
u64 sLastTick;
bool sZoomHeld;
// The percentage at the end of the last picture. A setting that differs from it was changed
// elsewhere, and then the camera takes it over.
i32 sLastZoom;

float whole(float input)
{
    return std::clamp(input, -1.0F, 1.0F);
}

Input readInput()
{
    Input input;
    if (!gPortOverlayOpen && sInputActive)
        PortInput_Spectator(&input.strafe);
    return input;
}

float takeTime()
{
    const u64 now = Clock_Now(), before = std::exchange(sLastTick, now);
    // Without an earlier tick a sixtieth of a second is assumed. A long pause counts as 0.05 s at
    // most, so after 2 s of standstill the camera doesn't leap.
    return before ? std::clamp(static_cast<float>(now - before) / 1e9F, 0.0F, 0.05F) : 1 / 60.0F;
}

void start(i32 mode, i32 target, const Vec4 &eye, const Vec4 &rotation)
{
    const bool isFree = mode == kFree;
    // The zoom is carried over because PortSpectator_Camera has already set it. The focus may stay
    // zero, since follow() jumps to its target when the camera is new.
    sCamera = {.isValid = true,
               .mode = mode,
               .target = target,
               .eye = pointOf(eye),
               .focus = {},
               .yaw = isFree ? static_cast<float>(rotation.y) : 0.65F,
               .pitch = isFree ? static_cast<float>(rotation.x) : -0.18F,
               .distance = 70,
               .zoom = sCamera.zoom};
}

struct Axes {
    Point forward, right, down;
};

Axes turn(const Input &input, float time)
{
    const bool isFree = sCamera.mode == kFree;
    // Outside free flight, strafing circles the focus like turning does. The sum is clamped, so
    // both together are no faster than one: 1.8 radians a second.
    const float yaw = sCamera.yaw + 1.8F * whole(isFree ? input.turn : input.turn + input.strafe) * time;
    const float tilt = whole(isFree ? input.pitch : input.pitch - input.vertical);
    // Brings the yaw back between -pi and pi, so that it doesn't grow and lose precision however
    // long one turns.
    sCamera.yaw = std::atan2(std::sin(yaw), std::cos(yaw));
    // The limit is just short of a right angle (1.57), so the camera can't tip over backwards.
    sCamera.pitch = std::clamp(sCamera.pitch + 1.4F * tilt * time, -1.45F, 1.45F);
    const float sy = std::sin(sCamera.yaw), cy = std::cos(sCamera.yaw);
    const float sp = std::sin(sCamera.pitch), cp = std::cos(sCamera.pitch);
    // With yaw and pitch at 0 this gives forward (0, 0, 1), right (1, 0, 0) and down (0, -1, 0). A
    // positive pitch looks down.
    return {{sy * cp, -sp, cy * cp}, {cy, 0, -sy}, {-sy * sp, -cp, -cy * sp}};
}

void fly(const Input &input, const Axes &axes, float speed, float time)
{
    Point way =
        axes.right * whole(input.strafe) + axes.forward * whole(input.forward) + axes.down * whole(input.vertical);
    // Strafing and going forward together would have length 1.41 and be faster than either alone.
    // Shorter ways stay as they are, so a half-pushed stick still flies slowly.
    const float length = std::sqrt(way.dot(way));
    if (length > 1)
        way = way * (1 / length);
    sCamera.eye = sCamera.eye + way * (100 * speed * (input.boost > 0 ? 3.0F : 1.0F) * time);
}

// Far enough away that everybody is in the picture.
float measureDistance(std::span<const Fighter> fighters, const Axes &axes, float tangent, float aspect)
{
    constexpr float kNearest = 35, kMargin = 0.75F;
    // The tangent that is left after zoom and margin: 0.5 at a zoom of 200 becomes 0.1875.
    const float high = 100 * std::clamp(tangent, 0.1F, 2.0F) / sCamera.zoom * kMargin;
    const float wide = high * std::clamp(aspect, 0.75F, 4.0F);
    float distance = kNearest;
    for (const Fighter &fighter : fighters) {
        const float radius = std::clamp(fighter.radius, 1.0F, 1000.0F);
        const Point way = fighter.centre - sCamera.focus;
        const float depth = way.dot(axes.forward);
        // From a distance d the fighter is seen at depth d + depth, and his outer edge must stay
        // within wide times that. Solved for d: 30 to the side, radius 5, wide 0.5 and depth 10
        // need 35 / 0.5 - 10 = 60.
        const float across = (std::abs(way.dot(axes.right)) + radius) / wide - depth;
        const float along = (std::abs(way.dot(axes.down)) + radius) / high - depth;
        distance = std::max(distance, radius + std::max(across, along));
    }
    return distance;
}

void follow(std::span<const Fighter> fighters, bool isNew, float time)
{
    Point target = {};
    for (const Fighter &fighter : fighters)
        target = target + fighter.centre * (1 / static_cast<float>(fighters.size()));
    // A new camera jumps to the target. Otherwise it closes a share of the gap that depends on the
    // time passed, about 23 percent in a sixtieth of a second, so the picture rate hardly matters.
    sCamera.focus = sCamera.focus + (target - sCamera.focus) * (isNew ? 1 : 1 - std::exp(-16 * time));
}

struct Picture {
    float tangent; // of half its height
    float aspect;
};

void move(std::span<const Fighter> fighters, const Input &input, bool isNew, const Picture &picture, float time)
{
    sCamera.zoom = std::clamp(sCamera.zoom + 100 * whole(input.zoom) * time, 100.0F, 300.0F);
    const Axes axes = turn(input, time);
    const float speed = static_cast<float>(PortSpectator_Speed()) / 100;
    if (sCamera.mode == kFree)
        return fly(input, axes, speed, time);
    float distance;
    if (sCamera.mode == kFollows) {
        // The index is in range: the setting is at least 0, and PortSpectator_Camera limits it to
        // count - 1.
        const auto target = fighters.subspan(static_cast<std::size_t>(sCamera.target), 1);
        follow(target, isNew, time);
        sCamera.distance = std::clamp(sCamera.distance - time * 80 * whole(input.forward) * speed, 15.0F, 800.0F);
        // Three radii are the least for this picture, but the distance that was chosen is kept and
        // counts again after a change to a smaller fighter.
        distance = std::max(sCamera.distance, 3 * target[0].radius);
    } else {
        follow(fighters, isNew, time);
        const float wanted = measureDistance(fighters, axes, picture.tangent, picture.aspect);
        // Moving away takes effect at once so that nobody is cut off; coming closer is smoothed.
        const bool isFarther = wanted >= sCamera.distance;
        sCamera.distance += (wanted - sCamera.distance) * (isFarther ? 1 : 1 - std::exp(-3 * time));
        distance = sCamera.distance;
    }
    sCamera.eye = sCamera.focus - axes.forward * distance;
}

void keepZoom(i32 setting, bool isHeld)
{
    // Remembering the rounded value lets the next picture tell this change from one made
    // elsewhere.
    sLastZoom = static_cast<i32>(std::lround(sCamera.zoom));
    if (sLastZoom != setting)
        PortSpectator_SetZoom(sLastZoom);
    // True just once, when the zoom input is let go, so holding it doesn't write the settings with
    // every picture.
    if (std::exchange(sZoomHeld, isHeld) && !isHeld)
        Thread_Start("settings", Port_SettingsWrite); // the battle doesn't wait for the disk
}

} // namespace

void SpectatorFlight_Reset()
{
    sReset++;
}

i32 PortSpectator_Count()
{
    return sCount;
}

void PortSpectator_EndBattle()
{
    sCamera.isValid = false;
    sLastTick = 0;
    sInputActive = false;
}

void PortSpectator_SetInputActive(i32 active)
{
    sInputActive = active != 0;
}

i32 PortSpectator_ConsumesInput()
{
    return sInputActive && PortSpectator_Mode() != kGames;
}

u32 PortSpectator_FilterButtons(u32 buttons)
{
    constexpr u32 kSelectAndStart = 9;
    return PortSpectator_ConsumesInput() ? buttons & kSelectAndStart : buttons;
}

void PortSpectator_ResolveEye(const Vec4 *eye)
{
    // In free flight the next picture starts from this eye. The other modes compute theirs anew
    // from the focus.
    sCamera.eye = pointOf(*eye);
}

i32 PortSpectator_Camera(const Vec4 *viewEye, const Vec4 *viewRotation, const SpectatorFighter *fighters, i32 count,
                         Real tangent, Real aspect, Vec4 *eye, Vec4 *rotation, Real *zoom)
{
    constexpr i32 kMostFighters = 10;
    // Leaves before the clock and the reset counter are read, so running blanks again doesn't use
    // up the flight's time.
    if (gPortResim)
        return 0;
    const i32 mode = PortSpectator_Mode();
    const bool isAudited = Port_GetTestEnv("KLX_FREE_CAMERA_AUDIT") != nullptr;
    // With a fixed step and a constant turn, an audit flies the same way in each run.
    const float time = isAudited ? 1 / 60.0F : takeTime();
    sCount = count;
    if (std::exchange(sSeenReset, sReset.load()) != sReset)
        sCamera.isValid = false;
    const Input input = isAudited ? Input{.turn = 0.5F} : readInput();
    const i32 setting = PortSpectator_Zoom();
    // Otherwise the unrounded zoom goes on. A lightly pressed input may add 0.4 percent per
    // picture, which would be lost each time if the rounded setting were read back.
    if (!sCamera.isValid || setting != sLastZoom)
        sCamera.zoom = static_cast<float>(setting);
    // Marking the camera invalid makes it start afresh from the game's view when it is next
    // wanted.
    if (mode == kGames || count < 1 || count > kMostFighters) {
        sCamera.isValid = false;
        return 0;
    }

    Fighter all[kMostFighters];
    std::transform(fighters, fighters + count, all, [](const SpectatorFighter &fighter) {
        return Fighter{pointOf(fighter.position), static_cast<float>(fighter.radius)};
    });
    // A target beyond the last fighter falls to the last one: 5 becomes 1 when there are two. The
    // setting stays as it is.
    const i32 target = std::min(PortSpectator_Target(), count - 1);
    const bool isNew = !sCamera.isValid || sCamera.mode != mode || (mode == kFollows && sCamera.target != target);
    if (isNew)
        start(mode, target, *viewEye, *viewRotation);
    move(std::span(all, static_cast<std::size_t>(count)), input, isNew,
         {static_cast<float>(tangent), static_cast<float>(aspect)}, time);

    *eye = {Real(sCamera.eye.x), Real(sCamera.eye.y), Real(sCamera.eye.z), 1.0_r};
    *rotation = {Real(sCamera.pitch), Real(sCamera.yaw), 0.0_r, 1.0_r};
    *zoom = Real(sCamera.zoom / 100);
    keepZoom(setting, input.zoom != 0);
    return 1;
}
