/*
 * Rebuilds the wall for a picture from the meshes the game hands over, in place of its finished
 * screen triangles. Port_WallMesh stores them in a ring. Interp_WallInto then blends each patch of
 * a view with its predecessor, clips it to the screen and appends the triangles behind
 * gsVertCount. One draw of the view is pointed at them and its other wall draws shrink to nothing.
 * interp_wall_restore has to follow before the next Interp_WallInto, which empties the list of
 * changed draws.
 */
#include "gs/interpolation/wall.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/chain.h"
#include "gs/draw/build.h"
#include "gs/frame.h"
#include "gs/interpolation/capture.h"
#include "gs/interpolation/decompose.h"
#include "gs/interpolation/pacing.h"
#include "gs/interpolation/views.h"
#include "peer/tag_room.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <span>
#include <vector>

namespace {

struct WallPatch {
    u64 key;
    i32 secondView;
    i32 culled;
    i32 quadCount;
    float view[16];
    float eye[3];
    WallVertex vertices[kWallVertices];
    i32 quads[kWallQuads][4];

    bool isSameMesh(const WallPatch &other) const { return key == other.key && culled == other.culled; }
};
static_assert(sizeof(WallPatch) == 1872);

constexpr u32 kRingSize = 32;

// The game hands meshes over while the render thread draws.
std::mutex sWallLock;
WallPatch sWallRing[kRingSize];
// Counts the patches handed over; the next one goes to this number modulo kRingSize, over the
// oldest. Below kRingSize it is also the number of filled entries.
u32 sWallSeq;
u64 sWallTex0;

// The range a draw had before it was pointed at the new vertices.
struct Redirected {
    u32 draw;
    u32 first;
    u32 count;
};
constexpr u32 kMostRedirected = 8;
Redirected sWallPatch[kMostRedirected];
u32 sWallPatches;

i32 logLevel()
{
    static const i32 level = [] {
        const char *text = Port_GetEnv("KLW_INTERP_WALLLOG");
        // Any value that is set gives at least level 1, even 0 or text.
        return text ? std::max(std::atoi(text), 1) : 0;
    }();
    return level;
}

bool isWall(const GsDraw &draw)
{
    // At least three vertices also means that redirect can read the draw's first one.
    return draw.wall && draw.vuProgram == kFromGs && draw.native == kDrawPlain && draw.count >= 3;
}

struct WallView {
    u32 hash;
    i32 left;
};

std::vector<WallView> findViews()
{
    constexpr std::size_t kMost = 4;
    std::vector<WallView> views;
    for (const GsDraw &draw : std::span(gsDraws, gsDrawCount)) {
        if (!isWall(draw) || views.size() == kMost)
            continue;
        const u32 hash = Interp_ViewHash(draw);
        if (std::ranges::find(views, hash, &WallView::hash) == views.end())
            views.push_back({hash, draw.scissor[0]});
    }
    // From left to right by the scissor of the first wall draw found, so that the view numbers in
    // the log follow the screen.
    std::ranges::sort(views, {}, &WallView::left);
    return views;
}

template <class Visit>
void forWallDraws(u32 view, Visit visit)
{
    for (GsDraw &draw : std::span(gsDraws, gsDrawCount)) {
        if (isWall(draw) && Interp_ViewHash(draw) == view)
            visit(draw);
    }
}

// The distance at which the game's own wall begins, 0 when that isn't known.
float nearestW(u32 view)
{
    // q is 1 / w, so the greatest q belongs to the nearest vertex: 0.5 and 0.25 give a distance of
    // 2. This has to be read before redirect changes the draws' ranges.
    float q = 0;
    forWallDraws(view, [&q](const GsDraw &draw) {
        for (const GsDrawVertex &vertex : std::span(gsVerts + draw.first, draw.count))
            q = std::max(q, vertex.q);
    });
    return q > 0 ? 1 / q : 0;
}

// A corner on its way to the screen: x, y, z, w, s, t and the colour.
struct Corner {
    float value[10];

