/*
 * Works out for one view which matrix takes this tick's clip positions back to the previous tick,
 * and whether the picture was cut in between. It builds on the pairs that matching left in
 * sInterpPair: pairs whose model did not change show the camera's movement alone. That movement
 * then sets the scale by which other blocks count as followers or as jumps, and jumps lose their
 * partner here. The two scene matrices kept in the view's camera are what Interp_CameraAt later
 * blends for a time between the ticks, so it needs a view whose camera was agreed on.
 */
#include "gs/interpolation/blocks/camera.h"

#include "core/environment.h"
#include "gs/interpolation/blocks/matching.h"
#include "gs/interpolation/blocks/scenery.h"
#include "gs/interpolation/blocks/traces.h"
#include "gs/interpolation/decompose.h"
#include "gs/interpolation/statistics.h"
#include "gs/interpolation/views.h"

#include <algorithm>
#include <cmath>

bool sInterpFollow[kMaxVuBlocks];

namespace {

// Words of a block's uniforms, counted in floats. The first two are taken off a projected position
// before it is compared with the 640 by 448 screen.
constexpr u32 kOffsetX = 68;
constexpr u32 kOffsetY = 69;
constexpr u32 kDepthMaximum = 70;

// Needs a paired block: kNoPartner is -1 and would index before the array.
const GsVuBlock &partnerOf(u32 block)
{
    return sInterpPrev[sInterpPair[block]];
}

bool isPaired(u32 block)
{
    return sInterpPair[block] != kNoPartner;
}

// The model words are equal bit for bit while the camera words may differ, so whatever such a
// block did on the screen was the camera's doing.
bool stayedInPlace(u32 block)
{
    return isPaired(block) && Interp_SameModel(gsVuUni[block], partnerOf(block));
}

const float *cameraOf(const GsVuBlock &block)
{
    return block.word + kCameraWord;
}

// The change that takes a block's clip positions back to the previous tick.
bool changeOf(u32 block, float change[16])
{
    // The change is was * inverse(now), so that change * now gives was again. It is worked out in
    // doubles because inverting a projection in floats would lose too many digits.
    double now[16], was[16], inverse[16];
    Interp_Widen(cameraOf(gsVuUni[block]), now);
    Interp_Widen(cameraOf(partnerOf(block)), was);
    // A camera that can't be inverted gives no change, and findChange starts afresh with the next
    // block that stands still.
    if (!interp_inverse_d(now, inverse, 1e-12))
        return false;
    interp_mul_d(was, inverse, was);
    Interp_Narrow(was, change);
    return true;
}

// Applies the change of one block to the camera of another and compares with that one's previous
// camera. The tolerance is relative: if the entries of the old matrix add up to 5000, the
// differences may add up to 10.
bool confirms(u32 block, const float change[16])
{
    constexpr float kTolerance = 0.002f;
    constexpr float kNothing[16] = {};
    const float *was = cameraOf(partnerOf(block));
    float expected[16];
    interp_mul(change, cameraOf(gsVuUni[block]), expected);
    return Interp_Difference(expected, was, 16) <= kTolerance * Interp_Difference(was, kNothing, 16);
}

void accept(u32 block, const float change[16], InterpCamera *camera)
{
    const GsVuBlock &now = gsVuUni[block];
    camera->agreed = true;
    std::copy_n(change, 16, camera->D);
    Interp_Widen(cameraOf(partnerOf(block)), camera->sceneWas);
    Interp_Widen(cameraOf(now), camera->sceneNow);
    // Both centres are needed to tell how far the camera went, so one alone counts as none.
    camera->haveCentres = interp_camera_centre(camera->sceneWas, camera->centreWas) &&
                          interp_camera_centre(camera->sceneNow, camera->centreNow);
    camera->offsetX = now.word[kOffsetX];
    camera->offsetY = now.word[kOffsetY];
    camera->depthMaximum = std::abs(now.word[kDepthMaximum]);
}

// Two things that stand still tell how the camera moved, when they agree.
void findChange(InterpView *view)
{
    // Each still block is checked against the change of the still block before it, and takes its
    // place as candidate when they disagree. A single block is never believed, as it may belong to
    // another camera.
    constexpr i32 kMostTries = 8;
    i32 tries = 0;
    u32 candidate = 0;
    float change[16];
    bool known = false;
    for (const u32 i : Interp_BlocksOf(*view)) {
        if (!stayedInPlace(i))
            continue;
        // Comes before the count of tries, so a ninth still block can still confirm the eighth,
        // but no ninth change is calculated.
        if (known && confirms(i, change))
            return accept(candidate, change, &view->camera);
        if (tries++ == kMostTries)
            return;
        known = changeOf(i, change);
        candidate = i;
    }
}

// The sky's vertices come with the camera, so it matches nothing. It shows by having moved as far as the camera.
void findFollowers(const InterpView &view)
{
    const InterpCamera &camera = view.camera;
    float moved[3];
    float distance = 0;
    for (i32 axis = 0; axis < 3; axis++) {
        moved[axis] = static_cast<float>(camera.centreNow[axis] - camera.centreWas[axis]);
        distance += std::abs(moved[axis]);
    }
    // When the camera hardly moved, a block that came along can't be told from one that stood
    // still.
    if (distance <= 1e-4f)
        return;

    for (const u32 i : Interp_BlocksOf(view)) {
        const InterpBlock &block = sInterpTick->blocks[i];
        if (isPaired(i) || block.program != kFromVuProgram4)
            continue;
        float size = 0;
        for (const float coordinate : block.point)
            size += std::abs(coordinate);
        // Allows for rounding in large coordinates, but never more than half the camera's way.
        // With size 300 and distance 2 the limit is min(0.34, 1) = 0.34; with distance 0.2 it is
        // min(0.304, 0.1) = 0.1. A block that stood still is off by the whole distance and so
        // can't pass.
        const float limit = std::min(0.001f * size + 0.02f * distance, 0.5f * distance);
        const auto cameAlong = [&](u32 j) {
            const InterpBlock &before = sInterpPrevTick->blocks[j];
            // Previous blocks that matching has given away are left out. The one found here is not
            // marked as used, so several followers may point to the same one.
            if (sInterpUsed[j] || !block.isLike(before))
                return false;
            float off = 0;
            for (i32 axis = 0; axis < 3; axis++)
                off += std::abs(block.point[axis] - before.point[axis] - moved[axis]);
            return off < limit;
        };
        const auto previous = std::views::iota(0u, sInterpPrevTick->blockCount);
        sInterpFollow[i] = std::ranges::any_of(previous, cameAlong);
        InterpTrace_Follow(i, moved);
    }
}

// Where a point is on the screen, before the screen's offset.
struct Place {
    // The division is done for any w, so x and y mean something only after isInFront has been
    // asked.
    float x, y, w;

