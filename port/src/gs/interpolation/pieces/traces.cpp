/*
 * Prints to stderr how pieces were matched with those of the tick before, for the one frame that
 * the environment names. Pieces of now index gsVerts and pieces of before index sInterpPrevVerts,
 * so the two must not be mixed up. The mismatch report is the exception: it prints in whatever
 * frame it is called and then ends the process.
 */
#include "gs/interpolation/pieces/traces.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "gs/chain.h"
#include "gs/interpolation/pieces/kinds.h"
#include "gs/interpolation/pieces/reproject.h"
#include "gs/interpolation/views.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

bool isTraced()
{
    // Read once, at the first call. Without the variable it is -1, which matches no frame; text
    // that is no number gives 0 and so means frame 0.
    static const i32 frame = [] {
        const char *text = Port_GetEnv("KLW_INTERP_DUMP");
        return text ? std::atoi(text) : -1;
    }();
    return frame >= 0 && static_cast<u32>(frame) == gGsFrame;
}

u32 rankIn(std::span<const InterpPiece> pieces, const InterpPiece &piece)
{
    // The rank is a difference of addresses, so the piece has to be an element of this very span
    // and not a copy of one.
    return static_cast<u32>(&piece - pieces.data());
}

} // namespace

void PieceTrace_Group(const InterpPieceGroup &group, u32 tested, u32 landed)
{
    if (!isTraced())
        return;
    // The group needs at least one piece of now, whose first corner stands for the whole group
    // here.
    const GsDrawVertex &corner = gsVerts[group.now[0].first];
    ScreenPoint moved = {};
    // When the corner has no distance or ends up behind the camera, moved stays 0,0. The number in
    // brackets is 0 then, and the distance printed last is measured from 0,0.
    const i32 known = Interp_HasDistance(corner) && interp_reproject_with(sInterpCamera->D, corner, &moved);
    float nearest = FLT_MAX;
    for (const InterpPiece &piece : group.before) {
        const GsDrawVertex &was = sInterpPrevVerts[piece.first];
        // Steps across plus steps down: 3 and 4 count as 7. With no piece before, nearest stays
        // FLT_MAX.
        nearest = std::min(nearest, std::abs(was.x - moved.x) + std::abs(was.y - moved.y));
    }
    std::fprintf(stderr,
                 "kind %08x tris %d: %u now, %u before; tested %u, landed %u; first corner %.1f,%.1f q %.5f -> by the "
                 "camera %.1f,%.1f (%d), nearest first corner before %.1f away\n",
                 group.now[0].kind, group.now[0].tris, static_cast<u32>(group.now.size()),
                 static_cast<u32>(group.before.size()), tested, landed, corner.x, corner.y, corner.q, moved.x, moved.y,
                 known, nearest);
}

void PieceTrace_Kind(const InterpKind *kind, bool byPieces)
{
    if (kind && isTraced())
        std::fprintf(stderr, "  kind %08x by corners: %u pieces, %u corners tested, %u landed -> %d (by pieces %d)\n",
                     kind->kind, kind->pieces, kind->tested, kind->landed, kind->standing, byPieces);
}

void PieceTrace_Big(const InterpPiece &piece, i32 byCamera)
{
    if (!isTraced())
        return;
    const GsDrawVertex *vertices = gsVerts + piece.first;
    const ScreenBox box(vertices, piece.count());
    // Needs a piece with at least one vertex, since minmax has no result for an empty range.
    const auto [near, far] = std::ranges::minmax(std::span(vertices, piece.count()), {}, &GsDrawVertex::q);
    std::fprintf(stderr, "big piece kind %08x tris %d at %.0f,%.0f..%.0f,%.0f q %.5f..%.5f: by the camera %d\n",
                 piece.kind, piece.tris, box.left, box.top, box.right, box.bottom, near.q, far.q, byCamera);
}

void PieceTrace_Pair(const InterpPieceGroup &group, const InterpPiece &piece, const InterpPiece &before, float distance)
{
    // Pairs without any distance between them are left out, which keeps the dump to what moved.
    if (distance == 0 || !isTraced())
        return;
    const ScreenBox now(gsVerts + piece.first, piece.count()), was(sInterpPrevVerts + before.first, before.count());
    std::fprintf(
        stderr,
        "piece sig %08x tris %d flat %d rank %u/%u<-%u/%u now %.0f,%.0f..%.0f,%.0f before %.0f,%.0f..%.0f,%.0f "
        "d %.0f\n",
        piece.key, piece.tris, piece.flat, rankIn(group.now, piece), static_cast<u32>(group.now.size()),
        rankIn(group.before, before), static_cast<u32>(group.before.size()), now.left, now.top, now.right, now.bottom,
        was.left, was.top, was.right, was.bottom, distance);
}

void PieceTrace_Mismatch(u32 vertex, const GsDrawVertex &planned, float t)
{
    constexpr i32 kExitDifferent = 97;
    const GsDrawVertex &expected = sInterpBlendVerts[vertex], &now = gsVerts[vertex];
    std::fprintf(stderr, "interp cache verify: frame=%u vertices=%u equal=0\n", gGsFrame.load(), gsVertCount);
    // Nine significant digits tell any two floats apart, so a difference in the last bit shows.
    std::fprintf(stderr, "interp cache mismatch vertex=%u fast=%.9g,%.9g,%.9g reference=%.9g,%.9g,%.9g time=%.9g\n",
                 vertex, planned.x, planned.y, planned.z, expected.x, expected.y, expected.z, t);
    for (const InterpPiece &piece : std::span(sInterpTick->pieces, sInterpTick->pieceCount)) {
        const ScreenPoint &was = sInterpPlanPoint[vertex];
        // end() is one past the last vertex, so a vertex on the border of two adjoining pieces is
        // reported for the second one only.
        if (vertex >= piece.first && vertex < piece.end())
            std::fprintf(stderr, "  piece=%u view=%u mode=%u current=%.9g,%.9g endpoint=%.9g,%.9g\n",
                         rankIn({sInterpTick->pieces, sInterpTick->pieceCount}, piece), piece.view, piece.motion, now.x,
                         now.y, was.x, was.y);
    }
    Port_Exit(kExitDifferent);
}