    // All ten values are blended alike. That holds for texture and colour as well, because
    // clipping happens before the division by w.
    Corner towards(const Corner &other, float t) const
    {
        Corner between;
        for (u32 i = 0; i < std::size(value); i++)
            between.value[i] = value[i] + (other.value[i] - value[i]) * t;
        return between;
    }
};
enum { kX, kY, kZ, kW, kS, kT, kRed };

class Polygon {
public:
    // Five edges cut a triangle to eight corners. When rounding bends it, each can add half as many as there are.
    static constexpr u32 kMostCorners = 20;

    explicit Polygon(const Corner (&triangle)[3]) : count_(3) { std::copy_n(triangle, 3, corners_); }

    // Keeps the part in which the plane's function of the corner's values is not negative.
    template <class Plane>
    void clip(Plane plane)
    {
        // A separate array, since corners_ is still read while the result grows: the last edge
        // leads back to corner 0.
        Corner kept[kMostCorners];
        u32 count = 0;
        for (u32 i = 0; i < count_; i++) {
            const Corner &from = corners_[i], &to = corners_[(i + 1) % count_];
            const float inside = plane(from.value), next = plane(to.value);
            if (inside >= 0)
                kept[count++] = from;
            // The edge crosses the plane here. With 3 inside and -1 outside, the new corner lies 3
            // / 4 of the way along. The signs differ, so the divisor is not 0.
            if ((inside >= 0) != (next >= 0))
                kept[count++] = from.towards(to, inside / (inside - next));
        }
        std::copy_n(kept, count, corners_);
        count_ = count;
    }

    std::span<const Corner> corners() const { return {corners_, count_}; }

private:
    Corner corners_[kMostCorners];
    u32 count_;
};

void clipToScreen(Polygon *polygon, float nearW)
{
    const float x = sInterpCamera->offsetX, y = sInterpCamera->offsetY;
    // Leaves only corners at nearW or beyond. buildView has made sure that nearW is positive, so
    // toVertex can divide by w.
    polygon->clip([=](const float *v) { return v[kW] - nearW; });
    // The borders are multiplied by w instead of dividing x by it. Less the offset, x may run from
    // -29.69 to 541.69 and y from -26 to 474: the same margin on both sides of 512 by 448.
    polygon->clip([=](const float *v) { return v[kX] - (x - 29.69f) * v[kW]; });
    polygon->clip([=](const float *v) { return (x + 541.69f) * v[kW] - v[kX]; });
    polygon->clip([=](const float *v) { return v[kY] - (y - 26) * v[kW]; });
    polygon->clip([=](const float *v) { return (y + 474) * v[kW] - v[kY]; });
}

u8 colourByte(float value)
{
    // Clamped first, because converting a float outside the range of u8 is undefined.
    return static_cast<u8>(std::clamp(value, 0.0f, 255.0f));
}

GsDrawVertex toVertex(const Corner &corner, i32 bias)
{
    const auto &v = corner.value;
    const float q = 1 / v[kW];
    const double greatest = sInterpCamera->depthMaximum;
    // The depth ends in the middle of a whole step: 100.3 with a bias of 8 becomes 110.3 and then
    // 110.5. The clamp keeps the result between 0.5 and greatest - 0.5.
    const double depth = std::clamp(static_cast<double>(v[kZ] * q) + 2 + bias, 0.0, greatest - 1);
    return {v[kX] * q - sInterpCamera->offsetX,
            v[kY] * q - sInterpCamera->offsetY,
            static_cast<float>((std::floor(depth) + 0.5) / greatest),
            colourByte(v[kRed]),
            colourByte(v[kRed + 1]),
            colourByte(v[kRed + 2]),
            colourByte(v[kRed + 3]),
            v[kS] * q * sWallUs,
            v[kT] * q * sWallVs,
            q};
}

// A wall as it is put together for one picture.
struct Builder {
    // The matrix is borrowed and has to outlive the builder. Vertices go to out[made], and made
    // never passes room.
    const float *change; // of the camera, to the time of the picture
    float t;
    float nearW;
    GsDrawVertex *out;
    u32 room;
    u32 made = 0;