    explicit Place(const float clip[4]) : x(clip[0] / clip[3]), y(clip[1] / clip[3]), w(clip[3]) {}
    bool isInFront() const { return w > 1; }
};

// Of the first vertex of a block, drawn with one block or the other.
Place placeOf(u32 block, const GsVuBlock &uniforms)
{
    // The same vertex of this tick is used with either block's uniforms, so two results differ
    // only by what the uniforms did. Vertices of kFromVuProgram4 are in the world already and need
    // the camera alone; the others go through the model too.
    const InterpBlock &info = sInterpTick->blocks[block];
    float clip[4];
    if (info.program == kFromVuProgram4) {
        const float point[4] = {info.point[0], info.point[1], info.point[2], 1};
        Interp_Transform(cameraOf(uniforms), point, clip);
    } else {
        interp_clip_pos(uniforms, info.point, clip);
    }
    return Place(clip);
}

// How far the camera moved things on the screen.
struct Movement {
    static constexpr u32 kMostSamples = 256;

    float samples[kMostSamples];
    u32 count = 0;

    void add(float distance)
    {
        // Samples beyond the last slot are dropped. Blocks are measured before the scenery, so
        // they get their slots first.
        if (count < kMostSamples)
            samples[count++] = distance;
    }

    float median()
    {
        if (!count)
            return 0;
        // The median keeps a few wild samples from setting the movement. nth_element reorders the
        // samples, and an even count takes the upper middle one: 2, 4, 9, 50 gives 9.
        std::nth_element(samples, samples + count / 2, samples + count);
        return samples[count / 2];
    }
};

float distance(const Place &a, const Place &b)
{
    return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
}

void measureBlocks(const InterpView &view, Movement *movement)
{
    // Points far outside the screen would add huge distances for a small turn of the camera.
    constexpr float kNearby = 4096;
    for (const u32 i : Interp_BlocksOf(view)) {
        if (!stayedInPlace(i))
            continue;
        const Place now = placeOf(i, gsVuUni[i]), was = placeOf(i, partnerOf(i));
        if (now.isInFront() && was.isInFront() && std::abs(now.x) <= kNearby && std::abs(now.y) <= kNearby)
            movement->add(distance(now, was));
    }
}

void measureScenery(const InterpView &view, Movement *movement, InterpCutSigns *signs)
{
    constexpr u32 kSamples = 400;
    constexpr float kFar = 300;
    const InterpCamera &camera = view.camera;
    u32 total = 0;
    Interp_SceneryDraws(view, [&](const GsDraw &draw) { total += draw.count; });
    // Spreads about 400 samples over all the scenery: 12000 indices give a step of 30. The total
    // has to be known first, hence the two passes.
    const u32 step = std::max(total / kSamples, 1u);

    Interp_SceneryDraws(view, [&](const GsDraw &draw) {
        // Shifts the start from draw to draw, so that small draws are not all sampled at their
        // first vertex. With a step of 30, draw 5 starts at index 5; a draw shorter than its start
        // gives no sample.
        const u32 start = static_cast<u32>(&draw - gsDraws) * 7 % step;
        for (u32 i = start; i < draw.count; i += step) {
            const float *vertex = gsVuVerts[gsVuIdx[draw.first + i]].quad[0];
            const float point[4] = {vertex[0], vertex[1], vertex[2], 1};
            float clip[4], clipWas[4];
            Interp_Transform(cameraOf(gsVuUni[draw.block]), point, clip);
            const Place now(clip);
            const float x = now.x - camera.offsetX, y = now.y - camera.offsetY;
            if (!now.isInFront() || x < 0 || x > 640 || y < 0 || y > 448)
                continue;
            signs->inView++;
            // camera.D works on clip positions of this tick, so no previous vertex is needed, but
            // the camera must have been agreed on.
            Interp_Transform(camera.D, clip, clipWas);
            const Place was(clipWas);
            if (was.isInFront())
                movement->add(distance(now, was));
            // A vertex that was behind the camera counts as far, though it gives no distance for
            // the median.
            if (!was.isInFront() || distance(now, was) > kFar)
                signs->far++;
        }
    });
}

// Models that are elsewhere now are not moved there; the fighters also tell whether the picture was cut.
void findJumps(InterpView *view, InterpCutSigns *signs)
{
    const float movement = view->camera.movement;
    for (const u32 i : Interp_BlocksOf(*view)) {
        const InterpBlock &block = sInterpTick->blocks[i];
        // Blocks that stood still moved only with the camera and can't have jumped.
        if (!isPaired(i) || stayedInPlace(i) || block.program == kFromVuProgram6)
            continue;
        const Place now = placeOf(i, gsVuUni[i]), was = placeOf(i, partnerOf(i));
        const float dx = std::abs(now.x - was.x), dy = std::abs(now.y - was.y);
        if (block.layer <= 1 && now.isInFront()) {
            // A change of depth by more than 1.7 times counts as a big move, even if the part
            // stayed at the same spot on the screen.
            const bool resized = now.w > 1.7f * was.w || was.w > 1.7f * now.w;
            signs->fighterParts++;
            signs->bigMoves += !was.isInFront() || dx > 160 || dy > 120 || resized;
        }
        // The limits grow with the camera's own movement: at 100 they are 500 across and 450 down.
        if (now.isInFront() && was.isInFront() && (dx > 350 + 1.5f * movement || dy > 300 + 1.5f * movement)) {
            // The trace reads the partner's uniforms, so it has to come before the pair is
            // dissolved.
            InterpTrace_Jump(i, view->camera);
            sInterpPair[i] = kNoPartner;
            view->camera.jumped++;
        }
    }
}

bool isCut(float movement, const InterpCutSigns &signs)
{
    // Binds by position, so the fields of InterpCutSigns must stay in this order.
    const auto [inView, far, parts, big] = signs;
    // With enough scenery in view the scenery decides: of 100 samples, 51 far ones make a cut, and
    // so does a median above 250.
    if (inView >= 8 && (2 * far > inView || movement > 250))
        return true;
    if (parts < 6)
        return false;
    // Fighters decide alone only where hardly any scenery was sampled. Otherwise nearly all parts
    // must have moved far and the camera too: 18 of 20 parts with a movement of 130 is a cut, 17
    // of 20 is not.
    return (inView < 8 && 2 * big > parts) || (10 * big >= 9 * parts && movement > 120);
}

// Which cameras belong to the scene, and whether models follow them by their bones.
void findScreens(InterpView *view)
{
    InterpCamera &camera = view->camera;
    u32 sameCamera = 0, otherCamera = 0;
    for (const u32 i : Interp_BlocksOf(*view)) {
        const InterpBlock &block = sInterpTick->blocks[i];
        if (!isPaired(i))
            continue;
        const float *screen = cameraOf(gsVuUni[i]);
        // Whatever stands still is drawn with a camera of the scene. Each such matrix is stored
        // once, as long as there is room.
        if (stayedInPlace(i)) {
            if (camera.screenCount < InterpCamera::kMaxScreens && !camera.isScene(screen))
                std::copy_n(screen, 16, camera.screens[camera.screenCount++]);
        } else if (block.program == kFromVuProgram0 && block.layer <= 1 &&
                   !std::equal(gsVuUni[i].word, gsVuUni[i].word + 16, partnerOf(i).word)) {
            // Counts model parts whose first 16 words changed, by whether their camera words
            // stayed the same bit for bit.
            const bool same = std::equal(screen, screen + 16, cameraOf(partnerOf(i)));
            (same ? sameCamera : otherCamera)++;
        }
    }
    // If the scene moved on the screen while the models' camera words did not, their movement is
    // in the bones. 20 parts with the same camera allow 4 with another, but not 5.
    camera.bonesInView = sameCamera > 8 && 4 * otherCamera < sameCamera && camera.movement > 0.5f;
}

} // namespace

