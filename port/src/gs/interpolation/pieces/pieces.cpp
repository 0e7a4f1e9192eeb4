/*
 * Plans how each piece of a tick came from the previous tick, then places the vertices for a
 * picture in between. Planning walks both ticks in groups of equal key and notes a motion for each
 * piece, with earlier corner positions in sInterpPlanPoint where the motion needs them. A group
 * that stands in the world follows the camera; in other groups pieces look for a free partner
 * nearby, with the camera as the other choice. The plan does not depend on the moment shown, so
 * further pictures of the tick reuse it until it is declared stale.
 */
#include "gs/interpolation/pieces/pieces.h"

#include "core/environment.h"
#include "gs/interpolation/capture.h"
#include "gs/interpolation/pieces/joints.h"
#include "gs/interpolation/pieces/kinds.h"
#include "gs/interpolation/pieces/reproject.h"
#include "gs/interpolation/pieces/traces.h"
#include "gs/interpolation/statistics.h"
#include "gs/interpolation/views.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <span>
#include <vector>

namespace {

// The order of a group says little about which piece is which, so only neighbours are looked at.
constexpr i32 kReach = 48;

bool sInterpPlanned; // the tick's pieces know how they move

ScreenBox boxOf(const InterpPiece &piece)
{
    return {gsVerts + piece.first, piece.count()};
}

// Where the camera alone would have had the piece in the previous tick.
bool reproject(const InterpPiece &piece, ScreenPoint *out)
{
    // The output moves on with each corner, and the first failure ends the loop. By then earlier
    // points may be overwritten, so they mean nothing when this returns false.
    return std::all_of(gsVerts + piece.first, gsVerts + piece.end(), [&out](const GsDrawVertex &v) {
        return Interp_HasDistance(v) && interp_reproject_with(sInterpCamera->D, v, out++);
    });
}

bool hasDepth(const InterpPiece &piece)
{
    const auto [near, far] = std::ranges::minmax(std::span(gsVerts + piece.first, piece.count()), {}, &GsDrawVertex::q);
    // The spread is measured against the greatest q, so the test works alike near and far. With q
    // from 0.5 to 0.50004 the difference of 0.00004 is below 0.00005 and counts as no depth.
    return far.q - near.q > 1e-4f * far.q;
}

bool coversPrevious(const InterpPiece &piece, const ScreenBox &box)
{
    return std::ranges::any_of(Interp_PreviousOf(piece.kind), [&box](u32 i) {
        const InterpPiece &other = sInterpPrevTick->pieces[i];
        const ScreenBox before(sInterpPrevVerts + other.first, other.count());
        // Measuring against the larger box keeps a small piece inside a large one from matching:
        // 10 by 10 within 20 by 20 shares 100, but more than 140 is needed.
        return box.common(before) > 0.35f * std::max(box.area(), before.area());
    });
}

// `standing`: it is known that pieces of this kind stand in the world.
i32 interp_piece_camera(InterpPiece *piece, bool standing)
{
    // The points go straight into the plan. If a later test fails they are left there, but the
    // motion is not set, and a partner found afterwards overwrites them.
    ScreenPoint *const points = sInterpPlanPoint + piece->first;
    const float limit = 3 * sInterpCamera->movement + 40;
    if ((!standing && !hasDepth(*piece)) || !reproject(*piece, points))
        return 0;
    for (u32 i = 0; i < piece->count(); i++) {
        const GsDrawVertex &now = gsVerts[piece->first + i];
        // Written as a negation so that a coordinate that is not a number fails as well. With a
        // movement of 20 a corner may be up to 100 away on either axis.
        if (!(std::abs(points[i].x - now.x) <= limit && std::abs(points[i].y - now.y) <= limit))
            return 0;
    }
    if (!standing && !coversPrevious(*piece, {points, piece->count()}))
        return 0;
    piece->motion = kMovesWithCamera;
    gInterp.trisCamera++;
    return 1;
}

bool landsOnPrevious(const InterpPiece &piece, const ScreenPoint *points, std::span<const InterpPiece> before)
{
    return std::ranges::any_of(before, [&](const InterpPiece &other) {
        const GsDrawVertex *was = sInterpPrevVerts + other.first;
        // Corners are compared in their order. `before` must hold pieces with as many corners as
        // this one, which a group of equal key provides.
        return std::equal(points, points + piece.count(), was, [](const ScreenPoint &p, const GsDrawVertex &v) {
            return std::abs(p.x - v.x) <= 1 && std::abs(p.y - v.y) <= 1;
        });
    });
}

// Whether enough of them were just where the camera's change says.
bool standsByPieces(const InterpPieceGroup &group)
{
    constexpr std::size_t kSamples = 24;
    if (group.before.empty() || group.now[0].flat || !sInterpCamera->haveD())
        return false;
    u32 tested = 0, landed = 0;
    // With 100 pieces the step is 4, which tests 25 of them. Below 48 the step is 1 and every
    // piece is tested.
    const std::size_t step = std::max(group.now.size() / kSamples, std::size_t{1});
    for (std::size_t i = 0; i < group.now.size(); i += step) {
        // A local buffer, since this is only a test and must leave the plan alone.
        ScreenPoint points[InterpPiece::kMostTris * 3];
        if (!reproject(group.now[i], points))
            continue;
        tested++;
        landed += landsOnPrevious(group.now[i], points, group.before);
    }
    PieceTrace_Group(group, tested, landed);
    // Half of the tested pieces have to land: 3 of 5 are enough, 2 are not. Without the first
    // condition a group in which nothing could be tested would pass with 0 >= 0.
    return landed > 0 && 2 * landed >= tested;
}

struct Distance {
    float sum = 0;    // over all corners
    float spread = 0; // the greatest
};

// Ends early, with a greater distance, when one of the limits is passed.
Distance distanceBetween(const InterpPiece &piece, const InterpPiece &before, float mostSum, float mostSpread)
{
    const GsDrawVertex *now = gsVerts + piece.first, *was = sInterpPrevVerts + before.first;
    Distance distance;
    for (u32 i = 0; i < piece.count() && distance.sum < mostSum && distance.spread <= mostSpread; i++) {
        const float dx = std::abs(now[i].x - was[i].x), dy = std::abs(now[i].y - was[i].y);
        // Depth does not count, so a distance of 0 means the same place on the screen.
        distance.sum += dx + dy;
        distance.spread = std::max({distance.spread, dx, dy});
    }
    return distance;
}

bool sameTexels(const InterpPiece &piece, const InterpPiece &before)
{
    constexpr float kTolerance = 0.01f;
    const GsDrawVertex *now = gsVerts + piece.first, *was = sInterpPrevVerts + before.first;
    // Even the smallest piece is a triangle, so corner 2 exists in all of them.
    for (const i32 corner : {0, 2}) {
        if (std::abs(now[corner].s - was[corner].s) > kTolerance ||
            std::abs(now[corner].t - was[corner].t) > kTolerance)
            return false;
    }
    return true;
}

std::span<InterpPiece> around(std::span<InterpPiece> pieces, i32 rank)
{
    // Rank 60 of 200 pieces gives 12 up to 108, and near an end the window is cut short. The rank
    // has to lie within the pieces, or the unsigned length could wrap.
    const i32 first = std::max(rank - kReach, 0);
    const i32 end = std::min(rank + kReach + 1, static_cast<i32>(pieces.size()));
    return pieces.subspan(static_cast<u32>(first), static_cast<u32>(end - first));
}

// Pieces come and go in the middle of a group rather than at its ends.
i32 rankBefore(const InterpPieceGroup &group, i32 i)
{
    const auto now = static_cast<i32>(group.now.size()), before = static_cast<i32>(group.before.size());
    // The front half counts from the front and the back half from the end. With 10 pieces now and
    // 12 before, piece 2 looks around 2 and piece 8 around 10. The second condition keeps the
    // result from going below 0 when there were fewer pieces before; `before` must not be empty.
    if (2 * i < now || i + before < now)
        return std::min(i, before - 1);
    return before - (now - i);
}

struct Search {
    InterpPiece *found = nullptr;
    float distance = FLT_MAX;
    bool tooFar = false;
    bool otherTexture = false;
};

Search findPrevious(const InterpPieceGroup &group, const InterpPiece &piece, i32 rank)
{
    constexpr float kFlatSpread = 5, kHugeSpread = 12;
    // The limit holds for each corner on each axis. Flat and huge pieces get a tight one that
    // ignores the camera; for the rest a movement of 20 allows 120.
    const float limit = piece.flat ? kFlatSpread : piece.huge ? kHugeSpread : 1.5f * sInterpCamera->movement + 90;
    Search search;
    for (InterpPiece &candidate : around(group.before, rank)) {
        // A previous piece serves one piece at most, so the order in which pieces are planned
        // matters.
        if (candidate.used || (candidate.huge && !piece.huge))
            continue;
        // The best sum so far is the limit, so a worse candidate is given up after a few corners.
        // On a tie the first one found stays.
        const Distance distance = distanceBetween(piece, candidate, search.distance, limit);
        if (!(distance.spread <= limit)) {
            search.tooFar = true;
        } else if (piece.flat && !sameTexels(piece, candidate)) {
            search.otherTexture = true;
        } else if (distance.sum < search.distance) {
            search.found = &candidate;
            search.distance = distance.sum;
        }
    }
    return search;
}

// A piece that is much nearer to the place has the better claim to it.
bool isClaimed(const InterpPieceGroup &group, i32 i, const Search &search)
{
    const InterpPiece &piece = group.now[static_cast<u32>(i)];
    // A match that is off by 4 or less per corner on average is kept without asking the others,
    // which is 24 in all for six corners.
    if (search.distance <= 4 * static_cast<float>(piece.count()))
        return false;
    // At a distance of 100 another piece has to be closer than 60 to the same place. Neighbours
    // that already have a partner count too.
    const float limit = 0.6f * search.distance;
    return std::ranges::any_of(around(group.now, i), [&](const InterpPiece &other) {
        return &other != &piece && distanceBetween(other, *search.found, limit, FLT_MAX).sum < limit;
    });
}

void comeFrom(InterpPiece *piece, const Search &search)
{
    // Marked before the early return, so that a piece standing still also keeps its partner from
    // being taken again.
    search.found->used = 1;
    // No points are needed here, since the copied vertices are already in the right place.
    if (search.distance == 0) {
        piece->motion = kStandsStill;
        gInterp.still++;
        return;
    }
    const GsDrawVertex *was = sInterpPrevVerts + search.found->first;
    std::transform(was, was + piece->count(), sInterpPlanPoint + piece->first, [](const GsDrawVertex &v) {
        return ScreenPoint{v.x, v.y, v.z};
    });
    piece->motion = kComesFromPlace;
    gInterp.trisBlended++;
}

bool isBig(const InterpPiece &piece)
{
    constexpr float kArea = 6000;
    const ScreenBox box = boxOf(piece);
    // Reaching past these bounds is enough, and so is the area alone: 80 by 80 is 6400 and counts
    // as big.
    return box.left < -8 || box.right > 520 || box.top < -8 || box.bottom > 456 || box.area() > kArea;
}

void planPiece(const InterpPieceGroup &group, i32 i)
{
    InterpPiece *piece = &group.now[static_cast<u32>(i)];
    const bool mayStand = !piece->flat && sInterpCamera->haveD();
    // Big pieces ask the camera before they look for a partner, the others only after the search
    // has failed.
    if (mayStand && isBig(*piece)) {
        const i32 moved = interp_piece_camera(piece, false);
        PieceTrace_Big(*piece, moved);
        if (moved)
            return;
    }

    const i32 rank = rankBefore(group, i);
    Search search = findPrevious(group, *piece, rank);
    if (search.found && isClaimed(group, i, search)) {
        gInterp.notMutual++;
        // Dropping the partner here leaves it unused, so that the piece with the better claim can
        // still take it.
        search.found = nullptr;
    }
    if (search.found) {
        PieceTrace_Pair(group, *piece, *search.found, search.distance);
        return comeFrom(piece, search);
    }
    (search.otherTexture ? gInterp.otherTexture : search.tooFar ? gInterp.tooFar : gInterp.noneFree)++;
    if (mayStand)
        interp_piece_camera(piece, false);
}

void planGroup(const InterpPieceGroup &group)
{
    // Selects the camera that everything below reads from sInterpCamera, so it has to come before
    // any test. The first piece's view is used for the whole group.
    if (!interp_view_select(group.now[0].view))
        return;
    gInterp.tris += static_cast<u32>(group.now.size());
    const bool byPieces = standsByPieces(group);
    const InterpKind *kind = Interp_Kind(group.now[0].kind);
    PieceTrace_Kind(kind, byPieces);
    // Either proof is enough. Pieces of such a group that the camera cannot explain get no search
    // for a partner.
    if (byPieces || (kind && kind->standing)) {
        for (InterpPiece &piece : group.now)
            gInterp.standing += static_cast<u32>(interp_piece_camera(&piece, true));
        return;
    }
    if (!group.before.empty()) {
        for (i32 i = 0; i < static_cast<i32>(group.now.size()); i++)
            planPiece(group, i);
        return;
    }
    // With nothing of this key in the previous tick there is no one to pair with, so only the
    // camera can give a motion.
    gInterp.newKind += static_cast<u32>(group.now.size());
    for (InterpPiece &piece : group.now) {
        if (!piece.flat && sInterpCamera->haveD())
            interp_piece_camera(&piece, false);
    }
}

// The pieces with this key, taken off the front.
std::span<InterpPiece> takeGroup(std::span<InterpPiece> *pieces, u32 key)
{
    // Needs pieces in the order of their keys. If the front has another key the group is empty and
    // nothing is taken.
    const auto end = std::ranges::find_if(*pieces, [key](const InterpPiece &piece) { return piece.key != key; });
    const std::span<InterpPiece> group(pieces->begin(), end);
    *pieces = pieces->subspan(group.size());
    return group;
}

void plan()
{
    // Has to come before the spans are read, because it can change keys in the previous tick and
    // sort its pieces again.
    Interp_FollowTextures();
    Interp_FindStandingKinds();
    std::span now(sInterpTick->pieces, sInterpTick->pieceCount);
    std::span before(sInterpPrevTick->pieces, sInterpPrevTick->pieceCount);
    // Both marks are reset, since a tick can be planned more than once and old ones would hide
    // partners.
    for (InterpPiece &piece : now)
        piece.motion = kMotionUnknown;
    for (InterpPiece &piece : before)
        piece.used = 0;
    while (!now.empty()) {
        const u32 key = now[0].key;
        // Both lists ascend by key, so one pass is enough. For key 5 and earlier keys 3, 5, 5, 8
        // the 3 is dropped, both 5s are taken and the 8 waits for a later group.
        while (!before.empty() && before[0].key < key)
            before = before.subspan(1);
        const std::span<InterpPiece> group = takeGroup(&now, key);
        planGroup({group, takeGroup(&before, key)});
    }
    // Joints weigh how each piece moved, so every group must have been planned.
    Interp_FindJoints();
    sInterpPlanned = true;
}

void place(const InterpPiece &piece, float t)
{
    const bool byCamera = piece.motion == kMovesWithCamera && interp_view_select(piece.view) && sInterpCamera->haveDt;
    for (u32 i = piece.first; i < piece.end(); i++) {
        const GsDrawVertex &now = gsVerts[i];
        const ScreenPoint &was = sInterpPlanPoint[i];
        ScreenPoint between;
        // If the camera's part of the way cannot be used, the corner goes straight from its
        // planned point: from 100 to 110 at t = 0.25 it is at 102.5. At t = 0 it is at the earlier
        // place, at t = 1 at the present one.
        if (!byCamera || !interp_reproject_with(sInterpCamera->Dt, now, &between))
            between = {was.x + (now.x - was.x) * t, was.y + (now.y - was.y) * t, was.z + (now.z - was.z) * t};
        sInterpBlendVerts[i].x = between.x;
        sInterpBlendVerts[i].y = between.y;
        sInterpBlendVerts[i].z = between.z;
    }
}

void follow(float t)
{
    // Starts each picture from the tick's own vertices, so that nothing remains of the picture
    // before. Colours, texture coordinates and pieces without a way keep their present values.
    std::copy_n(gsVerts, gsVertCount, sInterpBlendVerts);
    for (const InterpPiece &piece : std::span(sInterpTick->pieces, sInterpTick->pieceCount)) {
        if (piece.motion > kStandsStill)
            place(piece, t);
    }
    // Comes last, because corners copy the final place of their leader, which may belong to a
    // later piece.
    Interp_CloseJoints();
}

// Test mode: the plan has to be what it would be if it were made for this picture.
void verify(float t)
{
    // Kept aside because following the new plan writes into the same buffer. Afterwards that
    // buffer holds the result of the new plan.
    const std::vector<GsDrawVertex> fast(sInterpBlendVerts, sInterpBlendVerts + gsVertCount);
    plan();
    follow(t);
    const auto isSame = [](const GsDrawVertex &a, const GsDrawVertex &b) {
        return a.x == b.x && a.y == b.y && a.z == b.z;
    };
    const auto difference = std::ranges::mismatch(fast, std::span(sInterpBlendVerts, gsVertCount), isSame);
    if (difference.in1 != fast.end())
        PieceTrace_Mismatch(static_cast<u32>(difference.in1 - fast.begin()), *difference.in1, t);
}

} // namespace

void interp_build_verts(float t)
{
    // Both settings are read at the first call and hold until the program ends.
    static const bool replans = Port_GetEnv("KLW_INTERP_CACHE_OFF") != nullptr;
    static const bool verifies = Port_GetTestEnv("KLX_INTERP_CACHE_VERIFY");
    const bool known = !replans && sInterpPlanned;
    if (!known)
        plan();
    follow(t);
    // A plan that was made just now needs no comparison, only one that was reused.
    if (known && verifies)
        verify(t);
}

void Interp_PiecesStale()
{
    // The plan refers to vertices and pieces by number, so this has to be called when either
    // tick's data changes. Otherwise the next picture would apply old motions to new vertices.
    sInterpPlanned = false;
}