    void add(const WallPatch &entry, const WallPatch &previous, i32 bias);

private:
    void addTriangle(const float view[16], const Corner &a, const Corner &b, const Corner &c, i32 bias);
};

void Builder::addTriangle(const float view[16], const Corner &a, const Corner &b, const Corner &c, i32 bias)
{
    Corner triangle[3] = {a, b, c};
    // Whole repeats of the texture are taken off all three corners alike, which leaves the picture
    // the same and the numbers small: 37.25 and 38.5 become 0.25 and 1.5.
    const float s = std::trunc(a.value[kS]), t = std::trunc(a.value[kT]);
    for (Corner &corner : triangle) {
        corner.value[kS] -= s;
        corner.value[kT] -= t;
        float clip[4];
        Interp_Transform(view, corner.value, clip);
        // Overwrites the corner's position with its clip position, which is what the planes and
        // toVertex expect.
        Interp_Transform(change, clip, corner.value);
    }
    Polygon polygon(triangle);
    clipToScreen(&polygon, nearW);
    const std::span<const Corner> corners = polygon.corners();
    // A fan around corner 0: five corners give 0 1 2, 0 2 3 and 0 3 4. Fewer than three give
    // nothing, and a triangle that doesn't fit whole is left out.
    for (u32 i = 1; i + 1 < corners.size() && made + 3 <= room; i++) {
        for (const u32 corner : {0u, i, i + 1})
            out[made++] = toVertex(corners[corner], bias);
    }
}

// The shorter way round, since textures repeat.
float blendTexture(float previous, float current, float t)
{
    // From 0.9 to 0.1 the previous value becomes -0.1, so halfway is 0 and not 0.5, which would
    // run backwards through the texture.
    if (current - previous > 0.5f)
        previous += 1;
    else if (current - previous < -0.5f)
        previous -= 1;
    return previous + (current - previous) * t;
}

Corner blendVertex(const WallVertex &previous, const WallVertex &current, float t)
{
    const auto cornerOf = [](const WallVertex &v) {
        const Real values[] = {v.position.x, v.position.y, v.position.z, 1.0_r,      v.texture.x,
                               v.texture.y,  v.colour.x,   v.colour.y,   v.colour.z, v.colour.w};
        Corner corner;
        std::ranges::transform(values, corner.value, [](Real value) { return static_cast<float>(value); });
        return corner;
    };
    const Corner was = cornerOf(previous), now = cornerOf(current);
    Corner between = was.towards(now, t);
    // Replaces the plain blend of s and t from the line before.
    between.value[kS] = blendTexture(was.value[kS], now.value[kS], t);
    between.value[kT] = blendTexture(was.value[kT], now.value[kT], t);
    return between;
}

bool facesEye(const Corner &a, const Corner &b, const Corner &c, const float eye[3])
{
    const float *p = a.value, *q = b.value, *r = c.value;
    const float ab[3] = {q[0] - p[0], q[1] - p[1], q[2] - p[2]}, bc[3] = {r[0] - q[0], r[1] - q[1], r[2] - q[2]};
    const float normal[3] = {ab[1] * bc[2] - ab[2] * bc[1], ab[2] * bc[0] - ab[0] * bc[2],
                             ab[0] * bc[1] - ab[1] * bc[0]};
    // Positive when the normal points away from the eye. With the eye at 0,0,0 and corners 0,0,1,
    // 1,0,1 and 0,1,1 the normal is 0,0,1 and the result 1, so it faces the eye. A triangle
    // without area gives 0 and doesn't.
    return normal[0] * (q[0] - eye[0]) + normal[1] * (q[1] - eye[1]) + normal[2] * (q[2] - eye[2]) > 0;
}

void Builder::add(const WallPatch &entry, const WallPatch &previous, i32 bias)
{
    float eye[3];
    // The eye moves with the same t as the corners, so that facing is judged for the time of the
    // picture.
    for (i32 i = 0; i < 3; i++)
        eye[i] = previous.eye[i] + (entry.eye[i] - previous.eye[i]) * t;
    for (const auto &quad : std::span(entry.quads, static_cast<u32>(entry.quadCount))) {
        // The numbers come from the game and index the vertex arrays below, so a quad with one out
        // of range is dropped.
        if (std::ranges::any_of(quad, [](i32 corner) { return corner < 0 || corner >= kWallVertices; }))
            continue;
        Corner corners[4];
        std::ranges::transform(quad, corners,
                               [&](i32 i) { return blendVertex(previous.vertices[i], entry.vertices[i], t); });
        // The first half decides for the whole quad.
        if (entry.culled && !facesEye(corners[0], corners[1], corners[2], eye))
            continue;
        // The halves share the edge between corners 1 and 2 and run through it in opposite
        // directions, which gives both the same winding.
        addTriangle(entry.view, corners[0], corners[1], corners[2], bias);
        addTriangle(entry.view, corners[2], corners[1], corners[3], bias);
    }
}

// By age: 0 is the newest.
const WallPatch &entryOf(u32 age)
{
    // Only valid for an age below both sWallSeq and kRingSize.
    return sWallRing[(sWallSeq - 1 - age) % kRingSize];
}

bool isOutdated(u32 age)
{
    const WallPatch &entry = entryOf(age);
    for (u32 newer = 0; newer < age; newer++) {
        const WallPatch &other = entryOf(newer);
        // The same mesh under the same matrix was handed over again later; drawing both would lay
        // one wall over the other.
        if (entry.isSameMesh(other) && std::ranges::equal(entry.view, other.view))
            return true;
    }
    return false;
}

const WallPatch &previousOf(u32 age, u32 count)
{
    const WallPatch &entry = entryOf(age);
    for (u32 older = age + 1; older < count; older++) {
        const WallPatch &other = entryOf(older);
        if (entry.isSameMesh(other) && entry.secondView == other.secondView)
            return other;
    }
    // Without an older one the patch is blended with itself, so its corners stay in place and only
    // the camera moves it.
    return entry;
}

// Draws the new vertices in place of the game's.
void redirect(u32 view, u32 made, GsDrawVertex *vertices)
{
    // When everything was clipped away there is nothing to point at, and all the view's wall draws
    // are collapsed.
    bool shown = made == 0;
    forWallDraws(view, [&](GsDraw &draw) {
        if (!shown && sWallPatches < kMostRedirected) {
            sWallPatch[sWallPatches++] = {static_cast<u32>(&draw - gsDraws), draw.first, draw.count};
            draw.first = gsVertCount;
            draw.count = made;
            // Claims the vertices that the builder wrote, so the next view starts behind them.
            gsVertCount += made;
            shown = true;
        } else {
            // With all its vertices in one place the draw has triangles without area and shows
            // nothing.
            std::fill_n(vertices + draw.first, draw.count, vertices[draw.first]);
        }
    });
}

void buildView(u32 view, float t, GsDrawVertex *vertices, const float change[16], i32 number, i32 views)
{
    const float nearW = nearestW(view);
    // Without a known distance the game's own wall stays as it is.
    if (nearW <= 0)
        return;
    Builder builder{change, t, nearW, vertices + gsVertCount, kMaxVerts - gsVertCount};
    const u32 count = std::min(sWallSeq, kRingSize);
    u32 taken = 0;
    for (u32 age = 0; age < count; age++) {
        // A patch belongs to this view when its matrix is exactly one of the camera's scene
        // matrices.
        if (!sInterpCamera->isScene(entryOf(age).view) || isOutdated(age))
            continue;
        // The newest gets 128, the one before 124, and the oldest possible 4, so overlapping
        // patches keep a fixed order in depth.
        builder.add(entryOf(age), previousOf(age, count), static_cast<i32>(kRingSize - age) * 4);
        taken++;
    }
    if (logLevel())
        std::fprintf(stderr,
                     "wall: frame %u view %d of %d: %u patches are this view's, %u vertices made, nearest w %.2f\n",
                     gGsFrame.load(), number, views, taken, builder.made, static_cast<double>(nearW));
    // With no patch of this view in the ring, the game's draws are left alone.
    if (taken)
        redirect(view, builder.made, vertices);
}

void logWall()
{
    u32 draws = 0, vertices = 0;
    for (const GsDraw &draw : std::span(gsDraws, gsDrawCount)) {
        draws += draw.wall != 0;
        vertices += draw.wall ? draw.count : 0;
    }
    std::fprintf(
        stderr, "wall: frame %u: %u patches handed over so far, %u draws with %u vertices are the wall's (tex0 %llx)\n",
        gGsFrame.load(), sWallSeq, draws, vertices, static_cast<unsigned long long>(sWallTex0));
}

} // namespace