bool Interp_FindCamera(InterpView *view)
{
    static const bool mayPassScenery = Port_GetEnv("KLW_INTERP_THROUGH") != nullptr;
    InterpCamera &camera = view->camera;
    // findFollowers sets the mark only for blocks without a partner and may not run at all, so
    // marks of an earlier tick have to go first.
    for (const u32 i : Interp_BlocksOf(*view))
        sInterpFollow[i] = false;

    findChange(view);
    InterpCutSigns signs = {};
    if (camera.agreed) {
        if (camera.haveCentres)
            findFollowers(*view);
        Movement movement;
        measureBlocks(*view, &movement);
        measureScenery(*view, &movement, &signs);
        camera.movement = movement.median();
    }
    // Needs the movement for its limits. Without an agreed camera there are no scenery signs, and
    // only the fighters can show a cut.
    findJumps(view, &signs);
    InterpTrace_Cut(*view, signs);
    if (isCut(camera.movement, signs)) {
        gInterpCuts++;
        return false;
    }
    if (!camera.agreed)
        return true;
    // Collects the screens before the scenery test, which asks isScene about each draw.
    findScreens(view);
    if (camera.haveCentres && !mayPassScenery && Interp_CameraHitsScenery(*view)) {
        gInterpThrough++;
        return false;
    }
    return true;
}

