#include "gs/interpolation/pieces/joints.h"

#include "gs/interpolation/capture.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <span>
#include <tuple>
#include <vector>

namespace {

struct Joint {
    u32 vertex, leader;
};
// Never destroyed, since another thread may still draw when the program ends.
std::vector<Joint> &sJoints = *new std::vector<Joint>;

constexpr float kUnknown = FLT_MAX;

struct Corner {
    u32 view;
    u32 vertex;
    float way; // from its place in the previous tick

    auto place() const
    {
        const GsDrawVertex &now = gsVerts[vertex];
        return std::tie(view, now.x, now.y, now.z);
    }
};

template <class Point>
bool isClockwise(const Point *corners)
{
    const Point &a = corners[0], &b = corners[1], &c = corners[2];
    return (b.x - a.x) * (c.y - a.y) > (b.y - a.y) * (c.x - a.x);
}

// One half of a quad is easily taken for the other one, which is turned over and has other corners.
bool knowsItsCorners(const InterpPiece &piece)
{
    if (piece.motion == kComesFromPlace && piece.tris == 1)
        return isClockwise(gsVerts + piece.first) == isClockwise(sInterpPlanPoint + piece.first);
    return piece.motion != kMotionUnknown;
}

// Only a piece that was found elsewhere can be the wrong one.
float wayOf(const InterpPiece &piece, u32 vertex)
{
    if (piece.motion != kComesFromPlace)
        return 0;
    const ScreenPoint &was = sInterpPlanPoint[vertex];
    return std::abs(gsVerts[vertex].x - was.x) + std::abs(gsVerts[vertex].y - was.y);
}

std::vector<Corner> listCorners()
{
    std::vector<Corner> corners;
    for (const InterpPiece &piece : std::span(sInterpTick->pieces, sInterpTick->pieceCount)) {
        if (piece.flat)
            continue;
        const bool known = knowsItsCorners(piece);
        for (u32 i = piece.first; i < piece.end(); i++)
            corners.push_back({piece.view, i, known ? wayOf(piece, i) : kUnknown});
    }
    return corners;
}

} // namespace

void Interp_FindJoints()
{
    std::vector<Corner> corners = listCorners();
    std::ranges::sort(corners, [](const Corner &a, const Corner &b) {
        return std::tuple(a.place(), a.way, a.vertex) < std::tuple(b.place(), b.way, b.vertex);
    });
    // The shortest way is the likeliest, as for whole pieces.
    sJoints.clear();
    const Corner *leader = nullptr;
    for (const Corner &corner : corners) {
        if (!leader || leader->place() != corner.place())
            leader = &corner;
        else if (leader->way != kUnknown)
            sJoints.push_back({corner.vertex, leader->vertex});
    }
}

void Interp_CloseJoints()
{
    for (const Joint &joint : sJoints) {
        GsDrawVertex &vertex = sInterpBlendVerts[joint.vertex];
        const GsDrawVertex &leader = sInterpBlendVerts[joint.leader];
        vertex.x = leader.x;
        vertex.y = leader.y;
        vertex.z = leader.z;
    }
}