void Port_WallMesh(const void *mesh, i32 secondView, i32 culled, const Mtx *view, const Vec4 *eye,
                   const WallVertex *vertices, i32 quadCount, const WallQuad *quads, u64 texture)
{
    // The limit on quadCount keeps the copy below within the entry's quads.
    if (gPortResim || gsSkipFrame || gsInterp < 1 || Port_TagBattleRenderActive() || quadCount < 1 ||
        quadCount > kWallQuads)
        return;
    const std::lock_guard lock(sWallLock);
    WallPatch &entry = sWallRing[sWallSeq % kRingSize];
    // The address serves only to recognise the mesh again; it is not read through.
    entry.key = reinterpret_cast<std::uintptr_t>(mesh);
    entry.secondView = secondView;
    entry.culled = culled;
    entry.quadCount = quadCount;
    std::memcpy(entry.view, view, sizeof entry.view);
    std::memcpy(entry.eye, eye, sizeof entry.eye);
    // Copies kWallVertices whatever quadCount is, so the caller's array has to be that long.
    std::copy_n(vertices, kWallVertices, entry.vertices);
    for (i32 i = 0; i < quadCount; i++)
        std::ranges::copy(quads[i].corners, entry.quads[i]);
    if (logLevel() > 2)
        std::fprintf(stderr, "wall: hook at frame %u blank %u: key %p second %d culled %d m0 %.4f (have %d)\n",
                     gGsFrame.load(), static_cast<u32>(gPortVBlanks), mesh, secondView, culled,
                     static_cast<double>(entry.view[0]), static_cast<i32>(sWallSeq));
    sWallSeq++;
    sWallTex0 = texture;
}