void Interp_CameraAt(float t, InterpCamera *camera)
{
    static const bool linear = Port_GetEnv("KLW_INTERP_LINEAR") != nullptr;
    // Cleared first, so that every early return below leaves no change in force.
    camera->haveDt = false;
    GsCameraParams was, now;
    // Written as a negation so that a t that is not a number is refused too. Cameras whose fy
    // differs in sign are mirrored against each other and have no sensible blend.
    if (linear || !(t >= 0 && t <= 1) || !GsCamera_Extract(camera->sceneWas, &was) ||
        !GsCamera_Extract(camera->sceneNow, &now) || (was.fy < 0) != (now.fy < 0))
        return;

    double between[16], inverse[16];
    // At both ends and for a still camera the matrix is copied, which spares it the rounding of
    // being taken apart and put together.
    const bool still = std::equal(camera->sceneWas, camera->sceneWas + 16, camera->sceneNow);
    if (t == 0)
        std::copy_n(camera->sceneWas, 16, between);
    else if (t == 1 || still)
        std::copy_n(camera->sceneNow, 16, between);
    else if (!GsCamera_Blend(was, now, static_cast<double>(t), between))
        return;
    if (!interp_inverse_d(camera->sceneNow, inverse))
        return;
    // Goes from this tick's clip positions to those at t: at 0 it is the whole way back, at 1 the
    // identity but for rounding.
    interp_mul_d(between, inverse, camera->DtD);
    Interp_Narrow(camera->DtD, camera->Dt);
    camera->haveDt = true;
}