void Interp_WallInto(float t, GsDrawVertex *vertices, bool real)
{
    static constexpr float kNoChange[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    static const bool off = Port_GetEnv("KLW_INTERP_NOWALL") != nullptr;
    const std::lock_guard lock(sWallLock);
    // Emptied before the early returns, so that a restore after them doesn't bring back ranges of
    // an earlier picture.
    sWallPatches = 0;
    if (!sWallSeq)
        return;
    if (logLevel())
        logWall();
    if (off)
        return;

    const std::vector<WallView> views = findViews();
    for (std::size_t i = 0; i < views.size(); i++) {
        // Selecting comes first, since haveDt and buildView read the selected camera. The real
        // picture takes t = 1 and no change; one in between needs a known Dt. A cut view keeps the
        // game's wall.
        if (interp_view_select(views[i].hash) && (real || sInterpCamera->haveDt))
            buildView(views[i].hash, real ? 1 : t, vertices, real ? kNoChange : sInterpCamera->Dt, static_cast<i32>(i),
                      static_cast<i32>(views.size()));
    }
}

void interp_wall_restore()
{
    // Counts the list down to empty, so a second call changes nothing.
    while (sWallPatches) {
        const Redirected &redirected = sWallPatch[--sWallPatches];
        gsDraws[redirected.draw].first = redirected.first;
        gsDraws[redirected.draw].count = redirected.count;
    }
}
